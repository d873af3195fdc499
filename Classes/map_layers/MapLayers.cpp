#include "map_layers/MapLayers.h"

#include "common/utils/Assert.h"
#include "map_layers/CompositeBackground.h"

namespace
{
constexpr MapZOrder c_orders[] = {MapZOrder::Objects, MapZOrder::Effects, MapZOrder::Overlays, MapZOrder::Background};
}

MapLayers::MapLayers()
    : m_objects(engine::Node::create()),
      m_effects(engine::Node::create()),
      m_overlays(engine::Node::create())
{
}

MapLayers::~MapLayers() = default;

engine::Node* MapLayers::GetLayer(MapZOrder order) const
{
    switch (order)
    {
    case MapZOrder::Objects:
        return m_objects.get();
    case MapZOrder::Effects:
        return m_effects.get();
    case MapZOrder::Overlays:
        return m_overlays.get();
    default:
        return m_background.get();
    }
}

void MapLayers::SetLayer(engine::Node* node, MapZOrder order)
{
    if (order == MapZOrder::Objects)
        m_objects = node;
    else if (order == MapZOrder::Effects)
        m_effects = node;
    else if (order == MapZOrder::Overlays)
        m_overlays = node;
    else if (order == MapZOrder::Background)
        QX_ASSERT(false, "Use SetBackground");
}

void MapLayers::SetBackground(CompositeBackground* background)
{
    QX_ASSERT(!m_background, "Background already set!");
    m_background = background;
}

void MapLayers::AddAllToParent(engine::Node* parent)
{
    for (const MapZOrder order : c_orders)
    {
        if (engine::Node* layer = GetLayer(order))
            parent->addChild(layer, int(order));
    }
}

void MapLayers::ClearMapLayers()
{
    for (const MapZOrder order : c_orders)
    {
        if (engine::Node* layer = GetLayer(order))
            layer->removeAllChildren();
    }
}
