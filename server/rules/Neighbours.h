#pragma once

#include "server/data/GameData.h"
#include "server/state/World.h"

namespace server
{

struct Turn;

/// Fills an empty world with villages and alliances that nobody plays: targets, rivals and names for the lists.
void AddNeighbours(World& world, const GameData& data, int64_t now);

/// A neighbour asks the other members of his alliance for soldiers.
void AskAsNeighbour(Turn& turn, Alliance& alliance, Player& neighbour);

/// Books what the neighbours have done meanwhile for the player's alliance, by the server's clock: they fight, ask for
/// soldiers and give some, and find an open alliance that has few of them.
void LetMatesAct(Turn& turn);

/// Whether only neighbours may let others into the alliance, and this server lets neighbours act.
bool OnlyMatesDecide(Turn& turn, const Alliance& alliance);

/// Translates the words of neighbours, which nobody has typed, into the reader's language.
std::string InLanguageOf(const Player& reader, const std::string& words);

} // namespace server
