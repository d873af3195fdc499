#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

class GameProtocol;

/// The citadel's gates, which runes open for gifts. Without a citadel event nothing happens.
class CitadelGatesManager
{
public:
    explicit CitadelGatesManager(GameProtocol* protocol);

    /// How many the player can pay for; ten at most.
    int AvailableGates() const;
    /// Pays at once; the gifts come with the answer.
    void OpenGates(int count);
    /// Makes a gift of units or spells as large as it is for the player's castle.
    void Multiply(Gift& gift) const;

    void RequestMainRewardState();
    bool IsMainRewardGiven() const { return m_mainRewardGiven; }
    bool IsRelicRewardAvailable() const { return m_relicRewardAvailable; }

    /// What the opened gates gave.
    Connectable<const std::vector<Gift>&>& GetGatesGiftSignal() { return m_gatesGiftSignal; }

private:
    void OnGotGatesGifts(const JsonValue& answer);
    void OnGotMainRewardState(const JsonValue& answer);

    GameProtocol* m_protocol;
    bool m_mainRewardGiven = false;
    bool m_relicRewardAvailable = true;
    Signal<const std::vector<Gift>&> m_gatesGiftSignal;
    ScopedConnection m_gameReadyConnection;
    ScopedConnection m_eventConnection;
    ScheduleContainer m_newEvent;
    Subscriptions m_subscriptions;
};

inline CitadelGatesManager& Gates()
{
    return *Sl::Get<CitadelGatesManager>();
}
