#pragma once

#include <cstdint>

/// What the windows that spend an item do at once, ahead of the server.
namespace Consumable
{
/// What the stores still take of a resource.
int64_t GetRoomFor(int resourceId);
/// Spends the item, unless the stores are full: the player is told so then. The target is a store, or 0.
bool FillStores(int id, int targetId, int resourceId);
/// Sells a held item for premium currency.
void Sell(int id);
} // namespace Consumable
