#pragma once

#include "common/ccb/CCBElement.h"

namespace RSX
{
class FlatPlayer;
}

/// Tells the player, in a corner of the battle, that the link to the server is bad. Hidden at first.
class GuiConnectionDialog final : public CCBLayer
{
public:
    void SetShown(bool shown);

protected:
    void OnLoaded() override;

private:
    CCB_MEMBER(engine::Node, m_animationPlaceholder);
    CCB_MEMBER(engine::Label, m_connectionLabel);

    RSX::FlatPlayer* m_icon = nullptr; // a child, or null
};
