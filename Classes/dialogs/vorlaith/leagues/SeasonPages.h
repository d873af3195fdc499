/*
 * Pages that stand in for the league tab while there is news: three for the end of a season and
 * one for a rise or fall. The season pages share a base that plays the fanfare and clears the
 * result, and each fills its own labels once its layout is loaded. The page for a change is made
 * by its factory, which picks the layout and queues the animation before anyone shows it.
 */
#pragma once

#include "dialogs/vorlaith/leagues/RatingsPage.h"

// News of the player's league. Whoever leaves such a page has seen them.

/// The end of a season, in whatever league.
class SeasonEndPage : public RatingsPage
{
protected:
    void OnAdded() override;
    // Clears the season's result, then lets the base report the removal. An override in a subclass
    // has to call this one.
    void OnRemoved() override;
    /// Goes back to the league, as it stands now.
    void GoOn();
};

class RatingsPageEndSeason final : public SeasonEndPage
{
private:
    void OnLoaded() override;

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_labelSeason);
    CCB_MEMBER(engine::Label, m_labelLeague);
    // Holds the league's icon and, for leagues with divisions, the mark above it in drawing order.
    CCB_MEMBER(engine::Node, m_nodeForSprites);
    CCB_MEMBER(engine::Label, m_labelDivision);
    CCB_MEMBER(engine::Label, m_labelCongratulation);
    CCB_MEMBER(engine::Label, m_labelOk);
};

class RatingsPageEndSeasonLegendary final : public SeasonEndPage
{
private:
    void OnLoaded() override;

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_labelSeason);
    CCB_MEMBER(engine::Label, m_labelLeague);
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Label, m_labelPlaceTitle);
    CCB_MEMBER(engine::Label, m_labelCongratulation);
    CCB_MEMBER(engine::Label, m_labelTrophiesTitle);
    CCB_MEMBER(engine::Label, m_labelTrophies);
    CCB_MEMBER(engine::Node, m_nodeTrophies);
    // Hidden when the parameters of the season's league aren't known.
    CCB_MEMBER(engine::Label, m_labelTrophiesWarning);
    CCB_MEMBER(engine::Label, m_labelOk);
};

class RatingsPageEndSeasonUnranked final : public SeasonEndPage
{
private:
    void OnLoaded() override;

    // The only button here leads to the arena and not through GoOn, so the result is cleared when
    // the page is removed.
    CCB_BUTTON(OnToArena);
    CCB_MEMBER(engine::Label, m_labelSeason);
    CCB_MEMBER(engine::Label, m_labelUnranked);
    CCB_MEMBER(engine::Label, m_labelAttack);
    CCB_MEMBER(engine::Label, m_labelLoot);
    CCB_MEMBER(engine::Label, m_labelToArena);
};

/// The player has risen or dropped: a show of some four seconds.
class RatingsPageChangeLeague final : public RatingsPage
{
public:
    /// Null when there is no layout for it.
    static RatingsPageChangeLeague* Create(int oldLeague, int newLeague);

private:
    // Meant to be called once, by Create: it also queues the whole animation.
    void SetLeague(int oldLeague, int newLeague);
    void AnimateCaption();
    void AnimateShields(int oldLeague, int newLeague);
    void AnimateBonus();
    void ShowBonus(int league);
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override;

    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Sprite, m_spriteBack);
    CCB_MEMBER(engine::Sprite, m_spriteLeft);
    CCB_MEMBER(engine::Sprite, m_spriteRight);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Node, m_nodeCaption2);
    CCB_MEMBER(engine::Label, m_labelCaption2);
    CCB_MEMBER(engine::Label, m_labelCaption3);
    // Old and new shield lie here together for the change; the marks of their divisions do the
    // same in the next node.
    CCB_MEMBER(engine::Node, m_nodeForShield);
    CCB_MEMBER(engine::Node, m_nodeForShieldElement);
    CCB_MEMBER(engine::Label, m_labelShield); // the division
    CCB_MEMBER(engine::Node, m_nodeBonus);
    CCB_MEMBER(engine::NineSlice, m_spriteBonus);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::Node, m_nodeButton);
    CCB_MEMBER(engine::Label, m_labelOk);
    CCB_MEMBER(engine::Node, m_nodeForCentering); // the rules of the legends
    CCB_MEMBER(engine::Label, m_labelNote);

    // True when the new league has the higher number. It is set at the start of SetLeague, and the
    // colours, the scales, the rules and the fanfare follow from it.
    bool m_promotion = false;
};
