/*
 * Turns changes in a building's stock into two kinds of signal for its view: the fill stage to
 * show and the resources that fly out. Controllers for the home village listen to managers and the
 * game controller, while those for battles listen to the battle's events. Fill shares pass through
 * CalcDiapason, so all fill displays use the same borders. The callbacks and scheduled calls
 * capture the controller, so the base destructor takes it off the scheduler.
 */
#include "game_logic/ViewControllers/StorageViewControllers.h"

#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "consumables/ConsumablesManager.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/StorageViewLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/ResourceCollectinInfo.h"
#include "game_logic/village/map/Isometry.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"

#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"

namespace
{
constexpr int c_stages = 4;
constexpr int c_noResource = -1;

const Lib::Buildings::Level* LevelOf(const GameBuilding& building)
{
    // May give null, so callers check before they read the level.
    return BuildingTable().GetNearestBuildingLevel(building.GetTypeId(), building.GetLevel());
}

const Lib::Buildings::ResourceProduction* ProductionOf(const GameBuilding& building)
{
    const Lib::Buildings::Level* level = LevelOf(building);
    return level ? level->production() : nullptr;
}

std::vector<int> StoredResources(const GameBuilding& building)
{
    // Keeps the order of the perks, which decides what ResourceOf picks. Without a level or perks
    // the list is empty.
    std::vector<int> resources;
    if (const Lib::Buildings::Level* level = LevelOf(building); level && level->perks())
    {
        for (const Lib::Buildings::Perk* perk : *level->perks())
        {
            // For a capacity perk, the parameter is the id of the resource.
            if (perk->type() == Lib::Buildings::PerkParameterType::ResourceCapacity)
                resources.push_back(perk->param());
        }
    }
    return resources;
}

/// The first that it stores, else what it produces.
int ResourceOf(const GameBuilding& building)
{
    if (const std::vector<int> stored = StoredResources(building); !stored.empty())
        return stored.front();
    const Lib::Buildings::ResourceProduction* production = ProductionOf(building);
    return production ? production->resource() : c_noResource;
}

float Share(int64_t amount, int64_t capacity)
{
    // A capacity of 0 counts as empty instead of dividing by zero.
    return capacity == 0 ? 0 : float(amount) / float(capacity);
}

void PlayFarmSound(int resourceId)
{
    SoundHelper::GetDension()->PlaySound("sound/FarmResource" + std::to_string(resourceId) + ".mp3");
}
} // namespace

IStorageViewController::~IStorageViewController()
{
    // A scheduled call that ran later would use a destroyed controller.
    engine::Scheduler::instance().unscheduleAll(this);
}

int IStorageViewController::CalcDiapason(float fill)
{
    int stage = 0;
    // A fill of 0.25 gives 1 <= 1 and stays at stage 0, while 0.6 gives 2.4 and climbs to 2.
    // Negative fills end at 0 and fills above 1 at 3.
    while (stage < c_stages - 1 && !(fill * c_stages <= float(stage + 1)))
        ++stage;
    return stage;
}

int64_t IStorageViewController::GetNextDiapasonFill(float fill, int64_t capacity)
{
    // Adding c_stages - 1 rounds up. With a capacity of 10 and stage 0 the border is 2.5, and 13 /
    // 4 gives 3.
    return (capacity * (CalcDiapason(fill) + 1) + c_stages - 1) / c_stages;
}

void IStorageViewController::ShowCollected(int resourceId, int count, int64_t labelAmount)
{
    // A count of 0 or less shows nothing at all, not even the label. The offset is the building's
    // height in tiles times the height of a tile.
    if (count > 0)
        m_plunderSignal.Call({resourceId, count, StorageViewTable().GetFarmParticleSpeed(),
                              m_building.GetIsoSize().height * Isometry::c_tileHeight, labelAmount});
}

// Stores at home

StorageViewControllerHome::StorageViewControllerHome(const GameBuilding& building) : IStorageViewController(building)
{
    // Accepts any arguments, as the three signals need not pass the same ones; the update reads
    // everything afresh.
    const auto update = [this](const auto&...) { UpdateState(); };
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect(update));
    m_connections.AddConnection(gc()->GetResourceCollectedSignal().Connect(update));
    // The room is known only once the whole list has been read.
    m_connections.AddConnection(Home().GetGotBuildingsSignal().Connect(update));
}

