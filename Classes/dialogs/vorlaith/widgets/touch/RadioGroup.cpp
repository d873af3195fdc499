#include "dialogs/vorlaith/widgets/touch/RadioGroup.h"

#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Node.h"

using engine::Event;
using engine::Touch;

RadioGroup::~RadioGroup()
{
    StopListening();
}

void RadioGroup::AddChild(engine::Node* option)
{
    if (option)
        m_options.push_back(option);
}

void RadioGroup::OnAdded()
{
    ShowValue();
    StopListening();
    for (size_t i = 0; i < m_options.size(); ++i)
    {
        engine::Node* option = m_options[i].get();
        auto* listener = engine::OneByOneListener::create();
        listener->began = [this, option](Touch* touch, Event*) {
            return m_enabled && NodeTouches::IsInside(option, touch);
        };
        listener->ended = [this, option, i](Touch* touch, Event*) {
            if (NodeTouches::IsInside(option, touch))
                SetValue(i);
        };
        listener->swallow = true;
        engine::TouchDispatcher::instance().addWithNode(listener, option);
        m_listeners.push_back(listener);
    }
}

void RadioGroup::StopListening()
{
    for (const auto& listener : m_listeners)
        engine::TouchDispatcher::instance().remove(listener.get());
    m_listeners.clear();
}

void RadioGroup::SetValue(size_t index)
{
    m_value = index < m_options.size() ? index : 0;
    ShowValue();
}

void RadioGroup::ShowValue()
{
    if (!m_marker)
        return;
    m_marker->setVisible(!m_options.empty());
    if (!m_options.empty())
        m_marker->setPosition(m_options[m_value]->position());
}
