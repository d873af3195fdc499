#include "top_event/gifts/TopEventGiftsCarousel.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventGiftsCarouselItem.h"
#include "top_event/gifts/TopEventItems.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <cmath>

using namespace engine;

CCB_CLASS(TopEventGiftsCarousel);

namespace
{
using TopEventGiftsCarouselCell = ScrollItemCell<TopEventGiftsCarouselItem>;

constexpr float c_turnSeconds = 0.4f; // by an arrow
constexpr float c_snapSeconds = 0.2f; // after a drag
constexpr float c_buttonsDelay = 0.1f;
constexpr int c_frontZ = 999;
constexpr const char* c_buttonsTimer = "TopEventGiftsCarousel::UpdateButtons";

// How much of a page must be dragged away to turn it.
constexpr float c_turningShare = 0.2f;
constexpr float c_turningShareOnTheWayBack = 0.5f;

/// Why the player can't get it; empty when he can.
std::string DescribeObstacle(const TopEventRewardsAssortmentInfo& reward)
{
    if (TopEvent().GetTopEventInfo().level < reward.requiredLevel)
        return tr("T_GIFT_REQUIRED_LEVEL", reward.requiredLevel);
    if (reward.type == Lib::RewardType::Artefact && Artefacts().HasArtefact(reward.id))
        return tr("T_ARTEFACT_ALREADY_COLLECTED");
    if (reward.type == Lib::RewardType::Resource && HasDecor(reward.id))
        return tr("T_DECOR_ALREADY_COLLECTED");
    return {};
}
} // namespace

TopEventGiftsCarousel::TopEventGiftsCarousel() = default;
TopEventGiftsCarousel::~TopEventGiftsCarousel() = default;

TopEventGiftsCarousel* TopEventGiftsCarousel::CreateDialog()
{
    auto* carousel = Dialogs().Create<TopEventGiftsCarousel>("top_event_gifts_carousel.ccbi");
    if (carousel)
        carousel->SetDialog(true);
    return carousel;
}

void TopEventGiftsCarousel::OnLoaded()
{
    m_table = TableView::create(this, m_nodeForScroll->contentSize());
    m_table->setDirection(ScrollView::Direction::Horizontal);
    m_table->setBounceable(false);
    m_table->setTableDelegate(this);
    m_nodeForScroll->addChild(m_table);
    ListenToWheel();
    HideUI();
}

/// Before the table does, which would stop between two pages.
void TopEventGiftsCarousel::ListenToWheel()
{
    auto* mouse = OneByOneListener::create();
    mouse->wheel = [this](const Vec2&, float notches) {
        notches > 0 ? OnButtonLeft() : OnButtonRight();
        return isVisibleOnStage();
    };
    Node* front = Node::create();
    addChild(front, c_frontZ);
    TouchDispatcher::instance().addWithNode(mouse, front);
}

void TopEventGiftsCarousel::OnAdded()
{
    if (m_isDialog)
        SetIsDialog();
    utils::sound::PlayOpenSound();
    if (AddDelegateWithCloseWide())
        return;
    m_spriteFrame->setVisible(false);
    PrepareOrientationAdapter();
}

void TopEventGiftsCarousel::PrepareOrientationAdapter()
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (insets.state < 1 || m_orientationAdapter)
        return;
    const Vec2 inward(std::max(insets.zone0Depth, insets.zone1Depth), 0);
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_orientationAdapter->AddElementShift(m_buttonLeft->parent(), inward, inward);
    m_orientationAdapter->AddElementShift(m_buttonRight->parent(), -inward, -inward);
    m_orientationAdapter->Update();
}

void TopEventGiftsCarousel::onKeyBackPressed()
{
    const RefPtr<Node> keep(this); // the callback may let go of it
    if (m_closeCallback)
        m_closeCallback();
    if (m_isDialog)
        Close();
    else
        removeFromParent(false);
}

void TopEventGiftsCarousel::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}

// Pages

void TopEventGiftsCarousel::SetData(const Rewards* rewards)
{
    m_rewards = rewards;
    m_table->reload();
    UpdateButtons();
}

TableCell* TopEventGiftsCarousel::tableCellAtIndex(TableView* table, int index)
{
    if (index >= PageCount())
        return nullptr;
    auto* cell = TopEventGiftsCarouselCell::Take(table, "top_event_gifts_carousel_item.ccbi", cellSizeForTable(table));
    if (cell)
        cell->GetItem()->SetData((*m_rewards)[size_t(index)], m_showLevel, GetElementId());
    return cell;
}

int TopEventGiftsCarousel::PageCount() const
{
    return m_rewards ? int(m_rewards->size()) : 0;
}

