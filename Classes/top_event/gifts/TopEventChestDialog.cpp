#include "top_event/gifts/TopEventChestDialog.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Price.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "network/GameProtocol.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventItems.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using Lib::RewardType;
using motion::After;

CCB_CLASS(TopEventChestDialog);

namespace
{
constexpr float c_betweenGifts = 0.3f;
constexpr float c_flightTime = 0.8f;
constexpr int c_tooltipZ = 9999;

bool IsShard(const Gift& gift)
{
    return gift.type == RewardType::Resource && Artefacts().IsShard(gift.id);
}

bool IsPrecious(const Gift& gift)
{
    return gift.type == RewardType::Artefact || gift.type == RewardType::Spell ||
           (gift.type == RewardType::Resource && gift.id != TopEvent().GetEventResourceId());
}

void PlaySound(const char* name)
{
    SoundHelper::GetDension()->PlaySound(std::string("sound/dialogs/top_event/") + name + ".mp3");
}
} // namespace

TopEventChestDialog* TopEventChestDialog::ShowDialog(int64_t giftCost, int count)
{
    if (!HomeGuiInterface::GetInterface() || !TopEvent().IsEnabled() || Dialogs().IsCurrent<TopEventChestDialog>() ||
        (giftCost >= 1 && !BuyReward(giftCost * count)))
        return nullptr;
    auto* dialog = Dialogs().Create<TopEventChestDialog>("top_event_chest_dialog2.ccbi");
    if (dialog)
        dialog->m_count = count;
    return Dialogs().PushDialog(dialog);
}

bool TopEventChestDialog::BuyReward(int64_t cost)
{
    if (gc()->GetGameInfo().GetStarMoney() >= cost)
        return true;
    Shop().CheckStarmoney(cost, WantedContentPacker::Create(WantedActionType::BuyGift));
    gc()->GetStatManager()->Event("eventMainWindow", {{"action", "close"}, {"from", "no_rubies"}});
    return false;
}

void TopEventChestDialog::OnLoaded()
{
    UpdateLabel(m_labelFragments, tr("T_LOOK_FRAGMENTS"));
    UpdateLabel(m_labelReopenFree, tr("T_EVENT_FREE_GIFTS"));
    UpdateLabel(m_labelReopen, tr("T_EVENT_MORE_GIFTS"));
    m_labelTitle->setString(tr("T_EVENT_CHEST_OPEN_TITLE"));
    m_labelReward2->setString(tr("T_EVENT_SECOND_GIFT"));
    m_rows.reserve(2); // flying gifts know theirs by address
    m_rows.push_back({*m_nodeFragmentReward, *m_labelReward1});
    m_rows.push_back({*m_nodeOtherReward, *m_labelReward2});
}

void TopEventChestDialog::OnStarted()
{
    m_cost = TopEvent().GetGiftCost() * std::max(m_count, 1);
    ShowPrice(m_nodeCostHolder.GetNode(), {{c_resourceStarMoney, m_cost}});
    AddDelegateWithCloseWide();
    SetIsDialog();

    EnableButtons(false);
    m_nodeBottom->setVisible(false);
    m_buttonClose->setVisible(false);
    m_labelReward1->setVisible(false);
    m_labelReward2->setVisible(false);
    m_labelReopenFree->setVisible(false);
    for (engine::Node* ground : {m_layerBg.GetNode(), m_layerHideBottom.GetNode()})
        motion::FadeIn(ground, 0, 0.5f);
    motion::FadeIn(m_labelTitle, 0.3f, 0.5f);
    m_labelTitle->runAction(After(0.3f, easeElasticOut(motion::ScaleBack(m_labelTitle, 3, 0.5f), 0.6283185f)));
    motion::FadeIn(m_spriteTopBorder, 0.6f, 0.5f);

    m_rewardConnection = TopEvent().GetRewardSignal().Connect([this](const auto& gifts) { SetRewards(gifts); });
    m_answersLost = gc()->GetProtocol()->GetAnswersLostSignal().Connect([this] { StopWaiting(); });
    m_eventConnection = TopEvent().GetUpdateSignal().Connect([this] { LineUpButtons(); });
    AskForGifts(m_count, 1);
}

void TopEventChestDialog::AskForGifts(int paid, int dropDelay)
{
    m_dropTime = gc()->GetTime(dropDelay);
    TopEvent().FarmTopEventBuilding(paid);
    PlaySound("chest_open");
}

// The gifts

void TopEventChestDialog::SetRewards(const std::vector<Gift>& gifts)
{
    const bool isFree = gc()->GetTimeLeft(TopEvent().GetTopEventInfo().availableTimestamp) < 0;
    m_labelReopenFree->setVisible(isFree);
    m_nodeReopen->setVisible(!isFree);
    if (gifts.empty())
        return StopWaiting();

    float delay = std::max(float(gc()->GetTimeLeft(m_dropTime)), 0.1f);
    runAction(After(delay, [] { PlaySound("chest_drop"); }));
    for (Row& row : m_rows)
    {
        std::vector<Gift> own;
        std::ranges::copy_if(gifts, std::back_inserter(own),
                             [&](const Gift& gift) { return IsShard(gift) == (&row == &m_rows.front()); });
        FillRow(row, own, delay);
    }
    motion::Restart(m_nodeBottom, After(delay + 0.5f, [this] { ShowButtons(); }));
}

/// No gifts come. What is already here stays to be looked at.
void TopEventChestDialog::StopWaiting()
{
    const bool isEmpty = std::ranges::all_of(m_rows, [](const Row& row) { return row.heaps.empty(); });
    isEmpty ? Close() : ShowButtons();
}

