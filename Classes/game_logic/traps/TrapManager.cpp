#include "game_logic/traps/TrapManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

using engine::Scheduler;
using Charge = Lib::TrapLib::Data;

namespace
{
constexpr const char* c_getCharges = "boost_getTrapCharges";
constexpr const char* c_getQueue = "boost_getArmoryQueue";
constexpr const char* c_buyOut = "boost_accelerateTrapCharge";

const Charge* FindCharge(int chargeId)
{
    return Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(chargeId);
}

/// Null after a report when there is none.
const Charge* GetCharge(int chargeId)
{
    const Charge* charge = FindCharge(chargeId);
    QX_ASSERT(charge, "Unknown trap charge id(%d)", chargeId);
    return charge;
}

const ResourceMap& CostOf(const Charge& charge)
{
    return charge.GetCostForTHLevel(Buildings().GetCastleLevel());
}

/// A property of charges, summed over so many of each; unknown ones count for nothing.
int64_t Sum(const TrapManager::Amounts& amounts, int32_t Charge::*property)
{
    int64_t sum = 0;
    for (const auto& [id, amount] : amounts)
    {
        if (const Charge* charge = FindCharge(id))
            sum += int64_t(amount) * charge->*property;
    }
    return sum;
}

Args ChargeArgs(int chargeId, int amount)
{
    return Args{{"boostId", chargeId}, {"amount", amount}};
}
} // namespace

TrapManager::TrapManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_getCharges, this, &TrapManager::OnGotTrapCharges);
    m_subscriptions.Add(c_getQueue, this, &TrapManager::OnGotArmoryQueue);
    m_subscriptions.Add(c_buyOut, [this](const JsonValue& answer) {
        if (answer.IsFalse())
            RequestArmoryQueue(); // it was emptied in advance
    });
}

TrapManager::~TrapManager()
{
    Scheduler::instance().unscheduleAll(this);
}

// The store

void TrapManager::RequestTrapCharges()
{
    m_trapChargesRequested = true;
    m_protocol->AddRequestToBatch(c_getCharges, c_getCharges, false);
}

void TrapManager::OnGotTrapCharges(const JsonValue& answer)
{
    m_trapChargesRequested = false;
    if (!m_orders.AreKnown())
        return RequestTrapCharges();
    m_charges.clear();
    JsonHelper::EnumerateObj(answer, "charges", [this](const char* name, const JsonValue& amount) {
        if (const int id = utils::string::toNumber<int>(name); id > 0)
            m_charges[id] = JsonHelper::ReadInt<int>(amount);
    });
    OnStoreChanged();
}

void TrapManager::OnStoreChanged()
{
    m_usedSlots.reset();
    m_amountChanged.Call();
}

int TrapManager::GetChargeAmount(int chargeId) const
{
    return utils::FindOrDefault(m_charges, chargeId);
}

int TrapManager::GetUsedSlots() const
{
    if (!m_usedSlots)
        m_usedSlots = int(Sum(m_charges, &Charge::capacity));
    return *m_usedSlots;
}

int TrapManager::GetMaxSlots() const
{
    return Buildings().GetTrapChargesSlots();
}

void TrapManager::RequestDeleteCharges(const Amounts& charges)
{
    for (const auto [id, amount] : Amounts(charges)) // a copy: they may be the store itself
    {
        if (!QX_ASSERT(amount >= 0 && m_charges.contains(id) && m_charges[id] >= amount, "wrong charge to delete"))
            continue;
        if ((m_charges[id] -= amount) == 0)
            m_charges.erase(id);
        m_orders.Send("boost_destroyTrapCharge", ChargeArgs(id, amount));
    }
    OnStoreChanged();
}

// The traps

int TrapManager::GetTrapCharge(int serverId) const
{
    return std::max(utils::FindOrDefault(m_chargedTraps, serverId), 0);
}

