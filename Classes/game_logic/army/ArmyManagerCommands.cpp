#include "common/utils/Logger.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"

#include <algorithm>
#include <utility>

using Status = ArmyManager::Status;

namespace
{
void Add(ResourceMap& sum, const ResourceMap& cost, int times = 1)
{
    for (const auto& [resourceId, amount] : cost)
        sum[resourceId] += amount * times;
}

/// An empty list is left out.
template <class Pairs>
void AddItems(JVal& args, const char* name, const Pairs& amounts)
{
    if (amounts.empty())
        return;
    JVal items(rapidjson::kArrayType);
    for (const auto& [typeId, amount] : amounts)
        JsonHelperWrite::PushBack(items, Args{{"typeId", typeId}, {"amount", amount}});
    JsonHelperWrite::AddField(args, name, std::move(items));
}

Args MissingItemsOf(const Army& army)
{
    Args args{{"armyId", army.id}};
    for (const ArmyTypeInfo* list : {&army.units, &army.spells})
    {
        std::vector<std::pair<int, int>> missing;
        for (const int typeId : list->GetReplenish())
            missing.emplace_back(typeId, list->Get(typeId).missing);
        AddItems(args, list->IsSpell() ? "spells" : "units", missing);
    }
    return args;
}
} // namespace

void ArmyManager::Cache(CacheType type, const Army& army, int typeId, bool isSpell)
{
    if (type != m_cache.type || army.id != m_cache.armyId)
    {
        Flush();
        m_cache = {.type = type, .armyId = army.id, .firstCommandTime = gc()->GetTime(0)};
    }
    ++(isSpell ? m_cache.spells : m_cache.units)[typeId];
}

void ArmyManager::Flush()
{
    constexpr const char* c_calls[] = {"enqueueArmyItem", "removeArmyItems", "removeFromArmyPreset"};
    if (m_cache.armyId <= 0)
        return;
    const CommandCache cache = std::exchange(m_cache, {});
    LoggerDoLog(ILogger::Debug, "Army", "Army %i flushed", cache.armyId);
    Args args{{"armyId", cache.armyId}};
    AddItems(args, "spells", cache.spells);
    AddItems(args, "units", cache.units);
    Send(c_calls[size_t(cache.type)], args);
    Add(PaidInBatch(), cache.paid);
    // By the server's clock a removed item may have been ready, and refund less. A record asked for earlier in the
    // batch lacks the payment.
    if (cache.type == CacheType::RemoveItems || m_protocol->HaveIdentInBatch("info"))
        m_protocol->AddStateRequest();
}

void ArmyManager::FlushRefunds()
{
    if (m_cache.type == CacheType::RemoveItems)
        Flush();
}

ResourceMap& ArmyManager::PaidInBatch()
{
    if (m_batchPayments.batchNumber != m_protocol->GetBatchNumber())
        m_batchPayments = {m_protocol->GetBatchNumber(), {}};
    return m_batchPayments.paid;
}

void ArmyManager::KeepUnsentPayments(GameInfo& told)
{
    if (!m_cache.paid.empty())
        Flush();
    for (const auto& [id, amount] : PaidInBatch())
    {
        // An amount that the server hasn't named is still the one counted here.
        if (told.GetResource(id) != gc()->GetGameInfo().GetResource(id))
            told.SetResource(id, std::max<int64_t>(told.GetResource(id) - amount, 0));
        m_protocol->AddStateRequest();
    }
}

ResourceMap ArmyManager::GetCost(int typeId, bool isSpell)
{
    if (!isSpell)
        return utils::gift::ResourceMapFromFlat(Units().GetHireCost(typeId));
    const Lib::Spell::Level* level = Spells().GetSpellLevelInfo(typeId);
    return utils::gift::ResourceMapFromFlat(level ? level->cost() : nullptr);
}

Status ArmyManager::CanEnqueue(const Army& army, int typeId, bool isSpell) const
{
    const auto* buildings = Lib::Loc::Get<Lib::BuildingLib>();
    const auto* unlock =
        isSpell ? buildings->GetSpellProductionUnlock(typeId) : buildings->GetUnitProductionUnlock(typeId);
    if (!unlock || Buildings().GetBuildingsCountOfTypeCache(unlock->buildingType(), unlock->buildingLevel()) < 1)
    {
        LoggerDoLog(ILogger::Warning, "Army", "No building trains type %i, spell %i", typeId, isSpell);
        return Status::NotAvailable;
    }
    if (army.HaveReplenish())
        return Status::HasMissing;
    const ArmyTypeInfo& list = army.GetTypeInfo(isSpell);
    const int typeLimit = isSpell ? ArmyTable().GetSpellsCountLimit() : ArmyTable().GetUnitsCountLimit();
    if (!list.Has(typeId) && int(list.GetPresent().size()) >= typeLimit)
        return Status::TypeLimit;
    return list.GetCurrentCapacity() + GetCapacity(typeId, isSpell) > GetFullCapacity(isSpell) ? Status::NoCapacity
                                                                                               : Status::Ok;
}

