/*
 * Lets the player spend runes on opening the citadel's gates and shows what may lie behind them.
 * The event's gifts are filtered, sorted and laid in a row that the carousel shares, while the
 * rune count decides which buttons and prices appear. An opening waits for a timer and for the
 * answer with the gifts; a step counter joins the two, and the later one brings up the gifts'
 * window. The same counter locks the page until Reset sets it to zero. Reset returns everything to
 * the places recorded in OnLoaded, so these are read before anything moves.
 */
#include "dialogs/vorlaith/citadel/CitadelGates.h"

#include "common/ccb/CCBClass.h"
#include "common/ccb/StackLayout.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelGatesGiftItem.h"
#include "dialogs/vorlaith/citadel/CitadelGatesOpen.h"
#include "dialogs/vorlaith/citadel/CitadelMessage.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/citadel/CitadelRunesSaleDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "engine/scene/Director.h"
#include "game_logic/citadel/CitadelGatesManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RequirementsInjectionLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "network/GameProtocol.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace engine;
using Lib::RewardSubtype;
using Lib::RewardType;
using motion::After;
using std::to_string;

CCB_CLASS(CitadelGates);

namespace
{
constexpr const char* c_lootbox = "citadelGates";
constexpr size_t c_mostGifts = 10;
constexpr float c_giftGap = 10;
constexpr float c_keepScale = 1.2f;
constexpr float c_nearKeepScale = 1.5f;
constexpr float c_departure = 0.5f;
// Two calls of FinishStep take an opening from 3 to 1. It rests at 1, not 0, so that the page
// stays locked while the gifts' window is open.
constexpr int c_steps = 3;
constexpr int c_lastStep = 1;

int64_t GetTimeToBattle()
{
    return gc()->GetTimeLeft(Citadel().GetNextBattleTime());
}

// A type outside the list gets the rank 4, because find then returns the end of the array. Wrong
// is such a type, which is why CollectGateGifts can compare with its rank to detect a stranger.
int RankOf(RewardType type)
{
    constexpr RewardType c_order[] = {RewardType::Unit, RewardType::Spell, RewardType::Random, RewardType::Resource};
    return int(std::ranges::find(c_order, type) - c_order);
}

/// Soldiers, spells, surprises, resources.
bool GoesBefore(const Gift& left, const Gift& right)
{
    // Unlisted types share one rank, so the type itself breaks the tie and the order stays
    // consistent for the sort.
    if (left.type != right.type)
        return std::pair(RankOf(left.type), left.type) < std::pair(RankOf(right.type), right.type);
    return left.type == RewardType::Random ? left.subtype > right.subtype : left.id < right.id;
}

/// The gates give no more of what he has as much of as he can use.
bool HasAll(const Gift& gift)
{
    // Only resources have a cap, and a cap of 0 means no limit. With a cap of 50, a player who has
    // 50 no longer sees the gift, while one who has 49 does.
    const int64_t cap =
        gift.type == RewardType::Resource ? Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(gift.id).cap : 0;
    return cap > 0 && Resources().GetResource(gift.id) >= cap;
}

/// What the player may find behind the gates now.
std::vector<Gift> CollectGateGifts(const CitadelPromoEventData& event)
{
    std::vector<Gift> gifts;
    for (const auto& [gift, requirement, chest] : event.GetGateGifts())
    {
        // Only accepted gifts count towards the limit. The event's order thus decides which ten
        // get in, and the sort afterwards merely arranges them.
        if (gifts.size() == c_mostGifts)
            break;
        if (!Lib::Loc::Get<Lib::RequirementsInjectionLib>()->MeetsRequirements(requirement) || HasAll(gift))
            continue;
        // When the relic can't be had any more, the event's amount of artefact runes takes its
        // place in the row. This happens before the sort, so the runes land among the resources.
        const bool isGone = gift.subtype == RewardSubtype::Random_Artefact && !Gates().IsRelicRewardAvailable();
        gifts.push_back(isGone ? Gift(RewardType::Resource, RewardSubtype::Resource, c_resourceRuneArtefact,
                                      event.artefactRunesCount)
                               : gift);
        QX_ASSERT(RankOf(gifts.back().type) < RankOf(RewardType::Wrong), "Unexpected reward on citadel.");
    }
    std::ranges::sort(gifts, GoesBefore);
    return gifts;
}

void ShowCost(Node* node, const CostPair& cost, float fontSize, ResourceSpriteSize size = ResourceSpriteSize::Small)
{
    // The helper gets a pointer to this map, so it is a named local that lives until the layout is
    // done.
    const ResourceMap resources = utils::gift::ResourceMapFromPair(cost);
    CostGuiHelper{.m_node = node,
                  .m_cost = &resources,
                  .m_spriteSize = size,
                  .m_fontSize = fontSize,
                  .m_formatter = FormatGrouped}
        .CreateAndLayoutCostData();
}
} // namespace

