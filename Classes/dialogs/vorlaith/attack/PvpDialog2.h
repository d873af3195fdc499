#pragma once

#include "common/ccb/CCBElement.h"

namespace RSX
{
class FlatPlayer;
}

/// The panel of the battles against players. Until the campaign's stars have unlocked them it counts these stars; then
/// it offers the search for an opponent.
class PvpDialog2 final : public CCBLayer
{
public:
    /// The stars that the counter showed last time.
    static int GetSeenStars();

private:
    void OnAdded() override;

    void ShowLocked();
    void ShowStars(int stars);
    void AnimateStars(int from);
    void LaunchStar();
    void CountStar(int stars);
    float GetFillScale(int stars) const;
    void SetUnlockReady(bool ready);
    void RunBlick(bool show);
    void RevealSearch();

    void ShowSearchNode();
    void ShowEvent();
    void HideEvent();

    CCB_BUTTON(OnButtonSearch);
    CCB_BUTTON(OnButtonUnlock);

    CCB_MEMBER(engine::Node, m_nodeUnlock);
    CCB_MEMBER(engine::Node, m_nodeLocker);
    CCB_MEMBER(engine::Node, m_spriteLockBack);
    CCB_MEMBER(engine::Node, m_nodeStarProgress);
    CCB_MEMBER(engine::Sprite, m_spriteStar);
    CCB_MEMBER(engine::Label, m_labelStarProgress);
    CCB_MEMBER(engine::Node, m_nodeProgressBar);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressFill);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressFillMask);
    CCB_MEMBER(engine::Sprite, m_spriteProgressEnding);
    CCB_MEMBER(engine::Label, m_labelUnlockInfo);
    CCB_MEMBER(engine::ControlButton, m_buttonUnlock);
    CCB_MEMBER(engine::NineSlice, m_spriteBlick);

    CCB_MEMBER(engine::Node, m_nodeSearch);
    CCB_MEMBER(engine::Node, m_nodeForSearchRsx);
    CCB_MEMBER(engine::Label, m_labelInvitation); // in place of an event
    CCB_MEMBER(engine::Sprite, m_eventBackground);
    CCB_MEMBER(engine::Node, m_nodeEventTimer);
    CCB_MEMBER(engine::Label, m_labelTimerTitle);
    CCB_MEMBER(engine::Label, m_labelTimer);

    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelMorale);

    int m_stars = 0; // no more than are needed
    int m_starsNeeded = 0;
    float m_fullScale = 0; // of the bar
    bool m_isUnlocking = false;
    RSX::FlatPlayer* m_lock = nullptr;
    ScopedConnection m_lockOpened;
};
