#pragma once

#include <string>

#include "server/calls/Calls.h"

namespace server
{

// The prepared players, made from the design data:
//   "new"       as a registration makes him, before the tutorial
//   "beginner"  just after the tutorial: the first village with a tower, a few soldiers
//   "grown"     a castle of the middle level with room to build, upgrade and research; armies, heroes, an alliance
//   "largest"   everything there is at its top level, and rich

/// Throws for a name that is none of these.
Growth GrowthNamed(const std::string& name);

/// Puts a player into the world.
Player& AddPlayer(Game& game, Growth growth, int64_t now);

/// Marks the perk tasks that the village has done as told: no popups greet the player.
void AcknowledgeTasks(Turn& turn);

/// What a feature adds to the players beyond the tutorial, from a file of its own in this folder:
///
///     void AddCharges(Turn& turn, Growth growth) { turn.player.charges[1] = growth == Growth::Largest ? 5 : 1; }
///     const Preparation c_traps("traps", AddCharges);
///
/// Village, experience and stock are there by then. Features take their turns in the order of their names.
struct Preparation
{
    Preparation(const char* feature, void (*prepare)(Turn& turn, Growth growth));
};

} // namespace server
