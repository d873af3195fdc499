#pragma once

#include "engine/base/Ref.h"

class CompositeBackground;

namespace engine
{
class Node;
}

/// The layers of a map, by their z.
enum class MapZOrder
{
    Background = -1,
    Objects = 1,
    Effects = 2, // above the objects: missiles, spells, flying resources
    Overlays = 3
};

/// Holds the nodes on which everything of a map stands.
class MapLayers
{
public:
    MapLayers();
    virtual ~MapLayers();

    /// Only the background may be null.
    engine::Node* GetLayer(MapZOrder order) const;
    void SetLayer(engine::Node* node, MapZOrder order);
    CompositeBackground* GetBackground() const { return m_background.get(); }
    void SetBackground(CompositeBackground* background);

    void AddAllToParent(engine::Node* parent);
    /// Empties the layers; they themselves stay.
    void ClearMapLayers();

private:
    engine::RefPtr<engine::Node> m_objects;
    engine::RefPtr<engine::Node> m_effects;
    engine::RefPtr<engine::Node> m_overlays;
    engine::RefPtr<CompositeBackground> m_background;
};
