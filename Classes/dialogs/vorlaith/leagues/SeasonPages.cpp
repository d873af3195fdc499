/*
 * Fills and animates the pages that tell the player about a finished season or a change of league.
 * The texts and pictures come from the leagues manager, which also holds the pending news.
 * Pressing OK clears that news and returns to the league tab; removing a page by any other way
 * clears it too. A change of league is built in a fixed order: the direction is settled, texts are
 * set and centred, and then timed actions are queued on the finished layout, all counted from the
 * same start.
 */
#include "dialogs/vorlaith/leagues/SeasonPages.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include <numbers>

using namespace engine;
using motion::After;
using std::to_string;

CCB_CLASS(RatingsPageEndSeason);
CCB_CLASS(RatingsPageEndSeasonLegendary);
CCB_CLASS(RatingsPageEndSeasonUnranked);
CCB_CLASS(RatingsPageChangeLeague);

namespace
{
constexpr float c_pi = std::numbers::pi_v<float>;
constexpr float c_wordGap = 8;

void PlayFanfare()
{
    SoundHelper::GetDension()->PlaySound("sound/quest3.mp3");
}

std::string NameOf(int league)
{
    // League 0 means no league, so it has no title to look up.
    return league != 0 ? Leagues().GetLeagueTitle(league) : tr("T_UNRANKED");
}

/// The name of the season that has ended.
std::string SeasonName()
{
    const std::string& season = Leagues().GetSeasonResult().season;
    return season.empty() ? "" : tr(season);
}

/// Null for the highest leagues, which have no divisions.
Sprite* MarkOf(int league)
{
    return Leagues().GetLeagueDivision(league).empty() ? nullptr : Leagues().GetLeagueDivisionMark(league);
}
} // namespace

// The end of a season

void SeasonEndPage::OnAdded()
{
    PlayFanfare();
}

void SeasonEndPage::OnRemoved()
{
    // This covers the ways out that don't pass through GoOn, such as the arena button. After GoOn
    // it merely clears the result a second time.
    Leagues().ResetLeagueSeasonResult();
    RatingsPage::OnRemoved();
}

void SeasonEndPage::GoOn()
{
    if (!Pressed("buttonOk"))
        return;
    // The result is cleared before the tab is opened, so that the dialog no longer finds the
    // season's news while it picks the next page. OnRemoved alone would leave that to the moment
    // when this page is taken away.
    Leagues().ResetLeagueSeasonResult();
    m_owner->ActivateTab(RatingsDialog::MyLeague);
}

void RatingsPageEndSeason::OnLoaded()
{
    const LeagueSeasonResult& result = Leagues().GetSeasonResult();
    const int league = result.leagueTypeId;
    m_labelSeason->setString(SeasonName() + ":");
    m_labelLeague->setString(NameOf(league));
    // Centring comes after both texts are set, since the widths of the labels depend on them.
    CentreRow(m_labelSeason.GetNode(), m_labelLeague.GetNode(), c_wordGap);
    m_labelDivision->setColor(Leagues().GetDivisionColor(league));
    UpdateLabel(m_labelDivision, Leagues().GetLeagueDivision(league));
    m_labelCongratulation->setString(tr("T_END_SEASON_CONGRATULATIONS"));
    UpdateLabel(m_labelOk, tr("T_OK"));
    // The icon comes first and the division mark second, so the mark is drawn on top. Either may
    // be null and is then skipped.
    for (Sprite* picture : {Leagues().GetLeagueBigIcon(league), MarkOf(league)})
    {
        if (!picture)
            continue;
        // With the anchor at the middle of the lower edge both pictures stand on the node's
        // origin, whatever their heights.
        picture->setAnchor({0.5f, 0});
        m_nodeForSprites->addChild(picture);
    }
}

void RatingsPageEndSeason::OnButton()
{
    GoOn();
}

