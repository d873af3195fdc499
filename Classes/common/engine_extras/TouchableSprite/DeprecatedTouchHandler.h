#pragma once

#include "engine/base/Ref.h"

#include <functional>

namespace engine
{
class Node;
class OneByOneListener;
class Touch;
} // namespace engine

/// Calls a function when its node is tapped. New code takes a `TouchHandler`.
class DeprecatedTouchHandler
{
public:
    using Callback = std::function<void()>;

    DeprecatedTouchHandler();
    DeprecatedTouchHandler(const DeprecatedTouchHandler&) = delete;
    ~DeprecatedTouchHandler();

    /// Listens to touches in the order in which nodes are drawn, the topmost first.
    void Init(Callback callback, engine::Node* node);
    /// Listens to touches with a fixed priority.
    void Init(Callback callback, engine::Node* node, int priority);
    void UnregisterTouchListener();

    /// Whether the node itself is shown and the touch lies in its content rectangle.
    bool IsTouchInsideControl(const engine::Touch* touch) const;
    void OnClick();

private:
    void InitTouchListener();

    Callback m_callback;
    engine::Node* m_node = nullptr;
    engine::RefPtr<engine::OneByOneListener> m_listener;
};
