#pragma once

#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

#include <functional>

/// Makes a plain node take taps, one finger at a time, while it is in sight. Any function may be empty.
class TapArea
{
public:
    /// When a finger that moves is no tap any more.
    enum class Drop
    {
        Never,     // where it lifts decides
        OnLeaving, // the node
        OnDrag     // or a few units away from where it began: for items of lists
    };

    TapArea();
    ~TapArea();

    void Listen(engine::Node* area, bool swallow = false);
    /// Forgets the finger.
    void Release();

    Drop drop = Drop::Never;
    std::function<void()> onTap;
    /// True when a finger comes down, false when it is gone for any reason.
    std::function<void(bool)> onPress;
    /// A finger came down somewhere else.
    std::function<void(const engine::Touch*)> onMiss;

private:
    bool OnBegan(engine::Touch* touch);
    void OnMoved(const engine::Touch* touch);
    void OnEnded(const engine::Touch* touch);
    bool Contains(const engine::Touch* touch) const;

    engine::Node* m_area = nullptr; // only listeners use it, and those end with it
    engine::RefPtr<engine::Touch> m_touch;
    NodeTouches m_touches;
};
