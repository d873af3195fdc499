#include "dialogs/vorlaith/leagues/LeaguePages.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/leagues/TournamentPages.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(RatingsItemMyLeague);
CCB_CLASS(RatingsItemLegendaryLeague);
CCB_CLASS(RatingsItemPreviousLeague);
CCB_CLASS(RatingsItemWinner);
CCB_CLASS(RatingsPageMyLeague);
CCB_CLASS(RatingsPageLegendaryLeague);

namespace
{
LeaguesManager& Leagues()
{
    return *Sl::Get<LeaguesManager>();
}

const LeagueParameters* FindLeague(int league)
{
    const auto found = Leagues().GetLeaguesParameters().find(league);
    return found != Leagues().GetLeaguesParameters().end() ? &found->second : nullptr;
}

void ShowIcon(const CCBMember<Node>& place, Sprite* icon)
{
    if (icon)
        utils::image::StretchIntoNode(place.GetNode(), icon);
}

void ShowBonus(const CCBMember<Node>& place, const LeagueParameters* league)
{
    if (league)
        CostGuiHelper{.m_node = place.GetNode(),
                      .m_cost = &league->bonus,
                      .m_textColor = c_inkColor,
                      .m_formatter = FormatGrouped,
                      .m_horizontal = false,
                      .m_labelConfig = plainLabelConfig}
            .FitIntoNode();
}

std::string SeasonEnd()
{
    if (Leagues().GetLeagueInfo().seasonCalculationIsActive)
        return tr("T_SEASON_STARTS_SOON");
    const int64_t left = gc()->GetTimeLeft(Leagues().GetSeasonEndTimestamp());
    return left < 1 ? tr("T_SEASON_ENDS") : tr("T_SEASON_ENDS_IN") + " " + utils::timeFormat::formatTimeBasic(left);
}

int IndexOfPlayer(const std::vector<LeagueMember>& members)
{
    const auto found = std::ranges::find(members, gc()->GetGameInfo().GetId(), &LeagueMember::userId);
    return found != members.end() ? int(found - members.begin()) : -1;
}
} // namespace

// Rows

void LeagueRow::OnLoaded()
{
    m_labelAttacksTitle->setString(tr("T_ATTACKS_WON"));
    m_labelDefencesTitle->setString(tr("T_DEFENCES_WON"));
    UpdateLabel(m_labelPlaceholder, tr("T_LEAGUE_LOOSERS"));
}

void LeagueRow::SetIdx(int index)
{
    if (size_t(index) >= GetMembers().size())
        return;
    const LeagueMember& member = GetMembers()[size_t(index)];
    m_nodeWithAllInfo->setVisible(!member.isSeparator);
    m_nodeWithLoosersPlaceholder->setVisible(member.isSeparator);
    if (!member.isSeparator)
        ShowMember(member);
}

void LeagueRow::ShowMember(const LeagueMember& member)
{
    const bool isMe = member.userId == gc()->GetGameInfo().GetId();
    m_spriteMyUserId->setVisible(isMe);
    m_labelPlace->setString(to_string(member.place));
    m_labelName->setString(isMe ? gc()->GetGameInfo().GetVillageCaption() : member.villageCaption);
    m_labelClan->setString(member.allianceTitle);
    m_labelAttacksAmount->setString(to_string(member.attackWins));
    m_labelDefencesAmount->setString(to_string(member.defenseWins));
    m_labelPvP->setString(to_string(member.pvpScore));
    ShowChange(member.diff);
}

void LeagueRow::ShowChange(int places)
{
    m_nodeUp->setVisible(places > 0);
    m_nodeDown->setVisible(places < 0);
    m_labelUp->setString(to_string(places));
    m_labelDown->setString(to_string(-int64_t(places)));
}

const std::vector<LeagueMember>& RatingsItemMyLeague::GetMembers() const
{
    return Leagues().GetLeagueInfo().top;
}

const std::vector<LeagueMember>& RatingsItemLegendaryLeague::GetMembers() const
{
    return Leagues().GetLegendaryInfo();
}

void RatingsItemPreviousLeague::OnLoaded()
{
    m_labelPassed->setString(tr("T_PASSED"));
}

void RatingsItemPreviousLeague::SetIdx(int index)
{
    const int league = Leagues().GetLeagueInfo().leagueTypeId - 1 - index;
    m_nodeForIcon->removeAllChildren();
    ShowIcon(m_nodeForIcon, Leagues().GetLeagueSmallIcon(league));
    m_labelName->setString(Leagues().GetLeagueTitle(league));
}

void RatingsItemWinner::SetData(int place, const std::string& name, int score)
{
    m_labelName->setString(to_string(place) + ". " + name);
    m_labelScore->setString(to_string(score));
}

// The player's league

