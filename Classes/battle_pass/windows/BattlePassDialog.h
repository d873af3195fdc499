#pragma once

#include "battle_pass/windows/BattlePassDialogBase.h"

/// The window of an owner of the gold pass.
class BattlePassDialogGold final : public BattlePassDialogBase
{
public:
    /// The emblem that takes the place of the plain one.
    engine::SpriteFrame* GetIconSpriteFrame() const { return m_spriteBPIcon->frame(); }
    void SetDefaultTab(TabType tab) { m_defaultTab = tab; }
    /// Scrolls to where another window stood, and can't be scrolled for so many seconds.
    void LockScrollForOffset(const engine::Vec2& offset, float seconds);

private:
    void OnStarted() override;

    CCB_MEMBER(engine::NineSlice, m_spriteGLine1);
    CCB_MEMBER(engine::NineSlice, m_spriteGLine2);
    CCB_MEMBER(engine::Sprite, m_spriteGBlick1);
    CCB_MEMBER(engine::Sprite, m_spriteGBlick2);
};

/// The window of a player without the gold pass. When he gets it, it opens the golden window below itself, celebrates,
/// and gives way to it.
class BattlePassDialog final : public BattlePassDialogBase
{
public:
    void OpenTab(TabType tab) override;

private:
    void OnStarted() override;
    void OnDateUpdate() override;
    void EnableButtons(bool enable);
    void AnimateBuyBp();
    BattlePassDialogGold* OpenGoldWindow();
    /// False when there is nothing to play.
    bool PlayPurchase();
    void AnimateGoldSwap();
    void SweepGlow();

    CCB_BUTTON(OnBattlePass);
    CCB_MEMBER(engine::Node, m_nodeTopMid);
    CCB_MEMBER(LinearLayoutNode, m_layoutBuyButton);
    CCB_MEMBER(label::BLLabel, m_labelButtonBattlePass);
    CCB_MEMBER(engine::ControlButton, m_button_OnBattlePass);

    engine::RefPtr<BattlePassDialogGold> m_goldWindow; // may have been closed since
    ScopedConnection m_swapConnection;
};
