#pragma once

#include "consumables/Consumable.h"
#include "game_logic/economy/Gift.h"

namespace engine
{
class ControlButton;
class Node;
} // namespace engine

// The price of a next level, on its button: resources or an item. It is grey while that level is locked.

/// Replaces what the node holds by a line for each resource; the node takes their size. True when the player has all.
bool CreateCostLines(engine::Node* node, const ResourceMap& cost, bool grey);
/// Lets a button grow around the price in it. That stays in the middle, or below the verb when the button has one.
void SetButtonSizeByContent(engine::ControlButton* button, engine::Node* content);
/// Replaces what the node holds by the picture of an item with that effect.
void ShowConsumableIcon(engine::Node* node, Consumable::Effect effect, bool grey);
