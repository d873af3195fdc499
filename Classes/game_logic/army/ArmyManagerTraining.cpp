#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/Time.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include <algorithm>

namespace
{
constexpr int64_t c_cacheSeconds = 3;
/// An end that lies further back than this, in milliseconds, isn't trusted.
constexpr int64_t c_stale = 600'000;

const Lib::Boost* GetArmyBoost()
{
    return BoostTable().GetAnyBoostByScope(Lib::BoostScope::UnitHireTime);
}

void ReportTrained(const ArmyTypeInfo& list, int typeId, int count, int64_t readyAt = INT64_MAX)
{
    if (list.IsSpell())
        return;
    gc()->UnitCountChanged({UnitBreeder::FromBuilding, typeId, count, Buildings().GetFavoriteBarrack()});
    Perks().OnAddUnits(typeId, count, readyAt);
}
} // namespace

int64_t ArmyManager::GetCurrentTime() const
{
    return TimeMilliseconds() + m_timeOffset;
}

void ArmyManager::Update()
{
    const Announcer announcer(*this);
    if (m_cache.armyId > 0 && gc()->GetTimeLeft(m_cache.firstCommandTime) <= -c_cacheSeconds)
        Flush();
    CheckQueue();
    if (const int army = GetActiveArmyId())
        CheckArmyTime(Edit(army));
}

void ArmyManager::CheckArmyTime(Army& army)
{
    const int64_t now = GetCurrentTime();
    const auto isDueSince = [&](int64_t lateness) {
        const auto isDue = [&](int64_t end) { return end > 0 && now - end >= lateness; };
        return isDue(army.units.active.endTs) || isDue(army.spells.active.endTs);
    };
    m_catchingUp |= isDueSince(c_late);
    CheckTime(army, army.units);
    CheckTime(army, army.spells);
    if (!army.IsTraining())
        OnArmyFinished(army);

    // Only the server knows what held meanwhile: a boost may have ended, barracks opened, the other army begun.
    if (m_catchingUp && !isDueSince(0))
    {
        m_protocol->AddStateRequest(); // what was trained may have finished a task that pays
        RequestCake();
    }
}

/// Finishes at most one item.
void ArmyManager::CheckTime(Army& army, ArmyTypeInfo& list)
{
    const int typeId = list.active.typeId;
    const int64_t end = list.active.endTs;
    const int64_t lateness = GetCurrentTime() - end;
    if (typeId < 1 || lateness < 0)
        return;

    if (lateness > c_stale)
    {
        // Only the server can tell a long sleep from a clock that was put forward. Until it has, the item starts anew.
        list.active.endTs = 0;
        CheckNextQueueItem(army, list);
        m_protocol->AddStateRequest();
        return RequestCake();
    }

    const ArmyItemInfo item = list.Get(typeId);
    const bool trained = QX_ASSERT(item.Queued() > 0, "Wrong queued item %i in army %i", typeId, army.id);
    SetItem(army, list, typeId, {item.count, item.ready + trained, item.missing});
    CheckNextQueueItem(army, list);
    if (trained)
        ReportTrained(list, typeId, 1, end);
}

/// Another of the type in training, else the first type of the order that has one queued. False when none has.
bool ArmyManager::CheckNextQueueItem(Army& army, ArmyTypeInfo& list)
{
    const auto start = [&](int typeId) { return StartItem(army, list, typeId); };
    if (start(list.active.typeId) || std::ranges::any_of(list.GetOrder(), start))
        return true;
    list.active = {};
    return false;
}

/// Starts an item where the last one has ended, else now. While the other army trains it only takes its place.
bool ArmyManager::StartItem(Army& army, ArmyTypeInfo& list, int typeId)
{
    if (list.Get(typeId).Queued() <= 0)
        return false;
    LoggerDoLog(ILogger::Debug, "Army", "Item started: army %i, typeId %i, spell %i", army.id, typeId, list.IsSpell());
    const int64_t start = list.active.endTs > 0 ? list.active.endTs : GetCurrentTime();
    const int duration = ArmyTypeInfo::GetTrainingTime(typeId, list.IsSpell());
    const int64_t end = Other(army).IsTraining() ? 0 : start + m_boost.GetDuration(int64_t(duration) * 1000, start);
    list.active = {typeId, duration, end};
    SignalItemChanged(army, list, typeId);
    return true;
}

