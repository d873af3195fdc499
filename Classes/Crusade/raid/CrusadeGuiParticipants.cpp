/*
 * Shows both sides of a crusade's battle: names, a pair of bars for each resource at stake, stars
 * and the percentage of progress. InitWithBattle connects to the battle's events and builds the
 * bars; the events then move amounts from the island's bar to the player's. Ordinary loot moves at
 * once, while the loot of a star waits in m_starLoot until that star's animation is over. The
 * running totals are kept in the bars alone, so whatever changes a bar changes the total.
 */
#include "Crusade/raid/CrusadeGuiParticipants.h"

#include "Crusade/CrusadeLib.h"
#include "Crusade/CrusadeParticleSystem.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/widgets/CrusadeGuiProgress.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/player/BattleInfo.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using namespace engine;
using motion::After;

CCB_CLASS(CrusadeGuiParticipants);

namespace
{
constexpr const char* c_model = "Dialogs/Crusade/CrusadeBattleGui.rsa";
constexpr int c_flightZ = 999;

// In world coordinates, since the bars and stars have other parents than what flies between them;
// callers bring the point back with toNode.
Vec2 AnchorOnScreen(const Node& node)
{
    return node.toWorld(node.anchorInPoints());
}

Action* ScaleStep(float duration, float scale)
{
    return ScaleTo::create(duration, scale);
}
} // namespace

CrusadeGuiParticipants* CrusadeGuiParticipants::CreateFromRSA()
{
    return Dialogs().CreateFromModel<CrusadeGuiParticipants>(c_model, "CrusadeGuiParticipants");
}

void CrusadeGuiParticipants::OnStarted()
{
    const Size screen = Director::instance().visibleSize();
    setPosition(parent()->toNode({0, screen.height}));
    // Converted into this node's own space, so the node has to be in its place already.
    m_nodeRight->setPositionX(toNode({screen.width, 0}).x);
}

void CrusadeGuiParticipants::InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    if (!QX_ASSERT(battle && battle->IsReady(), "battle is not ready"))
        return;
    Battle::IEvents& events = battle->GetEvents();
    AddConnection(
        events.OnLoot().Connect([this](const Battle::LootData& loot) { OnLoot(loot.resourceType, loot.amount); }));
    AddConnection(events.OnLootStarsResource().Connect([this](int star, int resourceId, int amount) {
        // Nothing is stored for an amount of 0, so an entry for a star means that it pays
        // something; OnStar relies on that.
        if (amount > 0)
            m_starLoot[star][resourceId] = amount;
    }));
    AddConnection(events.OnStar().Connect([this](int stars) { OnStar(stars); }));
    AddConnection(events.OnProgress().Connect(
        [this](int percent) { m_labelWinPercent->SetText(std::to_string(percent) + "%"); }));

    ShowNames(battle->GetInfo().attacker.villageCaption, battle->GetInfo().targetId);
    const Battle::Amounts& atStake = battle->GetData().initialResources;
    // The sort order decides how the bars are stacked. A resource that is missing from it gets no
    // bar, and its loot is then passed over.
    for (const int resourceId : Crusade::GetResourcesSortOrder())
    {
        const auto found = atStake.find(resourceId);
        if (found == atStake.end())
            continue;
        const Bars bars{AddBar(CrusadeGuiProgressBase::CreateLeft(), resourceId, 0),
                        AddBar(CrusadeGuiProgressBase::CreateRight(), resourceId, found->second)};
        // Kept only as a pair, because the loot code uses both pointers without a check.
        if (bars.won && bars.left)
            m_bars[resourceId] = bars;
    }
    ShowStars(0, 0);
}

// What the bar before a battle has too

void CrusadeGuiParticipants::ShowNames(const std::string& left, int islandId)
{
    m_labelNameLeft->setString(left);
    m_labelNameRight->setString(tr(CrusadeTable().GetMap(islandId).name));
}

CrusadeGuiProgressBase* CrusadeGuiParticipants::AddBar(CrusadeGuiProgressBase* bar, int resourceId, int64_t amount)
{
    if (!bar)
        return nullptr;
    Node& column = bar->IsLeft() ? *m_nodeForProgressLeft : *m_nodeForProgressRight;
    const auto& others = column.children();
    // The bars are stacked downwards: with a height of 40 each they stand at 0, -40 and -80. This
    // has to come before addChild, or the last child would be the bar itself.
    bar->setPosition(0, others.empty() ? 0 : others.back()->positionY() - others.back()->contentSize().height);
    bar->SetResourceId(resourceId);
    bar->SetAmount(amount);
    column.addChild(bar);
    return bar;
}

