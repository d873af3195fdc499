#include "server/rules/Means.h"

#include <algorithm>

namespace server
{

Means MeansOf(const GameData& data, const Player& player)
{
    Means means;
    for (const Building& building : player.buildings)
        for (int number = 1; number <= building.level; ++number)
        {
            const BuildingLevel* level = data.BuildingStep(building.typeId, number);
            if (!level)
                continue;
            means.units.insert(level->trainableUnits.begin(), level->trainableUnits.end());
            means.spells.insert(level->producibleSpells.begin(), level->producibleSpells.end());
            for (const auto& [id, top] : level->unitUnlocks)
                means.unitLevels[id] = std::max(means.unitLevels[id], top);
            for (const auto& [id, top] : level->spellUnlocks)
                means.spellLevels[id] = std::max(means.spellLevels[id], top);
            means.unitSlots += number == building.level ? level->unitSlots : 0;
            means.spellSlots += number == building.level ? level->spellSlots : 0;
        }
    return means;
}

} // namespace server