void TopEventChestDialog::FillRow(Row& row, const std::vector<Gift>& gifts, float& delay)
{
    const float start = delay;
    const size_t before = row.heaps.size();
    for (const Gift& gift : gifts)
    {
        LaunchGift(row, gift, delay);
        delay += c_betweenGifts;
    }
    const bool isFirst = &row == &m_rows.front();
    if (isFirst)
        row.label.setString(tr(row.heaps.empty() ? "T_EVENT_ALTER_FIRST_GIFT" : "T_EVENT_FIRST_GIFT"));
    if (!row.label.isVisible() && (isFirst || !row.heaps.empty()))
    {
        row.label.setVisible(true);
        motion::FadeIn(&row.label, start, 0.5f);
    }
    if (row.heaps.size() > std::max<size_t>(before, 1))
    {
        const float x = (1 - float(row.heaps.size())) * row.spacing / 2;
        row.holder.runAction(After(start, easeInOut(MoveTo::create(0.5f, {x, 0}), 3)));
    }
}

/// To its heap, whose tile it replaces.
void TopEventChestDialog::LaunchGift(Row& row, const Gift& gift, float delay)
{
    RefPtr<TopEventDialogItemBase> tile(TopEventRSXSmallItem::Create());
    if (!tile)
        return;
    tile->UseGoldFrame(IsPrecious(gift));
    tile->SetItem(gift);
    tile->setAnchor({0.5f, 0.5f});
    tile->setVisible(false);
    row.holder.addChild(tile.get());
    const float scale = tile->scaleX();
    if (row.spacing <= 0)
        row.spacing = scale * tile->contentSize().width;

    const auto same = std::ranges::find(row.heaps, gift, &Heap::gift);
    const auto slot = size_t(same - row.heaps.begin());
    const bool isNew = same == row.heaps.end();
    if (isNew)
        row.heaps.push_back({gift, {}});
    else
        same->gift.amount += gift.amount;

    const auto appear = [this, tile, scale, &row] {
        tile->setVisible(true);
        tile->setScale(scale * 0.1f);
        tile->setPosition(row.holder.toNode(m_nodeBottom->parent()->toWorld(m_nodeBottom->position())));
    };
    const auto land = [tile, &row, slot, isNew, total = row.heaps[slot].gift.amount] {
        if (const auto old = std::exchange(row.heaps[slot].tile, tile))
            old->removeFromParent();
        if (!isNew)
            tile->UpdateAmount(total);
    };
    tile->runAction(
        Sequence::create(Delay::create(delay), Call::create(appear),
                         Spawn::create(easeOut(MoveTo::create(c_flightTime, {row.spacing * float(slot), 0}), 2),
                                       easeOut(ScaleTo::create(c_flightTime, scale), 3)),
                         Call::create(land)));
}

// The buttons

void TopEventChestDialog::EnableButtons(bool enable)
{
    m_buttonsEnabled = enable;
    for (ControlButton* button : {m_buttonClose.GetNode(), m_buttonReopen.GetNode(), m_buttonFragments.GetNode()})
        button->setEnabled(enable);
}

/// After the event's end there are no more gifts.
void TopEventChestDialog::LineUpButtons()
{
    m_buttonReopen->parent()->setVisible(TopEvent().IsEnabled());
    Layout::LinearLayoutChildrenInParentArea(m_nodeButtons.GetNode(), 30 * utils::GetResolutionScale(), true);
}

void TopEventChestDialog::ShowButtons()
{
    m_nodeBottom->setVisible(true);
    m_layerHideBottom->setVisible(true);
    motion::Restart(m_layerHideBottom,
                    Sequence::create(FadeTo::create(0.6f, 0), Call::create([this] { EnableButtons(true); })));
    if (m_buttonClose->isVisible())
        return;
    m_buttonClose->setVisible(true);
    motion::FadeInAll(m_buttonClose, 0, 0.5f);
}

void TopEventChestDialog::HideButtons()
{
    EnableButtons(false);
    motion::Restart(m_layerHideBottom, FadeTo::create(0.6f, 255));
}

void TopEventChestDialog::OnReopen()
{
    if (!TopEvent().IsEnabled() || !m_buttonsEnabled)
        return;
    const bool isFree = m_labelReopenFree->isVisible();
    if (!isFree && !BuyReward(m_cost))
        return;
    HideButtons();
    AskForGifts(isFree ? 0 : std::max(m_count, 1), 2);
}

void TopEventChestDialog::OnFragments()
{
    if (!m_buttonsEnabled)
        return;
    HideButtons();
    Dialogs().CloseAllDialogs();
    RelicsMainDialog::ShowDialog("relics", true);
}

void TopEventChestDialog::onKeyBackPressed()
{
    if (m_buttonsEnabled)
        Close();
}

// Hints

bool TopEventChestDialog::onTouchBegan(Touch* touch, Event*)
{
    if (m_tooltipTouch)
        return false;
    for (const Row& row : m_rows)
        for (const Heap& heap : row.heaps)
            if (TryShowTooltipForItem(*touch, heap.tile.get()))
            {
                m_tooltipTouch = touch;
                return true;
            }
    return false;
}

bool TopEventChestDialog::TryShowTooltipForItem(const Touch& touch, TopEventDialogItemBase* tile)
{
    if (!tile || !tile->IsTouchInside(touch))
        return false;
    if (!m_tooltip && (m_tooltip = Dialogs().Create<UpgradeUnlockTooltip>("upgrade_unlock_tooltip.ccbi")))
        addChild(m_tooltip, c_tooltipZ);
    if (m_tooltip)
        tile->ShowTooltip(*m_tooltip);
    return m_tooltip;
}

void TopEventChestDialog::onTouchEnded(Touch* touch, Event*)
{
    if (touch != m_tooltipTouch.get())
        return;
    m_tooltipTouch.reset();
    m_tooltip->setVisible(false);
}
