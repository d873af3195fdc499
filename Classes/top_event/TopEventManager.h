#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"
#include "top_event/TopEventInfo.h"

#include <optional>

class GameBuilding;
struct EventScheduleInfo;

namespace Lib::TopEvent
{
// schemas/topEvent_generated.h
struct ContestReward;
struct EventData;
struct LevelData;
struct TopEvent;
} // namespace Lib::TopEvent

/// The top event: while it runs the player owns a building that he raises by chance, takes its gifts, and competes
/// with its level. Moments are in server time.
class TopEventManager final : private GameLibListener
{
public:
    using Rewards = std::vector<TopEventRewardInfo>;

    explicit TopEventManager(GameProtocol* protocol);
    ~TopEventManager() override;

    // The event

    /// Whether an event runs, and the castle is high enough for it.
    bool IsEnabled() const;
    /// The running event or, unless `currentOnly`, the one that ended last. May be null.
    const EventScheduleInfo* GetPromoInfo(bool currentOnly) const;
    /// The folder of its pictures with a slash, or nothing.
    std::string GetPromoDirectory() const;
    bool IsEventBillingAvailable() const;
    /// Asks for the info; unless forced, only while the event is enabled.
    void GetTopEvent(bool force);
    const TopEventInfo& GetTopEventInfo() const { return m_info; }
    void ResetTopEventInfo();
    /// Loads its pictures, now or when it starts.
    void UpdateFrames();

    // Upgrades. Those that check show what is missing.

    bool CheckAndUpgradeTopEventBuilding();
    void UpgradeTopEventBuilding();
    bool CheckAndEnlargeChance();
    void EnlargeChance();

    // Gifts

    /// Asks for the building's gifts: so many for premium currency or, with 0, the free one that is due.
    void FarmTopEventBuilding(int paid);
    /// Claims the newcomer's reward if there is one, and opens the gifts.
    void GetPromoReward();
    /// Appends the "reward" of an answer. It gives the player nothing.
    static void ReadRewards(Rewards& rewards, const JsonValue& value);

    // The rules. Records are null when there are none.

    /// Whether the design data has the event.
    bool InitFlat() const { return Rules(); }
    const Lib::TopEvent::EventData* GetEvent(int eventId) const;
    const Lib::TopEvent::LevelData* GetLevel(int eventId, int level) const;
    /// What the building may bring at its present level, each with the level that it takes. None without an event.
    std::vector<std::pair<Gift, int>> GetGifts() const;
    const Lib::TopEvent::ContestReward* GetContestReward(int eventId, int place) const;
    int GetEventBuildingId() const;
    int GetEventResourceId() const;
    int GetBonusResourceId() const;
    int GetElixirResourceId() const;
    int GetMultiGiftCount() const;
    int GetGiftCost() const;
    int64_t GetContestStartShift() const;
    /// Whether the player has come too far for the promo window.
    bool PromoWindowStop() const;
    /// The building's look at a level, from 1.
    int GetVisibleBuildingLevel(int level) const;
    /// Whether he is a hero of top events.
    bool CheckHero(int heroId) const;
    int GetUnlockedHeroLevel(int heroId) const;
    /// -1 when no level does.
    int GetUnlockBuildingLevelForHero(int heroId, int heroLevel) const;
    const Lib::TopEvent::LevelData* GetNextHeroUnlockLevel() const;

    // The tournament

    /// Asks for the ranking, unless that was done a short while ago. With `rememberRefused` the next call with
    /// `usePending` then asks at once.
    void GetTop(bool usePending, bool rememberRefused);
    /// By place.
    const std::vector<TopEntry>& GetTopData() const { return m_topData; }
    /// -1 until the server has said.
    int GetMyTopPlace() const { return m_myTopPlace; }
    bool CanParticipateInTournament() const;
    bool IsTournamentActive() const;
    /// Finds the results among the notices of the mail.
    void ReadTournamentRewards(const JsonValue& answer);
    void ConsumeTournamentRewards();
    bool CanShowRewardDialog() const { return !m_endReward.rewards.empty() && !m_endReward.messageIds.empty(); }
    const TopEventTournamentEndReward& GetTournamentRewards() const { return m_endReward; }
    /// Seconds after a tournament's end for which its top can be had.
    int64_t GetResultExpire() const { return m_resultExpire; }
    int GetTournamentChest() const { return m_tournamentChest; }

