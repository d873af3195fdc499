#pragma once

#include "engine/base/Ref.h"

#include <vector>

namespace engine
{
class Node;
class OneByOneListener;
class Touch;
} // namespace engine

/// Touch listeners on any nodes, which end with their owner. It keeps no node alive: the owner may be one of them.
class NodeTouches
{
public:
    NodeTouches();
    ~NodeTouches();
    NodeTouches(const NodeTouches&) = delete;

    /// A listener at the node's place in the order of drawing; the caller gives it its functions.
    engine::OneByOneListener& Add(engine::Node& node, bool swallow);
    void Clear();

    /// Whether the finger is on a node that isn't hidden itself; whether those above it are hidden isn't asked.
    static bool IsInside(const engine::Node* node, const engine::Touch* touch);

private:
    std::vector<engine::RefPtr<engine::OneByOneListener>> m_listeners;
};
