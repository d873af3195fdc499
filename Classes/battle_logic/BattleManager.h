#pragma once

#include "common/utils/Signals.h"
#include "game_logic/village/map/IGridOccupiedCells.h"
#include "network/Subscriptions.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

class GameObject;
class IBattleWrapper;
struct HttpRequest;

/// Runs the battle that the player fights, and reports it to the server: its commands in parts while it lasts, the
/// whole log at its end. Replays have none.
class BattleManager final : public IGridOccupiedCells
{
public:
    enum class DataSendPolicy : int32_t
    {
        SendAll,
        SendNothing,
        SendFinishIfWon // and nothing before
    };

    BattleManager(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol);
    ~BattleManager() override;

    void SetSendPolicy(DataSendPolicy policy) { m_sendPolicy = policy; }
    DataSendPolicy GetSendPolicy() const { return m_sendPolicy; }
    /// 1 or 2; 0 while none is.
    int GetSelectedArmy() const { return m_selectedArmy; }

    // Spells for premium currency

    /// The premium currency that is left for this battle. The server takes what was spent at its end.
    int64_t GetBattleStarmoney() const { return m_battleStarmoney; }
    /// Buys a spell for this battle. Does nothing when the currency left doesn't cover the price.
    void BuyMagic(int spellId, int64_t price);
    /// Tells analytics of a purchase, once the battle has confirmed it.
    void SpellBought(int spellId);

    // The end

    /// Sends the result and settles what depends on it. Only the first call counts. The device keeps the result until
    /// the server has heard it, and each sync tells it again.
    void OnBattleCompleted();
    bool IsSentToServer() const { return m_sentToServer; }
    /// Whether the server has answered about the result. True, too, when no answer is awaited.
    bool IsHandledOnServer() const { return m_handledOnServer || m_sendPolicy != DataSendPolicy::SendAll; }
    Connectable<>& GetHandledOnServerSignal() { return m_handledOnServerSignal; }

    // Where nobody is deployed: behind walls, on buildings, and one cell around them, also once they have fallen.

    void ForEachOccupiedBuilding(const std::function<void(const GameBuilding*)>& function) const override;
    const std::set<int>& GetOccupiedForUnitsCells() const override { return m_closedToUnits; }
    /// Whether a cell is on a building or beside one. A unit dropped there is refused, not moved to open ground nearby.
    bool IsAtBuilding(int cell) const { return m_atBuildings.contains(cell); }

private:
    void Update(float dt);
    bool IsBeingLeft() const;
    void Occupy(const GameObject& object);
    void SendCommands();
    void OnAddCommands(const JsonValue& answer);
    void SendResult();
    void SettleResult();
    void OnBattleHandledOnServer();
    bool EndWithProgram();
    void GiveUpWaiting();

    std::shared_ptr<IBattleWrapper> m_battle;
    GameProtocol* m_protocol;
    std::string m_identSuffix; // late answers to an earlier battle don't reach this one
    DataSendPolicy m_sendPolicy = DataSendPolicy::SendAll;
    int m_selectedArmy = 0;
    int64_t m_battleStarmoney;
    std::set<int> m_atBuildings;
    std::set<int> m_closedToUnits; // m_atBuildings and the battle's blocking cells

    float m_sendTimer = 0; // seconds to the next part of the log
    std::map<int64_t, std::shared_ptr<HttpRequest>> m_pendingCommands;
    bool m_completed = false;
    bool m_sentToServer = false;
    bool m_handledOnServer = false;
    std::optional<float> m_finishTimeout; // seconds, while the answer to the result is awaited

    Signal<> m_handledOnServerSignal;
    Subscriptions m_subscriptions;
    ConnectionContainer m_connections;
};
