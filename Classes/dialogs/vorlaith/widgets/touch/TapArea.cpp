#include "dialogs/vorlaith/widgets/touch/TapArea.h"

#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"

using namespace engine;

namespace
{
constexpr float c_dragLimit = 20; // layout units
} // namespace

TapArea::TapArea() = default;
TapArea::~TapArea() = default;

void TapArea::Listen(Node* area, bool swallow)
{
    m_touches.Clear();
    m_area = area;
    if (!area)
        return;
    OneByOneListener& listener = m_touches.Add(*area, swallow);
    listener.began = [this](Touch* touch, Event*) { return OnBegan(touch); };
    listener.moved = [this](Touch* touch, Event*) { OnMoved(touch); };
    listener.ended = [this](Touch* touch, Event*) { OnEnded(touch); };
    listener.cancelled = [this](Touch* touch, Event*) {
        if (touch == m_touch.get())
            Release();
    };
}

void TapArea::Release()
{
    m_touch = nullptr;
    if (onPress)
        onPress(false);
}

bool TapArea::OnBegan(Touch* touch)
{
    if (m_touch)
        return false;
    if (!Contains(touch))
    {
        if (onMiss)
            onMiss(touch);
        return false;
    }
    m_touch = touch;
    if (onPress)
        onPress(true);
    return true;
}

void TapArea::OnMoved(const Touch* touch)
{
    if (touch != m_touch.get() || drop == Drop::Never)
        return;
    const float way = (touch->location() - touch->startLocation()).length();
    if (!Contains(touch) || (drop == Drop::OnDrag && way > c_dragLimit * utils::GetResolutionScale()))
        Release();
}

void TapArea::OnEnded(const Touch* touch)
{
    if (touch != m_touch.get())
        return;
    const bool isTap = Contains(touch);
    Release();
    if (const auto tap = onTap; tap && isTap) // a copy: the call may replace it
        tap();
}

bool TapArea::Contains(const Touch* touch) const
{
    return IsVisibleRecursive(m_area) && IsTouchInBB(touch, m_area);
}
