#pragma once

#include "engine/base/Geometry.h"

class GameObject;

namespace engine
{
class Node;
}

/// A scene's map as the tutorial sees it.
class IGameMap
{
public:
    virtual ~IGameMap() = default;

    /// Marks cells; while any are marked, buildings may be put only there. The point is where a new one goes first.
    virtual void HighliteSquare(const engine::Rect& cells, const engine::Vec2& point) = 0;
    virtual void ClearHighlight() = 0;

    // Null when there is none.

    virtual engine::Node* GetBuildingNode(const GameObject* object) const = 0;
    /// What floats over the building, else its picture.
    virtual engine::Node* GetBuildingTopNode(const GameObject* object) const = 0;
    /// Any building of this type, and of this level when that is above 0.
    virtual const GameObject* GetBuildingObject(int typeId, int level) const = 0;
};