/// Pays the cost. With a function to resume, the shop offers what the player lacks, and the function waits until he has
/// bought it, whatever else he orders meanwhile.
bool ArmyManager::Pay(const ResourceMap& cost, WantedActionType action, int wantedId, std::function<void()> resume)
{
    if (resume)
    {
        ShopController& shop = Shop();
        auto consumer = std::make_unique<WantedContentConsumer>();
        consumer->SetCallback(std::move(resume));
        const auto wanted = WantedContentPacker::Create(action, wantedId);
        if (!shop.CheckResources(cost, consumer->GetCallback(), wanted))
        {
            if (!shop.IsBuyingResources())
                m_consumer = std::move(consumer);
            return false;
        }
    }
    ResourceManager* resources = Sl::Get<ResourceManager>();
    if (!resources->CheckResources(cost))
        return false;
    resources->RemoveResources(cost);
    return true;
}

Status ArmyManager::Enqueue(int armyId, int typeId, bool isSpell, bool viaShop)
{
    const Announcer announcer(*this);
    Army& army = Edit(armyId);
    if (const Status status = CanEnqueue(army, typeId, isSpell); status != Status::Ok)
        return status;
    const std::function<void()> resume = [=, this] { Enqueue(armyId, typeId, isSpell, false); };
    const ResourceMap cost = GetCost(typeId, isSpell);
    if (!Pay(cost, isSpell ? WantedActionType::CreateSpell : WantedActionType::TrainUnit, typeId,
             viaShop ? resume : nullptr))
        return Status::NoResources;

    ArmyTypeInfo& list = army.GetTypeInfo(isSpell);
    ArmyItemInfo item = list.Get(typeId);
    ++item.count;
    SetItem(army, list, typeId, item);
    Cache(CacheType::EnqueueItems, army, typeId, isSpell);
    Add(m_cache.paid, cost);
    if (item.count == 1 || list.active.typeId <= 0)
        Flush(); // a call lists its types by id, and the server has to learn their order and which one begins
    StartIfIdle(army, list);
    if (list.active.endTs > 0 && GetCurrentTime() > list.active.endTs + c_late)
        RequestCake(); // the clock is still catching up, and would count this item into time that has passed
    return Status::Ok;
}

Status ArmyManager::Remove(int armyId, int typeId, bool isSpell)
{
    const Announcer announcer(*this);
    Army& army = Edit(armyId);
    ArmyTypeInfo& list = army.GetTypeInfo(isSpell);
    ArmyItemInfo item = list.Get(typeId);
    if (item.count < 1)
        return Status::NothingToDo;

    const bool wasReady = item.Queued() == 0;
    --item.count;
    item.ready -= wasReady;
    SetItem(army, list, typeId, item);
    Cache(CacheType::RemoveItems, army, typeId, isSpell);
    if (typeId == list.active.typeId && item.Queued() == 0)
    {
        list.active = {};
        StartIfIdle(army, list);
        Flush();
    }

    const float share = wasReady ? ArmyTable().GetReturnResources() : 1;
    for (const auto& [resourceId, amount] : GetCost(typeId, isSpell))
        Resources().AddResource(resourceId, int64_t(share * float(amount)));
    ReportAllUnitsChanged();
    return Status::Ok;
}

Status ArmyManager::RemoveReplenish(int armyId, int typeId, bool isSpell)
{
    const Announcer announcer(*this);
    Army& army = Edit(armyId);
    ArmyTypeInfo& list = army.GetTypeInfo(isSpell);
    ArmyItemInfo item = list.Get(typeId);
    if (item.missing < 1)
        return Status::NothingToDo;

    --item.missing;
    SetItem(army, list, typeId, item);
    Cache(CacheType::RemoveFromPreset, army, typeId, isSpell);
    if (!army.HaveReplenish())
        Flush();
    return Status::Ok;
}

Status ArmyManager::ClearReplenish(int armyId)
{
    const Announcer announcer(*this);
    Army& army = Edit(armyId);
    if (!army.HaveReplenish())
        return Status::NothingToDo;

    Flush();
    Send("removeFromArmyPreset", MissingItemsOf(army));
    for (ArmyTypeInfo* list : {&army.units, &army.spells})
    {
        for (const int typeId : TypeIds(list->GetReplenish()))
            SetItem(army, *list, typeId, {list->Get(typeId).count, list->Get(typeId).ready, 0});
    }
    return Status::Ok;
}

ResourceMap ArmyManager::GetReplenishResources(int army) const
{
    ResourceMap cost;
    for (const bool isSpell : {false, true})
    {
        const ArmyTypeInfo& list = List(army, isSpell);
        for (const int typeId : list.GetReplenish())
            Add(cost, GetCost(typeId, isSpell), list.Get(typeId).missing);
    }
    return cost;
}

