/*
 * Shows the clan's place and stars, the player's own stars, and the prizes of the first places.
 * The fixed texts, the crest and the prizes are set once at loading. The numbers come from the
 * manager when the page is added, and again when the rating window opened from here closes. A
 * touch on a medal shows a tooltip, one for all three medals, which moves to the medal touched.
 * Without a tournament the prizes and the numbers are left as they are.
 */
#include "dialogs/vorlaith/citadel/CitadelTournament.h"

#include "common/ccb/Layout.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelRatingDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

using engine::Node;
using std::to_string;

CCB_CLASS(CitadelTournament);

namespace
{
/// "..." for what isn't known yet.
std::string KnownFrom(int64_t least, int64_t value)
{
    // The least valid value differs: places start at 1, stars at 0. So a place of 0 or -1 gives
    // "...", while 0 stars give "0".
    return value < least ? "..." : to_string(value);
}
} // namespace

void CitadelTournament::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_CITADEL_TOURNAMENT_DESCRIPTION"));
    UpdateLabel(m_labelPlace, tr("T_TOURNAMENT_POS_ALLIANCE"));
    UpdateLabel(m_labelCollected, "");
    UpdateLabel(m_labelCollectedByYou, tr("T_CITADEL_TOURNAMENT_STARS"));
    UpdateLabel(m_labelRating, tr("T_CITADEL_TOURNAMENT_RATING"));
    UpdateLabel(m_labelMore, tr("T_TO_BATTLE"));
    if (const auto clan = gc()->GetGameInfo().GetClanInfo())
        AddClanIcon(m_spriteClan.GetNode(), clan->icon, true);
    ShowPrizes();
}

void CitadelTournament::ShowPrizes()
{
    const citadel::Tourney* tourney = citadel::GetTourney();
    if (!tourney)
        return;
    // One row for each of the first three prizes; further prizes aren't shown here.
    const struct
    {
        Node& reward;
        engine::Label& word;
        engine::Label& range;
    } rows[] = {{*m_nodeRewardAmount1, *m_labelPlaceText1, *m_labelPlacesRange1},
                {*m_nodeRewardAmount2, *m_labelPlaceText2, *m_labelPlacesRange2},
                {*m_nodeRewardAmount3, *m_labelPlaceText3, *m_labelPlacesRange3}};
    auto prize = tourney->prizes.begin();
    for (const auto& row : rows)
    {
        // With fewer prizes than rows, the words of the remaining rows are emptied.
        if (prize == tourney->prizes.end())
        {
            row.word.setString("");
            row.range.setString("");
            continue;
        }
        // A prize for places 4 to 10 reads "4 - 10" with the plural word, one from 1 to 1 just "1"
        // with the singular.
        const bool isRange = prize->fromPlace < prize->toPlace;
        const std::string from = to_string(prize->fromPlace);
        row.word.setString(tr(isRange ? "T_PLACES" : "T_PLACE"));
        row.range.setString(isRange ? from + " - " + to_string(prize->toPlace) : from);
        // Comes after both texts, because their widths decide where the pair stands.
        CentreRow(&row.word, &row.range, 8);
        // The helper gets only the address of this map, so it must live until the cost has been
        // laid out.
        const ResourceMap reward = utils::gift::ResourceMapFromPair(prize->reward);
        CostGuiHelper{.m_node = &row.reward, .m_cost = &reward, .m_fontSize = 24, .m_adaptive = true}
            .CreateAndLayoutCostData();
        ++prize;
    }
}

void CitadelTournament::OnAdded()
{
    SetTournamentData();
    AddTargetedDelegate(this);
}

void CitadelTournament::SetTournamentData()
{
    LoggerDoLog(ILogger::Info, "CITADEL", "SetTournamentData");
    const citadel::Tourney* tourney = citadel::GetTourney();
    if (!tourney)
        return;
    const CitadelTournamentData& data = Sl::Get<CitadelTournamentManager>()->GetTournamentData();
    UpdateLabel(m_labelClanPlace, KnownFrom(1, data.myPlace) + (data.myPlace > 0 ? "   " : "")); // then comes the crest
    UpdateLabel(m_labelClanTokens, KnownFrom(0, data.allianceStars));
    UpdateLabel(m_labelYourTokens, KnownFrom(0, data.myStars));
    m_labelCollect->setString(tr("T_CITADEL_STARS_AWARD", tourney->userMinStars));

    using namespace Layout;
    // Rounded down to a whole number: at a scale of 1.5 the gap is 7, not 7.5. The rows are laid
    // out last, since the new numbers change their widths.
    const float gap = std::floor(5 * utils::GetResolutionScale());
    for (Node* row : {m_nodeYourPlace.GetNode(), m_nodeAllStars.GetNode(), m_nodeYourStars.GetNode()})
        Layout::DoLayout(row, Direction::Horizontal, HorizontalAlignment::Center, VerticalAlignment::Center,
                         ResizeBehavior::KeepParent, gap);
}

void CitadelTournament::GoBattle()
{
    citadel::GoToBattle();
}

void CitadelTournament::OnRating()
{
    if (m_tooltip)
        m_tooltip->setVisible(false);
    CitadelRatingDialog* rating = Dialogs().CreateUnlessCurrent<CitadelRatingDialog>("citadel_rating_dialog.ccbi");
    // Connected only once the window has been pushed. The numbers may have changed while it was
    // open, so they are read again when it closes.
    if (Dialogs().PushDialog(rating))
        m_ratingCloseConnection = rating->GetCloseSignal().Connect([this] { SetTournamentData(); });
}

// What a place gives, told at its medal

bool CitadelTournament::onTouchBegan(engine::Touch* touch, engine::Event*)
{
    const std::pair<Node*, const char*> medals[] = {{m_nodeGold.GetNode(), "T_FIRST_PLACE_AWARD_TOOLTIP"},
                                                    {m_nodeSilver.GetNode(), "T_SECOND_PLACE_AWARD_TOOLTIP"},
                                                    {m_nodeBronze.GetNode(), "T_THIRD_PLACE_AWARD_TOOLTIP"}};
    for (const auto& [medal, key] : medals)
    {
        if (!IsTouched(medal, touch))
            continue;
        // The touch is claimed, and no further medal is tried.
        ShowTooltip(medal, key);
        return true;
    }
    if (m_tooltip)
        m_tooltip->setVisible(false);
    // A touch beside the medals hides the tooltip but isn't claimed.
    return false;
}

// Creates the tooltip at first need and then reuses it, moving it from medal to medal.
void CitadelTournament::ShowTooltip(Node* medal, const char* key)
{
    if (!m_tooltip)
        m_tooltip = Tooltip::Create();
    if (!m_tooltip)
        return;
    m_tooltip->setVisible(true);
    // Still under the same medal, so its text and position are right already.
    if (m_tooltip->parent() == medal)
        return;
    // A node can have only one parent, so it must leave the old medal first. m_tooltip keeps it
    // alive in between.
    m_tooltip->removeFromParent();
    medal->addChild(m_tooltip.get());
    m_tooltip->setPosition(medal->contentSize().width / 2, 0);
    m_tooltip->SetText(tr(key) + "<br/>" + tr("T_ROULETTE_REWARD_RUNES_DESC"));
}

// The first press takes the tooltip away and goes no further; the next one reaches the base class.
// After the reset ShowTooltip makes a new tooltip.
void CitadelTournament::onKeyBackPressed()
{
    if (!m_tooltip)
        return CCBLayer::onKeyBackPressed();
    m_tooltip->removeFromParent();
    m_tooltip.reset();
}