void ArmyManager::StartIfIdle(Army& army, ArmyTypeInfo& list)
{
    if (list.active.typeId <= 0 && !CheckNextQueueItem(army, list))
        TryStartAnotherArmy(army);
}

void ArmyManager::StartArmy(Army& army)
{
    for (ArmyTypeInfo* list : {&army.units, &army.spells})
    {
        list->active = {};
        CheckNextQueueItem(army, *list);
    }
}

void ArmyManager::TryStartAnotherArmy(const Army& army)
{
    if (!army.IsTraining() && Other(army).GetState() == ArmyState::Waiting)
        StartArmy(Other(army));
}

void ArmyManager::OnArmyFinished(const Army& army)
{
    TryStartAnotherArmy(army);
    if (Home().GetHomeSceneState() != HomeMapController::HomeSceneState::Shown)
        return;
    SoundHelper::GetDension()->PlaySound("sound/BarracksQueueCompleted.mp3");
    EventBus::Instance()->m_accelerationChanged.Call();
}

/// Sees to it that exactly one army trains while anything is queued.
void ArmyManager::CheckQueue(const char* complaint)
{
    auto& [first, second] = m_armies;
    Army& waiting = first.GetState() == ArmyState::Waiting ? first : second;
    if (!QX_ASSERT(!first.IsTraining() || !second.IsTraining(), "2 army queues at the same time. %s", complaint))
        second.units.active.endTs = second.spells.active.endTs = 0;
    else if (!QX_ASSERT(waiting.GetState() != ArmyState::Waiting || Other(waiting).IsTraining(),
                        "Army queue not started. %s", complaint))
        StartArmy(waiting);
}

int ArmyManager::GetActiveArmyId() const
{
    const auto training = std::ranges::find_if(m_armies, &Army::IsTraining);
    return training != m_armies.end() ? training->id : 0;
}

float ArmyManager::GetActiveItemProgress(int army, bool isSpell) const
{
    const ArmyTypeInfo::Active& active = List(army, isSpell).active;
    if (active.duration < 1 || active.endTs < 1)
        return 0;
    const float workLeft = float(m_boost.GetWork(GetCurrentTime(), active.endTs));
    return std::clamp(1 - workLeft / (float(active.duration) * 1000), 0.0f, 1.0f);
}

int ArmyManager::ArmyQueueFullTime(int army, bool isSpell) const
{
    const ArmyTypeInfo& list = List(army, isSpell);
    if (list.active.endTs < 1)
        return list.GetQueueTime() + list.active.duration;
    const int64_t now = GetCurrentTime();
    const int64_t unboostedEnd = now + m_boost.GetWork(now, list.active.endTs);
    return int(std::clamp<int64_t>(gc()->GetTimeLeft(unboostedEnd / 1000 + list.GetQueueTime()), 0, INT32_MAX / 2));
}

int ArmyManager::GetActiveQueueTime() const
{
    return std::max(GetActiveQueueTime(true), GetActiveQueueTime(false));
}

int ArmyManager::GetWait(int work) const
{
    return int(m_boost.GetDuration(int64_t(work) * 1000, GetCurrentTime()) / 1000);
}

int ArmyManager::GetActiveQueueTime(bool isSpell) const
{
    const int army = GetActiveArmyId();
    return army && List(army, isSpell).active.endTs > 0 ? ArmyQueueFullTime(army, isSpell) : 0;
}

int ArmyManager::GetAccelerateStarmoney(int army) const
{
    if (!GetArmy(army).IsTraining())
        return 0;
    return ShopController::TimeToStarmoney(ArmyQueueFullTime(army, true) + ArmyQueueFullTime(army, false));
}

