#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"

/// What the running roulette gives, and how often a spin is free.
class RouletteInfoDialog final : public CCBDialog
{
public:
    /// Null when nothing is shown.
    static RouletteInfoDialog* Show();

private:
    void OnLoaded() override;
    void OnCloseInternal() override;
    void ShowCooldown();
    /// A type of roulette that gives no troops has no places for them.
    void ShowUnits();

    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::ControlButton, m_closeButton_OnClose);
    CCB_MEMBER(LinearLayoutNode, m_layoutHeader2);
    CCB_MEMBER(engine::Label, m_labelHeader);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
};
