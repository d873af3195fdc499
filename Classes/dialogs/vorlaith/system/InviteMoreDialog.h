#pragma once

#include "common/ccb/CCBElement.h"

/// The panel that asks the player to invite friends.
class InviteMoreDialog final : public CCBLayer
{
public:
    static InviteMoreDialog* create() { return engine::make<InviteMoreDialog>(); }

private:
    CCB_MEMBER(engine::Label, m_labelTitle);
};
