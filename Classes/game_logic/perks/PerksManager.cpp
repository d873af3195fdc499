#include "game_logic/perks/PerksManager.h"

#include "common/network/PushClient.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <utility>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;
using Status = Lib::PerkTaskState::Status;

namespace
{
constexpr const char* c_listIdent = "perkTask_list";
constexpr const char* c_compareIdent = "getCompareVillage";

Status StatusOf(const Lib::PerkTaskState& state, const Lib::PerkTask& task, const Lib::PerksLib& perks)
{
    if (state.farmed)
        return Status::Farmed;
    if (!task.requirements.MeetsRequirements())
        return Status::Locked;
    if (state.progress >= task.progress)
        return Status::Done;
    return perks.GetPerkTaskTemplate(task.templateId)->special ? Status::InProgressSpecial : Status::InProgress;
}

/// 0: the task is filed nowhere.
int TabOf(const Lib::PerkTask& task, const Lib::PerksLib& perks)
{
    if (task.value > 0)
        return PerksManager::c_battlePassTab;
    const Lib::PerkDescription* perk = perks.GetPerkDescription(task.perk);
    return perk ? perk->tab : 0;
}
} // namespace

PerksManager::PerksManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_listIdent, this, &PerksManager::OnGotRequest);
    m_subscriptions.Add(c_compareIdent, this, &PerksManager::OnGetCompareVillage);
    m_pushConnection = pushClient->GetSignalForIdent("user.state").Connect([this](const JsonValue& message) {
        LoadFromJson(GetValue(message, "perkTask"));
    });
}

PerksManager::~PerksManager()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

/// A call that waits already stays as it is.
void PerksManager::Defer(const char* key, float delay, void (PerksManager::*function)())
{
    engine::Scheduler::instance().schedule([this, function](float) { (this->*function)(); }, this, 0, 0, delay, false,
                                           key);
}

void PerksManager::Reset()
{
    ClearCache();
    m_reset.Call();
    m_protocol->AddRequestToBatch(c_listIdent, "perkTask_list", false);
}

void PerksManager::RequestTasks()
{
    m_protocol->AddRequestToBatch(c_listIdent, "perkTask_update", false);
}

void PerksManager::ClearCache()
{
    m_perkStates.clear();
    m_perksOrder.reset();
    m_compareUserId.clear();
    m_tabLists.clear();
    m_popupQueue.clear();
    m_doneCountsFresh = false;
}

void PerksManager::OnGotRequest(const JsonValue& answer)
{
    if (answer.IsFalse()) // refused: what is known still holds
        return;
    if (!m_orders.AreKnown())
        return RequestTasks();
    m_taskStates.clear();
    m_filed.clear();
    m_counting.clear();
    m_tabLists.clear();
    m_perkStates.clear();
    m_popupQueue.clear();
    InvalidateDoneCounts();
    LoadFromJson(JsonHelper::IsArray(answer) ? answer : GetValue(answer, "perkTasks"));

    const JsonValue& pass = GetValue(answer, "battlePass");
    m_battlePass.Call(ReadInt<int>(GetValue(pass, "eventId")), ReadInt<int>(GetValue(pass, "battlePassTh")),
                      ReadInt<int64_t>(GetValue(pass, "lastDailyTs")), ReadInt<int64_t>(GetValue(pass, "lastWeekTs")),
                      ReadInt<int>(GetValue(pass, "lastWeek")));
}

void PerksManager::UpdateTaskState(Lib::PerkTaskState& state)
{
    const Lib::PerkTask* task = PerksTable().GetPerkTask(state.id);
    const Status oldStatus = std::exchange(state.status, task ? StatusOf(state, *task, PerksTable()) : Status::Unknown);
    if (!task)
        return;
    const int tab = TabOf(*task, PerksTable());
    if (state.status != oldStatus)
        OnStatusChanged(state, oldStatus, *task, tab);
    if (tab != c_battlePassTab && state.status != Status::Locked && state.status != Status::Farmed)
        CheckPopup(state, task->progress);
    m_tabLists.erase(tab);
}

void PerksManager::OnStatusChanged(const Lib::PerkTaskState& state, Status oldStatus, const Lib::PerkTask& task,
                                   int tab)
{
    if (tab != 0)
    {
        m_filed[oldStatus][tab].erase(state.id);
        m_filed[state.status][tab].insert(state.id);
        UpdateSubscription(state, task);
    }
    if (tab != c_battlePassTab)
    {
        m_perkStates.erase(task.perk);
        m_perksOrder.reset();
    }
    const auto concerns = [&](Status status) { return oldStatus == status || state.status == status; };
    if (concerns(Status::Done) || (tab == c_battlePassTab && concerns(Status::Farmed)))
        InvalidateDoneCounts();
}

void PerksManager::OnCastleUpdate()
{
    const int level = Buildings().GetCastleLevel();
    if (std::exchange(m_castleLevel, level) == level)
        return;
    const std::map<int, TaskIds> locked = m_filed[Status::Locked]; // refiling changes them
    for (const auto& [tab, ids] : locked)
    {
        for (const int id : ids)
            UpdateTaskState(m_taskStates.at(id));
    }
}

