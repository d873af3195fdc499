#include "server/players/Prepared.h"

#include <algorithm>

#include "server/rules/Means.h"

namespace server
{

namespace
{

/// Ready pieces of each kind in turn, as long as they fit.
void Fill(ArmyList& list, const std::set<int>& kinds, int room, const std::function<int(int id)>& sizeOf)
{
    std::map<int, int> amounts;
    for (int before = -1; before != room;)
    {
        before = room;
        for (const int id : kinds)
            if (const int size = std::max(sizeOf(id), 1); size <= room)
            {
                room -= size;
                ++amounts[id];
            }
    }
    for (const auto& [id, amount] : amounts)
        list.items.push_back({.id = id, .wanted = amount, .ready = amount});
}

/// The largest has all researched and both armies full; the others have room for more.
void AddArmy(Turn& turn, Growth growth)
{
    const GameData& data = turn.game.data;
    Player& player = turn.player;
    const bool isLargest = growth == Growth::Largest;
    const Means means = MeansOf(data, player);

    for (const auto& [id, top] : means.unitLevels)
    {
        const UnitType* type = data.Unit(id);
        const int level = std::min(top, type ? static_cast<int>(type->levels.size()) : 0);
        if (isLargest && type && !type->isHero)
            player.unitLevels[id] = level;
    }
    if (isLargest)
        player.spellLevels = means.spellLevels;

    const auto unitSize = [&](int id) { return data.Unit(id) ? data.Unit(id)->slots : 1; };
    const auto spellSize = [&](int id) { return data.Spell(id) ? data.Spell(id)->capacity : 1; };
    const int parts = isLargest ? 1 : 2;
    for (Army& army : player.armies)
    {
        Fill(army.units, means.units, means.unitSlots / parts, unitSize);
        Fill(army.spells, means.spells, means.spellSlots / parts, spellSize);
        if (growth == Growth::Beginner)
            break;
    }
}

const Preparation c_army("army", AddArmy);

} // namespace

} // namespace server
