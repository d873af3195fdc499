#pragma once

#include "schemas/layout_generated.h"

#include <vector>

namespace engine
{
class Node;
class Reader;
} // namespace engine

namespace engine::layout
{

/// The fields of one node. A node that embeds another layout has that one's fields too; its own win.
class Fields
{
public:
    explicit Fields(std::vector<const Node*> levels) : m_levels(std::move(levels)) {}

    /// The field's value on the first level that has one; null, or an empty optional, when none does.
    template <class T>
    T find(T (Node::*field)() const) const
    {
        const Node* level = levelWith(field);
        return level ? (level->*field)() : T();
    }

    /// The first level that has the field, to read what goes with it, as its units; null when none does.
    template <class T>
    const Node* levelWith(T (Node::*field)() const) const
    {
        for (const Node* level : m_levels)
            if ((level->*field)())
                return level;
        return nullptr;
    }

    /// The node's own fields first, then those of the layout that it embeds.
    const std::vector<const Node*>& levels() const { return m_levels; }

private:
    std::vector<const Node*> m_levels;
};

/// What the numbers of one node are multiplied with.
struct Factors
{
    float position = 1.0f;
    float size = 1.0f;
    float scale = 1.0f;
    /// Whether the node's scale brings the resolution scale to everything below it.
    bool scalesChildren = false;

    static Factors of(const engine::Node& node, const Fields& fields, const Reader& reader);
};

} // namespace engine::layout
