#pragma once

#include "common/ccb/CCBElement.h"

#include <memory>

class IBattleWrapper;

/// Covers the screen while a battle is being prepared.
class WaitForBattleDialog final : public CCBLayer
{
public:
    /// Opens the window between the request and the battle's scene. It goes when the battle can't be started. Null when
    /// one is there already, or another window is on its way.
    static WaitForBattleDialog* ShowDialog();
    /// Makes the window for the battle's scene, which adds it. It goes when the battle is ready.
    static WaitForBattleDialog* CreateForBattle(const std::shared_ptr<IBattleWrapper>& battle);
    ~WaitForBattleDialog() override;

    void Hide();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    // The battle that comes is paid for: the back key leaves nothing, whether this is among the open windows or not.
    void onKeyBackPressed() override {}
    void onKeyReleased(int, engine::Event* event) override;

private:
    void WaitFor(IBattleWrapper& battle);
    void Open();
    void OnOpened();
    void RequestHide();
    void Remove();

    CCB_MEMBER(engine::Label, m_text);
    CCB_MEMBER(engine::ColorLayer, m_background);
    CCB_MEMBER(engine::Node, m_nodeSprite);
    CCB_MEMBER(engine::Sprite, m_sprite);

    std::shared_ptr<IBattleWrapper> m_pendingBattle; // until it is on stage
    bool m_hideRequested = false;
    bool m_opening = true;
    bool m_onDialogStack = true;
    ScopedConnection m_connection;
    ScopedConnection m_failed;
};