const PerksManager::TaskIds& PerksManager::Filed(Status status, int tab) const
{
    return utils::FindOrDefault(utils::FindOrDefault(m_filed, status), tab);
}

PerksManager::TaskList PerksManager::GetTasks(int tab)
{
    TaskList& list = m_tabLists[tab];
    if (list)
        return list;
    list = std::make_shared<TaskList::element_type>();
    for (const Status status : {Status::Done, Status::InProgressSpecial, Status::InProgress, Status::Locked})
    {
        for (const int id : Filed(status, tab))
        {
            list->push_back(std::make_shared<Lib::PerkTaskState>(m_taskStates.at(id)));
            if (status == Status::Locked)
                break;
        }
    }
    return list;
}

const Lib::PerkTaskState* PerksManager::GetTaskState(int taskId) const
{
    return utils::Find(m_taskStates, taskId);
}

void PerksManager::InvalidateDoneCounts()
{
    if (std::exchange(m_doneCountsFresh, false))
        Defer("PerksManager::GetDoneTaskCount", 0, &PerksManager::AnnounceDoneCounts);
}

void PerksManager::AnnounceDoneCounts()
{
    if (!std::exchange(m_doneCountsFresh, true))
        m_taskDone.Call();
}

int PerksManager::CountInPerkBook(Status status) const
{
    size_t count = 0;
    for (const auto& [tab, ids] : utils::FindOrDefault(m_filed, status))
        count += tab > 0 ? ids.size() : 0;
    return int(count);
}

int PerksManager::GetDoneTaskCount()
{
    AnnounceDoneCounts();
    return CountInPerkBook(Status::Done);
}

int PerksManager::GetDoneTaskTabCount(int tab)
{
    AnnounceDoneCounts();
    return int(Filed(Status::Done, tab).size());
}

int PerksManager::GetFarmedTaskCount()
{
    return CountInPerkBook(Status::Farmed);
}

int PerksManager::GetFarmedTaskTabCount(int tab)
{
    return int(Filed(Status::Farmed, tab).size());
}

int PerksManager::GetCurrentTab() const
{
    for (const int tab : {1, 2, 3})
    {
        if (!Filed(Status::Done, tab).empty())
            return tab;
    }
    return m_lastTab;
}

void PerksManager::FarmTask(int taskId)
{
    LoggerDoLog(ILogger::Debug, "PerksManager", "farm task id %d", taskId);
    if (const auto found = m_taskStates.find(taskId); found != m_taskStates.end())
    {
        found->second.farmed = true;
        UpdateTaskState(found->second);
    }
    m_orders.Send("perkTask_farm", Args{{"perkTaskId", taskId}});
    m_protocol->AddStateRequest();
    m_taskFarmed.Call();
}

std::shared_ptr<Lib::PerkState> PerksManager::GetPerkState(int perkId)
{
    const Lib::PerkDescription* perk = PerksTable().GetPerkDescription(perkId);
    if (perk && !m_perkStates.contains(perkId))
    {
        Lib::PerkState& state = EditPerkState(perkId);
        for (const int id : Filed(Status::Farmed, perk->tab))
        {
            if (const Lib::PerkTask* task = PerksTable().GetPerkTask(id); task && task->perk == perkId)
                state.value += task->perkValue;
        }
        CalculatePerkPower(state, perkId);
    }
    return PerksInfo::GetPerkState(perkId);
}

PerksInfo::PerkIds PerksManager::GetPerks(bool orderOnly)
{
    if (orderOnly && m_perksOrder)
        return m_perksOrder;
    const PerkIds ids = std::make_shared<std::vector<int>>();
    for (const auto& [id, perk] : PerksTable().GetPerkDescriptions())
        ids->push_back(id);
    CalculatePerksOrder(*ids, orderOnly);
    if (orderOnly)
        m_perksOrder = ids;
    return ids;
}

float PerksManager::GetPerkMultiplier(Lib::PerkDescription::PerkType type)
{
    int value = 0;
    for (const auto& [id, perk] : PerksTable().GetPerkDescriptions())
        value += perk.perkType == type ? GetPerkState(id)->value : 0;
    return float(value) / 1000;
}

void PerksManager::RequestCompareVillage(const std::string& userId)
{
    m_compareUserId = userId;
    if (!userId.empty())
        m_protocol->AddRequestToBatch(Args{{"userId", userId}}, c_compareIdent, "getUserVillage", false);
}

void PerksManager::OnGetCompareVillage(const JsonValue& answer)
{
    std::string userId;
    JsonHelper::ReadString(answer, "userId", userId);
    if (userId != m_compareUserId)
        return;
    m_compareUserId.clear();
    const auto perks = std::make_shared<VillagePerksInfo>();
    perks->LoadFromJson(GetValue(answer, "perkTasks"));
    m_perksInfo.Call(perks);
}

GAME_MANAGER(PerksManager);
GAME_SYNC(PerkTasks, [] { Perks().Reset(); });
GAME_STATE_PART("perkTask", [](const JsonValue& answer) { Perks().LoadFromJson(GetValue(answer, "perkTask")); });