CitadelGates::~CitadelGates()
{
    // The callbacks given to the gifts' window capture this page, and someone else may still hold
    // that window when the page goes.
    if (m_openScreen)
        m_openScreen->ClearCallbacks();
}

void CitadelGates::OnLoaded()
{
    // As children of their buttons, the texts and prices follow them when they move or scale.
    Reparent(m_labelToBattle, m_buttonToBattle);
    Reparent(m_spriteToBattle, m_buttonToBattle);
    Reparent(m_labelOpen, m_buttonOpen);
    Reparent(m_nodeOpenPrice, m_buttonOpen);
    Reparent(m_labelOpen10, m_buttonOpen10);
    Reparent(m_nodeOpenPrice10, m_buttonOpen10);
    UpdateLabel(m_labelTitle, tr("T_CITADEL_BUY_REWARD_DESCRIPTION"));
    UpdateLabel(m_labelYourTokens, tr("T_ACTION_CITADEL_FIND_COUNT"));
    UpdateLabel(m_labelToBattle, tr("T_TO_BATTLE"));
    UpdateLabel(m_labelOpen, tr("T_PORTAL_OPEN"));
    UpdateLabel(m_labelOpen10, tr("T_PORTAL_OPEN"));
    UpdateLabel(m_labelGifts, tr("T_NEW_YEAR_DIALOG_GIFTS"));

    m_dedPosition = m_nodeDed->position();
    m_tokensGroupX = m_nodeTokensGroup->positionX();
    m_battleX = m_nodeBattle->positionX();
    m_openY = m_nodeOpen->positionY();
    m_tokensBgHeight = m_spriteTokensBg->contentSize().height;
    m_lootboxY = m_nodeLootbox->positionY();
    m_nodeLower->setPositionY(utils::screen::GetOffset().bottomInset);
    // Touches go through the page's own ShowCarousel, which ignores them during an opening.
    m_carousel.SetTouchCallback([this](int index) { ShowCarousel(index); });
    Populate();
}

// Scales each panel's distance from the middle of the screen. With the middle at 400 and a factor
// of 0.8, a panel at 100 goes to 160 and one at 700 to 640. The results replace the recorded
// places, so Reset keeps them, and a second call would scale them again.
void CitadelGates::Unscale(float factor)
{
    const float middle = Director::instance().visibleSize().width / 2;
    m_tokensGroupX = middle + (m_tokensGroupX - middle) * factor;
    m_battleX = middle + (m_battleX - middle) * factor;
    m_nodeTokensGroup->setPositionX(m_tokensGroupX);
    m_nodeBattle->setPositionX(m_battleX);
}

void CitadelGates::OnAdded()
{
    Reset();
    SetTries();

    const float unit = utils::GetResolutionScale();
    // Each gift starts 0.06 seconds after the one before it. The sum left over at the end is the
    // lootbox's delay, 0.6 seconds for ten gifts, so it drops in after the last gift has set off.
    float delay = 0;
    for (const auto& gift : m_carousel.GetNodes())
    {
        Action* rise = MoveTo::create(0.4f, {gift->positionX(), m_nodeGiftsList->contentSize().height / 2});
        gift->setPositionY(-40 * unit);
        gift->runAction(After(delay, easeElasticOut(rise, citadel::c_elasticPeriod)));
        motion::FadeInAll(gift.get(), delay, 0.3f);
        delay += 0.06f;
    }
    m_nodeLootbox->setVisible(false);
    m_nodeLootbox->setPositionY(m_lootboxY + 20 * unit);
    m_nodeLootbox->runAction(Sequence::create(
        Delay::create(delay), Show::create(),
        easeElasticOut(MoveTo::create(0.4f, {m_nodeLootbox->positionX(), m_lootboxY}), citadel::c_elasticPeriod)));
    // Populate adds listeners only to a page that is running already, so a row built in OnLoaded
    // gets them here.
    m_carousel.AddListeners(true);
    InfiniteAnimate();
}