void RatingsPageMyLeague::OnLoaded()
{
    const int league = Leagues().GetLeagueInfo().leagueTypeId;
    ShowCurrentLeague(league);
    ShowNextLeague(league + 1);
    UpdateLabel(m_labelMedals, tr("T_MEDALS_RATING"));

    const auto& members = Leagues().GetLeagueInfo().top;
    m_members.Create(
        m_nodeForMembersTable.GetNode(), "ratings_item_my_league.ccbi", [&members] { return int(members.size()); },
        [this, &members](const RatingsItemMyLeague& row, int index) {
            if (const LeagueMember& member = members.at(size_t(index)); !member.isSeparator)
                ShowPlayerPopup(row, member.userId, member.villageCaption);
        });
    m_leagues.Create(m_nodeForLeaguesTable.GetNode(), "ratings_item_previous_league.ccbi",
                     [] { return std::max(Leagues().GetLeagueInfo().leagueTypeId - 1, 0); });
    m_members.Centre(IndexOfPlayer(members));
}

void RatingsPageMyLeague::ShowCurrentLeague(int league)
{
    const LeagueParameters* parameters = FindLeague(league);
    const LeagueParameters* next = FindLeague(league + 1);
    const bool isLegendary = parameters && parameters->legendary;
    m_spriteTitleBackPurple->setVisible(isLegendary);
    m_spriteTitleBackBrown->setVisible(!isLegendary);
    if (isLegendary)
    {
        for (const auto* label : {&m_labelCurrentLeagueName, &m_labelScores, &m_labelSeasonEnd})
            (*label)->setColor(Color3B::White);
    }
    ShowIcon(m_nodeForCurrentLeagueIcon, Leagues().GetLeagueBigIcon(league));
    m_labelCurrentLeagueName->setString(Leagues().GetLeagueTitle(league, true));
    if (parameters)
        m_labelScores->setString(to_string(parameters->score) + (next ? "-" + to_string(next->score) : "+"));
    m_labelCurrentLeagueBonusTitle->setString(tr("T_LOOT_BONUS"));
    ShowBonus(m_nodeForCurrentLootBonus, parameters);
}

void RatingsPageMyLeague::ShowNextLeague(int league)
{
    const LeagueParameters* parameters = FindLeague(league);
    m_nodeNextLeague->setVisible(parameters != nullptr);
    if (!parameters)
        return;
    ShowIcon(m_nodeForNextLeagueIcon, Leagues().GetLeagueSmallIcon(league));
    m_labelNextLeagueTitle->setString(tr("T_NEXT_LEAGUE"));
    m_labelNextLeagueName->setString(Leagues().GetLeagueTitle(league));
    m_labelNextLeagueBonusTitle->setString(tr("T_LOOT_BONUS"));
    ShowBonus(m_nodeForNextLootBonus, parameters);
}

void RatingsPageMyLeague::OnAdded()
{
    EverySecond([this] { m_labelSeasonEnd->setString(SeasonEnd()); });
}

void RatingsPageMyLeague::OnInfo()
{
    if (Leagues().IsInLegendaryLeague())
        ShowLegendaryRules();
    else
        ShowLadder();
}

void RatingsPageMyLeague::OnMedals()
{
    if (Pressed("buttonMedals"))
        m_owner->SetPage(Dialogs().Create<RatingsPageMedalsRating>("ratings_page_medals_rating.ccbi"));
}

// The legendary league

void RatingsPageLegendaryLeague::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_LEGENDARY_TOURNAMENT"));
    UpdateLabel(m_labelSeasonName, tr(Leagues().GetLeagueInfo().seasonTitle));
    m_labelPreviousWinnersTitle->setString(tr("T_LEAGUE_WINNERS"));
    m_labelNoWinners->setString(tr("T_NO_WINNERS"));
    m_labelNoMembers->setString(tr("T_NO_DRAGON_PLAYERS"));
    ShowWinners();

    const auto& members = Leagues().GetLegendaryInfo();
    m_labelNoMembers->setVisible(members.empty());
    m_members.Create(
        m_nodeForTable.GetNode(), "ratings_item_legendary_league.ccbi", [&members] { return int(members.size()); },
        [this, &members](const RatingsItemLegendaryLeague& row, int index) {
            if (const LeagueMember& member = members.at(size_t(index)); !member.isSeparator)
                ShowPlayerPopup(row, member.userId, member.villageCaption);
        });
    m_members.Centre(IndexOfPlayer(members));
}

void RatingsPageLegendaryLeague::ShowWinners()
{
    const auto& winners = Leagues().GetWinnersInfo();
    m_labelNoWinners->setVisible(winners.empty());
    Layout::StackLayoutAdaptive column(m_nodeForWinners->contentSize());
    column.SetDirection(Layout::Direction::Vertical, false);
    for (const LeagueWinner& winner : winners)
    {
        auto* row = Dialogs().Create<RatingsItemWinner>("ratings_item_winner.ccbi");
        if (!row)
            continue;
        row->SetData(winner.place, winner.villageCaption, winner.pvpScore);
        m_nodeForWinners->addChild(row);
        column.AddItem(row);
    }
    column.DoLayout();
}

void RatingsPageLegendaryLeague::OnAdded()
{
    EverySecond([this] { UpdateLabel(m_labelSeasonEnd, SeasonEnd()); });
}

void RatingsPageLegendaryLeague::OnInfo()
{
    ShowLegendaryRules();
}
