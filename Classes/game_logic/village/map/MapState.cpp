#include "game_logic/village/map/MapState.h"

#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/OccupiedCellsData.h"

#include "schemas/buildings_generated.h"

using Lib::Buildings::Class;

namespace GameCore
{
void HomeState::AddOccupiedCells(const GameBuilding& building, OccupiedCellsData& occupied, OccupiedCellsData& forUnits,
                                 OccupiedCellsData& forBuildings) const
{
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building);
    const auto isOneOf = [type](GameBuildingHelpers::Classes classes) {
        return GameBuildingHelpers::BuildingTypeHasOneOfClasses(type, classes);
    };
    const auto mark = [&, area = building.GetFootprint()](OccupiedCellsData& grid, int ring) {
        grid.MarkCells(int(area.x), int(area.y), int(area.width), int(area.height), building.GetServerId(), ring);
    };

    if (isOneOf({Class::Background, Class::Nature}))
        return;
    mark(occupied, 0);
    if (isOneOf({Class::CrusadePort, Class::RubyChest, Class::RewardCart}))
        return;

    const bool flat = isOneOf({Class::Region, Class::Trap});
    if (!flat)
        mark(forUnits, c_margin);
    mark(forBuildings, flat || building.IsWall() ? 0 : c_margin);
}
} // namespace GameCore
