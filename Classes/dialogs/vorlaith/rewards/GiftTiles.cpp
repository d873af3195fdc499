/*
 * Lays gifts out as a centred row of tiles and explains the one that is touched. The caller keeps
 * the tiles that ShowGiftTiles returns and hands them to ShowTileTooltip with each touch. Another
 * call for the same node removes the earlier tiles, so the old list must be replaced by the new
 * one.
 */
#include "dialogs/vorlaith/rewards/GiftTiles.h"

#include "dialogs/vorlaith/framework/Tooltip.h"
#include "engine/scene/Director.h"

#include <algorithm>

using namespace engine;

std::vector<PearlShopRewardItem*> ShowGiftTiles(Node* place, const std::vector<Gift>& gifts)
{
    constexpr size_t c_mostTiles = 5;
    constexpr float c_gap = 0.05f; // of a tile
    place->removeAllChildren();
    std::vector<PearlShopRewardItem*> tiles;
    for (const Gift& gift : gifts)
    {
        // Counts the tiles shown and not the gifts, so one without a picture takes no place from
        // those after it.
        PearlShopRewardItem* tile = tiles.size() < c_mostTiles ? PearlShopRewardItem::Create() : nullptr;
        if (!tile)
            break;
        tile->SetGift(gift, false);
        if (!tile->GetInner().HasImage())
            continue;
        tile->RemoveAnimations();
        tile->GetInner().ShowAmount();
        place->addChild(tile);
        tiles.push_back(tile);
    }
    if (tiles.empty())
        return tiles;

    const Size room = place->contentSize();
    const Size tile = tiles.front()->contentSize();
    const float step = tile.width * (1 + c_gap);
    // Five tiles of 100 by 100 in a room of 400 by 100 have a step of 105 and get min(1, 400 /
    // 525), about 0.76. The scaled step is 80, so their middles run from 40 to 360.
    const float scale = std::min(room.height / tile.height, room.width / (step * float(tiles.size())));
    float x = (room.width - step * scale * float(tiles.size() - 1)) / 2;
    for (PearlShopRewardItem* one : tiles)
    {
        one->setAnchor({0.5f, 0.5f});
        one->setScale(scale);
        one->setPosition(x, room.height / 2);
        x += step * scale;
    }
    return tiles;
}

bool ShowTileTooltip(LabelTooltipWithTitle& tooltip, const std::vector<PearlShopRewardItem*>& tiles, const Touch* touch)
{
    // Hidden first, so that each early return leaves it hidden.
    tooltip.setVisible(false);
    const auto touched = std::ranges::find_if(tiles, [&](auto* tile) { return tile->GetInner().IsTouchInside(touch); });
    if (touched == tiles.end())
        return false;
    const PearlShopInnerItem& reward = (*touched)->GetInner();
    if (reward.GetRewardName().empty() && reward.GetRewardDescription().empty())
        return false;
    tooltip.SetTitle(reward.GetRewardName());
    tooltip.SetString(reward.GetRewardDescription());
    // The new texts have to be laid out before the width is read below.
    tooltip.UpdateLayout();

    const Node& window = *tooltip.parent();
    const float half = tooltip.contentSize().width / 2 * window.scaleX();
    const float rightmost = Director::instance().visibleSize().width - half;
    // Limits are in world units: with a half width of 150, a tile at 60 puts the tooltip at 150.
    // The left edge wins if the tooltip is wider than the screen.
    const float x = std::max(half, std::min((*touched)->parent()->toWorld((*touched)->position()).x, rightmost));
    tooltip.setPositionX(window.toNode({x, 0}).x);
    tooltip.setVisible(true);
    return true;
}
