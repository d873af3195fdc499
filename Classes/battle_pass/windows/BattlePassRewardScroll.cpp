/*
 * Lays out the reward track and keeps it in step with the player's points and collected lots.
 * OnLoaded builds stations and scenery, draws the bar and then connects to the signals.
 * SetVisiblePart shows the stations in view and has their cards entered in m_items, through which
 * touches and answers about lots find them. m_shownPoints holds what the bar displays and doesn't
 * go down while the track lives; AnimateProgress replays the gain since the score that the manager
 * remembers as shown.
 */
#include "battle_pass/windows/BattlePassRewardScroll.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassBuyScoreDialog.h"
#include "battle_pass/windows/BattlePassFarmRewardAnim.h"
#include "common/RSX/RSXObject.h"
#include "common/engine_extras/TileSprite.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/scene/Director.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/NumberFormat.h"

#include "schemas/battlePass_generated.h"

using namespace battle_pass;
using engine::Node;

static const CCBClass<BattlePassRewardScroll> s_track("RewardsScroll");

namespace
{
constexpr float c_endMargin = 160;
constexpr float c_pointsPerSecond = 150;

// The animated cover passes over the stations but stays below the labels, so the numbers remain
// readable.
enum Depth
{
    StationDepth = 1,
    ProgressDepth,
    LabelDepth
};
} // namespace

BattlePassRewardScroll* BattlePassRewardScroll::Create(Node* animationParent)
{
    auto* track = Dialogs().CreatePart<BattlePassRewardScroll>(Model("BattlePassRewardScroll"), "RewardsScroll");
    // May be null; collected rewards then get no animation.
    if (track)
        track->m_animationParent = animationParent;
    return track;
}

void BattlePassRewardScroll::OnLoaded()
{
    // Comes before ShowProgress, which draws the bar from this number.
    m_shownPoints = int(BattlePass().GetPoints());
    BuildStations();
    // Without stations there is nothing to update, so no signals are connected either.
    if (m_stations.empty())
        return;
    ShowProgress();

    const auto on = [this](auto& signal, auto handler) {
        m_connections.AddConnection(signal.Connect(std::bind_front(handler, this)));
    };
    on(Resources().GetResourceChangedConnection(), &BattlePassRewardScroll::UpdateResources);
    on(BattlePass().GetRewardConnection(), &BattlePassRewardScroll::OnLotFarmed);
    on(BattlePass().GetFarmedRewardConnection(), &BattlePassRewardScroll::UpdateFarmedReward);
    // The signals report later changes only, so the first state is set by hand.
    UpdateFarmedReward();
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "battlePass");
}

void BattlePassRewardScroll::BuildStations()
{
    const auto* rewards = BattlePassTable().GetRewards(BattlePass().GetEventId(), BattlePass().GetTh());
    // The width of the holder node in the layout is the distance between two stations.
    const int step = int(m_nodeForRewardStation->contentSize().width);
    int x = 0;
    for (const Lib::BattlePass::Reward* reward : Lib::Each(rewards))
    {
        auto* station = BattlePassRewardStation::CreateStation(*reward, reward == rewards->Get(rewards->size() - 1));
        // A station that can't be made leaves no gap, because x moves on only after a success.
        if (!station)
            continue;
        station->setPosition(float(x), 0);
        m_nodeForRewardStation->addChild(station, StationDepth);
        engine::Label* points = MakeText(FormatGrouped(reward->points()), 21);
        points->setAnchor({0.5f, 0.5f});
        // The text is centred on a node of its own, so scaling that node in AnimateProgress makes
        // the text grow about its middle.
        Node* label = Node::create();
        label->setPositionX(float(x));
        label->addChild(points);
        m_nodeForRewardStation->addChild(label, LabelDepth);
        m_stations.push_back({station, label});
        x += step;
    }
    if (!m_stations.empty())
        BuildScenery(m_nodeForRewardStation->positionX() + m_stations.back().node->positionX());
}

