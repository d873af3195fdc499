#pragma once

#include "common/utils/FunctionRef.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/perks/PerksInfo.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

class GameProtocol;

namespace network
{
class IPushClient;
}

/// The player's perk tasks: a mirror of the server's, which counts what happens in the game, files each task by its
/// tab and status, and says which are worth a popup.
class PerksManager final : public PerksInfo
{
public:
    /// Copies: they don't follow later changes.
    using TaskList = std::shared_ptr<std::vector<std::shared_ptr<Lib::PerkTaskState>>>;

    /// Where the tasks of the battle pass are filed. Counts over all tabs leave them out.
    static constexpr int c_battlePassTab = -1;

    PerksManager(GameProtocol* protocol, network::IPushClient* pushClient);
    ~PerksManager() override;

    // State from the server

    /// Forgets what was worked out and asks for all tasks.
    void Reset();
    void RequestTasks();

    // Tasks

    /// The tasks of a tab: those done, the special ones, the others in progress, and the first that is locked.
    TaskList GetTasks(int tab);
    /// Null when there is none.
    const Lib::PerkTaskState* GetTaskState(int taskId) const;
    int GetDoneTaskCount();
    int GetDoneTaskTabCount(int tab);
    int GetFarmedTaskCount() override;
    int GetFarmedTaskTabCount(int tab) override;
    /// The first with a task to collect, else the one seen last.
    int GetCurrentTab() const;
    void SetLastTab(int tab) { m_lastTab = tab; }
    /// Collects a task that is done.
    void FarmTask(int taskId);

    // What happens in the game

    /// Unlocks tasks when the castle has another level than at the last call.
    void OnCastleUpdate();
    /// Buildings of this type were built, raised or moved; -1: of any type.
    void OnUpdateBuilding(int typeId);
    void OnFarmResource(int resourceId, int64_t amount);
    /// The amount is the change of the stock: negative when spent.
    void OnSpendResource(int resourceId, int64_t amount);
    /// Counts new units for the tasks, unless they were ready (milliseconds of server time) before the server last told
    /// the tasks: then it has counted them.
    void OnAddUnits(int unitId, int count, int64_t readyAt = INT64_MAX);
    /// Counts a unit's new level for the tasks, or a hero's.
    void OnUnitUpgrade(int unitId, int level);
    void OnUserLevel(int level);
    void OnClanHelp(bool received, int slots);
    void OnGatesOpen(int count);
    void OnReplenish();

    // Popups. A popup's id is that of its task, negated when the task is done.

    const std::vector<int>& GetPopupsQueue() const { return m_popupQueue; }
    bool ShouldShowPopup(int popupId) const;
    /// The player has seen a task at this progress: its popup isn't needed any more. The server hears of it at once or
    /// within five seconds.
    void TaskShown(int taskId, int64_t shownProgress, bool sendNow, bool onlyIfPending);

    // Perks

    std::shared_ptr<Lib::PerkState> GetPerkState(int perkId) override;
    PerkIds GetPerks(bool orderOnly) override;
    /// What the perks of a type add together: 0.075 for 7.5%.
    float GetPerkMultiplier(Lib::PerkDescription::PerkType type);

    // Other players' perks

    /// Asks for a player's perks. The perks info signal brings them, unless another player is asked for meanwhile.
    void RequestCompareVillage(const std::string& userId);
    /// The perks of the village being visited.
    const std::shared_ptr<PerksInfo>& GetCurrentPerkInfo() const { return m_currentPerkInfo; }
    void SetCurrentPerkInfo(std::shared_ptr<PerksInfo> info) { m_currentPerkInfo = std::move(info); }

    // Signals

    /// The number of tasks to collect has changed; once for a burst of changes.
    Connectable<>& GetTaskDoneSignal() { return m_taskDone; }
    Connectable<int>& GetTaskPopupSignal() { return m_taskPopup; }
    Connectable<>& GetTaskFarmedConnection() { return m_taskFarmed; }
    /// Fired with each full list of tasks: event id, castle level, start of day and week, number of the week.
    Connectable<int, int, int64_t, int64_t, int>& GetBattlePassConnection() { return m_battlePass; }
    Connectable<>& GetResetConnection() { return m_reset; }
    /// The player wants to compare the visited village's perks with his own. Fired by the village's markers.
    Signal<>& GetPerksCompareSignal() { return m_perksCompare; }
    Signal<std::shared_ptr<PerksInfo>>& GetPerksInfoSignal() { return m_perksInfo; }

private:
    using Status = Lib::PerkTaskState::Status;
    using TaskIds = std::set<int>;
    /// What an event makes of a task's progress.
    using Rule = FunctionRef<int64_t(int64_t progress, const Lib::EventFilter& filter)>;

    // PerksManager.cpp
    void OnGotRequest(const JsonValue& answer);
    void OnGetCompareVillage(const JsonValue& answer);
    void ClearCache();
    void TaskStateLoaded(Lib::PerkTaskState& state) override;
    void UpdateTaskState(Lib::PerkTaskState& state);
    void OnStatusChanged(const Lib::PerkTaskState& state, Status oldStatus, const Lib::PerkTask& task, int tab);
    const TaskIds& Filed(Status status, int tab) const;
    int CountInPerkBook(Status status) const;
    void AnnounceDoneCounts();
    void InvalidateDoneCounts();
    void Defer(const char* key, float delay, void (PerksManager::*function)());

    // PerksManagerEvents.cpp
    void UpdateSubscription(const Lib::PerkTaskState& state, const Lib::PerkTask& task);
    void StartEvents();
    void OnEvent(Lib::EventType type, Lib::EventParams* params, Rule rule);
    void OnProgress(Lib::PerkTaskState& state, const Lib::PerkTask& task);

    // PerksManagerPopups.cpp
    void CheckPopup(Lib::PerkTaskState& state, int64_t target);
    void AddTempPerkPopups();
    void MarkShown(Lib::PerkTaskState& state);
    void SendTasksPopup();

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};
    std::map<Status, std::map<int, TaskIds>> m_filed; // and by tab
    std::map<Lib::EventType, TaskIds> m_counting;
    std::map<int, TaskList> m_tabLists; // those asked for
    std::map<int, int64_t> m_reports;   // progress by task, of the last batch that had any
    bool m_doneCountsFresh = false;
    int m_castleLevel = -1;
    int64_t m_toldAt = 0; // when the server last told a task
    int m_lastTab = 0;

    std::vector<int> m_popupCandidates; // found in this frame
    std::vector<int> m_popupQueue;
    std::map<int, int64_t> m_shownMarks; // progress by task, not sent yet

    std::string m_compareUserId;
    std::shared_ptr<PerksInfo> m_currentPerkInfo;

    SafeSignal<> m_taskDone;
    Signal<int> m_taskPopup;
    Signal<> m_taskFarmed;
    Signal<int, int, int64_t, int64_t, int> m_battlePass;
    Signal<> m_reset;
    Signal<> m_perksCompare;
    Signal<std::shared_ptr<PerksInfo>> m_perksInfo;
    ScopedConnection m_pushConnection;
    Subscriptions m_subscriptions;
};

inline PerksManager& Perks()
{
    return *Sl::Get<PerksManager>();
}
