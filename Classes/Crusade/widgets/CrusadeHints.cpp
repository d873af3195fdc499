/*
 * Opens a bubble when a finger touches one of the registered areas and closes it when that finger
 * lifts, drags too far or is joined by another. Listen must come before any touch or Hide, as it
 * sets the holder that carries both the bubble and the timer. Show finds the hint and starts the
 * timer that renews its text; Hide undoes both and forgets the finger, but keeps the bubble for
 * the next time.
 */
#include "Crusade/widgets/CrusadeHints.h"

#include "Crusade/widgets/CrusadeTextPopup.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr const char* c_timer = "CrusadeHints";
constexpr float c_dragLimit = 20; // layout units
} // namespace

CrusadeHints::CrusadeHints() = default;

CrusadeHints::~CrusadeHints()
{
    // The timer's function uses this object, while the holder may live on in the scene.
    if (m_holder)
        m_holder->unschedule(c_timer);
}

void CrusadeHints::Listen(Node& holder, bool swallow)
{
    m_holder = &holder;
    OneByOneListener& listener = m_touches.Add(holder, swallow);
    // A second finger only takes the bubble away.
    listener.began = [this](Touch* touch, Event*) {
        // Read before Hide, which clears the finger.
        const bool isFirst = !m_finger;
        Hide();
        if (!isFirst || !Show(touch))
            return false;
        m_finger = touch;
        return true;
    };
    listener.moved = [this](Touch* touch, Event*) {
        const float way = (touch->location() - touch->startLocation()).length();
        if (touch == m_finger.get() && way > c_dragLimit * utils::GetResolutionScale())
            Hide();
    };
    listener.ended = listener.cancelled = [this](Touch* touch, Event*) {
        if (touch == m_finger.get())
            Hide();
    };
}

void CrusadeHints::Add(Node* area, std::function<std::string()> text)
{
    Add({[area](const Touch* touch) { return IsVisibleRecursive(area) && IsTouched(area, touch); }, std::move(text),
         [area] { return area->toWorld(Vec2(area->contentSize()) / 2); }});
}

bool CrusadeHints::Show(const Touch* touch)
{
    // Where areas overlap, the hint that was added first wins.
    const auto hint = std::ranges::find_if(m_hints, [touch](const Hint& one) { return one.isHit(touch); });
    if (hint == m_hints.end())
        return false;
    if (!m_bubble && (m_bubble = CrusadeTextPopup::create()))
        m_holder->addChild(m_bubble);
    if (!m_bubble)
        return false;
    const Vec2 place = hint->place();
    m_bubble->setPosition(m_holder->toNode(place));
    // The bubble lies towards the middle of the screen. At a width of 1000 a place at 400 gets it
    // on the right, one at 600 on the left.
    if (place.x * 2 <= Director::instance().visibleSize().width)
        m_bubble->SetRight();
    else
        m_bubble->SetLeft();
    // Aligned after each new text, because the text decides the bubble's size.
    const auto update = [this, text = hint->text](float) {
        m_bubble->SetText(text());
        m_bubble->AlignInScreen();
    };
    update(0);
    m_holder->schedule(update, c_timer, 1);
    m_bubble->setVisible(true);
    return true;
}

void CrusadeHints::Hide()
{
    m_finger = nullptr;
    m_holder->unschedule(c_timer);
    if (m_bubble)
        m_bubble->setVisible(false);
}
