#pragma once

#include "common/utils/Signals.h"
#include "common/utils/scene/Screen.h"
#include "engine/base/Geometry.h"

#include <memory>
#include <vector>

namespace engine
{
class Node;
}

/// Keeps the edge-near nodes of a layer or dialog out of the screen's cut-outs: each is registered with a place for
/// either orientation. Its owner keeps the nodes alive.
class GuiOrientationAdapter
{
public:
    static std::unique_ptr<GuiOrientationAdapter> Create() { return std::make_unique<GuiOrientationAdapter>(); }
    /// Follows the orientation only when the screen's insets apply already.
    GuiOrientationAdapter();

    // Registering moves nothing; Update does.

    void AddElementShift(engine::Node* node, const engine::Vec2& shiftLeft, const engine::Vec2& shiftRight,
                         OrientationEventOrder order = OrientationEventOrder::After, bool animated = true);
    /// Registers a node that is shifted in one orientation only.
    void AddElement(engine::Node* node, const engine::Vec2& shift, Orientation orientation,
                    OrientationEventOrder order = OrientationEventOrder::After, bool animated = true);
    /// Registers a node that collides with the zone at an edge. The scale undoes that of the panel around it, the
    /// margin is what the layout keeps clear already.
    void CheckAndAddElement(engine::Node* node, Orientation edge, float scale, float margin);
    /// Registers nodes that stand side by side. The neighbours of one that collides with the zone give way by half.
    void CheckAndAddElements(const std::vector<engine::Node*>& nodes, Orientation edge, float factor);

    void Update();
    void OnOrientationChange(OrientationEventOrder order, Orientation orientation);
    /// Puts every node back and forgets it.
    void Clear();

    /// Whether a point of the screen lies in the zone at an edge.
    static bool CheckPos(const engine::Vec2& point, Orientation edge, Orientation orientation);
    /// Whether a node's corners at an edge fall into its zone, for either orientation.
    static void GetShiftsBool(const engine::Node* node, Orientation edge, bool& hitLeft, bool& hitRight);
    /// Moves a node away from an edge, as far as the reference node needs it.
    static void AlignWithMaxCorner(engine::Node* node, const engine::Node* reference, Orientation edge, float factor);

private:
    struct ShiftData
    {
        engine::Node* node;
        engine::Vec2 basePos;
        engine::Vec2 posLeft;
        engine::Vec2 posRight;
        OrientationEventOrder order;
        bool animated;
    };

    std::vector<ShiftData> m_elements;
    ScopedConnection m_connection;
};