void CitadelGates::OnRemoved()
{
    m_carousel.CleanListeners();
    m_resourcesConnection.Disconnect();
}

/// Idle again, with everything in its place.
void CitadelGates::Reset()
{
    // Unlocks the page. Stopping the page's own actions also cancels the opening's timer and any
    // retry of ShowGifts, which could otherwise count towards the next opening.
    m_openingSteps = 0;
    stopAllActions();
    m_giftsConnection.Disconnect();
    m_answersLost.Disconnect();
    m_windowConnection.Disconnect();

    // Their movements must end before the places are set below, or a running MoveTo would carry
    // the parts off again.
    for (Node* part :
         std::initializer_list<Node*>{m_labelTitle.GetNode(), m_nodeDed.GetNode(), m_nodeTokensGroup.GetNode(),
                                      m_nodeBattle.GetNode(), m_nodeLower.GetNode()})
        part->stopAllActions();
    m_labelTitle->setOpacity(255);
    m_nodeDed->setScale(c_keepScale * utils::GetResolutionScale());
    m_nodeDed->setPosition(m_dedPosition);
    m_nodeTokensGroup->setPositionX(m_tokensGroupX);
    m_nodeBattle->setPositionX(m_battleX);
    m_nodeLower->setPositionY(utils::screen::GetOffset().bottomInset);
    ShowResources();
    ResetDed();
    // OpenGates cuts this connection so that the price doesn't change during an opening. It is
    // made anew here, after ShowResources has caught up with what changed meanwhile.
    m_resourcesConnection = Resources().GetResourceChangedConnection().Connect([this](int) { ShowResources(); });
}

// The gifts

void CitadelGates::Populate()
{
    // The row and the carousel are emptied together, since AddGift fills both with the same items.
    m_nodeGiftsList->removeAllChildren();
    m_carousel.CleanCarousel();
    if (LootboxButton::IsAvailable())
    {
        m_carousel.SetBottomTooltip(tr("T_LOOTBOX_CAROUSEL"));
        m_carousel.UseLootbox(c_lootbox);
    }
    const CitadelPromoEventData* event = citadel::GetEventData();
    if (!event)
        return;

    for (const Gift& gift : CollectGateGifts(*event))
        AddGift(gift);
    Layout::StackLayoutFree row;
    row.SetRegularOffset(c_giftGap, 0);
    for (const auto& gift : m_carousel.GetNodes())
        row.AddItem(gift.get());
    row.DoLayout();
    // The list must have its size before ShowLootbox reads its bounding box, and OnAdded takes the
    // height at which the gifts come to rest from it.
    m_nodeGiftsList->setContentSize(row.GetSize());
    ShowLootbox();
    m_carousel.SetData();
    if (isRunning())
        m_carousel.AddListeners(true);
}

// Takes a copy, because Multiply changes the gift and the carousel is to show the same amount as
// the item. A gift without an item is left out of both.
void CitadelGates::AddGift(Gift gift)
{
    Gates().Multiply(gift);
    auto* item = CitadelGatesGiftItem::Create(gift, CitadelGatesGiftItem::Small);
    if (!item)
        return;
    m_nodeGiftsList->addChild(item);
    m_carousel.AddItem(gift, item);
}

void CitadelGates::ShowLootbox()
{
    // The button is made once and kept through later calls of Populate; only its base moves, to
    // the middle of the new row.
    if (!m_lootboxButton)
        m_lootboxButton = LootboxButton::CreateInside(m_nodeLootbox.GetNode(), c_lootbox,
                                                      [this] { return !GatesOpening() && isRunning() && parent(); });
    m_nodeLootboxBase->setPosition(m_nodeGiftsList->boundingBox().center());
}

void CitadelGates::ShowCarousel(int index)
{
    if (!GatesOpening())
        m_carousel.ShowCarousel(index);
}

// What the player has

