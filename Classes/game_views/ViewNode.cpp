#include "game_views/ViewNode.h"

#include "game_logic/village/Isometry.h"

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

void ViewNode::UpdateZOrder(const engine::Vec2& pos, const engine::Size& size, int zOffset)
{
    constexpr int c_depthsOfAnOrder = 10000;
    const int depth = int(pos.x + pos.y + size.width * 0.5f + size.height * 0.5f);
    const int newZ = int(m_order) * c_depthsOfAnOrder + zOffset + depth;
    if (newZ != z()) // a walker would have its layer sorted in every frame
        setZ(newZ);
}
