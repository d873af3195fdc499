#pragma once

#include "dialogs/vorlaith/leagues/RatingsPage.h"
#include "dialogs/vorlaith/leagues/RatingsTable.h"

struct LeagueMember;

// The player's league and the legendary one.

/// A member of a league, or the line below which members leave it.
class LeagueRow : public CCBNode
{
public:
    void SetIdx(int index);

protected:
    void OnLoaded() override;
    virtual const std::vector<LeagueMember>& GetMembers() const = 0;

private:
    void ShowMember(const LeagueMember& member);
    void ShowChange(int places);

    CCB_MEMBER(engine::Node, m_nodeWithAllInfo);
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
};

class RatingsItemMyLeague final : public LeagueRow
{
    const std::vector<LeagueMember>& GetMembers() const override;
};

class RatingsItemLegendaryLeague final : public LeagueRow
{
    const std::vector<LeagueMember>& GetMembers() const override;
};

/// A league that the player has left below him.
class RatingsItemPreviousLeague final : public CCBNode
{
public:
    /// Counted from the next lower league.
    void SetIdx(int index);

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelPassed);
};

class RatingsItemWinner final : public CCBNode
{
public:
    void SetData(int place, const std::string& name, int score);

private:
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelScore);
};

class RatingsPageMyLeague final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_members.GetTable(); }

private:
    void OnLoaded() override;
    void OnAdded() override;
    void ShowCurrentLeague(int league);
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
    CCB_MEMBER(engine::Node, m_nodeForMembersTable);
    CCB_MEMBER(engine::Node, m_nodeForLeaguesTable);
    CCB_MEMBER(engine::NineSlice, m_spriteTitleBackBrown);
    CCB_MEMBER(engine::NineSlice, m_spriteTitleBackPurple); // of a legend
    CCB_MEMBER(engine::Label, m_labelMedals);

    RatingsTable<RatingsItemMyLeague> m_members;
    RatingsTable<RatingsItemPreviousLeague> m_leagues;
};

class RatingsPageLegendaryLeague final : public RatingsPage
{
public:
    engine::TableView* GetTable() const override { return m_members.GetTable(); }

private:
    void OnLoaded() override;
    void OnAdded() override;
    void ShowWinners();

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelSeasonName);
    CCB_MEMBER(engine::Label, m_labelSeasonEnd);
    CCB_MEMBER(engine::Label, m_labelPreviousWinnersTitle);
    CCB_MEMBER(engine::Node, m_nodeForWinners);
    CCB_MEMBER(engine::Label, m_labelNoWinners);
    CCB_MEMBER(engine::Node, m_nodeForTable);
    CCB_MEMBER(engine::Label, m_labelNoMembers);

    RatingsTable<RatingsItemLegendaryLeague> m_members;
};