int TrapManager::GetChargedTrapsAmount() const
{
    return int(std::ranges::count_if(m_chargedTraps, [](const auto& trap) { return trap.second > 0; }));
}

void TrapManager::ChargeTrap(int serverId, int chargeId)
{
    if (std::exchange(m_chargedTraps[serverId], chargeId) != chargeId)
        m_trapChargeChanged.Call(serverId);
}

void TrapManager::SetTrapsCharges(const ChargedTraps& traps)
{
    m_chargedTraps = traps;
    m_fullTrapTypes.clear();
    m_trapChargeChanged.Call(-1);
    if (!m_trapChargesRequested)
        RequestTrapCharges();
}

void TrapManager::UpdateTrapsCharges(const ChargedTraps& traps)
{
    bool hasTaken = false; // a trap that the server has finished at once fills itself from the store
    for (const auto& [serverId, chargeId] : traps)
    {
        if (chargeId < 1)
            m_fullTrapTypes.clear();
        hasTaken |= chargeId > 0 && GetTrapCharge(serverId) < 1;
        ChargeTrap(serverId, chargeId);
    }
    if (hasTaken && !m_trapChargesRequested)
        RequestTrapCharges();
}

void TrapManager::OnTrapCompleted(const GameBuilding* trap)
{
    const int serverId = trap->GetServerId();
    const Lib::TrapLib::Charges* kinds = Lib::Loc::Get<Lib::TrapLib>()->GetChargesForBuilding(trap->GetTypeId());
    if (m_chargedTraps[serverId] > 0 || !kinds || kinds->empty())
        return;

    const auto best = std::find_if(kinds->rbegin(), kinds->rend(),
                                   [this](const auto& charge) { return GetChargeAmount(charge->boostId) > 0; });
    if (best != kinds->rend())
    {
        --m_charges[(*best)->boostId];
        OnStoreChanged();
        ChargeTrap(serverId, (*best)->boostId);
    }
    else if (trap->GetLevel() <= 1)
        ChargeTrap(serverId, kinds->front()->boostId);
    else
        m_fullTrapTypes.erase(trap->GetTypeId());
}

bool TrapManager::AutoChargeTraps(int chargeId)
{
    const Charge* charge = FindCharge(chargeId);
    if (!QX_ASSERT(charge, "Unknown charge %d", chargeId) || m_fullTrapTypes.contains(charge->buildingId))
        return false;
    for (const BuildingInfo& trap : Buildings().GetBuildingsOfType(charge->buildingId))
    {
        if (trap.IsCompleted() && m_chargedTraps[trap.GetId()] < 1)
        {
            ChargeTrap(trap.GetId(), chargeId);
            return true;
        }
    }
    m_fullTrapTypes.insert(charge->buildingId);
    return false;
}

// The armory's queue

void TrapManager::RequestArmoryQueue()
{
    m_protocol->AddRequestToBatch(c_getQueue, c_getQueue, false);
}

void TrapManager::OnGotArmoryQueue(const JsonValue& answer)
{
    SendDiff();
    if (!m_orders.AreKnown())
        return RequestArmoryQueue();
    const bool wasIdle = IsQueueEmpty();
    ClearQueue();
    JsonHelper::EnumerateArr(answer, "armoryQueue", [this](uint64_t, const JsonValue& armory) {
        JsonHelper::ReadInt(armory, "iterationEndTime", m_iterationEndTimestamp);
        JsonHelper::EnumerateArr(armory, "queue", [this](uint64_t, const JsonValue& entry) {
            int id = 0;
            const int amount = JsonHelper::ReadInt<int>(JsonHelper::GetValue(entry, "amount"));
            if (JsonHelper::ReadInt(entry, "id", id) && QX_ASSERT(amount > 0, "Broken queue") &&
                m_queueAmounts.emplace(id, amount).second)
                m_queue.push_back(id);
        });
    });
    if (IsQueueEmpty())
        m_iterationEndTimestamp = 0;
    else if (wasIdle)
        StartTimer();
    m_queueChanged.Call();
}

