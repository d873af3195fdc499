#pragma once

#include "engine/scene/Node.h"

/// A picture on a map, which knows its place in the drawing order: first by its order, then by its depth.
class ViewNode : public engine::Node
{
public:
    enum class MapLayerOrder
    {
        Foundation = -2,
        Background = -1,
        Underlay = 0,
        Effects = 1,
        Objects = 2,
        Flying = 3
    };

    static ViewNode* create(MapLayerOrder order);
    explicit ViewNode(MapLayerOrder order = MapLayerOrder::Objects) : m_order(order) {}

    MapLayerOrder GetMapLayerOrder() const { return m_order; }
    MapLayerOrder GetOrder() const { return m_order; }
    /// Changes the place in the drawing order. It shows when the view is placed next.
    void SetOrder(MapLayerOrder order) { m_order = order; }

    // The node stands in the middle of a footprint, given in cells; offsets are in points.

    void PlaceView(const engine::Vec2& pos, const engine::Size& size) { PlaceView(pos, size, 0, {}); }
    virtual void PlaceView(const engine::Vec2& pos, const engine::Size& size, int zOffset, const engine::Vec2& offset);
    virtual void UpdatePosition(const engine::Vec2& pos, const engine::Size& size, const engine::Vec2& offset);
    void UpdateZOrder(const engine::Vec2& pos, const engine::Size& size, int zOffset);
    static int ZOf(const engine::Vec2& pos, const engine::Size& size, MapLayerOrder order);

private:
    MapLayerOrder m_order;
};

/// Makes a node from its constructor's arguments. It lives to the end of the frame unless someone keeps it.
template <class T, class... Args>
T* MakeView(Args&&... args)
{
    T* view = new T(std::forward<Args>(args)...);
    view->autorelease();
    return view;
}
