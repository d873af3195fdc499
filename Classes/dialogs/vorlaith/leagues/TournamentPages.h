/*
 * Puts the leading alliances and medal holders into two pages with tables, and the tournament's
 * rules into a third without a table of its own. The two list pages share one pattern: a
 * ListSource is set up for one row type and TopEntry records, GetTable makes the page's table
 * reachable through RatingsPage, and a ScopedConnection lives as long as the page. Their rows
 * offer SetRecord and KeyOf. The rules page holds a plain node for its items instead, and its row
 * type takes loose values through SetData.
 */
#pragma once

#include "dialogs/vorlaith/framework/ListSource.h"
#include "dialogs/vorlaith/leagues/RatingsPage.h"
#include "game_logic/alliance/ClanInfo.h"

// The weekly tournament of the alliances, and the players with the most medals.

class RatingsItemBrotherhood final : public CCBNode
{
public:
    void SetRecord(const TopEntry& alliance, int);
    // The key is a reference into the entry, so it must not be kept longer than the entry itself.
    static const std::string& KeyOf(const TopEntry& alliance) { return alliance.id; }
    void OnTap();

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

    // Starts at zero. It is kept as a number, although the entry's own id is a string.
    int64_t m_allianceId = 0;
};

/// The best alliances. A player with too few stars to count for his alliance sees how many he lacks.
class RatingsPageBrotherhood final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_tableView.GetNode(); }

private:
    void OnLoaded() override;
    void ShowStars();

    CCB_BUTTON(OnInfo);
    CCB_BUTTON(ToBattle);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelTimeLeft);
    CCB_MEMBER(engine::Label, m_labelNoStarsTitle);
    CCB_MEMBER(engine::Label, m_labelNoStarsAmount);
    CCB_MEMBER(engine::Label, m_labelToBattle);

    ListSource<RatingsItemBrotherhood, TopEntry> m_alliances{"ratings_item_brotherhood.ccbi"};
    // Members are destroyed in reverse order, so the connection ends before the list above it
    // goes. Keep it declared last.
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

/// The rules of the tournament, with last week's winners.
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
    /// An entry without id leaves a gap.
    void SetRecord(const TopEntry& player, int);
    // Entries without an id all give the same empty key, so the key does not tell two gaps apart.
    static const std::string& KeyOf(const TopEntry& player) { return player.id; }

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
    engine::TableView* GetTable() const override { return m_tableView.GetNode(); }

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::TableView, m_tableView);

    ListSource<RatingsItemMedalsRating, TopEntry> m_players{"ratings_item_medals_rating.ccbi"};
    ScopedConnection m_topConnection;
};
