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

    /// The bubble stands in the holder, which lies above the things. Their touches go no further, unless something
    /// below is to hear them, too: a list that the finger may drag.
    void Listen(engine::Node& holder, bool swallow = true);
    void Add(Hint hint) { m_hints.push_back(std::move(hint)); }
    /// Points to the middle of a node while that is in sight.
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
