/*
 * Moves nodes out of the zones that the screen offset describes at the left and right edges.
 * Adding a node stores its present position and a target for each orientation, but moves nothing
 * yet. The orientation signal or Update then sends the nodes to their targets, and Clear puts them
 * back. The checks measure nodes in world coordinates where they stand at that moment, so they
 * belong before any shift. AlignWithMaxCorner works apart from this list: it moves a node at once,
 * and Clear doesn't undo it.
 */
#include "common/utils/scene/GuiOrientationAdapter.h"

#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/scene/Director.h"
#include "engine/scene/Node.h"

#include <algorithm>

using engine::Node;
using engine::Vec2;
using utils::screen::GetOffset;

namespace
{
constexpr float c_moveTime = 0.3f;
constexpr float c_easeRate = 3;

struct Zone
{
    float depth;
    float top;
    float bottom;
};

Zone ZoneAt(Orientation edge, Orientation orientation)
{
    const ScreenOffset& offset = GetOffset();
    // The first zone belongs to the edge that the orientation names, the second to the opposite
    // edge.
    return edge == orientation ? Zone{offset.zone0Depth, offset.zone0Top, offset.zone0Bottom}
                               : Zone{offset.zone1Depth, offset.zone1Top, offset.zone1Bottom};
}

bool InsetsApply()
{
    return GetOffset().state > 0;
}

/// Whether either corner of a node at an edge lies in the edge's zone.
bool Collides(const Node& node, Orientation edge, Orientation orientation)
{
    const float x = edge == Orientation::Left ? 0 : node.contentSize().width;
    const Vec2 bottom = node.toWorld({x, 0});
    const Vec2 top = node.toWorld({x, node.contentSize().height});
    return GuiOrientationAdapter::CheckPos(bottom, edge, orientation) ||
           GuiOrientationAdapter::CheckPos(top, edge, orientation);
}
} // namespace

GuiOrientationAdapter::GuiOrientationAdapter()
{
    // Checked only once: an adapter made while no insets apply never follows the signal and moves
    // its nodes only through Update.
    if (InsetsApply())
        m_connection = utils::screen::GetOrientationSignal().Connect(
            [this](OrientationEventOrder order, Orientation orientation, const ScreenOffset&) {
                OnOrientationChange(order, orientation);
            });
}

void GuiOrientationAdapter::AddElementShift(Node* node, const Vec2& shiftLeft, const Vec2& shiftRight,
                                            OrientationEventOrder order, bool animated)
{
    // Targets are absolute, so repeated changes don't add up. A node already shifted by an earlier
    // entry would get the shifted place as its base, though. Entries for null are kept and skipped
    // later.
    const Vec2 base = node ? node->position() : Vec2();
    m_elements.push_back({node, base, base + shiftLeft, base + shiftRight, order, animated});
}

void GuiOrientationAdapter::AddElement(Node* node, const Vec2& shift, Orientation orientation,
                                       OrientationEventOrder order, bool animated)
{
    const bool left = orientation == Orientation::Left;
    // The other orientation gets no shift, so the node returns to its base there.
    AddElementShift(node, left ? shift : Vec2(), left ? Vec2() : shift, order, animated);
}

void GuiOrientationAdapter::CheckAndAddElement(Node* node, Orientation edge, float scale, float margin)
{
    bool hitLeft = false;
    bool hitRight = false;
    GetShiftsBool(node, edge, hitLeft, hitRight);
    if (!hitLeft && !hitRight)
        return;

    const auto shift = [&](bool hit, Orientation orientation) {
        // A depth of 80 at scale 1 with a margin of 20 gives 60; a margin larger than the scaled
        // depth gives 0.
        return hit ? std::max(ZoneAt(edge, orientation).depth * scale - margin, 0.0f) : 0.0f;
    };
    AddElementShift(node, {shift(hitLeft, Orientation::Left), 0}, {-shift(hitRight, Orientation::Right), 0});
}

