#pragma once

#include "dialogs/vorlaith/leagues/RatingsPage.h"

// Pages that explain the leagues.

/// A league on the ladder. The tag of its parent node is the number of the league's name.
class RatingsItemLeaguesLadder final : public CCBNode
{
private:
    void OnAdded() override;

    CCB_MEMBER(engine::Node, m_nodeForSprite);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Sprite, m_spriteShield);
    CCB_MEMBER(engine::Label, m_labelScore);
};

/// All leagues, and what the highest ordinary one adds to the loot.
class RatingsPageLeaguesLadder final : public RatingsPage
{
private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelLoot);
    CCB_MEMBER(engine::Node, m_nodeForLoot);
    CCB_MEMBER(engine::Label, m_labelDivisions);
};

class RatingsPageLegendaryInfo final : public RatingsPage
{
private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Sprite, m_spriteLogo);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelRulesTitle);
    CCB_MEMBER(engine::Label, m_labelRules);
};

/// The page between two seasons.
class RatingsPageGetReady final : public RatingsPage
{
private:
    void OnLoaded() override;

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelSoon);
    CCB_MEMBER(engine::Node, m_nodeForTimeCentering);
    CCB_MEMBER(engine::Label, m_labelTimeTitle);
    CCB_MEMBER(engine::Label, m_labelTimeAmount);
};

class RatingsPageNoLeague final : public RatingsPage
{
private:
    void OnLoaded() override;

    CCB_BUTTON(OnInfo);
    CCB_BUTTON(OnToArena);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelMorale);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::Label, m_labelArena);
};
