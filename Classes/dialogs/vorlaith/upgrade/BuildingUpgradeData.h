#pragma once

#include "game_logic/economy/Gift.h"

/// One row of the builders' list.
struct BuildingUpgradeData
{
    enum class State : int32_t
    {
        InConstruction, // one building
        Upgrade,        // all of a type and level
        New
    };

    State state = State::Upgrade;
    int typeId = 0;
    int level = 0;
    bool showDivider = false;        // the first row of constructions, after others
    int64_t completeTime = 0;        // server time
    std::vector<int> buildings = {}; // server ids, in the order in which they are visited
    ResourceMap cost = {};
};

/// What the builders do and could do now, from the lowest row up: first the offers, then the constructions. Among the
/// offers walls come first, then the dearest.
std::vector<BuildingUpgradeData> ListBuildingUpgrades();