int TopEventGiftsCarousel::ClampPage(int index) const
{
    return std::clamp(index, 0, std::max(PageCount() - 1, 0));
}

int TopEventGiftsCarousel::CurrentPage() const
{
    return ClampPage(int(std::lround(-m_table->contentOffset().x / PageWidth())));
}

void TopEventGiftsCarousel::ShowItem(int index)
{
    m_dragStart.reset();
    m_table->setContentOffset(OffsetOf(ClampPage(index)));
    UpdateButtons();
}

void TopEventGiftsCarousel::ScrollToItem(int index)
{
    HideArrows();
    GlideTo(index, c_turnSeconds);
}

void TopEventGiftsCarousel::GlideTo(int page, float seconds)
{
    m_table->setContentOffsetInDuration(OffsetOf(ClampPage(page)), seconds);
    unschedule(c_buttonsTimer); // an earlier one would come in mid-move
    scheduleOnce([this](float) { UpdateButtons(); }, seconds + c_buttonsDelay, c_buttonsTimer);
}

// Around the page

void TopEventGiftsCarousel::OnButtonLeft()
{
    if (m_buttonLeft->isVisible())
        ScrollToItem(CurrentPage() - 1);
}

void TopEventGiftsCarousel::OnButtonRight()
{
    if (m_buttonRight->isVisible())
        ScrollToItem(CurrentPage() + 1);
}

void TopEventGiftsCarousel::UpdateButtons()
{
    const int page = CurrentPage();
    m_buttonLeft->setVisible(page > 0);
    m_buttonRight->setVisible(page < PageCount() - 1);
    if (PageCount() == 0)
        return;
    const std::string obstacle = DescribeObstacle((*m_rewards)[size_t(page)]);
    SetTooltipText(obstacle.empty() ? m_bottomTooltip : obstacle);
}

void TopEventGiftsCarousel::SetTooltipText(const std::string& text)
{
    m_labelRequiredLevel->setVisible(!text.empty());
    UpdateLabel(m_labelRequiredLevel, text);
    m_nodeLootboxBase->setPositionX(m_labelRequiredLevel->boundingBox().width / 2);
}

void TopEventGiftsCarousel::HideArrows()
{
    m_buttonLeft->setVisible(false);
    m_buttonRight->setVisible(false);
}

void TopEventGiftsCarousel::HideUI()
{
    HideArrows();
    m_labelRequiredLevel->setVisible(false);
}

void TopEventGiftsCarousel::UseLootbox(const std::string& page)
{
    if (!m_lootbox)
        m_lootbox = LootboxButton::CreateInside(m_nodeLootbox.GetNode(), page);
}

// Dragging. The table follows the finger; the window only watches it, to know where the pages are to settle.

bool TopEventGiftsCarousel::onTouchBegan(Touch* touch, Event*)
{
    m_touch = touch;
    m_trail.Begin(touch->location().x);
    return true;
}

void TopEventGiftsCarousel::onTouchMoved(Touch* touch, Event*)
{
    if (touch == m_touch)
        m_trail.Move(touch->location().x);
}

void TopEventGiftsCarousel::onTouchEnded(Touch* touch, Event*)
{
    if (touch == m_touch)
        m_touch = nullptr;
}

void TopEventGiftsCarousel::onTouchCancelled(Touch* touch, Event*)
{
    if (touch != m_touch)
        return;
    m_touch = nullptr;
    m_trail.Clear();
}

void TopEventGiftsCarousel::scrollViewDidScroll(ScrollView*)
{
    if (m_table->isDragging())
        FollowDrag();
    else if (m_dragStart)
        CheckKinetic();
    else if (m_table->hasStopped() && m_table->contentOffset().distance(OffsetOf(CurrentPage())) > 0.5f)
        GlideTo(CurrentPage(), c_snapSeconds); // a tap has caught it between two pages
}

void TopEventGiftsCarousel::FollowDrag()
{
    if (!m_dragStart)
        m_dragStart = CurrentPage();
    const float pages = (OffsetOf(*m_dragStart).x - m_table->contentOffset().x) / PageWidth();
    const int way = pages < 0 ? -1 : 1;
    const bool isGoingBack = m_trail.Heading() == way; // later pages come when the finger goes left
    m_step = std::abs(pages) > (isGoingBack ? c_turningShareOnTheWayBack : c_turningShare) ? way : 0;
}

void TopEventGiftsCarousel::CheckKinetic()
{
    const int flick = m_trail.IsFlick() ? -m_trail.Heading() : 0;
    const int page = *m_dragStart + std::clamp(m_step + flick, -1, 1);
    m_dragStart.reset();
    m_trail.Clear();
    GlideTo(page, c_snapSeconds);
}
