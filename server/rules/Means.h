#pragma once

#include <map>
#include <set>

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// What the village's buildings allow together.
struct Means
{
    int unitSlots = 0;
    int spellSlots = 0;
    std::set<int> units;
    std::set<int> spells;
    std::map<int, int> unitLevels; // the highest
    std::map<int, int> spellLevels;
};

Means MeansOf(const GameData& data, const Player& player);

} // namespace server
