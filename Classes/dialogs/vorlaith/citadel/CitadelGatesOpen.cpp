/*
 * Shows what opened gates gave in a row of big gifts and a row of small ones, and offers to open
 * more at a price. SetGifts builds both lists as transparent nodes and stores the callbacks; it
 * has to be done before the launch, 0.2 seconds after the layer is added. Then the gifts fly to
 * their rows and the lower buttons rise from below the screen. Leaving goes through Hide, which
 * works only once the close button has appeared, and which runs the open callback after the fade,
 * just before closing.
 */
#include "dialogs/vorlaith/citadel/CitadelGatesOpen.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelGatesGiftItem.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace engine;
using Lib::RewardSubtype;
using Lib::RewardType;
using motion::After;

CCB_CLASS(CitadelGatesOpen);
CCB_CLASS(CitadelGatesNoResources);

namespace
{
constexpr int c_fewestBigPlaces = 5;
constexpr float c_flightTime = 0.8f;
constexpr float c_fadeTime = 0.4f;
constexpr float c_betweenGifts = 0.1f;

bool IsTome(const Gift& gift)
{
    return gift.subtype == RewardSubtype::DiamondUnit || gift.subtype == RewardSubtype::DiamondBuilding;
}

// Tomes that come as resources are left out here, so they are shown big only when the gates gave
// nothing greater.
bool IsGreat(const Gift& gift)
{
    return gift.type == RewardType::Artefact || (gift.type == RewardType::Resource && !IsTome(gift));
}

/// Below the screen, where the buttons wait.
float HiddenY()
{
    return -50 * utils::GetResolutionScale();
}
} // namespace

void CitadelGatesOpen::OnLoaded()
{
    Reparent(m_labelBuy, m_buttonBuy);
    Reparent(m_nodeCostHolder, m_buttonBuy);
    m_labelGrats->setString(tr("T_NEW_YEAR_CONGRATULATIONS"));
    UpdateLabel(m_labelShare, tr("T_OK"));
    // Read now, because OnAdded moves both nodes below the screen; OnItemsShown brings them back
    // to these places.
    m_sharePosition = m_nodeShare->position();
    m_buyPosition = m_nodeBuy->position();
    // Hidden until ShowPrice has terms to show a price from.
    m_nodeShare->setVisible(false);
    m_nodeBuy->setVisible(false);
}

void CitadelGatesOpen::SetGifts(const std::vector<Gift>& gifts, int count, Callback onOpen, Callback onClose)
{
    // Both the lists and the parent hold the nodes, so both are emptied before a new set of gifts
    // goes in.
    m_bigItems.clear();
    m_smallItems.clear();
    m_nodeItems->removeAllChildren();
    AddGifts(gifts);
    ShowPrice(count);
    gc()->UpdateGui();
    m_onOpen = std::move(onOpen);
    m_onClose = std::move(onClose);
}

/// Great gifts are big as long as there is room; without them tomes are, and without those whatever fits.
void CitadelGatesOpen::AddGifts(const std::vector<Gift>& gifts)
{
    // As many slots as fit the layer's width, but at least five: a width of 1300 and slots of 180
    // give 7, a width of 700 still gives 5. The inner limit of 1 prevents a division by zero when
    // the slot has no width.
    const auto places = size_t(
        std::max(int(contentSize().width / std::max(m_nodeDestPos->contentSize().width, 1.0f)), c_fewestBigPlaces));
    const bool hasGreat = std::ranges::any_of(gifts, IsGreat);
    const auto isBig = hasGreat ? IsGreat : IsTome;
    // The big kind goes first and fills the places in the order given; what exceeds them joins the
    // small row.
    for (const Gift& gift : gifts)
        if (isBig(gift))
            AddItem(gift, m_bigItems.size() < places);

    // Fixed before the second loop, which itself fills the big list. With five places and no great
    // gifts or tomes, four gifts all become big; of eight, the first becomes big and the other
    // seven small, because the list is no longer empty after it.
    const bool allFit = m_bigItems.empty() && gifts.size() <= places;
    for (const Gift& gift : gifts)
        if (!isBig(gift))
            AddItem(gift, allFit || m_bigItems.empty());
}

void CitadelGatesOpen::AddItem(const Gift& gift, bool isBig)
{
    using Item = CitadelGatesGiftItem;
    Item* item = Item::Create(gift, isBig ? Item::Big : Item::Small);
    if (!item)
        return;
    // Keeps the gift unseen between its creation and the launch, when FlyIn fades it in.
    RecursiveSetOpacity(item, 0);
    m_nodeItems->addChild(item, m_nodeStartPos->z());
    (isBig ? m_bigItems : m_smallItems).emplace_back(item);
}

void CitadelGatesOpen::ShowPrice(int count)
{
    const CitadelEventTerms* terms = Citadel().GetTerms();
    // Without terms there is no price, and the buttons stay as they are.
    if (!terms)
        return;
    ResourceMap cost = utils::gift::ResourceMapFromPair(terms->gateCost);
    // Multiplies a local copy, so the event's terms keep the price of one gate. A cost of 50
    // becomes 500 for ten gates, and a count of zero is priced as one.
    for (auto& [resource, amount] : cost)
        amount *= std::max(count, 1);
    CostGuiHelper{
        .m_node = m_nodeCostHolder.GetNode(), .m_cost = &cost, .m_formatter = FormatGrouped, .m_adaptive = true}
        .CreateAndLayoutCostData();
    UpdateLabel(m_labelBuy, count > 1 ? tr("T_PORTAL_OPEN_MULTIPLE", count) : tr("T_NEW_YEAR_DIALOG_BUY_BUTTON"));
    m_nodeShare->setVisible(true);
    m_nodeBuy->setVisible(true);
}

