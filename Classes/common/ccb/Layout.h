#pragma once

#include "engine/base/Geometry.h"

namespace engine
{
class ColorLayer;
class Node;
} // namespace engine

/// Puts nodes into their places: in an area or a parent, in rows and columns. Nodes count with their bounding boxes.
/// Missing nodes change nothing.
namespace Layout
{
enum class HAlign : int
{
    Left = 1,
    Center,
    Right
};

enum class VAlign : int
{
    Top = 1,
    Center,
    Bottom
};

/// A place in an area that a node touches with the same point of its own: a left-aligned one with its left edge.
struct Align
{
    constexpr Align(HAlign h = HAlign::Center, VAlign v = VAlign::Center) : horizontal(h), vertical(v) {}
    constexpr Align(VAlign v) : vertical(v) {}

    /// The place as parts of the area's size, from its lower left corner.
    constexpr engine::Vec2 Point() const
    {
        return {horizontal == HAlign::Left    ? 0.0f
                : horizontal == HAlign::Right ? 1.0f
                                              : 0.5f,
                vertical == VAlign::Bottom ? 0.0f
                : vertical == VAlign::Top  ? 1.0f
                                           : 0.5f};
    }

    HAlign horizontal = HAlign::Center;
    VAlign vertical = VAlign::Center;
};

// Placing one node. Its anchor, a part of its own size, comes to lie at a part of the area's size.

void PositionInArea(engine::Node* node, const engine::Size& area, const engine::Vec2& place,
                    const engine::Vec2& anchor);
void PositionInRect(engine::Node* node, const engine::Rect& rect, const engine::Vec2& place,
                    const engine::Vec2& anchor);
void CenterInArea(engine::Node* node, const engine::Size& area);
void CenterInRect(engine::Node* node, const engine::Rect& rect);
void AlignInArea(engine::Node* node, const engine::Size& area, const Align& align);

// A node without parent is reported and stays as it is.

void PositionInParent(engine::Node* node, const engine::Vec2& place, const engine::Vec2& anchor);
void AlignInParent(engine::Node* node, const Align& align);
void CenterInParent(engine::Node* node);
void AddAndPositionInParent(engine::Node* parent, engine::Node* child, const engine::Vec2& place,
                            const engine::Vec2& anchor);
void AddAndAlignInParent(engine::Node* parent, engine::Node* child, const Align& align);
void AddAndCenterInParent(engine::Node* parent, engine::Node* child);

/// An opaque field of colour, placed by its anchor.
engine::ColorLayer* CreateLayerColor(const engine::Size& size, const engine::Color3B& color);
/// Covers a node with a field of colour. Does nothing for a node without area.
void AddColorLayer(engine::Node* node, const engine::Color3B& color, int z);

// Lining up the children of a node, in the order in which they stand now.

enum class Direction : int
{
    Horizontal,
    Vertical
};

enum class HorizontalAlignment : int
{
    Left,
    Center,
    Right
};

enum class VerticalAlignment : int
{
    Bottom,
    Center,
    Top
};

enum class ResizeBehavior : int
{
    ResizeParent, // takes the size of the row
    KeepParent,
    FillParent // equal gaps in place of the spacing
};

/// Lines up the visible children. Columns grow upward.
void DoLayout(engine::Node* node, Direction direction, HorizontalAlignment horizontal, VerticalAlignment vertical,
              ResizeBehavior resize, float spacing);
/// Lines up the visible children in a row, and gives the node the size of that row.
void LayoutChildren(HorizontalAlignment alignment, engine::Node* node, float spacing);
/// Lines up the children in a row, in the middle of the node.
void LinearLayoutChildrenInParentArea(engine::Node* node, float spacing, bool visibleOnly);
/// Spreads the children over the node's whole width, with equal gaps.
void LayoutChildrenEvenly(engine::Node* node);
/// Grows a node, and those in it, until it encloses its children. Nothing moves on the screen.
void UpdateContentSizeByChildren(engine::Node* node);
} // namespace Layout
