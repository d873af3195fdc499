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

    /// The nearest value that is there: a pointer or an optional.
    template <class T>
    T find(T (Node::*field)() const) const
    {
        const Node* level = levelWith(field);
        return level ? (level->*field)() : T();
    }

    /// The level that gives a field, for what belongs to it; null when none does.
    template <class T>
    const Node* levelWith(T (Node::*field)() const) const
    {
        for (const Node* level : m_levels)
            if ((level->*field)())
                return level;
        return nullptr;
    }

    /// The nearest first.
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