void TrapManager::StartTimer()
{
    const auto step = [this](float elapsed) {
        Update(elapsed);
        if (IsQueueEmpty())
            Scheduler::instance().unscheduleAll(this);
    };
    Scheduler::instance().restart(step, this, 1, Scheduler::Forever, 0, false, "update");
}

int TrapManager::GetInQueueAmount(int chargeId) const
{
    return utils::FindOrDefault(m_queueAmounts, chargeId);
}

int TrapManager::GetSlotsInQueue() const
{
    return int(Sum(m_queueAmounts, &Charge::capacity));
}

int64_t TrapManager::GetFullTimestamp() const
{
    if (IsQueueEmpty())
        return 0;
    const Charge* head = FindCharge(m_queue.front());
    return m_iterationEndTimestamp - (head ? head->createTime : 0) + Sum(m_queueAmounts, &Charge::createTime);
}

void TrapManager::AddCharge(int chargeId)
{
    const Charge* charge = GetCharge(chargeId);
    if (!charge)
        return;
    const int taken = GetUsedSlots() + GetSlotsInQueue();
    if (!QX_ASSERT(taken + charge->capacity <= GetMaxSlots(),
                   "Capacity is full (%d / %d). Cant create charge id(%d) with capacity %d", GetMaxSlots(), taken,
                   chargeId, charge->capacity))
        return;
    const ResourceMap& cost = CostOf(*charge);
    if (!QX_ASSERT(!cost.empty(), "Free trap charge id(%d)", chargeId))
        return;
    auto* resources = Sl::Get<ResourceManager>();
    if (!QX_ASSERT(resources->CheckResources(cost),
                   "TrapManager::AddCharge: Not enough resources to create trap charge (%d).", chargeId))
    {
        gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
        return;
    }

    resources->RemoveResources(cost);
    NoteChange(chargeId, 1);
    if (IsQueueEmpty())
    {
        m_iterationEndTimestamp = gc()->GetTime(charge->createTime);
        SendDiff();
        StartTimer();
        m_diffCountdown = charge->createTime - 1; // what follows must reach the server before its queue runs dry
    }
    if (++m_queueAmounts[chargeId] > 1)
    {
        m_queueChargeAdded.Call(chargeId);
        return;
    }
    m_queue.push_back(chargeId);
    m_queueChanged.Call();
}

bool TrapManager::CancelCharge(int chargeId)
{
    const Charge* charge = GetCharge(chargeId);
    if (!charge || !QX_ASSERT(m_queueAmounts.contains(chargeId), "Cant find charge(%d) in queue for cancel", chargeId))
        return false;

    const bool isLast = GetInQueueAmount(chargeId) == 1;
    const bool isBeingCrafted = isLast && chargeId == m_queue.front();
    if (!isBeingCrafted)
        Dequeue(chargeId);
    else if (!CancelCrafting())
        return false;

    NoteChange(chargeId, -1);
    if (isBeingCrafted)
        SendDiff();
    Resources().AddResources(CostOf(*charge));
    if (isLast)
        m_queueChanged.Call();
    return !isLast;
}

/// False when it is too late: the server would have finished the charge before it hears of this.
bool TrapManager::CancelCrafting()
{
    if (gc()->GetTimeLeft(m_iterationEndTimestamp) <= 1)
    {
        Update(0);
        return false;
    }
    Dequeue(m_queue.front());
    if (StartNext(gc()->GetTime(0)))
        return true;
    m_diff.clear();
    return false;
}

/// Lets the first in the queue begin, if there is one. False when the rules don't know it: the queue is then dropped
/// and asked for again.
bool TrapManager::StartNext(int64_t start)
{
    m_iterationEndTimestamp = 0;
    if (IsQueueEmpty())
        return true;
    const Charge* next = GetCharge(m_queue.front());
    if (next)
    {
        m_iterationEndTimestamp = start + next->createTime;
        return true;
    }
    ClearQueue();
    RequestArmoryQueue();
    return false;
}

