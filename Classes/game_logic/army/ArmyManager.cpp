#include "game_logic/army/ArmyManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/WantedContent.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"

#include <algorithm>
#include <rapidjson/document.h>
#include <utility>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace
{
constexpr const char* c_updateTimer = "ArmyManager:Update";
constexpr float c_updateInterval = 0.25f;
constexpr const char* c_armiesIdent = "getCake";
constexpr const char* c_commandIdent = "armyCommand";

/// Visits the units or the spells of a part of an army's answer.
void ForEachItem(const JsonValue& part, const ArmyTypeInfo& list, FunctionRef<void(int typeId, int amount)> visit)
{
    constexpr int c_largestAmount = 100'000; // keeps all sums within their types
    JsonHelper::EnumerateArr(part, list.IsSpell() ? "spells" : "units", [&](uint64_t, const JsonValue& item) {
        int typeId = 0;
        int64_t amount = 0;
        if (ReadInt(item, "id", typeId) && ReadInt(item, "amount", amount) &&
            QX_ASSERT(amount >= 0 && amount <= c_largestAmount, "[Army] Bad amount of type %i", typeId) && typeId > 0)
            visit(typeId, int(amount));
    });
}

/// What the preset doesn't name is ignored.
void ParseList(const JsonValue& army, ArmyTypeInfo& list)
{
    std::vector<int> order;
    std::map<int, ArmyItemInfo> items;
    ForEachItem(GetValue(army, "preset"), list, [&](int typeId, int amount) {
        if (items.insert_or_assign(typeId, ArmyItemInfo{.missing = amount}).second)
            order.push_back(typeId);
    });
    ForEachItem(GetValue(army, "ready"), list, [&](int typeId, int amount) {
        if (const auto item = items.find(typeId); item != items.end())
            item->second = {amount, amount, item->second.missing - amount};
    });

    const JsonValue& queue = GetValue(army, "queue");
    ForEachItem(queue, list, [&](int typeId, int amount) {
        const auto item = items.find(typeId);
        if (item == items.end() || amount == 0)
            return;
        item->second.count += amount;
        item->second.missing -= amount;
        if (list.active.typeId > 0)
            return;
        const auto end = ReadInt<int64_t>(GetValue(queue, list.IsSpell() ? "tsSpellEnd" : "tsUnitEnd"));
        list.active = {typeId, ArmyTypeInfo::GetTrainingTime(typeId, list.IsSpell()),
                       std::clamp<int64_t>(end, 0, INT64_MAX / 2000) * 1000};
    });

    for (const int typeId : order)
    {
        ArmyItemInfo& item = items[typeId];
        if (!QX_ASSERT(item.missing >= 0, "[Army] Army has not enough items of type %i", typeId))
            item.missing = 0;
        list.Set(typeId, item);
    }
}

void UpdateBarracks()
{
    const auto map = Home().GetHomeMap();
    const std::set<int> barracks = Buildings().GetActiveBarracks(); // listeners may change them
    if (!map)
        return;
    for (const int serverId : barracks)
        map->UpdateBuildingState(serverId);
}
} // namespace

ArmyManager::ArmyManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_armiesIdent, this, &ArmyManager::OnGotCake);
    m_subscriptions.Add(c_commandIdent, this, &ArmyManager::OnCommandAnswered);
    const auto tick = [this](float) {
        Update();
        return false;
    };
    ScheduleUntil(tick, this, c_updateInterval, 0, c_updateTimer);
}

ArmyManager::~ArmyManager()
{
    Unschedule(c_updateTimer, this);
}

void ArmyManager::Reset()
{
    m_awaitingFirstState = false;
    m_lastAutoReplenish.reset();
    RequestCake();
}

void ArmyManager::RequestCake()
{
    if (m_awaitingFirstState)
        return;
    Flush();
    m_protocol->AddRequestToBatch(c_armiesIdent, "getCake", false);
    m_changedSinceRequest = m_catchingUp = false;
}

void ArmyManager::Send(const char* command, const JVal& args)
{
    m_orders.Send(command, args, c_commandIdent);
}

/// A command that the server refuses was carried out here already: only its count puts armies and resources right.
void ArmyManager::OnCommandAnswered(const JsonValue& answer)
{
    if (!answer.IsFalse())
        return;
    m_protocol->AddStateRequest();
    RequestCake();
}