void RatingsPageEndSeasonLegendary::OnLoaded()
{
    const LeagueSeasonResult& result = Leagues().GetSeasonResult();
    m_labelSeason->setString(SeasonName());
    m_labelLeague->setString(tr("T_LEGENDARY_TOURNAMENT"));
    m_labelPlace->setString(to_string(result.place));
    m_labelPlaceTitle->setString(tr("T_PLACE"));
    m_labelCongratulation->setString(tr("T_END_SEASON_LEGENDARY_CONGRATULATIONS"));
    m_labelTrophiesTitle->setString(tr("T_TROPHIES_EARNED"));
    m_labelTrophies->setString(result.reward.HasCost() ? FormatGrouped(result.reward.amount) : "0");
    CentreRow(m_labelTrophiesTitle.GetNode(), m_nodeTrophies.GetNode(), c_wordGap);
    UpdateLabel(m_labelOk, tr("T_OK"));

    // The warning quotes the score of the league the season ended in. When the parameters don't
    // know that league there is no number to quote, and the label is hidden.
    const auto& leagues = Leagues().GetLeaguesParameters();
    const auto league = leagues.find(result.leagueTypeId);
    m_labelTrophiesWarning->setVisible(league != leagues.end());
    if (league != leagues.end())
        m_labelTrophiesWarning->setString(tr("T_TROPHIES_WARNING", league->second.score));
}

void RatingsPageEndSeasonLegendary::OnButton()
{
    GoOn();
}

void RatingsPageEndSeasonUnranked::OnLoaded()
{
    m_labelSeason->setString(SeasonName() + ":");
    m_labelUnranked->setString(tr("T_UNRANKED"));
    CentreRow(m_labelSeason.GetNode(), m_labelUnranked.GetNode(), c_wordGap);
    m_labelAttack->setString(tr("T_UNRANKED_ATTACK"));
    m_labelLoot->setString(tr("T_UNRANKED_LOOT"));
    UpdateLabel(m_labelToArena, tr("T_TO_ARENA_2"));
}

void RatingsPageEndSeasonUnranked::OnToArena()
{
    GoToArena();
}

// A change of league

RatingsPageChangeLeague* RatingsPageChangeLeague::Create(int oldLeague, int newLeague)
{
    const auto& leagues = Leagues().GetLeaguesParameters();
    const auto league = leagues.find(newLeague);
    const bool isLegendary = league != leagues.end() && league->second.legendary;
    // A higher number is a higher league. The drop is tested first, so going from 5 to 4 takes the
    // "Down" layout even if league 4 is legendary. Going from 4 to 5 takes "Legendary" when league
    // 5 is so marked, otherwise "Up".
    const auto& [layout, kind] = newLeague < oldLeague ? std::pair{"ratings_page_change_down.ccbi", "Down"}
                                 : isLegendary         ? std::pair{"ratings_page_change_legendary.ccbi", "Legendary"}
                                                       : std::pair{"ratings_page_change_up.ccbi", "Up"};
    auto* page = Dialogs().Create<RatingsPageChangeLeague>(layout);
    if (!page)
        return nullptr;
    // The suffix lets the statistics tell the three variants apart, as the page reports its name
    // when it is removed.
    page->setName(page->name() + kind);
    // This must happen before the page is added to the scene, because OnAdded reads the direction
    // to decide on the fanfare.
    page->SetLeague(oldLeague, newLeague);
    return page;
}

void RatingsPageChangeLeague::OnLoaded()
{
    UpdateLabel(m_labelOk, tr("T_OK"));
    m_labelNote->setString(tr("T_LEGENDARY_LEAGUE_RULES_NOTE"));
}

