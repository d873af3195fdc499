#pragma once

#include "common/ccb/CCBElement.h"

#include <functional>
#include <string>

/// What a list without rows shows in its middle: why it is empty, and a button that leads on.
class EmptyList final : public CCBNode
{
public:
    struct Text
    {
        std::string why;
        std::string button = {}; // its verb; without one there is no button
        std::function<void()> onButton = {};
    };

    /// Null when there is no layout for it.
    static EmptyList* Create(const Text& text);

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_labelWhy);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::ControlButton, m_button);

    std::function<void()> m_callback;
};
