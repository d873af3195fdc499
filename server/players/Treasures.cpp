#include "server/players/Prepared.h"

#include <utility>

namespace server
{

namespace
{

/// The largest has every artefact, relic and diamond at its top; the grown one the first of each at its first level.
void AddTreasures(Turn& turn, Growth growth)
{
    if (growth == Growth::Beginner)
        return;
    const bool isLargest = growth == Growth::Largest;
    Player& player = turn.player;

    bool owned[2] = {}; // an artefact, a relic
    for (const Json& step : Items(turn.game.data.library, "artefactLevel"))
        if (!std::exchange(owned[Has(step, "shardCost")], true) || isLargest)
            player.artefacts[static_cast<int>(Int(step, "artefactId"))] = static_cast<int>(Int(step, "level", 1));

    for (int id = 1; const DiamondType* diamond = turn.game.data.Diamond(id); ++id)
        if (isLargest || id == 1)
            player.diamonds[id] = isLargest ? static_cast<int>(diamond->levels.size()) : 1;
}

const Preparation c_treasures("treasures", AddTreasures);

} // namespace

} // namespace server