void StorageViewControllerHome::UpdateState()
{
    const float fill = CalcFill();
    const_cast<GameBuilding&>(m_building).GetBuildingInfo().SetStorageFill(fill); // for copies of the record
    // A damaged store looks emptier: a fill of 0.8 at half health shows as 0.4, stage 1. The
    // record above keeps the unscaled fill. Multiplying first keeps the whole calculation in
    // float.
    m_stateChangedSignal.Call(CalcDiapason(fill * m_building.GetHealth() / m_building.GetMaxHealth()));
}

float StorageViewControllerHome::CalcFill() const
{
    const int resourceId = ResourceOf(m_building);
    // Buildings that produce, or that have no resource, get -1 as a mark for no store; it shows as
    // stage 0.
    if (resourceId == c_noResource || ProductionOf(m_building))
        return -1;
    return Share(gc()->GetGameInfo().GetResource(resourceId), Buildings().GetMaxResource(resourceId));
}

// Farms

FarmViewControllerHome::FarmViewControllerHome(const GameBuilding& building) : IStorageViewController(building)
{
    const auto update = [this](float) {
        // Compares against the range set by the last update, so the view hears nothing while the
        // volume stays inside it. Both limits start at 0, so the first volume above 0 brings an
        // update.
        if (const int64_t volume = m_building.GetBuildingInfo().GetVolume(); volume < m_low || volume > m_high)
            UpdateState();
        return false;
    };
    ScheduleUntil(update, this, 1, 0, "FarmViewControllerHome::Update");
    m_connections.AddConnection(gc()->GetResourceCollectedSignal().Connect(
        [this](const ResourceCollectinInfo& collected) { OnResourceCollected(collected); }));
    m_connections.AddConnection(
        Consumables().GetActiveEffectUpdateConnectable().Connect([this](Lib::Consumable::Effect effect) {
            // None is passed on too. The signal carries no state, so a listener has to ask
            // IsBoostActive.
            if (effect == Lib::Consumable::Effect::MinesBoost || effect == Lib::Consumable::Effect::None)
                m_boostSignal.Call();
        }));
}

void FarmViewControllerHome::UpdateState()
{
    const Lib::Buildings::ResourceProduction* production = ProductionOf(m_building);
    // The lower limit is the present volume, not the border of the stage, so any drop refreshes at
    // once. With 300 of 1000 the range is 300 to 500, and at 501 the stage becomes 2.
    m_low = production ? m_building.GetBuildingInfo().GetVolume() : 0;
    const float fill = production ? Share(m_low, production->capacity()) : 0;
    // Without production the range has no upper end, so a volume that is not negative never
    // triggers the poll.
    m_high = production ? GetNextDiapasonFill(fill, production->capacity()) : INT64_MAX;
    m_stateChangedSignal.Call(CalcDiapason(fill));
}

bool FarmViewControllerHome::IsBoostActive() const
{
    // A building under construction shows no boost even while the effect is active.
    return !m_building.IsInConstruction() &&
           Consumables().IsConsumableEffectActive(Lib::Consumable::Effect::MinesBoost);
}

void FarmViewControllerHome::OnResourceCollected(const ResourceCollectinInfo& collected)
{
    // The signal reports collections from all buildings.
    if (collected.buildingId != m_building.GetServerId())
        return;
    ShowCollected(ResourceOf(m_building), StorageViewTable().GetFarmParticleCount(collected), collected.amount);
    PlayFarmSound(collected.resourceId);
    // The collection changed the volume, so stage and limits are renewed without waiting for the
    // next poll.
    UpdateState();
}

// The reward cart

BundleRewardCartViewController::BundleRewardCartViewController(const GameBuilding& building)
    : IStorageViewController(building)
{
    auto* bundles = Sl::Get<SaleBundleManager>();
    m_connections.AddConnection(bundles->GetBundleCartUpdateConnection().Connect([this] { UpdateState(); }));
    m_connections.AddConnection(bundles->GetBundleCartFarmConnection().Connect(
        [this](const std::vector<Gift>& rewards) { ResourcesFarmed(rewards); }));
}

void BundleRewardCartViewController::UpdateState()
{
    // Uses just the first two stages; the amount in the cart does not matter.
    m_stateChangedSignal.Call(SaleBundles().IsRewardCartEmpty() ? 0 : 1);
}