void CrusadeGuiParticipants::ShowStars(int stars, int progress)
{
    float height = 0;
    // The stars hang below the right column: three bars of 40 put them 120 under its position. So
    // this has to run after the last AddBar.
    for (const auto& bar : m_nodeForProgressRight->children())
        height += bar->contentSize().height;
    m_nodeStars->setPositionY(m_nodeForProgressRight->positionY() - height);
    m_stateNodeStars->SetState(stars);
    m_labelWinPercent->SetText(std::to_string(progress) + "%");
}

// The battle

void CrusadeGuiParticipants::OnLoot(int resourceId, int64_t amount)
{
    const auto bars = m_bars.find(resourceId);
    if (bars == m_bars.end())
        return;
    const auto& [won, left] = bars->second;
    won->SetAmount(won->GetAmount() + amount);
    left->SetAmount(left->GetAmount() - amount);
}

void CrusadeGuiParticipants::OnStar(int stars)
{
    // A count that isn't higher than the last one is dropped, so no star is shown or paid twice.
    if (!QX_ASSERT(stars >= 0 && stars <= 3, "Wrong star count!") || stars <= m_stars)
        return;
    m_stars = stars;
    const bool hasLoot = m_starLoot.contains(stars);
    // The new star state, the bounce and the loot all wait for this time. It is 0 when the
    // animation can't be created, and then they follow without a wait.
    const float flight = PlayStar(stars, hasLoot);
    m_nodeStars->runAction(After(flight, [this, stars] { m_stateNodeStars->SetState(stars); }));
    if (!hasLoot)
        return;
    if (Action* bounce = RSX::Action::create({c_model, "StarPanelAction"}))
        m_nodeStars->runAction(After(flight, bounce));
    runAction(After(flight, [this, stars] { AwardLoot(stars); }));
}

/// How long it takes, in seconds.
float CrusadeGuiParticipants::PlayStar(int star, bool hasLoot)
{
    const std::string clip = hasLoot ? "BattleFarmStar" : "BattleRepeatStar";
    // While the previous star still waits in the middle, the next one takes the second clip and
    // starts 70 further right, which keeps the two apart.
    RSX::FlatPlayer* player =
        RSX::FlatPlayer::Create("rsx/Crusade/CrusadeBattleStarAnim.rsaf", m_starInFlight ? clip + "2" : clip);
    if (!player)
        return 0;
    const Size screen = Director::instance().visibleSize();
    player->setPosition(toNode({screen.width * 0.5f, screen.height * 0.7f}) + Vec2(m_starInFlight ? 70 : 0, 0));
    addChild(player);

    // The handler below keeps this reference beyond the method, which works because it names a
    // sprite of this pane and not a local copy.
    const Sprite& place = star == 1 ? *m_starPos1 : star == 2 ? *m_starPos2 : *m_starPos3;
    player->GetMarkerSignal().Connect([this, player, &place](const std::string&, const Node* marker) {
        if (!marker)
            return;
        player->runAction(easeIn(MoveTo::create(0.45f, toNode(AnchorOnScreen(place))), 1.3f));
        m_starInFlight = false;
    });
    // Stays set until the marker starts the move to the star's place. From then on the middle is
    // free for another star, though this clip is still playing.
    m_starInFlight = true;
    // Started after the handler is connected, so that a marker early in the clip isn't missed.
    player->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);
    return player->GetCurrentAnimDuration();
}

