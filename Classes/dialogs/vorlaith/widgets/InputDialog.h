#pragma once

#include "common/ccb/CCBElement.h"
#include "common/ccb/IEditBoxHolder.h"

#include <functional>
#include <string>

/// A line of text to type, above the keyboard.
class InputDialog final : public CCBLayer, public IEditBoxHolder
{
private:
    CCB_MEMBER(engine::Node, m_nodeBase);
    CCB_MEMBER(engine::ColorLayer, m_layerTop);
    CCB_MEMBER(engine::ColorLayer, m_layerBottom);
    CCB_MEMBER(engine::ControlButton, m_buttonDone);
    CCB_MEMBER(engine::ControlButton, m_buttonClear);
    CCB_MEMBER(engine::Sprite, m_spriteButton);
    CCB_MEMBER(engine::Label, m_labelMessage);
    CCB_MEMBER(engine::NineSlice, m_spriteMessageBg);
    CCB_MEMBER(engine::Node, m_nodeTextSize);

    engine::EditBox* m_editBox = nullptr; // a child
    bool m_isDialog = false;
    std::string m_text;
    std::function<bool(const std::string& text, bool)> m_callback;
    int m_maxLength = 100;
};
