#pragma once

#include "server/data/GameData.h"
#include "server/state/World.h"

namespace server
{

/// A village that nobody plays, for a player who looks for an opponent: his army takes it when it is led well, and
/// fails otherwise. At each offer its stores are filled again, the better it is defended the more, and it has about as
/// many trophies as he. It is none of those that he was offered last, nor of his alliance, as long as there are others.
/// Null when the design data can't fill a village.
Player* FindRival(World& world, const GameData& data, const Player& player, int64_t now);

/// Whether FindRival offers a weak village now, as every third time: good for a row of easy wins, and worth less. False
/// for whoever meets the weakest of all anyway, or is too strong even for the strongest.
bool FindsWeakRival(const GameData& data, const Player& player, int64_t now);

/// One of the villages with a castle of that level and defences of a grade from 1 to 14, as FindRival offers them.
Player& RivalOf(World& world, const GameData& data, const Player& player, int castle, int grade, int which,
                int64_t now);

bool AreClanMates(const Player& player, const Player& other);

/// Notes that the player has been offered this opponent, so that he isn't offered him again soon.
void RememberOpponent(Player& player, const std::string& opponentId);

} // namespace server
