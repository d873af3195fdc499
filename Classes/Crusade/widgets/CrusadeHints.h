#pragma once

#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/base/Geometry.h"

#include <functional>
#include <string>

class CrusadeTextPopup;

/// Explains things in a bubble as long as a finger rests on them.
class CrusadeHints
{
public:
    struct Hint
    {
        std::function<bool(const engine::Touch*)> isHit;
        std::function<std::string()> text;   // asked again every second
        std::function<engine::Vec2()> place; // in the world: what the bubble points to
    };

    CrusadeHints();
    ~CrusadeHints();

    /// Begins to listen. The bubble is shown in the holder, which lies above what is explained. Without `swallow` a
    /// touch that opens it goes on to what lies below, such as a list that the finger may drag.
    void Listen(engine::Node& holder, bool swallow = true);
    void Add(Hint hint) { m_hints.push_back(std::move(hint)); }
    /// Explains a node while it is in sight. The bubble points to its middle.
    void Add(engine::Node* area, std::function<std::string()> text);
    void Hide();

private:
    bool Show(const engine::Touch* touch);

    engine::RefPtr<engine::Node> m_holder;
    engine::RefPtr<engine::Touch> m_finger; // that holds the bubble open
    CrusadeTextPopup* m_bubble = nullptr;   // a child of the holder, once it was needed
    std::vector<Hint> m_hints;
    NodeTouches m_touches;
};