/// The bar, the wall and what stands before it, up to the last station.
void BattlePassRewardScroll::BuildScenery(float length)
{
    const float height = m_nodeForBg->contentSize().height;
    const float screen = engine::Director::instance().visibleSize().width;
    m_spriteScoreBg->setPreferredSize({length - m_spriteScoreBg->positionX(), m_spriteScoreBg->contentSize().height});
    setContentSize({length + c_endMargin, height});
    if (TileSprite* wall = TileSprite::CreateWithName(c_wall))
    {
        wall->setAnchor({0, 0});
        wall->setPositionX(-screen);
        // The wall reaches one screen beyond the track on both sides. For a length of 2000 and a
        // screen of 1000 it runs from -1000 to 3160.
        wall->SetPreferredSize({length + c_endMargin + 2 * screen, height});
        m_nodeForBg->addChild(wall);
    }

    PlaceDecor("DecorTorch", *m_nodeForBg, 0);
    constexpr const char* c_pages[] = {"DecorLoopPage1", "DecorLoopPage2", "DecorLoopPage3"};
    float x = PlaceDecor("DecorFirstPage", *m_nodeForBgDecor, 0);
    // Repeats the three pages in turn until they cover the length; the last may stick out.
    for (size_t page = 0; x < length; ++page)
    {
        const float end = PlaceDecor(c_pages[page % std::size(c_pages)], *m_nodeForBgDecor, x);
        // A page that doesn't advance x would keep this loop running forever.
        if (end <= x)
            break;
        x = end;
    }
}

/// Gives its right edge.
float BattlePassRewardScroll::PlaceDecor(const char* clip, Node& holder, float x)
{
    auto* decor = RSX::Object::create(Model("BattlePassRewardScroll"));
    decor->PlayAnimation(clip, RSX::Player::Looped);
    decor->setPositionX(x);
    holder.addChild(decor);
    // The part left of the anchor doesn't count: at x 100, a width of 500 with the anchor at 50
    // ends at 550.
    return x + decor->contentSize().width - decor->anchorInPoints().x;
}

void BattlePassRewardScroll::SetParalaxOffset(float offset)
{
    m_nodeForBg->setPositionX(-offset);
    // Half the speed of the wall: an offset of 100 moves the wall by 100 and the decor by 50.
    m_nodeForBgDecor->setPositionX(-offset / 2);
}

void BattlePassRewardScroll::SetVisiblePart(float left, float right)
{
    const float origin = m_nodeForRewardStation->positionX();
    for (const Station& station : m_stations)
    {
        const float x = origin + station.node->positionX();
        const float half = station.node->contentSize().width / 2;
        // Both limits are in the track's space. A station that merely touches one of them stays
        // hidden.
        station.node->setVisible(x + half > left && x - half < right);
        station.label->setVisible(station.node->isVisible());
        if (station.node->isVisible() && station.node->ShowRewards())
            Register(*station.node);
    }
}

void BattlePassRewardScroll::Register(const BattlePassRewardStation& station)
{
    const BattlePassManager::FarmedRewards& farmed = BattlePass().GetFarmedRewards();
    for (BattlePassRewardItem* item : {station.GetGold(), station.GetBlue()})
    {
        if (!item)
            continue;
        // A lot that is already entered keeps its first card.
        m_items.emplace(item->GetLotId(), item);
        // The lot may have been collected before its card was entered, when OnLotFarmed couldn't
        // find it, so the card catches up here.
        if (const auto gifts = farmed.find(item->GetLotId()); gifts != farmed.end())
            item->SetFarmedReward(gifts->second);
    }
}

IBPPopupHighlight* BattlePassRewardScroll::GetItemFromTouch(const engine::Touch* touch) const
{
    for (const auto& [lotId, item] : m_items)
    {
        if (item->IsTouchInside(touch))
            return item;
    }
    return nullptr;
}