void CitadelGates::ShowResources()
{
    const int64_t runes = Resources().GetResource(c_resourceRuneCitadel);
    // Stores the new count and compares it with the old one in a single step. The initial -1
    // equals no real count, so the first call draws even for 0 runes.
    if (std::exchange(m_shownRunes, runes) == runes)
        return;
    const CitadelEventTerms* terms = Citadel().GetTerms();
    if (!terms)
        return;
    ShowCost(m_nodeTokens.GetNode(), {c_resourceRuneCitadel, runes}, 29, ResourceSpriteSize::Medium);
    ShowPrices(terms->gateCost);
}

/// The button for several gates is there as long as they can be paid for; without it the other one takes its place.
void CitadelGates::ShowPrices(const CostPair& cost)
{
    const int count = Gates().AvailableGates();
    const bool canOpenMany = count >= 2;
    // The lower button's place doesn't change, so it can serve as the target for the single
    // button. With that button laid out at 100, the lower one at 40 and a resolution scale of 2,
    // the background loses (100 - 40) / 2 = 30 of its height. It is reckoned from the recorded
    // height, so repeated calls don't shrink it further.
    const float manyY = m_nodeOpen10->positionY();
    m_nodeOpen10->setVisible(canOpenMany);
    m_nodeOpen->setPositionY(canOpenMany ? m_openY : manyY);
    const float saved = canOpenMany ? 0 : (m_openY - manyY) / utils::GetResolutionScale();
    m_spriteTokensBg->setContentSize({m_spriteTokensBg->contentSize().width, m_tokensBgHeight - saved});

    ShowCost(m_nodeOpenPrice.GetNode(), cost, 20);
    if (!canOpenMany)
        return;
    // The price covers all gates at once: at 5 runes each, 4 gates show 20, and the label names
    // the same 4.
    ShowCost(m_nodeOpenPrice10.GetNode(), {cost.resourceId, cost.amount * count}, 20);
    UpdateLabel(m_labelOpen10, tr("T_PORTAL_OPEN_MULTIPLE", count));
}

void CitadelGates::SetTries()
{
    // While a battle is still to come, the countdown calls this method again at its end, which
    // then either counts on or shows the battles left.
    if (GetTimeToBattle() >= 1)
    {
        m_labelTries->setString(tr("T_CITADEL_NEXT_FREE"));
        return Countdown{
            .end = gc()->GetTime(int(GetTimeToBattle())), .onEnd = [this] { SetTries(); }, .format = Countdown::Clock}
            .Run(m_labelTriesTime);
    }
    m_labelTries->setString(tr("T_CITADEL_FREE_BATTLES"));
    m_labelTriesTime->setString(to_string(Citadel().GetBattlesCount()) + "/" +
                                to_string(CitadelTable().GetMaxBattlesCount()));
    // A countdown still running on this label would overwrite the numbers just set.
    Countdown::Stop(m_labelTriesTime.GetNode());
}

void CitadelGates::GoBattle()
{
    if (!GatesOpening())
        citadel::GoToBattle();
}

// Opening

void CitadelGates::OpenGates(bool multiple, bool animate)
{
    if (GatesOpening())
        return;
    m_resourcesConnection.Disconnect(); // the price is drawn anew at the end
    citadel::Report("get_gifts");
    // Locks the page even before the runes are checked. If there are too few, the lock holds while
    // the message is open and ends with the Reset on its closing.
    m_openingSteps = c_steps;
    m_gatesCount = Gates().AvailableGates();
    if (m_gatesCount < 1)
        return ShowNoRunes();

    if (!multiple)
        m_gatesCount = 1;
    if (animate)
        AnimateOpening();
    // One second outlasts the movement of half a second. The timer runs without animation too,
    // because the counter needs both steps.
    runAction(After(1, [this] { FinishStep(); }));
    m_answersLost = gc()->GetProtocol()->GetAnswersLostSignal().Connect([this] { Reset(); });
    // Listening begins before the request goes out, so that no answer can slip by. If answers are
    // lost, Reset frees the page instead.
    m_giftsConnection = Gates().GetGatesGiftSignal().Connect([this](const auto& gifts) { OnGatesGifts(gifts); });
    Gates().OpenGates(m_gatesCount);
}