void ArmyManager::OnGotCake(const JsonValue& answer)
{
    const Announcer announcer(*this);
    m_awaitingFirstState = false;
    m_timeOffset = Sl::Get<TimeManager>()->GetTime(0) * 1000 - TimeMilliseconds();
    CheckBoost();
    Flush();
    if (!m_orders.AreKnown())
        return RequestCake();

    m_autoReplenish = false;
    m_armies = {Army{1}, Army{2}};
    for (const char* name : {"army1", "army2"})
        ParseArmy(GetValue(answer, name));
    for (const Army& army : m_armies)
        SignalReset(army);
    CheckQueue("Bad queue state from server");
    ReportAllUnitsChanged();
    if (m_changedSinceRequest)
        RequestCake(); // this answer lacks what was trained or lost while it was on its way
}

void ArmyManager::ParseArmy(const JsonValue& value)
{
    int id = 0;
    if (!ReadInt(value, "armyId", id))
        return;
    LogJsonValue(value);
    ParseList(value, Edit(id).spells);
    ParseList(value, Edit(id).units);
    JsonHelper::DoForVal(value, "autoReplenish",
                         [this](const JsonValue& on) { m_autoReplenish = JsonHelper::ReadBool(on); });
}

void ArmyManager::OnBarracksCompleted()
{
    const Announcer announcer(*this);
    for (const Army& army : m_armies)
    {
        if (army.HaveReplenish())
            SignalReset(army); // for the time that replenishing takes
    }
}

bool ArmyManager::HaveArmy() const
{
    return std::ranges::any_of(m_armies, [](const Army& army) {
        return army.units.GetReadyCapacity() > 0 || army.spells.GetReadyCapacity() > 0;
    });
}

bool ArmyManager::ArmyIncomplete(int army) const
{
    const auto* rules = Lib::Loc::Get<Lib::ArmyLib>();
    if (army > 1 && !rules->GetSecondArmyRequirement().MeetsRequirements())
        return false;
    const auto fillsLessThan = [&](float part, bool isSpell) {
        return GetCurrentCapacity(army, isSpell) < int(part * float(GetFullCapacity(isSpell)));
    };
    return HaveReplenish(army) || fillsLessThan(rules->GetIncompleteUnitsPart(), false) ||
           fillsLessThan(rules->GetIncompleteSpellsPart(), true);
}

int ArmyManager::GetFullCapacity(bool isSpell)
{
    const BuildingManager* buildings = Sl::Get<BuildingManager>();
    return isSpell ? buildings->GetSpellSlots() : buildings->GetUnitSlots();
}

void ArmyManager::SetItem(Army& army, ArmyTypeInfo& list, int typeId, const ArmyItemInfo& item)
{
    m_changedSinceRequest = true;
    if (list.Set(typeId, item))
        SignalReset(army);
    else
        SignalItemChanged(army, list, typeId);
}

void ArmyManager::SignalItemChanged(const Army& army, const ArmyTypeInfo& list, int typeId)
{
    ArmyChanges& changes = m_changes[army.id > 1];
    (list.IsSpell() ? changes.spells : changes.units).insert(typeId);
}

void ArmyManager::Collect()
{
    bool unitsChanged = false;
    bool spellsChanged = false;
    for (const int army : {1, 2})
    {
        const ArmyChanges changes = std::exchange(m_changes[army > 1], {}); // listeners may give commands
        unitsChanged |= changes.reset || !changes.units.empty();
        spellsChanged |= !changes.spells.empty();
        if (changes.reset)
        {
            m_armyReset.Call(army);
            continue;
        }
        for (const int typeId : changes.units)
            m_itemChanged.Call(army, false, typeId);
        for (const int typeId : changes.spells)
            m_itemChanged.Call(army, true, typeId);
    }
    if (unitsChanged)
        UpdateBarracks();
    if (unitsChanged || spellsChanged)
        m_changed.Call();
}

void ArmyManager::ReportAllUnitsChanged()
{
    gc()->UnitCountChanged({.kind = UnitBreeder::AllChanged, .unitId = -1, .count = -1});
}

GAME_MANAGER(ArmyManager);
GAME_SYNC(Armies, [] { Armies().Reset(); });
