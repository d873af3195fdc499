#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/player/PromoEvents.h"
#include "network/Subscriptions.h"

constexpr int32_t c_resourceRuneCitadel = 50;

class GameProtocol;

namespace Lib
{
struct CitadelMission;
}

/// The offer of runes that comes with a citadel event.
struct CitadelBillingInfo
{
    bool loaded = false; // since the game was last ready
    bool collected = false;
    int64_t availableFrom = 0;
    int64_t availableTo = 0; // its last second
    std::vector<Lib::StoreLot> lots;

    bool CanShow() const;
};

/// The citadel, open while a "bastion" event runs: battles that come back with time or are bought, and an offer of
/// runes. Moments are in server time.
class CitadelManager
{
public:
    explicit CitadelManager(GameProtocol* protocol);

    void RequestInfo();
    void RequestNextBattleInfo();
    /// Asks the server for the offer of runes. Unless forced, it does so only when the offer isn't known.
    void RequestBillings(bool force);

    // The event. Null, or 0, when there is none.

    bool IsCitadelClosed() const;
    /// Open, and with a battle to fight.
    bool IsCitadelAvailable() const { return !IsCitadelClosed() && m_nextBattleId != 0; }
    /// Seconds until the event's end, once it has started.
    int GetTimeLeft() const;
    /// The running event, else the next one, else the last.
    const EventScheduleInfo* GetCitadelPromoInfo() const;
    const CitadelEventTerms* GetCitadelPromoData(int eventId) const;
    /// The terms of the event that GetCitadelPromoInfo gives.
    const CitadelEventTerms* GetTerms() const;
    int GetNeedCastleLevel() const;

    const EventScheduleInfo* GetActiveTourneyPromo() const;
    const EventScheduleInfo* GetNearestTourneyPromo() const { return GetActiveTourneyPromo(); }
    bool IsTourneyActive() const { return GetActiveTourneyPromo() != nullptr; }
    /// A tournament's id is the start of its event.
    const EventScheduleInfo* GetTourneyPromo(int64_t tournamentId) const;

    // Battles

    /// How many free battles the player has.
    int GetBattlesCount() const;
    /// The server time at which a battle is free again; 0 while one is free.
    int64_t GetNextBattleTime() const;
    /// The price of a battle while none is free; else 0.
    int GetNextBattleCost() const;
    int GetNextBattleId() const { return m_nextBattleId; }
    /// The mission of the next battle; one with id -1 when the rules don't know it.
    const Lib::CitadelMission& GetNextBattleMission() const;
    /// Asks for the next battle. False when it didn't: a player who lacks the price is offered it, and the battle
    /// starts after the purchase.
    bool StartNextBattle(bool buy);
    /// Counts a battle that StartNextBattle has started. Call it at the end of every battle.
    void OnCitadelBattleEnded();

    const CitadelBillingInfo& GetBillingInfo() const { return m_billingInfo; }
    /// Marks the offer of runes as bought.
    void CollectRune() { m_billingInfo.collected = true; }

    /// Updates listeners and portals, now and at the next start or end of event or offer.
    void Update();
    void UpdatePortalBuilding();
    Connectable<>& GetUpdateSignal() { return m_updateSignal; }

private:
    void OnGameReady();
    void ReadEvent();
    void OnGotFairInfo(const JsonValue& answer);
    void OnGotBillings(const JsonValue& answer);
    void CheckLastBattleTs();
    bool PayForBattle();

    GameProtocol* m_protocol;
    int32_t m_nextBattleId = 0;  // 0: none
    int32_t m_freeBattles = 0;   // at the start of the cooldown
    int64_t m_cooldownStart = 0; // 0: none runs
    int64_t m_eventStart = 0;    // 0: no event is known
    int64_t m_eventEnd = 0;
    bool m_battleStarted = true; // its end is still to be counted
    CitadelBillingInfo m_billingInfo;
    Signal<> m_updateSignal;
    ConnectionContainer m_connections;
    ScopedConnection m_refusalConnection; // of the battle that was asked for last
    ScheduleContainer m_refreshTimer;
    Subscriptions m_subscriptions;
};

inline CitadelManager& Citadel()
{
    return *Sl::Get<CitadelManager>();
}