/// One resource after another leaves the island's bar, and arrives a second later.
void CrusadeGuiParticipants::AwardLoot(int star)
{
    float delay = 0;
    // The exchange empties the star's entry, so its loot can't be paid again, and the loop runs
    // over a map of its own.
    for (const auto& [resourceId, amount] : std::exchange(m_starLoot[star], {}))
    {
        const auto found = m_bars.find(resourceId);
        if (found == m_bars.end())
            continue;
        // A copy, because the actions run long after this loop has ended.
        const Bars bars = found->second;
        // Adds to what the bar shows on arrival, not to a sum worked out now, since ordinary loot
        // may change the bar in the meantime.
        const auto arrive = [bars, amount = amount] { bars.won->SetAmount(bars.won->GetAmount() + amount); };
        const auto leave = [this, bars, amount = amount] { SendLoot(bars, amount); };
        // The first resource leaves at 0.13 seconds and arrives at 1.1, the second leaves at 0.33
        // and arrives at 1.3. In between, its amount is in neither bar.
        bars.won->runAction(
            After(delay + 1.1f,
                  Sequence::create(Call::create(arrive),
                                   Repeat::create(Sequence::create(ScaleStep(0.05f, 1.15f), ScaleStep(0.08f, 1)), 3))));
        bars.left->runAction(
            After(delay, Sequence::create({ScaleStep(0.13f, 0.95f), Call::create(leave), ScaleStep(0.1f, 1.15f),
                                           ScaleStep(0.1f, 0.95f), ScaleStep(0.1f, 1)})));
        delay += 0.2f;
    }
}

void CrusadeGuiParticipants::SendLoot(const Bars& bars, int64_t amount)
{
    bars.left->SetAmount(bars.left->GetAmount() - amount);
    const Vec2 start = toNode(AnchorOnScreen(*bars.left));
    AddParticles(bars, start, amount);

    Label* text = CostGuiHelper{.m_textColor = Color3B::White, .m_fontSize = 20}.CreateCostLabel(
        "+" + FormatGrouped(amount), false);
    text->setScale(1 / utils::GetResolutionScale());
    // Anchored at its right edge, so a longer number grows to the left, away from the bar.
    text->setAnchor({1, 0.5f});
    text->setPosition(start - Vec2(26, 0));
    addChild(text, c_flightZ);
    text->runAction(
        Sequence::create(Spawn::create(MoveBy::create(1, Vec2(0, 80)), FadeTo::create(1, 40)), RemoveSelf::create()));
}

void CrusadeGuiParticipants::AddParticles(const Bars& bars, const Vec2& start, int64_t amount)
{
    const Sprite* picture =
        utils::image::CreateSpriteWithId("crusade_" + std::to_string(bars.left->GetResourceId()) + ".png");
    auto* stream =
        picture ? CrusadeParticleSystem::Create("CrusadeBEmmiter.plist", {"CrusadeBWait.plist", "CrusadeBFly.plist"})
                : nullptr;
    // The emission rate below is divided by the duration, so 0 or less has to be turned away here.
    if (!stream || stream->emitDuration <= 0)
        return;
    stream->removeWhenFinished = true;
    stream->setTotalParticles(unsigned(amount));
    // One particle for each unit of the amount, at a rate slightly above what the duration needs:
    // 50 in half a second gives 51 / 0.5 = 102 a second.
    stream->emissionRate = float(amount + 1) / stream->emitDuration;
    stream->setTexture(picture->texture());
    stream->setPosition(stream->position() + start);
    stream->SetEmitterPositionForParams(1, toNode(AnchorOnScreen(*bars.won)));
    addChild(stream, c_flightZ);
}

void CrusadeGuiParticipants::PrepareOrientationAdapter(GuiOrientationAdapter* adapter)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (!adapter || insets.state < 1)
        return;
    const float scale = 1 / scaleX();
    const float corner = insets.minSideInset * scale / 2;
    const auto keepClear = [&](Node* name, Node* column, Orientation edge) {
        // With a corner of 60 the left name moves 60 right and 60 down, the right one 60 left and
        // 60 down.
        name->setPosition(name->position() + Vec2(edge == Orientation::Left ? corner : -corner, -corner));
        column->setPositionY(column->positionY() - corner);
        adapter->CheckAndAddElement(name, edge, scale, corner);
        // The adapter gets the bars that exist now, so InitWithBattle has to have built them
        // before.
        std::vector<Node*> bars;
        for (const auto& bar : column->children())
            bars.push_back(bar.get());
        adapter->CheckAndAddElements(bars, edge, scale);
    };
    keepClear(m_nodeNameLeft.GetNode(), m_nodeForProgressLeft.GetNode(), Orientation::Left);
    keepClear(m_nodeNameRight.GetNode(), m_nodeForProgressRight.GetNode(), Orientation::Right);
    // Goes down as far as the right column did, which keeps the stars directly below its bars.
    m_nodeStars->setPositionY(m_nodeStars->positionY() - corner);
    adapter->CheckAndAddElement(m_nodeStars.GetNode(), Orientation::Right, scale, 0);
}
