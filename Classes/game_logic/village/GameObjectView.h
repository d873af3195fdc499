#pragma once

namespace utils::GameObjectView
{
// Whether the design data tells how a thing looks, so that a map can show it.

bool UnitViewCanBeCreated(int unitId);
bool BuildingViewCanBeCreated(int typeId);
} // namespace utils::GameObjectView
