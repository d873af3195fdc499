/*
 * Shows the stretch of track between the last station passed and the next one, and offers the
 * points that are missing on it. FindPath picks the stretch from the reward table, ShowPath stores
 * it in m_path and draws it, and Buy later pays for m_path.target. The plain window closes after a
 * purchase. The fast one goes from Pay through ShiftForNextValue and FillLightBar to EndAnim, with
 * the buy button disabled all the way. The disabled button also tells the resource signal to leave
 * the picture alone.
 */
#include "battle_pass/windows/BattlePassBuyScoreDialog.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include "schemas/battlePass_generated.h"

using namespace battle_pass;
using engine::Call;
using engine::Rect;
using engine::Sequence;

CCB_CLASS(BattlePassBuyScoreDialog);
CCB_CLASS(BattlePassBuyScoreFastDialog);

namespace
{
constexpr const char* c_model = "BattlePassBuyScoreDialog";
constexpr float c_secondsPerPoint = 0.004f;
constexpr int c_pressed = 3; // the state in which the fast button rests
} // namespace

BattlePassBuyScoreDialog* BattlePassBuyScoreDialog::Show()
{
    return Dialogs().PushDialog(CreateAtHome<BattlePassBuyScoreDialog>(c_model));
}

void BattlePassBuyScoreDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_BATTLEPASS_BUY_POINTS_TITLE"));
    m_labelGet->setString(tr("T_BATTLEPASS_GET_POINTS"));
    m_labelBuyCost->setString(FormatGrouped(BattlePassTable().GetResourceCost()));
    m_layoutCost->UpdateLayout();
    // The end time serves as the mark of the event. If a date update brings another one, the path
    // and the price on show belong to an event that is over or was moved, so the window closes.
    m_eventEndAtLoad = BattlePass().GetEventEnd();
    m_dateConnection = BattlePass().GetDateUpdateConnection().Connect([this] {
        if (BattlePass().GetEventEnd() != m_eventEndAtLoad)
            Close();
    });
    m_pointsConnection = Resources().GetResourceChangedConnection().Connect([this](int) {
        if (m_button_OnBuy->isEnabled()) // else the path is moving, and ends at the right station
            ShowNextStation();
    });
}

void BattlePassBuyScoreDialog::ShowNextStation()
{
    const int64_t points = BattlePass().GetPoints();
    ShowPath(FindPath(points), points);
}

// Takes the first station above the points, so the table has to be in rising order. A station
// reached exactly counts as passed. With stations at 100, 250 and 400 and 250 points, previous is
// 250, target is 400 and isLast is true. With 400 points no station is left and the empty path,
// target 0, comes back.
BattlePassBuyScoreDialog::Path BattlePassBuyScoreDialog::FindPath(int64_t points)
{
    Path path;
    const auto* stations = BattlePassTable().GetRewards(BattlePass().GetEventId(), BattlePass().GetTh());
    for (const Lib::BattlePass::Reward* station : Lib::Each(stations))
    {
        if (station->points() > points)
        {
            path.target = station->points();
            path.isLast = station == stations->Get(stations->size() - 1);
            return path;
        }
        path.previous = station->points();
    }
    return {};
}