void BattlePassRewardScroll::OnPlus()
{
    if (BattlePass().UseFastBuyScoreDialog())
        BattlePassBuyScoreFastDialog::Show();
    else
        BattlePassBuyScoreDialog::Show();
}

// Progress. Places on the bar are in the space of the stations.

BattlePassRewardScroll::Segment BattlePassRewardScroll::FindSegment(int points) const
{
    // The stations must be in order of rising score. With scores of 100, 200 and 300, 50 points
    // give no previous and 100 as next, 200 points give 200 and 300, and 300 points give no next.
    Segment segment;
    for (const Station& station : m_stations)
    {
        segment.next = station.node;
        if (station.node->GetScore() > points)
            return segment;
        segment.previous = station.node;
    }
    // After the last station `next` still names that station, so it has to be cleared.
    segment.next = nullptr;
    return segment;
}

float BattlePassRewardScroll::PlaceOf(int points) const
{
    const auto [previous, next] = FindSegment(points);
    // Beyond the last station the bar stops at its end; without stations the place is 0.
    if (!next)
        return previous ? previous->GetMaxProgressPos() : 0;
    // Before the first station the bar starts at the filler's smallest width, converted from the
    // track's space to that of the stations.
    const float start = previous ? previous->GetMaxProgressPos()
                                 : SmallestWidth(*m_spriteScoreFiller) - m_nodeForRewardStation->positionX() +
                                       m_spriteScoreFiller->positionX();
    const int from = previous ? previous->GetScore() : 0;
    // The divisor is above zero, since `next` lies beyond the points and `from` doesn't. Between
    // 100 at place 400 and 200 at place 600, 150 points give a share of 0.5 and the place 500.
    const float share = float(points - from) / float(next->GetScore() - from);
    return next->GetMaxProgressPos() * share + start * (1 - share);
}

/// Fills the bar up to the shown points, and remembers the last station that they have reached.
void BattlePassRewardScroll::ShowProgress()
{
    const auto [previous, next] = FindSegment(m_shownPoints);
    const float origin = m_nodeForRewardStation->positionX();
    const float place = PlaceOf(m_shownPoints);
    for (const Station& station : m_stations)
    {
        if (station.node->GetScore() <= m_shownPoints)
            station.node->SetProgressFull();
    }
    // Turns a place among the stations into a width: place 500, origin 80 and a filler at 30 give
    // 550.
    m_spriteScoreFiller->setPreferredSize(
        {place + origin - m_spriteScoreFiller->positionX(), m_spriteScoreFiller->contentSize().height});
    ShowBarEnd(*m_spriteScoreFiller, !next);
    // After the last station there is nothing left to buy points for, so the button goes.
    m_button_OnPlus->setVisible(next);
    if (next)
    {
        constexpr float c_besideStation = 62;
        m_button_OnPlus->setPositionX(origin + next->positionX() + c_besideStation);
        next->SetProgressShift(place);
    }
    m_currentOffset = previous ? int(origin + previous->positionX()) : 0;
}

void BattlePassRewardScroll::UpdateResources(int resourceId)
{
    // A negative id passes as if any resource could have changed.
    if (resourceId >= 0 && resourceId != BattlePassTable().GetEventResource())
        return;
    for (const Station& station : m_stations)
        station.node->UpdateRewardState();
    const int points = int(BattlePass().GetPoints());
    // The stations are refreshed in any case, but the bar moves forward only.
    if (points <= m_shownPoints)
        return;
    m_shownPoints = points;
    ShowProgress();
}