void CitadelGatesOpen::ClearCallbacks()
{
    m_onOpen = nullptr;
    m_onClose = nullptr;
}

// Coming in

void CitadelGatesOpen::OnAdded()
{
    // Both flags start afresh in case the same layer is added again.
    m_buttonsShown = false;
    m_backPressed = false;
    AddDelegateWithCloseWide();
    SetIsDialog();

    m_nodeShare->setPositionY(HiddenY());
    m_nodeBuy->setPositionY(HiddenY());
    m_labelGrats->setVisible(false);
    m_buttonClose->setVisible(false);
    citadel::Unroll(m_spriteBg, m_spriteBg->contentSize().height, 0, 0.3f);
    // Appears just as the background has finished unrolling.
    m_labelGrats->runAction(Sequence::create(Delay::create(0.3f), Show::create()));
    motion::FadeIn(m_layerBg, 0, 0.3f, m_layerBg->opacity());
    runAction(After(0.2f, [this] { LaunchGifts(); }));
}

void CitadelGatesOpen::LaunchGifts()
{
    const Vec2 start = m_nodeStartPos->position();
    const Vec2 slot = m_nodeDestPos->position();
    const Size size = m_nodeDestPos->contentSize();
    float delay = 0;
    const auto launchRow = [&](const Items& items, float step, float y) {
        // Centres the row on the slot: three items with a step of 100 around x = 400 stand at 300,
        // 400 and 500.
        float x = slot.x - step * float(items.size() - 1) / 2;
        for (const auto& item : items)
        {
            citadel::FlyIn(item.get(), start, {x, y}, delay, c_flightTime);
            x += step;
            // The delay is shared by both rows, so the small gifts go on where the big ones
            // stopped: two big and three small ones start at 0, 0.1, 0.2, 0.3 and 0.4 seconds.
            delay += c_betweenGifts;
        }
    };
    // The big row stands a full slot height above the small one, or a little lower when it is
    // alone.
    if (!m_bigItems.empty())
        launchRow(m_bigItems, size.width, slot.y + size.height * (m_smallItems.empty() ? 0.65f : 1.0f));
    if (!m_smallItems.empty())
        launchRow(m_smallItems, m_smallItems.front()->contentSize().width + 5 * utils::GetResolutionScale(), slot.y);

    SoundHelper::GetDension()->PlaySound("sound/magic_sphere.mp3");
    runAction(After(0.5f, [this] { OnButtonsShown(); }));
    // Overlaps with the flight: after five gifts the delay is 0.5, so the buttons rise at 0.8
    // seconds, while the last gift lands at 1.2.
    runAction(After(delay + 0.3f, [this] { OnItemsShown(); }));
}

void CitadelGatesOpen::OnButtonsShown()
{
    m_buttonsShown = true;
    m_buttonClose->setVisible(true);
    motion::FadeIn(m_buttonClose, 0, 0.5f);
}

void CitadelGatesOpen::OnItemsShown()
{
    m_nodeShare->runAction(easeElasticOut(MoveTo::create(0.7f, m_sharePosition), citadel::c_elasticPeriod));
    m_nodeBuy->runAction(easeElasticOut(MoveTo::create(0.7f, m_buyPosition), citadel::c_elasticPeriod));
}

// Leaving

void CitadelGatesOpen::Hide(bool opensAgain)
{
    // Taking the flag down lets the exit run once: a second press during the fade would otherwise
    // start it again and call the open callback twice.
    if (!std::exchange(m_buttonsShown, false))
        return;
    for (const auto& [node, place] :
         {std::pair<Node*, Vec2>(m_nodeShare.GetNode(), m_sharePosition), {m_nodeBuy.GetNode(), m_buyPosition}})
        motion::Restart(node, easeSineOut(MoveTo::create(0.2f, {place.x, HiddenY()})));
    for (Node* node : std::initializer_list<Node*>{m_labelGrats.GetNode(), m_layerBg.GetNode(), m_spriteBg.GetNode(),
                                                   m_buttonClose.GetNode()})
        node->runAction(RecursiveFadeTo::create(c_fadeTime, 0));
    for (const Items* items : {&m_bigItems, &m_smallItems})
        for (const auto& item : *items)
            motion::Restart(item.get(), RecursiveFadeTo::create(c_fadeTime, 0));
    // The callback is read only when the fade has ended, so ClearCallbacks still has an effect
    // during it. The local copy keeps the function alive even if m_onOpen is cleared or replaced
    // while it runs.
    runAction(After(c_fadeTime, [this, opensAgain] {
        if (const Callback open = opensAgain ? m_onOpen : nullptr) // the gates may be gone by now
            open();
        Close();
    }));
}

void CitadelGatesOpen::OnClose()
{
    if (m_onClose)
        m_onClose();
    Hide(false);
}

void CitadelGatesOpen::OnShare()
{
    // The button bears the T_OK caption and only closes; nothing is shared.
    OnClose();
}

void CitadelGatesOpen::OnOpen()
{
    Hide(true);
}

void CitadelGatesOpen::onKeyBackPressed()
{
    // The first press leaves as the close button does; the next one closes without the fade.
    if (std::exchange(m_backPressed, true))
        Close();
    else
        OnClose();
}

void CitadelGatesOpen::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}

void CitadelGatesNoResources::OnAdded()
{
    AddDelegateWithCloseWide();
    SetIsDialog();
}