void TrapManager::Dequeue(int chargeId)
{
    if (--m_queueAmounts[chargeId] > 0)
        return;
    m_queueAmounts.erase(chargeId);
    std::erase(m_queue, chargeId);
}

void TrapManager::ClearQueue()
{
    m_queue.clear();
    m_queueAmounts.clear();
    m_iterationEndTimestamp = 0;
}

void TrapManager::NoteChange(int chargeId, int amount)
{
    const auto noted = std::ranges::find(m_diff, chargeId, &TrapChargeEntry::id);
    if (noted != m_diff.end())
        noted->amount += amount;
    else
        m_diff.push_back({chargeId, amount});
}

void TrapManager::SendDiff()
{
    for (const auto& [id, amount] : std::exchange(m_diff, {}))
    {
        if (amount == 0)
            continue;
        m_orders.Send(amount > 0 ? "boost_craftTrapCharge" : "boost_cancelTrapCharge",
                      ChargeArgs(id, std::abs(amount)));
    }
    m_diffCountdown = 0;
}

/// Whether it went into the store, for want of an empty trap.
bool TrapManager::Deliver(int chargeId)
{
    if (AutoChargeTraps(chargeId))
        return false;
    ++m_charges[chargeId];
    m_usedSlots.reset();
    return true;
}

void TrapManager::Update(float elapsed)
{
    if (m_diffCountdown == 1)
        SendDiff();
    else if (elapsed > 0.9f && m_diffCountdown > 1)
        --m_diffCountdown;

    const size_t kinds = m_queue.size();
    bool stored = false;
    while (!IsQueueEmpty() && m_iterationEndTimestamp > 0 && gc()->GetTimeLeft(m_iterationEndTimestamp) <= 0)
    {
        const int done = m_queue.front();
        Dequeue(done);
        const bool goesOn = StartNext(m_iterationEndTimestamp);
        stored |= Deliver(done);
        if (!goesOn)
            RequestTrapCharges();
    }
    if (stored)
        OnStoreChanged();
    if (m_queue.size() != kinds)
        m_queueChanged.Call();
}

int TrapManager::GetQueueBuyOutCost()
{
    if (IsQueueEmpty())
        return 0;
    const int64_t left = gc()->GetTimeLeft(GetFullTimestamp());
    if (left >= 0)
        return ShopController::TimeToStarmoney(left);
    Update(0);
    return 0;
}

void TrapManager::BuyoutQueue()
{
    if (IsQueueEmpty())
        return;
    const int cost = GetQueueBuyOutCost();
    auto* resources = Sl::Get<ResourceManager>();
    if (!QX_ASSERT(resources->GetStarMoney() >= cost, "Not enought starmoney. %d needed / got %d", cost,
                   int(resources->GetStarMoney())))
    {
        gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
        return;
    }

    resources->AddStarMoney(-cost);
    SendDiff();
    const std::vector<int32_t> order = m_queue; // that in which the server fills the traps
    const Amounts amounts = m_queueAmounts;
    ClearQueue();
    for (const int id : order)
    {
        for (int i = 0, count = FindCharge(id) ? amounts.at(id) : 0; i < count; ++i)
            Deliver(id);
    }
    m_orders.Send(c_buyOut);
    m_protocol->AddStateRequest();
    m_queueChanged.Call();
    OnStoreChanged();
}

GAME_MANAGER(TrapManager);
GAME_SYNC(TrapCharges, [] { Traps().RequestTrapCharges(); });
GAME_SYNC(ArmoryQueue, [](wiring::Sync sync) {
    auto* traps = Sl::Get<TrapManager>();
    if (sync == wiring::Sync::Whole || !traps->IsQueueEmpty())
        traps->RequestArmoryQueue();
});
