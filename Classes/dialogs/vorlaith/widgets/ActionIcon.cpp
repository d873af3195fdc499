/*
 * Joins two independent parts: a timer that polls a function for the caption, and a touch listener
 * that is registered only while taps are wanted. The listener captures the icon, so the destructor
 * unregisters it through SetTouchable.
 */
#include "dialogs/vorlaith/widgets/ActionIcon.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/input/TouchDispatcher.h"

CCB_CLASS(ActionIcon);

using engine::Event;
using engine::Touch;
using engine::TouchDispatcher;

namespace
{
constexpr const char* c_timer = "UP";
constexpr int c_touchPriority = 13; // after all that stands on the stage
constexpr int c_captionZ = 100;     // over the icon's other parts
} // namespace

void ActionIcon::OnLoaded()
{
    m_label->setString("");
    m_label->setZ(c_captionZ);
}

void ActionIcon::StartUpdate(float interval, std::function<std::string()> text)
{
    m_text = std::move(text);
    UpdateText();
    schedule([this](float) { UpdateText(); }, c_timer, interval);
}

// Stops the polling only; the last caption stays as it is.
void ActionIcon::StopUpdate()
{
    unschedule(c_timer);
}

void ActionIcon::UpdateText()
{
    if (!m_text)
        return;
    const std::string text = m_text();
    m_label->setVisible(!text.empty());
    if (text.empty())
        return;
    UpdateLabel(m_label, text);
    // Centred on the lower edge of the icon.
    m_label->setPosition(contentSize().width / 2, 0);
}

void ActionIcon::SetTouchCallback(std::function<void()> callback)
{
    m_touchCallback = std::move(callback);
    SetTouchable(m_touchCallback != nullptr);
}

void ActionIcon::SetTouchable(bool touchable)
{
    // A repeated call changes nothing, so there is at most one listener. A new callback needs no
    // new one, as the listener reads m_touchCallback at each tap.
    if (touchable == (m_touchListener.get() != nullptr))
        return;
    if (!touchable)
    {
        TouchDispatcher::instance().remove(m_touchListener.get());
        m_touchListener.reset();
        return;
    }
    m_touchListener = engine::OneByOneListener::create();
    // A touch that begins on the icon doesn't go on to later listeners.
    m_touchListener->swallow = true;
    m_touchListener->began = [this](Touch* touch, Event*) { return IsTouched(this, touch); };
    m_touchListener->ended = [this](Touch* touch, Event*) {
        const std::function<void()> callback = m_touchCallback; // it may set another one, or take the icon away
        // A finger that slid off the icon before lifting calls nothing.
        if (callback && IsTouched(this, touch))
            callback();
    };
    TouchDispatcher::instance().addWithPriority(m_touchListener.get(), c_touchPriority);
}
