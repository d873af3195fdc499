/*
 * Fills the page of the player's league and that of the legendary league, with the rows of their
 * lists. A page reads the leagues manager when it is loaded: it attaches a list to its table,
 * hands over the records and scrolls to the player's own row. Both member lists use the same row
 * class with different layouts. The pages don't follow later changes themselves; the dialog builds
 * a new page when the league info changes.
 */
#include "dialogs/vorlaith/leagues/LeaguePages.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/leagues/TournamentPages.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(RatingsItemLeague);
CCB_CLASS(RatingsItemPreviousLeague);
CCB_CLASS(RatingsItemWinner);
CCB_CLASS(RatingsPageMyLeague);
CCB_CLASS(RatingsPageLegendaryLeague);

namespace
{
constexpr float c_clanHeight = 22; // layout units that the clan takes below a player's name

const LeagueParameters* FindLeague(int league)
{
    // Null for an id that isn't in the table. The pages use this to learn whether a league has one
    // above it.
    const auto found = Leagues().GetLeaguesParameters().find(league);
    return found != Leagues().GetLeaguesParameters().end() ? &found->second : nullptr;
}

void ShowIcon(const CCBMember<Node>& place, Sprite* icon)
{
    // Without an icon the place keeps what it had. Nothing is removed here, so a caller that fills
    // a place repeatedly has to empty it first.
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

void ShowSeasonEnd(const CCBMember<Label>& label)
{
    // While the results are calculated there is no end to count down to, so a plain text takes the
    // place of the clock.
    if (Leagues().GetLeagueInfo().seasonCalculationIsActive)
        return label->setString(tr("T_SEASON_STARTS_SOON"));
    // The callback holds the bare label, so the countdown must not outlive it.
    Countdown{.end = Leagues().GetSeasonEndTimestamp(),
              .onEnd = [label = label.GetNode()] { label->setString(tr("T_SEASON_ENDS")); },
              .text = tr("T_SEASON_ENDS_IN"),
              .format = Countdown::ClockUpToADay}
        .Run(label);
}

int IndexOfPlayer(const std::vector<LeagueMember>& members)
{
    // The position counts from 0, so the third member gives 2. A player who isn't in the list
    // gives -1, which goes to ScrollTo as it is.
    const auto found = std::ranges::find(members, gc()->GetGameInfo().GetId(), &LeagueMember::userId);
    return found != members.end() ? int(found - members.begin()) : -1;
}
} // namespace

// Rows

void RatingsItemLeague::OnLoaded()
{
    // The height from the layout is kept because ShowMember moves the label. Reckoning from the
    // current height instead would let the name sink further with each record.
    m_nameY = m_labelName->positionY();
    m_labelAttacksTitle->setString(tr("T_ATTACKS_WON"));
    m_labelDefencesTitle->setString(tr("T_DEFENCES_WON"));
    UpdateLabel(m_labelPlaceholder, tr("T_LEAGUE_LOOSERS"));
}

void RatingsItemLeague::SetRecord(const LeagueMember& member, int)
{
    // The copy serves a later tap. Both nodes are switched for each record, so a row can turn from
    // a member into the separator and back.
    m_member = member;
    m_nodeWithAllInfo->setVisible(!member.isSeparator);
    m_nodeWithLoosersPlaceholder->setVisible(member.isSeparator);
    if (!member.isSeparator)
        ShowMember();
}

void RatingsItemLeague::ShowMember()
{
    const bool isMe = m_member.userId == gc()->GetGameInfo().GetId();
    m_spriteMyUserId->setVisible(isMe);
    m_labelPlace->setString(to_string(m_member.place));
    // The player's own name comes from the game info, not from the list.
    m_labelName->setString(isMe ? gc()->GetGameInfo().GetVillageCaption() : m_member.villageCaption);
    m_labelClan->setString(m_member.allianceTitle);
    // Without a clan the name moves down by half the clan's height: 11 layout units, which is 22
    // at a resolution scale of 2.
    const float drop = m_member.allianceTitle.empty() ? c_clanHeight / 2 * utils::GetResolutionScale() : 0;
    m_labelName->setPositionY(m_nameY - drop); // to the middle of the row
    m_labelAttacksAmount->setString(to_string(m_member.attackWins));
    m_labelDefencesAmount->setString(to_string(m_member.defenseWins));
    m_labelPvP->setString(FormatGrouped(m_member.pvpScore));
    ShowChange(m_member.diff);
}

void RatingsItemLeague::ShowChange(int places)
{
    // Up for a positive number, down for a negative one, and neither for 0. Both labels are
    // filled, but at most one is in a visible node.
    m_nodeUp->setVisible(places > 0);
    m_nodeDown->setVisible(places < 0);
    m_labelUp->setString(to_string(places));
    // Widened before the sign is turned, as the lowest int has no positive counterpart. A change
    // of -3 reads 3 beside the mark for down.
    m_labelDown->setString(to_string(-int64_t(places)));
}

void RatingsItemLeague::OnTap()
{
    auto* page = FindAround<RatingsPage>(this);
    // The separator stands for no player, so a tap on it does nothing. The popup gets the name as
    // the row shows it.
    if (page && !m_member.isSeparator)
        page->ShowPlayerPopup(*this, m_member.userId, m_labelName->string());
}

void RatingsItemPreviousLeague::OnLoaded()
{
    m_labelPassed->setString(tr("T_PASSED"));
}

void RatingsItemPreviousLeague::SetRecord(int league, int)
{
    // ShowIcon only adds, so the icon of the record before has to go first.
    m_nodeForIcon->removeAllChildren();
    ShowIcon(m_nodeForIcon, Leagues().GetLeagueSmallIcon(league));
    m_labelName->setString(Leagues().GetLeagueTitle(league));
}

void RatingsItemWinner::SetData(int place, const std::string& name, int score)
{
    m_labelName->setString(to_string(place) + ". " + name);
    m_labelScore->setString(FormatGrouped(score));
}

// The player's league

void RatingsPageMyLeague::OnLoaded()
{
    const int league = Leagues().GetLeagueInfo().leagueTypeId;
    ShowCurrentLeague(league);
    // Relies on league ids that follow one another without gaps, as does the list of passed
    // leagues below.
    ShowNextLeague(league + 1);
    UpdateLabel(m_labelMedals, tr("T_MEDALS_RATING"));

    m_members.Attach(*m_tableViewMembers);
    m_members.SetRecords(Leagues().GetLeagueInfo().top);
    // The index holds for the list because the records come from the same members in the same
    // order. It has to follow SetRecords, or there would be no row to scroll to.
    m_members.ScrollTo(IndexOfPlayer(Leagues().GetLeagueInfo().top));
    std::vector<int> passed;
    // From the nearest league down to 1: a player in league 4 gets 3, 2 and 1, one in league 1 an
    // empty list.
    for (int below = league - 1; below > 0; --below)
        passed.push_back(below);
    m_leagues.Attach(*m_tableViewLeagues);
    m_leagues.SetRecords(passed);
    ShowSeasonEnd(m_labelSeasonEnd);
}

void RatingsPageMyLeague::ShowCurrentLeague(int league)
{
    const LeagueParameters* parameters = FindLeague(league);
    const LeagueParameters* next = FindLeague(league + 1);
    const bool isLegendary = parameters && parameters->legendary;
    m_spriteTitleBackPurple->setVisible(isLegendary);
    m_spriteTitleBackBrown->setVisible(!isLegendary);
    ShowIcon(m_nodeForCurrentLeagueIcon, Leagues().GetLeagueBigIcon(league));
    m_labelCurrentLeagueName->setString(Leagues().GetLeagueTitle(league, true));
    // Runs from this league's score to that of the next. With 400 here and 600 above it reads
    // 400-600, and 400+ when nothing lies above. A league that isn't in the table leaves the label
    // untouched.
    if (parameters)
        m_labelScores->setString(FormatGrouped(parameters->score) + (next ? "-" + FormatGrouped(next->score) : "+"));
    m_labelCurrentLeagueBonusTitle->setString(tr("T_LOOT_BONUS"));
    ShowBonus(m_nodeForCurrentLootBonus, parameters);
}

void RatingsPageMyLeague::ShowNextLeague(int league)
{
    const LeagueParameters* parameters = FindLeague(league);
    // The highest league has none above it, so the whole block is hidden and the rest needn't be
    // filled.
    m_nodeNextLeague->setVisible(parameters != nullptr);
    if (!parameters)
        return;
    ShowIcon(m_nodeForNextLeagueIcon, Leagues().GetLeagueSmallIcon(league));
    m_labelNextLeagueTitle->setString(tr("T_NEXT_LEAGUE"));
    m_labelNextLeagueName->setString(Leagues().GetLeagueTitle(league));
    m_labelNextLeagueBonusTitle->setString(tr("T_LOOT_BONUS"));
    ShowBonus(m_nodeForNextLootBonus, parameters);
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
    // SetPage takes this page out of the window, so nothing of the page may be used after the
    // call. The owner is set by the dialog when it places the page.
    if (Pressed("buttonMedals"))
        m_owner->SetPage(Dialogs().Create<RatingsPageMedalsRating>("ratings_page_medals_rating.ccbi"));
}

// The legendary league

void RatingsPageLegendaryLeague::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_LEGENDARY_TOURNAMENT"));
    // The season's title arrives as a text key and still has to be translated.
    UpdateLabel(m_labelSeasonName, tr(Leagues().GetLeagueInfo().seasonTitle));
    m_labelPreviousWinnersTitle->setString(tr("T_LEAGUE_WINNERS"));
    m_labelNoWinners->setString(tr("T_NO_WINNERS"));
    ShowWinners();

    m_members.Attach(*m_tableViewMembers, {tr("T_NO_DRAGON_PLAYERS")});
    m_members.SetRecords(Leagues().GetLegendaryInfo());
    // Players outside the legendary league can open this page too; they aren't in the list and the
    // index is then -1.
    m_members.ScrollTo(IndexOfPlayer(Leagues().GetLegendaryInfo()));
    ShowSeasonEnd(m_labelSeasonEnd);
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
        // A row that can't be created costs only that winner; the others still show.
        if (!row)
            continue;
        row->SetData(winner.place, winner.villageCaption, winner.pvpScore);
        // The node holds the row and the column only places it, so each row goes to both.
        m_nodeForWinners->addChild(row);
        column.AddItem(row);
    }
    // Has to wait until the column knows all rows.
    column.DoLayout();
}

void RatingsPageLegendaryLeague::OnInfo()
{
    ShowLegendaryRules();
}
