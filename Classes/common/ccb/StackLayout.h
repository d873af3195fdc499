#pragma once

#include "common/ccb/Layout.h"

#include <map>
#include <vector>

namespace Layout
{
/// Lines up nodes one after another: made on the spot, filled, run and thrown away. The nodes must have the same
/// parent.
class StackLayout
{
public:
    virtual ~StackLayout() = default;

    void AddItem(engine::Node* node);
    void AddItems(const std::vector<engine::Node*>& nodes);
    /// From left to right or from the top down; reversed, from the other end.
    void SetDirection(Direction direction, bool reversed = false);
    virtual void DoLayout() = 0;

protected:
    /// What a node takes along the stack.
    float LengthOf(const engine::Node* node) const;

    std::vector<engine::Node*> m_items;
    Direction m_direction = Direction::Horizontal;
    bool m_reversed = false;
};

/// Takes as much room as the nodes and the gaps need.
class StackLayoutFree final : public StackLayout
{
public:
    /// Sets the gap before each node and after the last one, and the margin on both sides. A row has its gap in x, a
    /// column in y.
    void SetRegularOffset(float x, float y) { m_regularOffset = {x, y}; }
    /// Sets another gap and margin for one place, counted from the left or the top.
    void SetSpecialOffset(int place, float x, float y) { m_specialOffsets[place] = {x, y}; }
    /// Where nodes sit across the stack.
    void SetAlign(const Align& align) { m_align = align; }
    /// The size across the stack; 0 takes that of the thickest node.
    void SetFixedDimension(int size) { m_fixedDimension = size; }

    void DoLayout() override;
    /// What the last `DoLayout` used, from the parent's origin.
    const engine::Size& GetSize() const { return m_size; }

private:
    engine::Vec2 Offset(size_t place) const;

    engine::Vec2 m_regularOffset;
    std::map<int, engine::Vec2> m_specialOffsets;
    Align m_align;
    int m_fixedDimension = 0;
    engine::Size m_size;
};

/// Spreads nodes over an area with equal gaps; they overlap when there is too little room. Columns leave x as it is.
class StackLayoutAdaptive final : public StackLayout
{
public:
    explicit StackLayoutAdaptive(const engine::Size& area) : m_area(area) {}

    /// No gaps at the ends.
    void SetIgnoreOutOffset(bool ignore) { m_ignoreOutOffset = ignore; }
    void DoLayout() override;

private:
    engine::Size m_area;
    bool m_ignoreOutOffset = false;
};
} // namespace Layout