void RatingsPageChangeLeague::SetLeague(int oldLeague, int newLeague)
{
    // Set before anything else, since the bonus, the shields and the fanfare all depend on it.
    m_promotion = oldLeague < newLeague;
    UpdateLabel(m_labelCaption, tr(m_promotion ? "T_LEAGUE_UP" : "T_LEAGUE_DOWN"));
    m_labelCaption2->setString(tr("T_MY_LEAGUE") + ":");
    m_labelCaption3->setString(NameOf(newLeague));
    CentreRow(m_labelCaption2.GetNode(), m_labelCaption3.GetNode(), c_wordGap);
    ShowBonus(newLeague);
    // The animations start only now that the texts stand in their places: AnimateCaption reads
    // current positions as the ones to return to, and AnimateBonus works on the node that
    // ShowBonus has just filled.
    AnimateCaption();
    AnimateShields(oldLeague, newLeague);
    AnimateBonus();
}

/// The rules are told to new legends only.
void RatingsPageChangeLeague::ShowBonus(int league)
{
    const auto& leagues = Leagues().GetLeaguesParameters();
    const auto found = leagues.find(league);
    const bool isKnown = found != leagues.end();
    m_nodeBonus->setVisible(isKnown);
    // The order of the conditions matters: the entry may be read only after isKnown has ruled out
    // the end iterator.
    m_nodeForCentering->parent()->setVisible(m_promotion && isKnown && found->second.legendary);
    if (!isKnown)
        return;
    m_labelBonus->setString(tr("T_LEAGUE_BONUS"));
    CostGuiHelper{.m_node = m_nodeCostHolder.GetNode(),
                  .m_cost = &found->second.bonus,
                  .m_textColor = c_inkColor,
                  .m_fontSize = 24,
                  .m_formatter = FormatGrouped,
                  .m_spacing = 15,
                  .m_labelConfig = plainLabelConfig}
        .FitIntoNode();
}

void RatingsPageChangeLeague::AnimateCaption()
{
    // Distances are multiplied by the resolution scale, so that the movement looks equally long on
    // every layout size. Times and scale factors need no such correction.
    const float unit = Reader::resolutionScale;
    const auto settle = [](motion::Target node, float delay) {
        motion::FadeIn(node, delay, 0.3f);
        node->runAction(After(delay, easeOut(motion::ScaleBack(node, 1.4f, 0.3f), 3)));
    };
    settle(m_spriteBack, 0);
    settle(m_spriteLeft, 1.3f);
    settle(m_spriteRight, 1.4f);

    // It pops up a little too low and too large, then takes its place.
    motion::FadeIn(m_labelCaption, 1, 0.3f);
    // The final place is remembered before the label is moved. From second 1 it grows from nothing
    // to 1.4 in half a second, then returns to this place and to scale 1 in another 0.3, so it
    // rests at 1.8 seconds.
    const Vec2 place = m_labelCaption->position();
    m_labelCaption->setPositionY(place.y - 40 * unit);
    m_labelCaption->setScale(0);
    m_labelCaption->runAction(
        After(1, Sequence::create(easeElasticOut(ScaleTo::create(0.5f, 1.4f), c_pi / 3),
                                  easeOut(Spawn::create(MoveTo::create(0.3f, place), ScaleTo::create(0.3f, 1)), 1))));

    motion::FadeIn(m_labelCaption2, 2.3f, 0.3f);
    motion::FadeIn(m_labelCaption3, 2.4f, 0.3f);
    m_nodeCaption2->runAction(After(
        2.3f, easeOut(motion::MoveBack(m_nodeCaption2, m_nodeCaption2->position() - Vec2(0, 10 * unit), 0.4f), 3)));
}