int ArmyManager::GetReplenishTime(int army) const
{
    return std::max(GetReplenishTime(army, false), GetReplenishTime(army, true));
}

void ArmyManager::QueueMissing(Army& army)
{
    for (ArmyTypeInfo* list : {&army.units, &army.spells})
    {
        for (const int typeId : TypeIds(list->GetReplenish()))
        {
            const ArmyItemInfo& item = list->Get(typeId);
            SetItem(army, *list, typeId, {item.count + item.missing, item.ready, 0});
        }
        StartIfIdle(army, *list);
    }
}

Status ArmyManager::Replenish(int army, bool automatic, bool viaShop)
{
    const Announcer announcer(*this);
    const std::function<void()> resume = [=, this] { Replenish(army, automatic, false); };
    return ReplenishInternal(Edit(army), automatic, false, viaShop ? resume : nullptr);
}

/// Pays for what the army misses and queues it. When silent the server isn't told: it does the same by itself.
Status ArmyManager::ReplenishInternal(Army& army, bool automatic, bool silent, std::function<void()> resume)
{
    if (!army.HaveReplenish())
        return Status::NothingToDo;
    if (!Pay(GetReplenishResources(army.id), WantedActionType::ReplenishResources, army.id, std::move(resume)))
        return Status::NoResources;
    SetLastAutoReplenish(automatic);

    // Automatic replenishing begins only when the other army can be paid as well.
    Army& other = Other(army);
    m_autoReplenish = automatic && ArmyTable().GetAutoReplenishRequirement().MeetsRequirements() &&
                      Pay(GetReplenishResources(other.id), WantedActionType::ReplenishResources, other.id, nullptr);
    Flush();
    if (!silent)
    {
        Args args = MissingItemsOf(army);
        JsonHelperWrite::AddField(args, "autoReplenish", JVal(m_autoReplenish));
        Send("replenishArmy", args);
        Add(PaidInBatch(), GetReplenishResources(army.id));
        Add(PaidInBatch(), m_autoReplenish ? GetReplenishResources(other.id) : ResourceMap());
    }
    QueueMissing(army);
    if (m_autoReplenish)
        QueueMissing(other);
    Perks().OnReplenish();
    return Status::Ok;
}

/// Replenishes both armies. When army 1 can't be paid, army 2 is left alone.
Status ArmyManager::TryAutoReplenish(bool silent)
{
    const Status first = ReplenishInternal(Edit(1), true, silent, nullptr);
    return first == Status::NoResources ? first : ReplenishInternal(Edit(2), true, silent, nullptr);
}

Status ArmyManager::SetAutoReplenish(bool on)
{
    const Announcer announcer(*this);
    if (on == m_autoReplenish)
        return Status::Ok;
    if (const Status status = on ? TryAutoReplenish(false) : Status::NothingToDo; status != Status::NothingToDo)
        return status;
    m_autoReplenish = on;
    SetLastAutoReplenish(on);
    Send("setAutoreplenish", Args{{"value", on}});
    return Status::Ok;
}

bool ArmyManager::GetLastAutoReplenish() const
{
    if (!m_lastAutoReplenish)
        m_lastAutoReplenish = UserSettings().GetIntSetting(UserSettingKeys::AutoReplenish, 1) == 1;
    return *m_lastAutoReplenish;
}

void ArmyManager::SetLastAutoReplenish(bool on)
{
    if (on == GetLastAutoReplenish())
        return;
    m_lastAutoReplenish = on;
    UserSettings().SetSetting(UserSettingKeys::AutoReplenish, int(on));
}

/// Ready items leave; the preset goes on asking for them.
void ArmyManager::Lose(Army& army, ArmyTypeInfo& list, int typeId, int count)
{
    const ArmyItemInfo& item = list.Get(typeId);
    if (const int lost = std::min(count, item.ready); lost > 0)
        SetItem(army, list, typeId, {item.count - lost, item.ready - lost, item.missing + lost});
}

Status ArmyManager::Donate(int armyId, int unitId, int count)
{
    const Announcer announcer(*this);
    if (count < 1 || count > GetUnitInfo(armyId, unitId).ready)
        return Status::NothingToDo;
    Flush(); // the server must know the army as it is before it hears of the gift
    m_orders.Expect();
    Lose(Edit(armyId), Edit(armyId).units, unitId, count);
    if (m_autoReplenish)
        TryAutoReplenish(true);
    ReportAllUnitsChanged();
    return Status::Ok;
}

Status ArmyManager::Spend(int armyId, const Amounts& units, const Amounts& spells)
{
    const Announcer announcer(*this);
    if (armyId < 1 || (units.empty() && spells.empty()))
        return Status::NothingToDo;
    Army& army = Edit(armyId);
    for (const auto& [typeId, count] : units)
        Lose(army, army.units, typeId, count);
    for (const auto& [typeId, count] : spells)
        Lose(army, army.spells, typeId, count);
    if (m_autoReplenish)
        TryAutoReplenish(true);
    return Status::Ok;
}
