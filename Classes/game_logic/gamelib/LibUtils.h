#pragma once

#include <cstdint>

// Units and building types have ids of their own. Where one key holds either, the kind stands in its top four bits.

namespace Lib
{
using ID = uint32_t;

ID AnyIdToGlobalId(ID anyId, uint8_t kind);
ID GlobalIdToAnyId(ID id, uint8_t kind);

ID UnitIdToGlobalId(ID unitId);
ID BuildingIdToGlobalId(ID buildingId);
/// Reports an id of the other kind, like the next.
ID UnitIdFromGlobalId(ID id);
ID BuildingIdFromGlobalId(ID id);

bool IsUnit(ID id);
bool IsBuilding(ID id);
} // namespace Lib
