/*
 * Declares the two pages that list league members, and the rows they consist of. A page owns a
 * ListSource for each of its tables, which pairs a row class with a layout and a kind of record. A
 * row takes its record through SetRecord. The dialog reaches the member list of either page
 * through GetTable, to keep its scroll when the page is built anew or the player comes back from a
 * visit.
 */
#pragma once

#include "dialogs/vorlaith/framework/ListSource.h"
#include "dialogs/vorlaith/leagues/RatingsPage.h"
#include "game_logic/leagues/LeaguesManager.h"

// The player's league and the legendary one.

/// A member of a league, or the line below which members leave it.
class RatingsItemLeague final : public CCBNode
{
public:
    // Shows one record and replaces whatever the row showed before. The second number isn't used.
    void SetRecord(const LeagueMember& member, int);
    // Tells records apart by player. The result refers into the record, so it is valid only as
    // long as that is.
    static const std::string& KeyOf(const LeagueMember& member) { return member.userId; }
    void OnTap();

private:
    void OnLoaded() override;
    void ShowMember();
    // Takes places won as positive and places lost as negative; 0 hides both marks.
    void ShowChange(int places);

    CCB_MEMBER(engine::Node, m_nodeWithAllInfo);
    // Visible only in the player's own row.
    CCB_MEMBER(engine::NineSlice, m_spriteMyUserId);
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Node, m_nodeUp);
    CCB_MEMBER(engine::Label, m_labelUp);
    CCB_MEMBER(engine::Node, m_nodeDown);
    CCB_MEMBER(engine::Label, m_labelDown);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelAttacksTitle);
    CCB_MEMBER(engine::Label, m_labelAttacksAmount);
    CCB_MEMBER(engine::Label, m_labelDefencesTitle);
    CCB_MEMBER(engine::Label, m_labelDefencesAmount);
    CCB_MEMBER(engine::Label, m_labelPvP);
    CCB_MEMBER(engine::Node, m_nodeWithLoosersPlaceholder);
    CCB_MEMBER(engine::Label, m_labelPlaceholder);

    // A copy, so that a tap doesn't depend on the list's records staying where they were.
    LeagueMember m_member;
    float m_nameY = 0; // above a clan
};

/// A league that the player has left below him.
class RatingsItemPreviousLeague final : public CCBNode
{
public:
    // The record is the id of the league itself; icon and title are looked up by it.
    void SetRecord(int league, int);

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelPassed);
};

// A former winner of the legendary league. Its page creates these rows directly, without a table,
// and calls SetData once for each.
class RatingsItemWinner final : public CCBNode
{
public:
    void SetData(int place, const std::string& name, int score);

private:
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelScore);
};

// The player's league with its members, the one above it and those already passed.
class RatingsPageMyLeague final : public RatingsPage
{
public:
    // The members, not the passed leagues: this is the table whose scroll the dialog restores.
    engine::TableView* GetTable() const override { return m_tableViewMembers.GetNode(); }

private:
    void OnLoaded() override;
    void ShowCurrentLeague(int league);
    // Expects the id above the player's own, and hides its block when there is no such league.
    void ShowNextLeague(int league);

    CCB_BUTTON(OnInfo);
    CCB_BUTTON(OnMedals);
    CCB_MEMBER(engine::Node, m_nodeForCurrentLeagueIcon);
    CCB_MEMBER(engine::Label, m_labelCurrentLeagueName);
    CCB_MEMBER(engine::Label, m_labelScores);
    CCB_MEMBER(engine::Label, m_labelSeasonEnd);
    CCB_MEMBER(engine::Label, m_labelCurrentLeagueBonusTitle);
    CCB_MEMBER(engine::Node, m_nodeForCurrentLootBonus);
    CCB_MEMBER(engine::Node, m_nodeNextLeague);
    CCB_MEMBER(engine::Node, m_nodeForNextLeagueIcon);
    CCB_MEMBER(engine::Label, m_labelNextLeagueTitle);
    CCB_MEMBER(engine::Label, m_labelNextLeagueName);
    CCB_MEMBER(engine::Label, m_labelNextLeagueBonusTitle);
    CCB_MEMBER(engine::Node, m_nodeForNextLootBonus);
    CCB_MEMBER(engine::TableView, m_tableViewMembers);
    CCB_MEMBER(engine::TableView, m_tableViewLeagues); // those below
    CCB_MEMBER(engine::NineSlice, m_spriteTitleBackBrown);
    CCB_MEMBER(engine::NineSlice, m_spriteTitleBackPurple); // of a legend
    CCB_MEMBER(engine::Label, m_labelMedals);

    // The tables are attached and filled in OnLoaded, each from its own source.
    ListSource<RatingsItemLeague, LeagueMember> m_members{"ratings_item_my_league.ccbi"};
    ListSource<RatingsItemPreviousLeague, int> m_leagues{"ratings_item_previous_league.ccbi"};
};

// The standings of the legendary league with its former winners. It is a tab of its own only for
// players who aren't legends.
class RatingsPageLegendaryLeague final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_tableViewMembers.GetNode(); }

private:
    void OnLoaded() override;
    void ShowWinners();

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelSeasonName);
    CCB_MEMBER(engine::Label, m_labelSeasonEnd);
    CCB_MEMBER(engine::Label, m_labelPreviousWinnersTitle);
    CCB_MEMBER(engine::Node, m_nodeForWinners);
    CCB_MEMBER(engine::Label, m_labelNoWinners);
    CCB_MEMBER(engine::TableView, m_tableViewMembers);

    // The same row class as in the player's league under another layout, so a change to
    // RatingsItemLeague shows in both.
    ListSource<RatingsItemLeague, LeagueMember> m_members{"ratings_item_legendary_league.ccbi"};
};
