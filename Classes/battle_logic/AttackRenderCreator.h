#pragma once

#include <vector>

class MapLayerBase;

namespace engine
{
class Node;
}

namespace Battle
{
class Attack;

/// Makes what shows of a shot: at the shooter, in flight, and at the target once the flight is over.
class AttackRenderCreator
{
public:
    explicit AttackRenderCreator(const MapLayerBase& layer) : m_layer(layer) {}

    /// Makes and places the pictures of launch, flight and hit, as far as the bullet has them. The caller adds them to
    /// the map's effects; each leaves when it is done.
    std::vector<engine::Node*> CreateBulletViews(const Attack& attack) const;

private:
    const MapLayerBase& m_layer;
};
} // namespace Battle