/// The citadel comes near, and everything else gives way.
void CitadelGates::AnimateOpening()
{
    const auto move = [](Node* node, const Vec2& place) {
        node->runAction(easeOut(MoveTo::create(c_departure, place), 2));
    };
    m_nodeDed->runAction(
        easeInOut(Spawn::create(MoveTo::create(c_departure, m_nodeDedTarget->position()),
                                ScaleTo::create(c_departure, c_nearKeepScale * utils::GetResolutionScale())),
                  2));
    // Each part leaves by its own side, far enough to be out of sight: the lower panel downwards,
    // the battle to the right, the tokens to the left.
    move(m_nodeLower.GetNode(), {m_nodeLower->positionX(), -m_nodeLower->contentSize().height});
    move(m_nodeBattle.GetNode(), {contentSize().width + m_nodeBattle->contentSize().width, m_nodeBattle->positionY()});
    move(m_nodeTokensGroup.GetNode(), {-m_nodeTokensGroup->contentSize().width, m_nodeTokensGroup->positionY()});
    m_labelTitle->runAction(FadeOut::create(c_departure));
    AnimateHands();
}

void CitadelGates::OnGatesGifts(const std::vector<Gift>& gifts)
{
    m_giftsConnection.Disconnect();
    m_answersLost.Disconnect();
    Populate(); // what is to be had may have changed
    gc()->UpdateGui();
    // The window of the previous opening must not call back into a page that is about to show
    // another one.
    if (m_openScreen)
        m_openScreen->ClearCallbacks();
    m_openScreen = gifts.empty() ? nullptr : Dialogs().Create<CitadelGatesOpen>("citadel_gates_open.ccbi");
    if (gifts.empty())
        gc()->AddNotification(tr("T_CITADEL_STAYS_SHUT"));
    if (!m_openScreen)
        return Reset();

    // What the window may offer next. After several gates it is the number that the runes still
    // pay for, after a single one it stays 1. If 5 gates used up everything the count is 0, and
    // another try ends in ShowNoRunes.
    const int count = m_gatesCount > 1 ? Gates().AvailableGates() : m_gatesCount;
    const auto again = [this, multiple = count > 1] {
        // OpenGates turns away any call while the counter is above 0, so it is cleared first. The
        // page has already made way, hence no second departure.
        m_openingSteps = 0;
        AnimateSparkles();
        OpenGates(multiple, false);
    };
    m_openScreen->SetGifts(gifts, count, again, [this] { Reset(); });
    FinishStep();
}

void CitadelGates::FinishStep()
{
    // Counts 3, 2, 1, whichever of the timer and the answer comes first. Only the second call
    // reaches the last step.
    if (--m_openingSteps == c_lastStep)
        ShowGifts();
}

void CitadelGates::ShowGifts()
{
    if (m_openingSteps != c_lastStep || !m_openScreen)
        return;
    gc()->UpdateGui();
    // A refused window is tried again every 0.1 seconds. The check at the top ends the retries
    // once the opening is over.
    if (!Dialogs().PushDialog(m_openScreen.get())) // another window comes first
    {
        runAction(After(0.1f, [this] { ShowGifts(); }));
        return;
    }
    m_windowConnection = m_openScreen->GetCloseSignal().Connect([this] {
        // If the player opens again from the window, the counter is back at 3, and the closing of
        // the old window must not reset the new opening. A page that is off the stage is reset by
        // OnAdded.
        if (m_openingSteps == c_lastStep && isRunning())
            Reset();
    });
}

void CitadelGates::ShowNoRunes()
{
    // Captures nothing of the page, since closing all dialogs may take the page along.
    const auto toBattle = [] {
        Dialogs().CloseAllDialogs();
        citadel::GoToBattle();
    };
    CitadelMessage* message = CitadelMessage::Create();
    if (message && Citadel().GetBillingInfo().CanShow())
    {
        message->SetText(tr("T_ERROR_NOT_ENOUGH_RUNE"));
        message->SetButtons(tr("T_TO_CITADEL"), toBattle, tr("T_BUY"),
                            [] { CitadelRunesSaleDialog::ShowDialog(true); });
    }
    else if (message)
    {
        message->SetText(tr("T_ERROR_NOT_ENOUGH_RUNE"), tr("T_CITADEL_DESTROY"));
        message->SetButton(tr("T_TO_CITADEL"), toBattle);
    }
    // Without a window no close signal would come, and the page would stay locked.
    if (!message || !Dialogs().PushDialog(message->EnableAnimation()))
        return Reset();
    m_windowConnection = message->GetCloseSignal().Connect([this] { Reset(); });
}