void BundleRewardCartViewController::ResourcesFarmed(const std::vector<Gift>& rewards)
{
    // Played once for the whole collection, whichever rewards it holds.
    PlayFarmSound(c_resourceGold);
    const auto capacities = SaleBundleTable().GetRewardCartCapacityVector();
    for (const Gift& reward : rewards)
    {
        if (reward.type != Lib::RewardType::Resource)
            continue;
        // Stays 0 when the cart has no capacity entry for this resource, or no capacity list at
        // all.
        int64_t capacity = 0;
        for (const Gift& room : capacities ? *capacities : std::vector<Gift>())
        {
            if (room.type == reward.type && room.id == reward.id)
                capacity = room.amount;
        }
        // The last argument of 0 means that no label rises.
        ShowCollected(reward.id, StorageViewTable().GetFarmParticleCount(reward.amount, capacity), 0);
    }
}

// Battles

StorageViewControllerBattle::StorageViewControllerBattle(const GameBuilding& building,
                                                         const std::shared_ptr<IBattleWrapper>& battle)
    : IStorageViewController(building),
      m_fill(building.GetBuildingInfo().GetStorageFill())
{
    // Without a battle the fill stays as the building's record had it at construction.
    if (!battle)
        return;
    m_connections.AddConnection(
        battle->GetEvents().OnBuildingFillChanged().Connect([this](const GameObject& object, float fill) {
            if (object.GetServerId() != m_building.GetServerId())
                return;
            // Stored as well as shown, because the hit handler below asks whether anything is
            // left.
            m_fill = fill;
            UpdateState();
        }));

    const int resourceId = ResourceOf(building);
    // Leaves out just the effect on hits; the fill is still followed by the connection above.
    if (resourceId == c_resourceSand && !Buildings().IsSandAvailable())
        return;
    m_connections.AddConnection(
        battle->GetEvents().OnObjectHpChanged().Connect([this, resourceId](const GameObject& object, bool healed) {
            // Healing, an empty store and the hit that destroys the building emit nothing. The
            // count is left at 0, which still gives one emission.
            if (!healed && object.GetServerId() == m_building.GetServerId() && m_fill > 0 && object.GetHealth() > 0)
                m_plunderSignal.Call({resourceId});
        }));
}

StorageViewControllerFullDropBattle::StorageViewControllerFullDropBattle(const GameBuilding& building,
                                                                         const std::shared_ptr<IBattleWrapper>& battle)
    : IStorageViewController(building)
{
    // Creates the entries in advance, because OnLoot accepts only resources that it finds here.
    for (const int resourceId : StoredResources(building))
        m_loot[resourceId] = 0;
    if (!battle)
        return;
    m_connections.AddConnection(battle->GetEvents().OnLoot().Connect([this](const Battle::LootData& loot) {
        if (loot.objectId == m_building.GetServerId())
            OnLoot(loot.resourceType, loot.amount);
    }));
}

void StorageViewControllerFullDropBattle::OnLoot(int resourceId, int64_t amount)
{
    const auto entry = m_loot.find(resourceId);
    // Uses find so that a foreign resource adds no entry. After the drop the map is empty, and
    // further loot ends here.
    if (amount == 0 || entry == m_loot.end())
        return;
    entry->second += double(amount) * (resourceId == c_resourceSand ? 10 : 1); // sand is rare
    ScheduleOnce([this](float) { Emit(); }, this, 0, "FullDrop::Emit");        // once for all resources of this frame
}

void StorageViewControllerFullDropBattle::Emit()
{
    // Starts at 1, so the division below never meets a zero.
    double biggest = 1;
    for (const auto& [resourceId, amount] : m_loot)
        biggest = std::max(biggest, amount);

    float interval = 0.1f;
    // Takes the entries out and leaves the map empty, which makes the drop happen once.
    for (const auto& [resourceId, amount] : std::exchange(m_loot, {}))
    {
        if (amount < 1)
            continue;
        // Gives 3 to 8 emissions by share of the biggest. With 1000 gold and 20 sand, weighted to
        // 200, gold gets 8 and sand 3 + 1 = 4.
        m_plunderSignal.Call({resourceId, 3 + int(amount * 5 / biggest), interval});
        // Each further resource flies at a slightly slower beat, so the streams do not stay in
        // step.
        interval += 0.01f;
    }
}
