#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

#include <optional>

/// The base of hints that show while a finger rests on a node. A subclass brings the layout, and fills it:
///
///     AddTooptipNode(node, true, [=, this](const Vec2& point) { ShowAt(point, [&] { Fill(perkId); }); });
class TooltipPopup : public CCBNode
{
public:
    /// Gets the place on the touched node, in the world.
    using ShowCallback = std::function<void(const engine::Vec2&)>;

    /// One popup serves any number of nodes. A null node is ignored.
    void AddTooptipNode(engine::Node* node, bool swallow, ShowCallback show);
    /// Lets go of all nodes, also of one under a finger.
    void ClearListeners();

    /// The place on a touched node, in parts of its size: (0.5, 1) is the middle of its top.
    void SetBasePosition(const engine::Vec2& position) { m_basePosition = position; }
    /// Sets the area, in the world, that the whole popup stays in. The window unless set.
    void SetBoundaries(const engine::Vec2& bottomLeft, const engine::Vec2& topRight);
    /// Lets only touches count that are within a node, where it is now, such as a list's view. Does nothing while the
    /// node has no parent.
    void SetTouchBoundaries(const engine::Node* node);

protected:
    /// Overrides call it first. The popup begins hidden.
    void OnLoaded() override;
    /// Shows the popup, has it filled, which may change its size, and puts it as near to the point as it may be.
    void ShowAt(engine::Vec2 point, const std::function<void()>& fill = {});

    float m_initialHeight = 0; // as laid out

private:
    void KeepInside(engine::Vec2& position, const engine::Size& size, const engine::Rect& area) const;

    NodeTouches m_touches;
    engine::Vec2 m_basePosition;
    std::optional<engine::Rect> m_boundaries;
    std::optional<engine::Rect> m_touchBoundaries;
};
