/*
 * Binds the nodes of a window for typing and adds no methods of its own, so its behaviour comes
 * from the two base classes, CCBDialog and IEditBoxHolder.
 */
#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/ccb/IEditBoxHolder.h"

/// A line of text to type, above the keyboard.
class InputDialog final : public CCBDialog, public IEditBoxHolder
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
};
