#pragma once

#include "common/ccb/CCBElement.h"

struct HeroInfo;

/// A place in the row of those who go into a battle of the citadel. Lists reuse it: each filling begins with Reset.
class PvpDialogItem final : public CCBLayer
{
public:
    void Reset();

    /// Shows units that the battle lends.
    void SetData(int unitId, int count);
    /// An injured hero has a countdown, and can be healed for premium currency.
    void SetHeroData(const HeroInfo* hero);
    /// Shows the flag that stands for the clan's units.
    void SetFlag();
    void SetEmpty();
    /// Shows an empty place with a button that leads to the tavern.
    void SetEmptyHero();

private:
    void OnLoaded() override;
    void ShowCount(int count);
    void TimerUpdate();

    CCB_BUTTON(OnHeal);
    CCB_BUTTON(OnHire);
    CCB_MEMBER(engine::NineSlice, m_bgSprite);
    CCB_MEMBER(engine::Sprite, m_emptySprite);
    CCB_MEMBER(engine::Node, m_iconNode);
    CCB_MEMBER(engine::Sprite, m_iconRune);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Node, m_levelNode);
    CCB_MEMBER(engine::Label, m_levelLabel);
    CCB_MEMBER(engine::Node, m_nodeHire);
    CCB_MEMBER(engine::Node, m_nodeInjured);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::ControlButton, m_healButton);
    CCB_MEMBER(engine::Node, m_healthNode);
    CCB_MEMBER(engine::NineSlice, m_healthSprite);

    int m_heroId = 0;
    int64_t m_recoveryEnd = 0; // server time
    float m_fullHealthScale = 0;
};