/// The old shield goes up in light or sinks into the dark, and the new one comes out of it.
void RatingsPageChangeLeague::AnimateShields(int oldLeague, int newLeague)
{
    // A tint multiplies the picture's colours: the pale yellow keeps a rising shield bright, black
    // turns a falling one into a silhouette.
    const Color3B glow = m_promotion ? Color3B{200, 200, 150} : Color3B{0, 0, 0};
    // Whatever the layout has put into these nodes makes way for the two shields and their marks.
    m_nodeForShield->removeAllChildren();
    m_nodeForShieldElement->removeAllChildren();
    if (Sprite* old = Leagues().GetLeagueBigIcon(oldLeague))
    {
        m_nodeForShield->addChild(old);
        // The old shield is tinted from 0.8 to 1.1 seconds, resized until 1.4 and faded out from 1
        // to 1.4. The new one starts at 1.4, just as the old one is gone, and changing one of
        // these times means adjusting the others.
        old->runAction(After(0.8f, TintTo::create(0.3f, glow)));
        old->runAction(After(0.8f, easeIn(ScaleTo::create(0.6f, m_promotion ? 0.5f : 1.5f), 3)));
        old->runAction(After(1, FadeTo::create(0.4f, 0)));
    }
    if (Sprite* icon = Leagues().GetLeagueBigIcon(newLeague))
    {
        m_nodeForShield->addChild(icon);
        icon->setColor(glow);
        motion::FadeIn(icon, 1.4f, 0.4f);
        icon->runAction(After(1.4f, easeOut(motion::ScaleBack(icon, m_promotion ? 1.4f : 0.4f, 0.6f), 3)));
        // White is the neutral tint, so the new shield gets its own colours back between 1.7 and 2
        // seconds.
        icon->runAction(After(1.7f, TintTo::create(0.3f, Color3B::White)));
    }

    if (Sprite* old = MarkOf(oldLeague))
    {
        m_nodeForShieldElement->addChild(old);
        // The marks overlap on purpose of timing: the old one is gone at 1.9 seconds, while the
        // new one fades in from 1.3 to 2.2.
        old->runAction(After(1, Sequence::create(FadeTo::create(0.6f, 200), FadeTo::create(0.3f, 0))));
    }
    if (Sprite* mark = MarkOf(newLeague))
    {
        m_nodeForShieldElement->addChild(mark);
        motion::FadeIn(mark, 1.3f, 0.9f);
    }
    m_labelShield->setColor(Leagues().GetDivisionColor(oldLeague));
    UpdateLabel(m_labelShield, Leagues().GetLeagueDivision(oldLeague));
    // One label serves both divisions. It fades out from 1.2 to 1.8 seconds, changes colour and
    // text while it can't be seen, and is back at 2.4.
    m_labelShield->runAction(
        After(1.2f, Sequence::create(FadeTo::create(0.6f, 0), Call::create([this, newLeague] {
                                         m_labelShield->setColor(Leagues().GetDivisionColor(newLeague));
                                         UpdateLabel(m_labelShield, Leagues().GetLeagueDivision(newLeague));
                                     }),
                                     FadeTo::create(0.6f, 255))));
}

void RatingsPageChangeLeague::AnimateBonus()
{
    // Bonus and button wait until the shields have settled. The rules follow half a second later
    // and end the show at 4 seconds.
    motion::FadeInAll(m_nodeBonus, 3, 0.3f);
    m_nodeBonus->runAction(After(3, easeOut(motion::ScaleBack(m_nodeBonus, 0.4f, 0.3f), 3)));
    motion::FadeInAll(m_nodeButton, 3, 0.5f);
    m_nodeButton->runAction(After(3, easeElasticOut(motion::ScaleBack(m_nodeButton, 0.2f, 0.5f), c_pi / 5)));
    motion::FadeInAll(m_nodeForCentering->parent(), 3.5f, 0.5f);
}

void RatingsPageChangeLeague::OnAdded()
{
    if (m_promotion)
        PlayFanfare();
}

void RatingsPageChangeLeague::OnRemoved()
{
    // The change counts as seen however the page is left, not just after its OK button.
    Leagues().ResetLeagueChangeInfo();
    RatingsPage::OnRemoved();
}

void RatingsPageChangeLeague::OnButton()
{
    if (!Pressed("buttonOk"))
        return;
    // Cleared before the tab opens, for the same reason as in SeasonEndPage::GoOn.
    Leagues().ResetLeagueChangeInfo();
    m_owner->ActivateTab(RatingsDialog::MyLeague);
}

void RatingsPageChangeLeague::OnInfo()
{
    ShowLegendaryRules();
}
