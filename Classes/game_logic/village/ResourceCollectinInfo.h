#pragma once

#include <cstdint>

/// What the player has just taken out of a building.
struct ResourceCollectinInfo
{
    int resourceId = 0;
    int64_t amount = 0;
    int buildingId = 0; // its server id
};
