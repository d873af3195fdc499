#pragma once

#include "game_logic/economy/Gift.h"

namespace engine
{
class Node;
}

// How the battle pass presents each kind of reward.
namespace battle_pass
{
/// Marks and other things that mean nothing to the player stay out of sight.
bool IsShownReward(const Gift& gift);
/// Replaces what the node holds by the reward's picture. False for one that brings its own frame.
bool FillRewardIcon(const Gift& gift, engine::Node& node);
/// Empty for what has none.
std::string GetRewardName(const Gift& gift);
/// The amount as cards show it. Empty for a single piece of a resource.
std::string GetRewardAmountText(const Gift& gift);
/// The picture, the amount, the name and what it is for, in a new node of their size.
engine::Node* BuildRewardDescription(const Gift& gift);
} // namespace battle_pass
