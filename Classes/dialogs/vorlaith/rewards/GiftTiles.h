#pragma once

#include "dialogs/vorlaith/rewards/PearlShopRewardItem.h"

class LabelTooltipWithTitle;

/// Shows gifts as tiles in the middle of a node, in place of what it held. Those that have no picture are left out, and
/// those beyond the fifth; the tiles are smaller when there is no room for them.
std::vector<PearlShopRewardItem*> ShowGiftTiles(engine::Node* place, const std::vector<Gift>& gifts);

/// Names the tile under the finger in the window's tooltip, which moves over it. Hides the tooltip, and gives false,
/// when there is nothing to say.
bool ShowTileTooltip(LabelTooltipWithTitle& tooltip, const std::vector<PearlShopRewardItem*>& tiles,
                     const engine::Touch* touch);
