#pragma once

#include "consumables/Consumable.h"
#include "game_logic/economy/Gift.h"

#include <functional>

class CCBLayer;

namespace engine
{
class ControlButton;
class Node;
} // namespace engine

// The price of a next level, on its button: resources or an item. It is grey while that level is locked.

/// Replaces what the node holds by a line for each resource; the node takes their size. True when the player has all.
bool CreateCostLines(engine::Node* node, const ResourceMap& cost, bool grey);
/// Lets a button grow around the node in it, which stays in its middle.
void SetButtonSizeByContent(engine::ControlButton* button, engine::Node* content);
/// Replaces what the node holds by the picture of such an item.
void ShowConsumableIcon(engine::Node* node, Consumable::Effect effect, bool grey);

/// The question before an item is spent. Its text names the item by "%param1%".
struct ConsumableQuestion
{
    const char* titleKey;
    const char* textKey;
    int consumableId;
    std::function<void()> pay;
    std::function<void()> onClose;

    /// It goes with the window that asks, so the functions may use that. False when it can't be shown.
    bool Ask(CCBLayer& host) const;
};