ArmyManager::Status ArmyManager::Accelerate(int armyId, bool viaShop)
{
    const Announcer announcer(*this);
    Army& army = Edit(armyId);
    if (!army.IsTraining())
        return Status::NotRunning;
    const int price = GetAccelerateStarmoney(armyId);
    if (price < 1)
        return Status::NothingToDo;
    ResourceManager* resources = Sl::Get<ResourceManager>();
    const auto wanted = WantedContentPacker::Create(WantedActionType::AccelerateArmy, armyId);
    const auto again = [this, armyId] { Accelerate(armyId, true); };
    if (viaShop ? !Shop().CheckStarmoney(price, again, wanted) : resources->GetStarMoney() < price)
        return Status::NoResources;
    resources->AddStarMoney(-price);

    for (ArmyTypeInfo* list : {&army.units, &army.spells})
    {
        list->active = {};
        for (const int typeId : TypeIds(list->GetPresent()))
        {
            const ArmyItemInfo item = list->Get(typeId);
            if (item.Queued() <= 0)
                continue;
            SetItem(army, *list, typeId, {item.count, item.count, item.missing});
            ReportTrained(*list, typeId, item.Queued());
        }
    }
    OnArmyFinished(army);
    Flush();
    Send("accelerateArmyQueue", Args{{"armyId", army.id}});
    m_protocol->AddStateRequest(); // the server's clock may make another price of it
    return Status::Ok;
}

void ArmyManager::CheckBoost()
{
    const Lib::Boost* boost = GetArmyBoost();
    if (!boost || !QX_ASSERT(boost->modifierValue > 0, "Army boost %i stops the time", boost->id))
        return;
    if (!m_boostOrders.AreKnown())
        return;
    const bool wasRunning = GetBoostTimeLeft() > 0;
    m_boost = {Boosts().GetBoostFinish(boost->id) * 1000, boost->modifierValue};
    if (wasRunning && GetBoostTimeLeft() <= 0)
        RequestCake(); // the server knows of no boost, and what is in training was hurried by it
}

int64_t ArmyManager::GetBoostTimeLeft() const
{
    return gc()->GetTimeLeft(GetBoostEndTS());
}

ArmyManager::Status ArmyManager::BuyBoost(int consumableId)
{
    if (GetBoostTimeLeft() > 0)
        return Status::NothingToDo;
    const Lib::Boost* boost = GetArmyBoost();
    if (!boost || boost->cost < 1 || boost->modifierValue <= 0)
        return Status::NotAvailable;
    Flush();

    if (consumableId >= 1)
    {
        if (!Consumables().UseConsumable(consumableId, boost->id, true))
            return Status::NoResources;
    }
    else
    {
        const auto wanted =
            WantedContentPacker::Create(WantedActionType::BuyBoost, {{WantedParamType::Queue, boost->id}});
        const auto retry = WantedContentConsumer::CreatePermanentCallback([] { Armies().BuyBoost(-1); });
        if (!Shop().CheckResources({{c_resourceStarMoney, boost->cost}}, retry, wanted))
            return Status::NoResources;
        Boosts().BoostBuy(boost->id);
        Resources().AddStarMoney(-boost->cost);
    }
    m_boost = {GetCurrentTime() + int64_t(boost->duration) * 1000, boost->modifierValue};
    m_boostOrders.Expect();
    m_orders.Expect();
    RecalculateCurrentRunningItems();
    return Status::Ok;
}

void ArmyManager::RecalculateCurrentRunningItems()
{
    const int64_t now = GetCurrentTime();
    for (Army& army : m_armies)
    {
        for (ArmyTypeInfo* list : {&army.spells, &army.units})
        {
            if (list->active.endTs <= now)
                continue;
            list->active.endTs = now + m_boost.GetDuration(list->active.endTs - now, now);
            m_changedSinceRequest = true;
            SignalItemChanged(army, *list, list->active.typeId);
        }
    }
}
