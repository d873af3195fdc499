/*
 * Packs a kind into the top four bits of an id and takes it out again, so units and buildings can
 * share one key: unit 5 becomes 0x10000005, building 5 becomes 0x20000005.
 */
#include "game_logic/gamelib/LibUtils.h"

#include "common/utils/Assert.h"

#include <limits>

namespace Lib
{
namespace
{
constexpr int typeInfoBits = 4;
constexpr int c_kindShift = 32 - typeInfoBits;
constexpr uint8_t c_unit = 1;
constexpr uint8_t c_building = 2;
} // namespace

ID AnyIdToGlobalId(ID anyId, uint8_t kind)
{
    QX_ASSERT(anyId < std::numeric_limits<ID>::max() >> typeInfoBits, "Too big for type id!");
    return anyId | ID(kind) << c_kindShift;
}

ID GlobalIdToAnyId(ID id, uint8_t kind)
{
    // XOR clears the top bits only when they hold this same kind; another kind would leave a wrong
    // id.
    return id ^ ID(kind) << c_kindShift;
}

ID UnitIdToGlobalId(ID unitId)
{
    return AnyIdToGlobalId(unitId, c_unit);
}

ID BuildingIdToGlobalId(ID buildingId)
{
    return AnyIdToGlobalId(buildingId, c_building);
}

ID UnitIdFromGlobalId(ID id)
{
    QX_ASSERT(IsUnit(id), "Is not unit!");
    return GlobalIdToAnyId(id, c_unit);
}

ID BuildingIdFromGlobalId(ID id)
{
    QX_ASSERT(IsBuilding(id), "Is not building!");
    return GlobalIdToAnyId(id, c_building);
}

bool IsUnit(ID id)
{
    return id >> c_kindShift == c_unit;
}

bool IsBuilding(ID id)
{
    return id >> c_kindShift == c_building;
}
} // namespace Lib
