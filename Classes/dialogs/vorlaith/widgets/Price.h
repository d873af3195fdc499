#pragma once

#include "game_logic/economy/Gift.h"

namespace engine
{
class Node;
} // namespace engine

/// Fills a node with a price in one row, as buttons show it below their verb. What the player lacks is red.
void ShowPrice(engine::Node* node, const ResourceMap& price);
/// Fills a node with the picture of an item that is to be spent.
void ShowPrice(engine::Node* node, int consumableId);
