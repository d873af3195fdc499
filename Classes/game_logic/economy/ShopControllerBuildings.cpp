/*
 * Works out what building, upgrading and clearing cost, and starts or finishes that work once it
 * can be paid for. Prices run from the level table through GetCosts, and for upgrades
 * ChooseUpgradeCost picks one of several by index, before the running boosts are applied. The
 * actions run their checks first and touch the map only after the last one has passed. Checks that
 * can offer a purchase get a function that calls the action again from its start, so that
 * everything is judged afresh. The last chosen cost index is shared by all upgrades and serves as
 * their default.
 */
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "consumables/ConsumablesManager.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/system/FiveStarsDialog.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "promo_actions/PromoEventData.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

#include <climits>

namespace
{
constexpr const char* c_massCategory = "ShopController::MassUpgrade";

using Costs = std::vector<const Lib::Resources*>;

// A missing level and a level without costs both give an empty list, so callers test for emptiness
// and not for null. The pointers lead into the level table and are not owned here.
Costs GetCosts(const Lib::Buildings::Level* level)
{
    return level && level->costs() ? Costs(level->costs()->begin(), level->costs()->end()) : Costs();
}

Costs GetCosts(int typeId, int level)
{
    return GetCosts(BuildingTable().GetBuildingLevel(typeId, level));
}

bool IsBuildersHouse(int typeId)
{
    return GameBuildingHelpers::BuildingTypeHasClass(typeId, Lib::Buildings::Class::Builder);
}

/// The server ids of the building and of the idle ones of its type and level, the nearest first.
std::vector<int> FindAlike(const GameBuilding& first)
{
    // Pairs sort by distance first and by server id second, so two buildings equally far away keep
    // a fixed order.
    std::vector<std::pair<float, int>> others;
    for (const BuildingInfo& record : Buildings().GetBuildingsOfType(first.GetTypeId()))
    {
        const GameBuilding* other = gc()->GetHomeMap()->GetBuildingByServerId(record.GetId());
        // The first building is left out here because it goes to the head of the list below,
        // whatever the distances are. Whether it is idle isn't looked at, so the caller has to
        // check that.
        if (other && other != &first && other->GetLevel() == first.GetLevel() && !other->IsInConstruction())
            others.emplace_back(first.GetIsoPos().distance(other->GetIsoPos()), record.GetId());
    }
    std::ranges::sort(others);
    LoggerDoLog(ILogger::Debug, c_massCategory, "Found %zu buildings on map", others.size());

    std::vector<int> ids{first.GetServerId()};
    for (const auto& [distance, id] : others)
        ids.push_back(id);
    return ids;
}

/// The server would refuse a second job after the cost has been taken here.
bool CheckIdle(const GameBuilding& building)
{
    return QX_ASSERT(!building.IsInConstruction(), "Building %d is being worked on", building.GetServerId());
}

// Takes the level that the upgrade leads to. It is called when the work starts, so the building
// hasn't reached that level yet.
void AskForStarsAfter(int serverId, int newLevel)
{
    for (const RateByUpgrade& trigger : gc()->GetGameLib()->GetRateTriggersByUpgrade())
    {
        if (trigger.id == serverId && trigger.level == newLevel)
            FiveStarsDialog::ShowDialog();
    }
}
} // namespace

// Functions that retry an action keep the server id and come back here, since a building can
// vanish while a purchase is going on.
GameBuilding* ShopController::FindBuilding(int serverId)
{
    const auto map = gc()->GetHomeMap();
    return map ? map->GetBuildingByServerId(serverId) : nullptr;
}

// Names the level to be reached: for a building of level 3 the wanted content is level 4.
ShopController::Packer ShopController::WantUpgrade(const BuildingInfo& building)
{
    return WantedContentPacker::Create(WantedActionType::UpgradeBuilding, building.GetTypeId(),
                                       building.GetLevel() + 1);
}

// Costs

