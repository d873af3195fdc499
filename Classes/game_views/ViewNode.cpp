/*
 * Places a map picture at the middle of its footprint and folds its layer order and depth into a
 * single z, with PlaceView updating both.
 */
#include "game_views/ViewNode.h"

#include "game_logic/village/map/Isometry.h"

ViewNode* ViewNode::create(MapLayerOrder order)
{
    return MakeView<ViewNode>(order);
}

void ViewNode::PlaceView(const engine::Vec2& pos, const engine::Size& size, int zOffset, const engine::Vec2& offset)
{
    UpdatePosition(pos, size, offset);
    UpdateZOrder(pos, size, zOffset);
}

void ViewNode::UpdatePosition(const engine::Vec2& pos, const engine::Size& size, const engine::Vec2& offset)
{
    setPosition(Isometry::PositionForIsoAt(pos + engine::Vec2(size) * 0.5f) + offset);
}

int ViewNode::ZOf(const engine::Vec2& pos, const engine::Size& size, MapLayerOrder order)
{
    // Orders stay apart while depths are below 10000: Objects at cell (10, 12) with a size of 4 by
    // 4 gets 20000 + 26 = 20026.
    constexpr int c_depthsOfAnOrder = 10000;
    return int(order) * c_depthsOfAnOrder + int(pos.x + pos.y + size.width * 0.5f + size.height * 0.5f);
}

void ViewNode::UpdateZOrder(const engine::Vec2& pos, const engine::Size& size, int zOffset)
{
    const int newZ = ZOf(pos, size, m_order) + zOffset;
    if (newZ != z()) // a walker would have its layer sorted in every frame
        setZ(newZ);
}
