#pragma once

#include "dialogs/vorlaith/leagues/RatingsPage.h"
#include "dialogs/vorlaith/leagues/RatingsTable.h"

// The weekly tournament of the alliances, and the players with the most medals.

class RatingsItemBrotherhood final : public CCBNode
{
public:
    void SetIdx(int index);

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Sprite, m_spriteFrame); // holds the emblem
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelMembers);
    CCB_MEMBER(engine::Node, m_nodeReward); // in place of the members
    CCB_MEMBER(engine::Label, m_labelRewardTitle);
    CCB_MEMBER(engine::Label, m_labelRewardAmount);
    CCB_MEMBER(engine::Label, m_labelPvP);
};

/// The best alliances. Whoever has too few stars to count for his own sees how many he lacks.
class RatingsPageBrotherhood final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_alliances.GetTable(); }

private:
    void OnLoaded() override;
    void OnAdded() override;
    void ShowStars();
    void Update();

    CCB_BUTTON(OnInfo);
    CCB_BUTTON(ToBattle);
    CCB_MEMBER(engine::Node, m_nodeForTable);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelTimeLeft);
    CCB_MEMBER(engine::Label, m_labelNoStarsTitle);
    CCB_MEMBER(engine::Label, m_labelNoStarsAmount);
    CCB_MEMBER(engine::Label, m_labelToBattle);
    CCB_MEMBER(engine::Label, m_labelNoRatings);

    RatingsTable<RatingsItemBrotherhood> m_alliances;
    ScopedConnection m_topConnection;
};

class RatingsItemTournamentRules final : public CCBNode
{
public:
    void SetData(int place, const std::string& emblem, const std::string& name, int64_t score, int reward);

private:
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelPvP);
    CCB_MEMBER(engine::Label, m_labelReward);
};

/// With last week's winners.
class RatingsPageTournamentRules final : public RatingsPage
{
private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelWinners);
    CCB_MEMBER(engine::Label, m_labelMorale);
    CCB_MEMBER(engine::Label, m_labelRewards);
    CCB_MEMBER(engine::Node, m_nodeForItems);
};

class RatingsItemMedalsRating final : public CCBNode
{
public:
    /// A player whom the list lacks stands below it, after a gap.
    void SetIdx(int index);

private:
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::NineSlice, m_spriteMyUserId);
};

class RatingsPageMedalsRating final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_players.GetTable(); }

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeForTable);

    RatingsTable<RatingsItemMedalsRating> m_players;
    ScopedConnection m_topConnection;
};
