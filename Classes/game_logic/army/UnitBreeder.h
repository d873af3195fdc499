#pragma once

#include <cstdint>

/// Tells which units have joined the army, and from where.
struct UnitBreeder
{
    enum Kind : int32_t
    {
        AllChanged,
        Added,
        FromBuilding,
        AtPosition
    };

    Kind kind = AllChanged;
    int32_t unitId = 0;
    int32_t count = 0;
    int32_t buildingId = 0; // FromBuilding
    float x = 0;            // AtPosition
    float y = 0;
    float delay = 0; // seconds
};