int ShopController::GetBuildingsAmountForResource(const Lib::Resources* cost) const
{
    // The scarcest resource decides. With a cost of 100 and 40 and a stock of 350 and 90, the
    // quotients are 3 and 2, so the result is 2. Amounts of 0 or less are skipped, which also
    // keeps the division from hitting zero.
    std::optional<int64_t> least;
    for (const auto& [id, amount] : utils::gift::ResourceMapFromFlat(cost))
    {
        if (amount > 0)
            least = std::min(least.value_or(INT_MAX), Resources().GetResource(id) / amount);
    }
    // A cost without a positive amount leaves nothing to compare and yields 0, the same answer as
    // for a cost that can't be paid.
    return int(std::max<int64_t>(least.value_or(0), INT_MIN));
}

std::pair<int, int> ShopController::GetMaxSelectableBuildings(int typeId, int level) const
{
    // Starting at 0 times means that a cost which can't be paid even once is never picked. Only a
    // higher number replaces the best, so the lower index wins a tie: 2, 5 and 5 times give (1,
    // 5).
    std::pair best{-1, 0};
    const Costs costs = GetCosts(typeId, level);
    for (size_t i = 0; i < costs.size(); ++i)
    {
        if (const int times = GetBuildingsAmountForResource(costs[i]); times > best.second)
            best = {int(i), times};
    }
    return best;
}

int ShopController::GetDefaultSelectableCost(int typeId, int level) const
{
    const Costs costs = GetCosts(typeId, level);
    // A negative index becomes a huge unsigned number and fails the range test below, so one
    // comparison covers both ends.
    const auto last = size_t(m_lastSelectableCost);
    if (last < costs.size() && GetBuildingsAmountForResource(costs[last]) > 0)
        return m_lastSelectableCost;
    const int best = GetMaxSelectableBuildings(typeId, level).first;
    // When nothing can be paid the last choice is returned even if this level has fewer costs.
    // ChooseUpgradeCost limits it to the range.
    return best >= 0 ? best : m_lastSelectableCost;
}

// A negative index asks for the default and is no choice, so it isn't remembered. The setting is
// written only when the index differs from the one held.
void ShopController::UpdateSelectableDefault(int costIndex)
{
    if (costIndex >= 0 && std::exchange(m_lastSelectableCost, costIndex) != costIndex)
        UserSettings().SetSetting(UserSettingKeys::SelectableCost, costIndex);
}

std::optional<int> ShopController::ChooseUpgradeCost(int typeId, int level, int costIndex) const
{
    // The level passed in is the present one, while the costs belong to the next. An empty list
    // also gives 0 here, so index 0 is accepted even without costs, and GetUpgradeBuildingCost
    // tests for the empty list itself.
    const int last = std::max(int(GetCosts(typeId, level + 1).size()) - 1, 0);
    // Only the default is limited to the range; an index that was asked for must exist. With two
    // costs, a default of 3 becomes 1, but an explicit 3 gives nothing.
    if (costIndex < 0)
        costIndex = last == 0 ? 0 : std::min(GetDefaultSelectableCost(typeId, level + 1), last);
    return costIndex >= 0 && costIndex <= last ? std::optional(costIndex) : std::nullopt;
}

ResourceMap ShopController::GetBuyBuildingCost(int typeId) const
{
    SaleDayManager& sales = *Sl::Get<SaleDayManager>();
    // During the promotion the builder's price comes from the sale data in place of the level
    // table. The boosts apply to either one.
    if (IsBuildersHouse(typeId) && sales.IsBuilderPromoActive())
        return Boosts().GetBoostedConstructionCost(sales.GetActiveBuilderSaleData()->upgradeCost);
    const Costs costs = GetCosts(typeId, 1);
    if (!QX_ASSERT(!costs.empty(), "Building %i has no cost", typeId))
        return {};
    return Boosts().GetBoostedConstructionCost(costs.front());
}

ResourceMap ShopController::GetUpgradeBuildingCost(int typeId, int level, int costIndex) const
{
    // A locked level still has a price that can be shown; only a level that doesn't exist ends
    // here.
    if (CheckNextLevelAvailable(typeId, level) == UNAVAILABLE)
        return {};
    const Costs costs = GetCosts(typeId, level + 1);
    const std::optional<int> chosen = ChooseUpgradeCost(typeId, level, costIndex);
    if (!chosen || costs.empty())
        return {};
    return Boosts().GetBoostedConstructionCost(costs[size_t(*chosen)]);
}