/// A pale cover over the gained piece shrinks from the left; the stations open as it passes them.
bool BattlePassRewardScroll::AnimateProgress()
{
    // Read before the next line overwrites it. As the new score is stored at once, a second call
    // without further points returns false.
    const int from = BattlePass().GetShowedScore();
    BattlePass().SetShowedScore(m_shownPoints);
    if (from >= m_shownPoints)
        return false;

    constexpr float c_height = 400;
    const float left = PlaceOf(from);
    const float right = PlaceOf(m_shownPoints);
    // The clipping rectangle spans the gained piece alone, so whatever the copied bars show
    // outside it is cut off.
    auto* cover = engine::ClippingRectNode::create({left, -c_height / 2, right - left, c_height});
    cover->setCascadeColor(true);
    cover->setCascadeOpacity(true);
    const auto add = [cover](engine::NineSlice* bar, float x) {
        if (!bar)
            return;
        bar->setAnchor({0, 0.5f});
        bar->setPosition(x, 0);
        cover->addChild(bar);
    };
    auto* line = CopyScale9Sprite(m_spriteScoreFiller.GetNode());
    if (line)
        line->setPreferredSize({right - left, line->contentSize().height});
    add(line, left);

    for (const Station& station : m_stations)
    {
        const int points = station.node->GetScore();
        if (points <= from)
            continue;
        // The stations' own fillers are copied too, so the cover follows the shape of the bar
        // through them.
        if (station.node->GetFiller().isVisible())
            add(CopyScale9Sprite(&station.node->GetFiller()), station.node->GetMinProgressPos());
        // The station after the shown points adds its filler, as the gain may reach into it, but
        // it isn't unlocked.
        if (points > m_shownPoints)
            break;
        // Time follows points: from 100 points, a station at 400 opens after 2 seconds.
        const float delay = float(points - from) / c_pointsPerSecond;
        station.node->AnimateUnlock(delay);
        station.label->runAction(motion::After(
            delay, engine::Sequence::create(engine::ScaleTo::create(0.21f, 1.1f), engine::ScaleTo::create(0.36f, 1))));
    }
    cover->setColors(255, {153, 153, 153}, {102, 102, 102, 0});
    m_nodeForRewardStation->addChild(cover, ProgressDepth);
    // The rectangle's left edge moves to the right end while its width falls to zero, which
    // uncovers the bar below. A gain of 600 points takes 4 seconds after the short wait, and then
    // the cover removes itself.
    cover->runAction(
        engine::Sequence::create(engine::Delay::create(0.2f),
                                 ClippingRegionAction::Create(float(m_shownPoints - from) / c_pointsPerSecond,
                                                              {right, -c_height / 2, 0, c_height}),
                                 engine::RemoveSelf::create()));
    return true;
}

// Collected rewards

void BattlePassRewardScroll::OnLotFarmed(int lotId, const GiftReward& reward)
{
    const auto found = m_items.find(lotId);
    // No card has been entered for this lot yet; Register will mark it as collected when it is.
    if (found == m_items.end())
        return;
    BattlePassRewardItem& item = *found->second;
    // An answer without gifts means that nothing was given, so the button is enabled again and the
    // card keeps its state.
    if (reward.gifts.empty())
        return item.AllowCollecting();
    // Has to come before CreateFarmAnim, which builds the prizes from the list that is stored
    // here.
    item.SetFarmedReward(reward.gifts);
    BattlePassFarmRewardAnimBase* animation = m_animationParent ? item.CreateFarmAnim(reward) : nullptr;
    if (!animation)
        return;
    m_animationParent->addChild(animation);
    // The icon's place on the screen means something only while the track is attached to a parent.
    if (parent())
        animation->SetStartScreenPosition(item.GetIconScreenPosition());
    animation->Play();
    SoundHelper::GetDension()->PlaySound("sound/crusade/pearl_shop/reward_appear_v1.mp3");
}

/// One that the server has refused waits again.
void BattlePassRewardScroll::UpdateFarmedReward()
{
    // The order matters: the stations set their states first, then all buttons are enabled, and
    // the collected lots come last so that their state prevails.
    for (const Station& station : m_stations)
        station.node->UpdateRewardState();
    for (const auto& [lotId, item] : m_items)
        item->AllowCollecting();
    for (const auto& [lotId, gifts] : BattlePass().GetFarmedRewards())
    {
        if (const auto item = m_items.find(lotId); item != m_items.end())
            item->second->SetFarmedReward(gifts);
    }
}