/// Closes the window when there is nothing left to buy.
void BattlePassBuyScoreDialog::ShowPath(const Path& path, int64_t points)
{
    // Stored before the check below, since FillLightBar reads m_path.target afterwards to learn
    // that the window is closing.
    m_path = path;
    if (path.target == 0)
        return Close();
    const bool canPay = Resources().GetStarMoney() >= BattlePassTable().GetResourceCost();
    m_labelBuyCost->setTextColor(canPay ? c_labelColorLight : c_labelColorRed);
    const int64_t missing = path.target - points;
    m_labelDescription->SetText(tr("T_BATTLEPASS_BUY_POINTS_DESC", missing));
    m_labelGetAmount->setString(FormatGrouped(missing));
    m_layoutGetScore->UpdateLayout();

    const bool hasPrevious = path.previous > 0;
    m_spriteStationFillerBlue1->setVisible(hasPrevious);
    m_spriteStationBg1->setVisible(hasPrevious);
    m_labelAmount1->setVisible(hasPrevious);
    m_labelAmount1->setString(FormatGrouped(path.previous));
    m_labelAmount2->setString(FormatGrouped(path.target));
    m_spriteStationBg2->setVisible(!path.isLast);
    m_spriteStationBgFull2->setVisible(path.isLast);
    m_clippingNodeLightFiller->setClippingRegion(GetLightRegion(points));

    constexpr float c_rim = 5;
    // With the labels at 100 and 300 the track is 305 wide when it ends at the target, and 305 +
    // 105 = 410 when it has to run on past it.
    const float beyond = path.isLast ? 0 : m_labelAmount1->positionX() + c_rim; // on to the next station
    m_spriteScaleBg->setPreferredSize(
        {m_labelAmount2->positionX() + c_rim + beyond, m_spriteScaleBg->contentSize().height});
}

// Needs m_path to be set for the same points: then target > points, and the division can't be by
// zero. The left edge lies between the ends of the two blue bars. With bars ending at 80 and 240,
// a path from 100 to 300 and 150 points, share is 0.25, from is 240 * 0.25 + 80 * 0.75 = 120, and
// the piece is 120 wide.
Rect BattlePassBuyScoreDialog::GetLightRegion(int64_t points) const
{
    constexpr float c_height = 400;
    const auto endOf = [](const engine::Node& bar) { return bar.positionX() + bar.contentSize().width; };
    const float end = endOf(*m_spriteStationFillerBlue2);
    const float start = m_path.previous > 0 ? endOf(*m_spriteStationFillerBlue1) : 0;
    const float share = float(points - m_path.previous) / float(m_path.target - m_path.previous);
    const float from = end * share + start * (1 - share);
    return {from, -c_height / 2, end - from, c_height};
}

void BattlePassBuyScoreDialog::OnBuy()
{
    Pay();
}

bool BattlePassBuyScoreDialog::Buy()
{
    if (BattlePass().IsEventEventActionsLockedByTimer(true))
        return false;
    const int target = m_path.target; // the purchase may move the window on to the next one
    BattlePass().BuyResource(target);
    // Success is judged by the points alone, so they must have been credited by the time
    // BuyResource returns.
    return BattlePass().GetPoints() >= target;
}

void BattlePassBuyScoreDialog::Pay()
{
    // Asked here as well as in Buy, so that a locked event leaves the window open. Past this check
    // it closes whether or not the purchase went through.
    if (!BattlePass().IsEventEventActionsLockedByTimer(true))
    {
        Buy();
        Close();
    }
}

// The fast one

BattlePassBuyScoreFastDialog* BattlePassBuyScoreFastDialog::Show()
{
    if (Dialogs().IsCurrent<BattlePassBuyScoreDialog>())
        return nullptr;
    return Dialogs().PushDialog(CreateAtHome<BattlePassBuyScoreFastDialog>(c_model));
}

void BattlePassBuyScoreFastDialog::OnLoaded()
{
    BattlePassBuyScoreDialog::OnLoaded();
    m_labelBuyFast->setString(tr("T_BATTLEPASS_BUY_POINTS_FAST"));
    const engine::Size size = m_clippingNodeProgress->contentSize();
    // Cuts off what lies outside the frame, as the next station is added beyond its right edge and
    // the old one slides out on the left.
    m_clippingNodeProgress->setClippingRegion({0, 0, size.width, size.height});
    m_clippingNodeProgress->setClippingEnabled(true);
    m_clippingNodeBlueFiller->setClippingEnabled(false);
}