ResourceMap ShopController::GetUpgradeBuildingCost(const GameBuilding* building, int costIndex) const
{
    return building ? GetUpgradeBuildingCost(building->GetTypeId(), building->GetLevel(), costIndex) : ResourceMap();
}

void ShopController::GetCleanRegionResources(const GameBuilding* region, ResourceMap& cost, int& price,
                                             int64_t& time) const
{
    // The outputs keep their old values here and when no cost is found below, so callers must
    // initialize them.
    if (!region)
        return LoggerDoLog(ILogger::Debug, c_category, "GetCleanRegionResources(region=nullptr)");
    LoggerDoLog(ILogger::Debug, c_category, "GetCleanRegionResources region=0x%x sid=%d typeid=%d level=%d",
                unsigned(uintptr_t(region)), region->GetServerId(), region->GetTypeId(), region->GetLevel());
    const auto* level = BuildingTable().GetNearestBuildingLevel(region->GetTypeId(), region->GetLevel());
    const Costs costs = GetCosts(level);
    if (costs.empty())
        return;
    // Work that has begun is priced by what it takes to finish it, so the resources no longer
    // count.
    if (region->GetBuildingInfo().GetProcessType() != BuildingInfo::NoProcess)
    {
        price = GetPriceToFinish(region->GetBuildingInfo());
        return;
    }
    cost = utils::gift::ResourceMapFromFlat(costs.front());
    time = level->buildTime();
    // The two prices are added in 64 bits because their sum may exceed an int, and the result is
    // capped at INT_MAX.
    price = int(std::min<int64_t>(int64_t(ResourcesToStarmoney(cost)) + TimeToStarmoney(time), INT_MAX));
}

// Buying and upgrading

bool ShopController::CheckExpectedNewBuildingBoost()
{
    return CheckBoost(true, m_expectedBuildingBoost);
}

bool ShopController::BuyItem(int typeId)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::BuyItem");
    LoggerDoLog(ILogger::Info, c_category, "Buy item: %d", typeId);
    if (!QX_ASSERT(GameBuildingHelpers::GetBuildingType(typeId), "Building %i is not for sale", typeId))
        return false;
    // An ended discount gives up the placement, so the temporary object goes. When builders or
    // resources are lacking it is kept, because the retry still has to build it.
    if (!CheckExpectedNewBuildingBoost())
    {
        Home().CleanTempObjects();
        return false;
    }

    if (const ResourceMap cost = GetBuyBuildingCost(typeId); !cost.empty())
    {
        const Packer packer = WantedContentPacker::Create(WantedActionType::BuildBuilding, typeId);
        // The retry goes through BuyItemAsShown and not straight back here, since a builder's sale
        // can end while the player is buying what was missing.
        const auto again = Home().ForTempObject([=, this] { BuyItemAsShown(typeId); });
        // A builder's house is exempt from the need for a free builder.
        if (!IsBuildersHouse(typeId) && !CheckBuilders(again, packer))
            return false;
        if (!CheckResources(cost, Permanent(again), packer, true, m_expectedBuildingBoost))
            return false;
    }
    Home().BuildTempObject(false);
    return true;
}

bool ShopController::BuyItemAsShown(int typeId)
{
    using utils::gift::GetResourceValue;
    // Only the premium part is compared, and a lower price passes. With 500 on the card, 500 and
    // 400 are accepted, while 600 stops the purchase. ExpectNewBuildingCost must have been called
    // for this building before.
    if (GetResourceValue(GetBuyBuildingCost(typeId), c_resourceStarMoney) <=
        GetResourceValue(m_expectedBuildingCost, c_resourceStarMoney))
        return BuyItem(typeId);
    gc()->AddNotification(tr("T_NOTIFY_BOOST_ENDED")); // a builder's sale
    Home().CleanTempObjects();
    return false;
}

