/*
 * Declares the parts of a window with two arrangements, one with an OK and a rate button and one
 * with a single OK button, plus the id of the offer and a flag for the arrangement. It adds no
 * methods to those of CCBDialog.
 */
#pragma once

#include "common/ccb/CCBDialog.h"

#include <string>

/// Thanks the player for a purchase.
class ThanksDialog final : public CCBDialog
{
private:
    CCB_MEMBER(engine::Node, m_nodeAll);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::NineSlice, m_spriteTwoHoles);
    CCB_MEMBER(engine::Node, m_nodeTwoButtons);
    CCB_MEMBER(engine::Label, m_labelOk);
    CCB_MEMBER(engine::Label, m_labelRate);
    CCB_MEMBER(engine::NineSlice, m_spriteOneHole);
    CCB_MEMBER(engine::Node, m_nodeOneButton);
    CCB_MEMBER(engine::Label, m_labelOkOnly);
    CCB_MEMBER(engine::ControlButton, m_buttonOk);
    CCB_MEMBER(engine::ControlButton, m_buttonOkOnly);
    CCB_MEMBER(engine::ControlButton, m_buttonRate);
    CCB_MEMBER(engine::Sprite, m_spriteRate);

    std::string m_offerId; // what was bought
    bool m_hasOneButton = false;
};
