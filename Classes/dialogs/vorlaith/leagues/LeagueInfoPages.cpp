/*
 * Fills the pages that explain the leagues: the ladder, the rules for legends, the wait for a
 * season and the page of a player without a league. Each page reads the leagues manager once, when
 * it is loaded. The rows of the ladder instead find their league when they are added to a parent,
 * whose tag tells them which one it is.
 */
#include "dialogs/vorlaith/leagues/LeagueInfoPages.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

using namespace engine;
using std::to_string;

CCB_CLASS(RatingsItemLeaguesLadder);
CCB_CLASS(RatingsPageLeaguesLadder);
CCB_CLASS(RatingsPageLegendaryInfo);
CCB_CLASS(RatingsPageGetReady);
CCB_CLASS(RatingsPageNoLeague);

namespace
{
// The first match in the table's order, null without one. The pointer leads into the manager's own
// table, so use it at once and don't keep it.
template <class Condition>
const LeagueParameters* FindLeague(Condition condition)
{
    for (const auto& [id, league] : Leagues().GetLeaguesParameters())
        if (condition(league))
            return &league;
    return nullptr;
}

/// The one that pays most to those who aren't legends.
const LeagueParameters* HighestOrdinary()
{
    // No bonuses are compared: the last ordinary league in the table's order stays. That is the
    // highest one only while the ids rise with the leagues.
    const LeagueParameters* highest = nullptr;
    for (const auto& [id, league] : Leagues().GetLeaguesParameters())
        if (!league.legendary)
            highest = &league;
    return highest;
}
} // namespace

// The ladder

void RatingsItemLeaguesLadder::OnAdded()
{
    // Read here and not on loading, because the tag belongs to the parent, and a row has none
    // before it is added.
    const int name = parent()->tag();
    const LeagueParameters* league = FindLeague([&](const LeagueParameters& one) { return one.name == name; });
    if (!league)
        return;
    // Keeps a second icon from piling up when the row is added again.
    m_nodeForSprite->removeAllChildren();
    if (Sprite* icon = Leagues().GetLeagueBigIcon(league->typeId))
    {
        icon->setAnchor({0.5f, 0});
        icon->setScale(0.85f);
        m_nodeForSprite->addChild(icon);
    }
    m_labelName->setString(Leagues().GetLeagueName(league->typeId));
    // The score is the lower bound of the league, hence the plus.
    m_labelScore->setString(FormatGrouped(league->score) + "+");
    CentreRow(m_spriteShield.GetNode(), m_labelScore.GetNode());
}

void RatingsPageLeaguesLadder::OnLoaded()
{
    m_labelTitle->setString(tr("T_LEAGUES_LADDER_TITLE"));
    m_labelDivisions->setString(tr("T_LEAGUE_DIVISIONS"));
    const LeagueParameters* league = HighestOrdinary();
    // Without an ordinary league there is no bonus to tell of, so the line is emptied and the node
    // for the loot stays as it is.
    if (!league)
        return m_labelLoot->setString("");
    m_labelLoot->setString(tr("T_LOOT_BONUS_IN_LEAGUE", Leagues().GetLeagueTitle(league->typeId)));
    CostGuiHelper{.m_node = m_nodeForLoot.GetNode(),
                  .m_cost = &league->bonus,
                  .m_textColor = c_inkColor,
                  .m_formatter = FormatGrouped,
                  .m_spacing = 24,
                  .m_labelConfig = plainLabelConfig}
        .FitIntoNode();
}

void RatingsPageLegendaryInfo::OnLoaded()
{
    const LeagueParameters* legendary = FindLeague([](const LeagueParameters& league) { return league.legendary; });
    m_labelTitle->setString(legendary ? Leagues().GetLeagueLongName(legendary->typeId) : "");
    // Comes after the title is set, since its text decides how wide the row is.
    CentreRow(m_spriteLogo.GetNode(), m_labelTitle.GetNode(), 20);
    m_labelRulesTitle->setString(tr("T_LEGENDARY_RULES_TITLE"));
    // Without a legendary league in the table the title stays empty and the rules name a score of
    // 0.
    m_labelRules->setString(tr("T_LEGENDARY_RULES", legendary ? legendary->score : 0));
}

// Between seasons

void RatingsPageGetReady::OnLoaded()
{
    const LeagueInfo& info = Leagues().GetLeagueInfo();
    // The clock shows only while the start lies ahead and no results are being calculated. With
    // two hours left but the calculation running, the player reads that the season starts soon.
    const bool isCounting = !info.seasonCalculationIsActive && gc()->GetTimeLeft(info.seasonStart) > 0;
    m_nodeForTimeCentering->setVisible(isCounting);
    m_labelSoon->setVisible(!isCounting);
    m_labelTitle->setString(tr(isCounting ? "T_READY_FOR_1ST_SEASON" : "T_READY_FOR_NEXT_SEASON"));
    m_labelSoon->setString(tr("T_SEASON_STARTS_SOON"));
    m_labelTimeTitle->setString(tr("T_STARTS_IN"));
    m_labelDescription->setString(tr("T_LEAGUES_DESCRIPTION"));
    Countdown{.end = Leagues().GetSeasonStartTimestamp(), .format = Countdown::ClockUpToADay}.Run(m_labelTimeAmount);
    CentreRow(m_labelTimeTitle.GetNode(), m_labelTimeAmount.GetNode(), 10);
}

void RatingsPageGetReady::OnInfo()
{
    ShowLadder();
}

// Without a league

void RatingsPageNoLeague::OnLoaded()
{
    m_labelCaption->setString(tr("T_NO_LEAGUE_HEADER"));
    m_labelBonus->setString(tr("T_LEAGUES_INFO"));
    UpdateLabel(m_labelArena, tr("T_TO_ARENA_2"));
    ReplaceWithRichText(m_labelMorale.GetNode())->SetText(tr("T_WIN_TO_ENTER_LEAGUE", Leagues().GetMinimumScore()));
}

void RatingsPageNoLeague::OnInfo()
{
    ShowLadder();
}

void RatingsPageNoLeague::OnToArena()
{
    GoToArena();
}