bool ShopController::UpgradeItem(int serverId, bool selectAfter, int costIndex, int consumableId, int expectedBoost)
{
    const GameBuilding* building = FindBuilding(serverId);
    if (!building)
    {
        LoggerDoLog(ILogger::Info, c_category, "ShopController::UpgradeItem: ERROR >> building = NULL");
        return false;
    }
    LoggerDoLog(ILogger::Info, c_category, "ShopController::UpgradeItem: %d", serverId);
    // Type and level are copied before anything changes, so later steps still work with the level
    // from which the upgrade started.
    const int typeId = building->GetTypeId();
    const int level = building->GetLevel();
    const bool byConsumable = consumableId > 0;
    // A consumable replaces the resources, so a discount on them doesn't matter and isn't checked.
    if (!CheckIdle(*building) || (!byConsumable && !CheckBoost(true, expectedBoost)))
        return false;
    if (CheckNextLevelAvailable(typeId, level, [this](auto& text) { m_windows->ShowRequirement(text); }) != AVAILABLE)
        return false;
    const std::optional<int> chosen = ChooseUpgradeCost(typeId, level, costIndex);
    if (!QX_ASSERT(chosen, "Building %d has no cost %d", serverId, costIndex))
        return false;

    const Packer packer = WantUpgrade(building->GetBuildingInfo());
    // Holds the index as it was passed in, not the chosen one. A negative index is thus resolved
    // again on the retry, when the stock may favour another cost.
    const auto again = [=, this] { UpgradeItem(serverId, selectAfter, costIndex, consumableId, expectedBoost); };
    // A free builder is needed even when a consumable pays.
    if (!CheckBuilders(again, packer))
        return false;
    if (selectAfter)
        EventBus::Instance()->m_selectBuilding.Call(nullptr);
    if (byConsumable && !Consumables().CheckConsumable(consumableId))
        return false;
    if (!byConsumable &&
        !CheckResources(GetUpgradeBuildingCost(typeId, level, *chosen), Permanent(again), packer, true, expectedBoost))
        return false;

    // From here on the state changes, so a check that can fail belongs above this line.
    gc()->GetHomeMap()->ModifyBuilding(building).BeginUpgrade();
    Home().UpgradeBuilding(building, *chosen, byConsumable, consumableId);
    if (!byConsumable) // its builder is busy from now on, not from the answer on
    {
        // Work paid for by a consumable ends at once and keeps no builder busy, so this is left
        // out for it.
        Buildings().ApplyBuildingEffects(building->GetBuildingInfo(), false);
        BuildingManager::NotifyBuildingsChanged();
    }
    // Passes the index that the caller gave, so a default picked here isn't stored as the player's
    // own choice.
    UpdateSelectableDefault(costIndex);
    if (selectAfter)
        SelectNextFrame(serverId);
    AskForStarsAfter(serverId, level + 1);
    return true;
}