    // The building, and the gifts that lie in the village

    /// The resource that lets the player place a building, and back; 0 when there is none.
    int GetResourceIdByBuildingTypeId(int typeId) const;
    int GetBuildingTypeIdByResourceId(int resourceId) const;
    /// Null while it doesn't stand.
    GameBuilding* GetEventBuilding() const;
    void UpdateBuildingState();
    void UpdateEventBuildingLevel();
    bool IsEventBuildingExpired() const;
    int64_t GetEventBuildingExpireTimestamp() const { return m_info.deathTime; }
    /// When it would go if its life were extended.
    int64_t GetEventBuildingShiftedDeathTime() const;
    void GetEventVillageObjects();
    void FarmEventVillageObjects();
    /// -1 until the server has said.
    int GetEventVillageObjectsCount() const { return m_villageObjectsCount; }

    // Signals

    Connectable<>& GetUpdateSignal() { return m_updateSignal; }
    Connectable<>& GetUpgradeSignal() { return m_upgradeSignal; }
    Connectable<>& GetEnlargeSignal() { return m_enlargeSignal; }
    Connectable<const Rewards&>& GetRewardSignal() { return m_rewardSignal; }
    Connectable<>& GetRatingSignal() { return m_ratingSignal; }
    /// The old level, the new one, and whether the building lives longer now.
    Connectable<int, int, bool>& GetBuildingUpgradedConnection() { return m_buildingUpgradedSignal; }

private:
    static constexpr const char* c_firstTopPage = "te_getTop";
    static constexpr const char* c_nextTopPage = "te_getTopNextPage";

    // TopEventManager.cpp
    void OnGotLibData(const JsonValue& root) override;
    void Update();
    void TryStartEvent();
    void FinishEvent();
    void ClearTopEvent();
    void OnTopEventClear(const JsonValue& answer);
    bool ReadInfo(const JsonValue& answer);
    void OnGotTopEvent(const JsonValue& answer);
    void OnUpgradeTopEventBuilding(const JsonValue& answer);
    void AnnounceUpgrade(int oldLevel, bool lifeExtended);
    void OnTransaction(const std::string& storeLot);
    void OnFarmTopEventBuilding(const JsonValue& answer);
    void OnPromoReward(const JsonValue& answer);
    void OnGotEventVillageObjects(const JsonValue& answer);

    // TopEventManagerRules.cpp
    const Lib::TopEvent::TopEvent* Rules() const { return m_enabled ? m_file.Get() : nullptr; }
    const Lib::FlatList<Lib::TopEvent::LevelData>* GetLevels(const EventScheduleInfo* run) const;

    // TopEventManagerTournament.cpp
    void RequestTopPage(const char* ident, size_t offset);
    void OnGotTop(const JsonValue& answer, bool firstPage);
    void MergeIntoTop(std::vector<TopEntry>& page);
    void ReadTournamentResult(const JsonValue& body);

    GameProtocol* m_protocol;
    Orders m_gatherings{m_protocol};
    Lib::FlatRoot<Lib::TopEvent::TopEvent> m_file;
    bool m_enabled = false; // by the design data
    int64_t m_resultExpire = 0;
    int32_t m_tournamentChest = 0;

    TopEventInfo m_info;
    std::string m_pendingUpgradeProductId; // bought, and not seen in the info yet
    int m_villageObjectsCount = -1;

    // What had come at the last tick.
    bool m_giftWasReady = false;
    std::optional<bool> m_hadExpired;
    std::optional<int64_t> m_startedRun; // its start; 0: none, like the next
    std::optional<int64_t> m_endedRun;

    std::vector<TopEntry> m_topData;
    int m_myTopPlace = -1;
    int64_t m_nextTopRefreshTime = 0;
    bool m_topRefreshPending = false;
    TopEventTournamentEndReward m_endReward;

    SafeSignal<> m_updateSignal;
    SafeSignal<> m_upgradeSignal;
    SafeSignal<> m_enlargeSignal;
    SafeSignal<const Rewards&> m_rewardSignal;
    SafeSignal<> m_ratingSignal;
    SafeSignal<int, int, bool> m_buildingUpgradedSignal;

    ScheduleContainer m_framesSchedule;
    ScheduleContainer m_clearSchedule;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline TopEventManager& TopEvent()
{
    return *Sl::Get<TopEventManager>();
}
