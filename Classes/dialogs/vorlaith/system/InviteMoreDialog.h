#pragma once

#include "common/ccb/CCBElement.h"

#include <string>

/// The panel that asks the player to invite friends, with the ways to do it.
class InviteMoreDialog final : public CCBLayer
{
public:
    /// Makes the panel; the caller adds it to a node. Null where there is no way to invite anybody.
    static InviteMoreDialog* create(const std::string& title);

private:
    CCB_MEMBER(engine::Label, m_labelTitle);
};