/// The light piece shrinks into the station that was bought.
void BattlePassBuyScoreFastDialog::Pay()
{
    // Read before the purchase, because the animation lasts by the points that were missing then:
    // 150 of them take 150 * 0.004 = 0.6 seconds.
    const int64_t points = BattlePass().GetPoints();
    // Has to come before Buy: a resource signal sent during the purchase would otherwise redraw
    // the path before it can be animated.
    m_button_OnBuy->setEnabled(false);
    if (!Buy())
        return m_button_OnBuy->setEnabled(true);
    if (m_path.isLast)
        return Close();
    utils::sound::PlayClickSound();
    m_stateNodeButton->Play(0, c_pressed, false, c_frameRate);
    const Rect light = m_clippingNodeLightFiller->clippingRegion();
    m_clippingNodeLightFiller->runAction(
        Sequence::create(ClippingRegionAction::Create(float(m_path.target - points) * c_secondsPerPoint,
                                                      {light.maxX(), light.y, 0, light.height}),
                         engine::Hide::create(), Call::create([this] { ShiftForNextValue(); })));
}

void BattlePassBuyScoreFastDialog::AddNext(engine::Node* node, float x)
{
    if (!node)
        return;
    node->setPositionX(x);
    m_nodeMovingProgress->addChild(node);
    m_animaTrash.push_back(node);
    motion::FadeIn(node, 0, 0.1f);
}

/// The path slides on by one station. What comes into view is there for that time only.
void BattlePassBuyScoreFastDialog::ShiftForNextValue()
{
    // Pay has closed the window if the bought station was the last, so there is a next target
    // here. With the labels at 100 and 300 the distance is 200: the copies start at 500 and come
    // to rest at 300, where the target stood.
    const Path next = FindPath(m_path.target);
    const float distance = StationDistance();
    AddNext(CopyScale9Sprite(m_spriteStationBg1.GetNode()), m_labelAmount2->positionX() + distance);
    if (engine::Label* amount = CopyLabel(m_labelAmount2.GetNode()))
    {
        amount->setString(FormatGrouped(next.target));
        AddNext(amount, m_labelAmount2->positionX() + distance);
    }
    m_nodeMovingProgress->runAction(Sequence::create(engine::easeBackOut(engine::MoveBy::create(0.3f, {-distance, 0})),
                                                     Call::create([this] { FillLightBar(); })));
}

void BattlePassBuyScoreFastDialog::FillLightBar()
{
    for (engine::Node* node : std::exchange(m_animaTrash, {}))
        node->removeFromParent();
    // The node jumps back to where it was before the slide, and ShowPath renames the stations in
    // the same call. The picture stays the same, and the next slide starts from the same place.
    m_nodeMovingProgress->setPositionX(m_nodeMovingProgress->positionX() + StationDistance());
    const int64_t points = BattlePass().GetPoints();
    ShowPath(FindPath(points), points);
    if (m_path.target == 0)
        return;

    const Rect light = m_clippingNodeLightFiller->clippingRegion();
    // The blue bar is cut at the left edge of the light piece, so that the piece grows over an
    // empty stretch and not over blue.
    m_clippingNodeBlueFiller->setClippingRegion({0, light.y, light.x, light.height});
    m_clippingNodeBlueFiller->setClippingEnabled(true);
    m_clippingNodeLightFiller->setClippingRegion({light.x, light.y, 0, light.height});
    m_clippingNodeLightFiller->setVisible(true);
    m_clippingNodeLightFiller->runAction(
        Sequence::create(ClippingRegionAction::Create(float(m_path.target - points) * c_secondsPerPoint, light),
                         Call::create([this] { EndAnim(); })));
}

void BattlePassBuyScoreFastDialog::EndAnim()
{
    m_button_OnBuy->setEnabled(true);
    m_stateNodeButton->Play(c_pressed, RSX::StateNode::c_lastState, false, c_frameRate);
    m_clippingNodeBlueFiller->setClippingEnabled(false);
    ShowNextStation(); // a refusal may have come meanwhile
}