void GuiOrientationAdapter::CheckAndAddElements(const std::vector<Node*>& nodes, Orientation edge, float factor)
{
    if (!InsetsApply())
        return;

    // Half the zone's depth for each level: 2 for a node that collides, 1 for its direct neighbours.
    const auto levels = [&](Orientation orientation) {
        // The list has to follow the order on screen, since neighbours are found by index. If only
        // the second of four nodes collides, the levels are 1, 2, 1, 0, and a depth of 60 at
        // factor 1 shifts them by 30, 60, 30 and 0.
        std::vector<int> result(nodes.size());
        for (size_t i = 0; i < nodes.size(); ++i)
        {
            if (!nodes[i] || !Collides(*nodes[i], edge, orientation))
                continue;
            result[i] = 2;
            // The previous node may already have a 2 of its own, which must stay.
            if (i > 0)
                result[i - 1] = std::max(result[i - 1], 1);
            // No maximum is needed here: the next node hasn't been looked at yet and raises itself
            // to 2 if it collides.
            if (i + 1 < nodes.size())
                result[i + 1] = 1;
        }
        return result;
    };
    const std::vector<int> left = levels(Orientation::Left);
    const std::vector<int> right = levels(Orientation::Right);
    const float stepLeft = ZoneAt(edge, Orientation::Left).depth * factor * 0.5f;
    const float stepRight = ZoneAt(edge, Orientation::Right).depth * factor * -0.5f;
    for (size_t i = 0; i < nodes.size(); ++i)
    {
        if (nodes[i] && (left[i] > 0 || right[i] > 0))
            AddElementShift(nodes[i], {stepLeft * float(left[i]), 0}, {stepRight * float(right[i]), 0});
    }
}

void GuiOrientationAdapter::Update()
{
    // Reaches only elements with this order; those with another wait for the signal.
    OnOrientationChange(OrientationEventOrder::After, utils::screen::GetOrientation());
}

void GuiOrientationAdapter::OnOrientationChange(OrientationEventOrder order, Orientation orientation)
{
    for (const ShiftData& element : m_elements)
    {
        if (!element.node || element.order != order)
            continue;
        const Vec2& target = orientation == Orientation::Right ? element.posRight : element.posLeft;
        if (!element.animated)
        {
            element.node->setPosition(target);
            continue;
        }
        // Ends a move still under way to the other target, which would pull against the new one.
        // All other actions of the node stop as well.
        element.node->stopAllActions();
        element.node->runAction(engine::easeOut(engine::MoveTo::create(c_moveTime, target), c_easeRate));
    }
}

void GuiOrientationAdapter::Clear()
{
    for (const ShiftData& element : m_elements)
    {
        if (element.node)
            element.node->setPosition(element.basePos);
    }
    // The connection stays, so elements added later are moved again.
    m_elements.clear();
}

bool GuiOrientationAdapter::CheckPos(const Vec2& point, Orientation edge, Orientation orientation)
{
    const float width = engine::Director::instance().visibleSize().width;
    const float distance = edge == Orientation::Left ? point.x : width - point.x;
    const Zone zone = ZoneAt(edge, orientation);
    // Points on the border are outside. At a width of 800, x = 760 is 40 from the right edge and
    // lies in a zone 60 deep if its height fits, too.
    return distance < zone.depth && point.y < zone.top && point.y > zone.bottom;
}

void GuiOrientationAdapter::GetShiftsBool(const Node* node, Orientation edge, bool& hitLeft, bool& hitRight)
{
    // Both results are written in any case, and are false for a null node or without insets.
    const bool possible = node && InsetsApply();
    hitLeft = possible && Collides(*node, edge, Orientation::Left);
    hitRight = possible && Collides(*node, edge, Orientation::Right);
}

void GuiOrientationAdapter::AlignWithMaxCorner(Node* node, const Node* reference, Orientation edge, float factor)
{
    if (!node || !reference || !InsetsApply())
        return;

    // The largest value over both orientations counts, so one place serves both. With a least
    // inset of 20 and a depth of 60 hit in one orientation, a factor of 0.5 moves the node by 30.
    float shift = GetOffset().minSideInset;
    for (Orientation orientation : {Orientation::Left, Orientation::Right})
    {
        if (Collides(*reference, edge, orientation))
            shift = std::max(shift, ZoneAt(edge, orientation).depth);
    }
    // Counts from the present position, so a second call moves the node further.
    node->setPositionX(node->positionX() + (edge == Orientation::Left ? shift : -shift) * factor);
}
