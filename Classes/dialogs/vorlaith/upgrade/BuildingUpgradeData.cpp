/*
 * Puts together the rows of the builders' list from the buildings on the home map and the table of
 * building types. Standing buildings give a row for each one under construction and a shared row
 * for idle ones of equal type and level; types that can still be built give rows of their own. The
 * rows are then sorted by a single rank, and the divider is set last because it depends on the
 * order. Nothing is kept between calls, so a caller has to ask again after a change.
 */
#include "dialogs/vorlaith/upgrade/BuildingUpgradeData.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "schemas/buildings_generated.h"

#include <algorithm>

namespace
{
using Row = BuildingUpgradeData;
using State = Row::State;

/// Rows are ordered by it; 0 for a resource in which nothing is offered.
int WeightOf(int resourceId)
{
    return resourceId == c_resourceSand ? 3 : resourceId == c_resourceGold ? 2 : resourceId == c_resourceFood ? 1 : 0;
}

bool IsCostAllowed(const ResourceMap& cost)
{
    // An empty cost is refused too. RankOf relies on that when it reads the first entry of an
    // offer's cost.
    return !cost.empty() && std::ranges::all_of(cost, [](const auto& entry) { return WeightOf(entry.first) > 0; });
}

bool IsListed(const Lib::Buildings::Type* type)
{
    return type && BuildingTable().IsSelectorBuildingClass(type->buildingClass());
}

/// The row with the larger one comes first.
auto RankOf(const Row& row)
{
    const bool isOffer = row.state != State::InConstruction;
    const auto [resourceId, amount] = isOffer ? *row.cost.begin() : ResourceMap::value_type();
    // Compared from left to right with the larger first. Offers have a time of 0, so walls, the
    // resource and the amount decide: 10 sand come before 9000 gold, but a wall for food comes
    // before both. Of two constructions the one that ends later comes first, which leaves the next
    // one to finish at the end of the list.
    return std::tuple(isOffer, row.completeTime, isOffer && row.typeId == BuildingTypes::c_wall, WeightOf(resourceId),
                      amount);
}

void AddStanding(std::vector<Row>& rows)
{
    std::map<std::pair<int, int>, std::vector<const GameBuilding*>> idle; // by type and level
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
    {
        const int typeId = building->GetTypeId();
        const int64_t end = building->GetBuildingInfo().GetCompleteTime();
        if (!building->IsInConstruction())
            idle[{typeId, building->GetLevel()}].push_back(building.get());
        else if (gc()->GetTimeLeft(end) > 0 && IsListed(BuildingTable().GetBuildingType(typeId)))
            rows.push_back({State::InConstruction, typeId, building->GetLevel(), false, end, {id}});
    }

    for (auto& [kind, group] : idle)
    {
        Row row{State::Upgrade, kind.first, kind.second};
        if (row.level >= Buildings().GetMaxAvailableBuildingLevel(row.typeId))
            continue;
        row.cost = Shop().GetUpgradeBuildingCost(row.typeId, row.level, -1);
        // From the largest y down, and from the largest x within the same y: (7, 5), then (3, 5),
        // then (9, 2).
        std::ranges::sort(group, std::greater(), [](const GameBuilding* building) {
            return std::pair(building->GetIsoPos().y, building->GetIsoPos().x);
        });
        for (const GameBuilding* building : group)
            row.buildings.push_back(building->GetServerId());
        if (IsCostAllowed(row.cost))
            rows.push_back(std::move(row));
    }
}

void AddNew(std::vector<Row>& rows)
{
    for (const Lib::Buildings::Info* info : Lib::Each(BuildingTable().GetAllBuildings()))
    {
        const Lib::Buildings::Type* type = info->type();
        // IsListed comes first because it also rules out a missing type, which the other tests
        // would dereference.
        if (!IsListed(type) || type->hiddenInShop() || !Buildings().CanHaveMoreBuildings(type->id()))
            continue;
        ResourceMap cost = Shop().GetUpgradeBuildingCost(type->id(), 0, 0);
        // The list of buildings stays empty. An upgrade row has at least one, and the window tells
        // the two apart by this.
        if (IsCostAllowed(cost))
            rows.push_back({.state = State::New, .typeId = type->id(), .cost = std::move(cost)});
    }
}
} // namespace

std::vector<BuildingUpgradeData> ListBuildingUpgrades()
{
    std::vector<Row> rows;
    AddStanding(rows);
    AddNew(rows);
    std::ranges::stable_sort(rows, std::greater(), RankOf);
    const auto work = std::ranges::find(rows, State::InConstruction, &Row::state);
    // No divider if the constructions start the list, as there is nothing to set them apart from,
    // or if there are none.
    if (work != rows.begin() && work != rows.end())
        work->showDivider = true;
    return rows;
}