bool ShopController::MassUpgrade(int serverId, int amount, bool selectAfter, int costIndex, int expectedBoost)
{
    const GameBuilding* first = FindBuilding(serverId);
    if (!QX_ASSERT(first, "ShopController::MassUpgrade: Building serverId(%d) not found.", serverId))
        return false;
    const int typeId = first->GetTypeId();
    const int level = first->GetLevel();
    const auto note = [=](ILogger::Severity severity, const char* step) {
        LoggerDoLog(severity, c_massCategory, "%sBuilding type (%d), serverId (%d), amount (%d)", step, typeId,
                    serverId, amount);
    };
    note(ILogger::Info, "");
    // Unlike UpgradeItem, this shows no requirement for a locked level; callers are expected to
    // offer the action only when the level is available.
    if (!QX_ASSERT(CheckNextLevelAvailable(typeId, level) == AVAILABLE,
                   "ShopController::MassUpgrade: CheckNextLevelAvailable == AVAILABLE."))
        return false;
    note(ILogger::Debug, "Next lvl is ok. ");
    const std::optional<int> chosen = ChooseUpgradeCost(typeId, level, costIndex);
    if (!QX_ASSERT(chosen && amount >= 0, "No upgrade of %d for cost %d", amount, costIndex) || !CheckIdle(*first) ||
        !CheckBoost(true, expectedBoost))
        return false;

    const auto again = [=, this] { MassUpgrade(serverId, amount, selectAfter, costIndex, expectedBoost); };
    if (!CheckBuilders(again, WantUpgrade(first->GetBuildingInfo())))
    {
        LoggerDoLog(ILogger::Debug, c_massCategory, "Not enoth builders");
        return false;
    }
    note(ILogger::Debug, "Builders is ok. ");
    // The stock is compared by hand below and not through CheckResources, so the lock on spending
    // has to be asked about here.
    if (!CheckSpendingAllowed())
        return false;

    const int count = std::max(amount, 1); // the chosen building in any case
    // Covers the whole count before the first upgrade starts, so a shortage can't stop the batch
    // halfway.
    for (const auto& [id, needed] : GetUpgradeBuildingCost(typeId, level, *chosen))
    {
        const int64_t held = Resources().GetResource(id);
        // Dividing the stock avoids a product that could overflow and gives the same answer. For
        // 1000 held and a count of 3 the quotient is 333, so a need of 333 passes (999 in all) and
        // 334 fails (1002).
        if (!QX_ASSERT(held / count >= needed,
                       "ShopController::MassUpgrade: resourceId (%d) -> haveRes (%ld) < costPair.value (%ld) * amount "
                       "(%d).",
                       id, held, needed, amount))
            return false;
    }
    note(ILogger::Debug, "Resources is ok. ");

    if (selectAfter)
        EventBus::Instance()->m_selectBuilding.Call(nullptr);
    // Collected before any upgrade begins, because FindAlike leaves out other buildings that are
    // already being worked on.
    std::vector<int> ids = FindAlike(*first);
    // The size only shrinks. Growing to the count would add zeros as server ids when fewer
    // buildings are alike.
    ids.resize(std::min(ids.size(), size_t(count)));
    for (const int id : ids)
    {
        const GameBuilding* building = FindBuilding(id);
        gc()->GetHomeMap()->ModifyBuilding(building).BeginUpgradeSilent();
        Home().UpgradeBuilding(building, *chosen, false, 0);
    }
    UpdateSelectableDefault(costIndex);
    if (selectAfter)
        SelectNextFrame(serverId);
    // One refresh after the loop serves the whole batch.
    gc()->UpdateGui();
    LoggerDoLog(ILogger::Debug, c_massCategory, "Gui updated");
    return true;
}

void ShopController::SelectNextFrame(int serverId)
{
    // Keeps the id and not the pointer, since the building may be gone when the call comes; then
    // nothing is selected.
    const auto select = [serverId](float) {
        if (GameBuilding* building = FindBuilding(serverId))
            EventBus::Instance()->m_selectBuilding.Call(building);
    };
    ScheduleOnce(select, this, 0, "select after upgrade");
}

void ShopController::AccelerateItem(const GameBuilding* building, int consumableId)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::AccelerateItem");
    if (!building)
        return;
    const int serverId = building->GetServerId();
    const BuildingInfo& record = building->GetBuildingInfo();
    LoggerDoLog(ILogger::Info, c_category, "Accel item: %d", serverId);
    // Leaves before anything is charged if the work is already accelerated or as good as done.
    // This matters for the retry too, as the time can run out while the player is buying currency.
    if (Home().IsBuildingAccelerated(serverId) || gc()->GetTimeLeft(record.GetCompleteTime()) < 1)
        return;
    if (consumableId > 0)
    {
        // When the consumable can't be used, the building isn't marked as accelerated and premium
        // currency isn't taken in its place.
        if (!Consumables().UseConsumable(consumableId, serverId, true))
            return;
        Home().Accelerated(serverId);
        return gc()->RequestBuildings();
    }

    const int price = GetPriceToFinish(record);
    // Looks the building up again, and the null test at the top ends the retry if it has gone. No
    // consumable is passed because that branch has already returned. The price is worked out anew.
    const auto again = [=, this] { AccelerateItem(FindBuilding(serverId)); };
    if (!CheckStarmoney(price, again, WantUpgrade(record)))
        return;
    // The currency is taken here before the request is sent, so the display refreshed next already
    // shows the new balance.
    Resources().AddStarMoney(-price);
    gc()->UpdateGui();
    gc()->AccelerateBuilding(serverId, [] { EventBus::Instance()->m_accelerationChanged.Call(); });
}
