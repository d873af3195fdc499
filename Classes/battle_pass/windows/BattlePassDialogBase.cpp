/*
 * Runs the window that both kinds of pass owners share: three tabs that take turns in one scroll
 * view, a countdown, the score, and a popup that explains what is tapped. OnStarted fits the
 * window to the screen, connects touches and signals, and opens the default tab; the content of a
 * tab is created when it is first opened and kept from then on. Points from done tasks are held
 * back from the score and then flown in one by one. If there are messages from the bank, this
 * waits until their letter is closed, which m_bankPending keeps track of.
 */
#include "battle_pass/windows/BattlePassDialogBase.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassBankContent.h"
#include "battle_pass/windows/BattlePassDialog.h"
#include "battle_pass/windows/BattlePassEndDialog.h"
#include "battle_pass/windows/BattlePassRewardNotifyDialog.h"
#include "battle_pass/windows/BattlePassRewardScroll.h"
#include "battle_pass/windows/BattlePassTasksScroll.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/army/ArmyCard.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include <numeric>

using namespace battle_pass;
using engine::Event;
using engine::Touch;
using engine::Vec2;

CCB_CLASS(BattlePassNewMark);

namespace
{
constexpr int c_topZ = 999;
} // namespace

BattlePassDialogBase::BattlePassDialogBase() = default;
BattlePassDialogBase::~BattlePassDialogBase() = default;

BattlePassDialogBase* BattlePassDialogBase::Show()
{
    if (Dialogs().IsCurrent<BattlePassDialogBase>())
        return nullptr;
    BattlePassDialogBase* dialog = nullptr;
    if (BattlePass().OwnsGoldPass())
        dialog = CreateAtHome<BattlePassDialogGold>("BattlePassDialog");
    else
        dialog = CreateAtHome<BattlePassDialog>("BattlePassDialog");
    if (!Dialogs().PushDialog(dialog, DialogAction::CloseAll))
        return nullptr;
    gc()->GetStatManager()->Event("BattlePassDialog", {{"action", "open"}});
    return dialog;
}

void BattlePassDialogBase::OnLoaded()
{
    m_newMark1->SetText("!");
    m_newMark2->SetText("!");
    for (const auto* button : {&m_button_OnTab1, &m_button_OnTab2, &m_button_OnTab3})
        (*button)->setZoomOnTouchDown(false);
    m_labelTitleTab1->setString(tr("T_BATTLEPASS_TAB_1"));
    m_labelTitleTab2->setString(tr("T_BATTLEPASS_TAB_2"));
    m_labelTitleTab3->setString(tr("T_BATTLEPASS_TAB_3"));
    m_labelTimeLeftTitle->setString(tr("T_BATTLEPASS_TIME_TITLE"));
    m_scrollView->setDirection(engine::ScrollView::Direction::Horizontal);
    m_scrollView->setBounceable(true);
    m_scrollView->setDelegate(this);
    // Kept to notice that the event has been replaced or moved; OnDateUpdate then closes the
    // window.
    m_eventEnd = BattlePass().GetEventEnd();
    m_connections.AddConnection(BattlePass().GetDateUpdateConnection().Connect([this] { OnDateUpdate(); }));
}

void BattlePassDialogBase::OnStarted()
{
    // Must be known before OpenTab below, as CreateTasksScroll decides by it whether to fly the
    // points in at once. The letter itself is put off by a timer of 0 seconds, so it opens after
    // this method has finished.
    m_bankPending = BattlePass().HasBankMessages();
    if (m_bankPending)
        scheduleOnce([this](float) { FarmPreviousBank(); }, 0, "FPB");
    BattlePass().SetNewEventShown();
    BattlePass().GetBank();
    BattlePass().GetFarmedRewards();

    // Has to precede OpenTab, because the tasks and the bank are built to the width of the view.
    FitToScreen();
    GuardSides();
    engine::OneByOneListener& taps = m_touches.Add(*m_scrollView, false);
    taps.began = [this](Touch* touch, Event*) {
        OnTableTouchStarted(touch);
        return true;
    };
    taps.moved = [this](Touch* touch, Event*) {
        // A finger that has moved too far is scrolling, so it is forgotten and its release opens
        // no popup.
        if (touch == m_touch.get() && !IsTap(*touch))
            m_touch.reset();
    };
    taps.ended = [this](Touch* touch, Event*) {
        // The exchange frees m_touch for the next finger, while the temporary pointer keeps this
        // touch alive until CheckTouch returns.
        if (touch == m_touch.get())
            CheckTouch(*engine::RefPtr(std::exchange(m_touch, {})));
    };
    taps.cancelled = [this](Touch* touch, Event*) {
        if (touch == m_touch.get())
            m_touch.reset();
    };

    schedule([this](float) { UpdateTimer(); }, "UT", 1);
    // The schedule first fires after a second, and the label would show no time until then.
    UpdateTimer();
    m_connections.AddConnection(
        Resources().GetResourceChangedConnection().Connect([this](int id) { UpdateResource(id); }));
    m_connections.AddConnection(BattlePass().GetMarkerConnection().Connect([this] { UpdateTabsMarker(); }));
    // A negative id stands for no resource in particular and passes the filter, so the score and
    // the marks are filled in from the start.
    UpdateResource(-1);
    OpenTab(m_defaultTab);
}

void BattlePassDialogBase::FitToScreen()
{
    const army_gui::Widening widening = army_gui::WidenToScreen(*this);
    for (const auto* panel : {&m_spriteBgBrown, &m_spriteBgOhra, &m_spriteTasksBorder})
        (*panel)->setPreferredSize(widening.Grown((*panel)->contentSize()));
    m_scrollView->setViewSize(widening.Grown(m_scrollView->viewSize()));
    widening.Move(1, m_nodeTopRight);
    widening.Move(0.5f, m_nodeForRewardAnim);
}

/// Keeps taps from what is scrolled out of the view.
void BattlePassDialogBase::GuardSides()
{
    auto* guard = engine::Node::create();
    addChild(guard, c_topZ);
    engine::OneByOneListener& sides = m_touches.Add(*guard, true);
    sides.began = [this](Touch* touch, Event*) {
        const Vec2 point = m_scrollView->toNode(touch->location());
        const engine::Size& view = m_scrollView->viewSize();
        // Claims touches at the height of the view but to its left or right. With a view 600 wide,
        // x = -20 and x = 640 are claimed, and 300 is left to the content.
        return point.y > 0 && point.y <= view.height && (point.x < 0 || point.x > view.width);
    };
    sides.ended = [this](Touch* touch, Event*) {
        // A release outside the brown panel counts as a tap beside the window and does what the
        // back key does.
        if (!IsTouchInBB(touch, m_spriteBgBrown.GetNode()))
            onKeyBackPressed();
    };
}

void BattlePassDialogBase::UpdateTimer()
{
    const int64_t left = gc()->GetTimeLeft(BattlePass().GetEventEnd());
    if (left <= 0)
        return Close();
    m_labelTimeLeftTimer->setString(utils::timeFormat::formatTimeBasic(left));
    // The icon keeps 10 units to the left of the text, whose width changes as time runs down: a
    // label at 300 with 80 of text puts it at 210.
    m_spriteTime->setPositionX(m_labelTimeLeftTimer->positionX() - WidthOf(*m_labelTimeLeftTimer) - 10);
    // UpdateTabsMarker raises the flag when new tasks are on view, and the next tick reports them
    // once. Leaving the tab before the tick doesn't take the flag back.
    if (std::exchange(m_tasksSeen, false))
        BattlePass().SetAllTasksShown();
    if (m_tasks && GetCurrentTabType() == TasksTab)
        m_tasks->UpdateTimers();
}

void BattlePassDialogBase::UpdateResource(int resourceId)
{
    if (resourceId >= 0 && resourceId != BattlePassTable().GetEventResource())
        return;
    SetScore(BattlePass().GetPoints());
    UpdateTabsMarker();
}

void BattlePassDialogBase::SetScore(int64_t score)
{
    m_labelGpassScore->setString(FormatGrouped(score));
    m_layoutGpassScore->UpdateLayout();
}

void BattlePassDialogBase::OnDateUpdate()
{
    if (BattlePass().GetEventEnd() != m_eventEnd)
        return Close();
    // Follows the progress only if it has something to animate, so that other date updates don't
    // pull the scroll away from the player.
    if (GetCurrentTabType() == RewardsTab && m_rewards && m_rewards->AnimateProgress())
        m_scrollView->setContentOffsetInDuration(CentringOffset(m_rewards->GetCurrentOffset()), 0.2f);
}

// The tabs

void BattlePassDialogBase::OnTab1()
{
    OpenTab(TasksTab);
}

void BattlePassDialogBase::OnTab2()
{
    OpenTab(RewardsTab);
}

void BattlePassDialogBase::OnTab3()
{
    OpenTab(BankTab);
}

void BattlePassDialogBase::OpenTab(TabType tab)
{
    utils::sound::PlayClickSound();
    // Asked before the state node changes, while the current tab is still the one being left.
    // Opening the tasks again from the tasks resets nothing.
    if (tab != TasksTab && m_tasks && GetCurrentTabType() == TasksTab)
        m_tasks->ResetAllUnseenTasks();
    m_stateNodeTabs->SetState(tab);

    engine::Node* content = GetContent(tab);
    // The same tab can be opened twice, and then its content is already in place.
    if (content && content != m_scrollView->container())
        m_scrollView->setContainer(content);
    float place = 0;
    if (tab == RewardsTab)
    {
        if (m_rewards)
            place = float(m_rewards->GetCurrentOffset());
        if (BattlePass().HasRewardNotifyMarker())
            BattlePassRewardNotifyDialog::Show();
        BattlePass().OnRewardTabShowed();
    }
    else if (tab == TasksTab && m_tasks)
        place = m_tasks->GetCurrentOffset();
    if (content)
    {
        m_scrollView->setContentOffset(CentringOffset(place));
        m_scrollView->stopScrolling();
        // Content no wider than the view has nowhere to go, so dragging is switched off for it.
        m_scrollView->setScrollingEnabled(m_scrollView->viewSize().width < content->contentSize().width);
    }
    if (tab == RewardsTab && m_rewards)
        m_rewards->AnimateProgress(); // with the rewards that have come into view
    UpdateTabsMarker();
}

// Null when the content can't be created. OpenTab then changes the tab but leaves the old
// container in the view, and a later visit tries again.
engine::Node* BattlePassDialogBase::GetContent(TabType tab)
{
    switch (tab)
    {
    case TasksTab:
        return CreateTasksScroll();
    case RewardsTab:
        return CreateRewardsScroll();
    case BankTab:
        return CreateBankNode();
    }
    return nullptr;
}

BattlePassTasksScroll* BattlePassDialogBase::CreateTasksScroll()
{
    if (m_tasks)
        return m_tasks.get();
    m_tasks = BattlePassTasksScroll::Create(m_scrollView->viewSize().width);
    if (!m_tasks)
        return nullptr;
    // While the letter is still to come, the tasks stand still and the score only leaves out their
    // points; OnChildClosed starts the rest. This runs only on creation, so coming back to the tab
    // doesn't fly the points in again.
    m_tasks->SetAnimationEnabled(!m_bankPending);
    if (m_bankPending)
        PrepareScoreToAnimateFarmTaskResources();
    else
        FarmTaskResources();
    return m_tasks.get();
}

BattlePassRewardScroll* BattlePassDialogBase::CreateRewardsScroll()
{
    if (!m_rewards)
        m_rewards = BattlePassRewardScroll::Create(m_nodeForRewardAnim.GetNode());
    return m_rewards.get();
}

BattlePassBankContent* BattlePassDialogBase::CreateBankNode()
{
    if (!m_bank)
        m_bank = BattlePassBankContent::Create(m_scrollView->viewSize().width);
    return m_bank.get();
}

// Puts the place in the middle of the view as far as the content allows. With a view of 600 and a
// furthest offset of -1400, place 900 gives -600, place 100 gives 200 and is held at 0, and place
// 1900 gives -1600 and is held at -1400. The bound is kept at or below 0 because std::clamp needs
// its lower limit not to exceed the upper. Truncation keeps the offset whole.
Vec2 BattlePassDialogBase::CentringOffset(float place) const
{
    const float furthest = std::min(m_scrollView->minOffset().x, 0.0f);
    const float x = std::clamp(m_scrollView->viewSize().width / 2 - place, furthest, 0.0f);
    return {std::trunc(x), m_scrollView->contentOffset().y};
}

/// What stands further back moves less.
void BattlePassDialogBase::scrollViewDidScroll(engine::ScrollView*)
{
    constexpr float c_depth = 0.3f;
    const float x = m_scrollView->contentOffset().x;
    const float offset = x * c_depth;
    if (m_rewards && GetCurrentTabType() == RewardsTab)
    {
        m_rewards->SetParalaxOffset(offset);
        // The offset is negative once scrolled, so its opposite is the left edge in the content's
        // own units: at -600 with a view of 600, the part from 600 to 1200 is visible.
        m_rewards->SetVisiblePart(-x, m_scrollView->viewSize().width - x);
    }
    if (m_tasks && GetCurrentTabType() == TasksTab)
    {
        m_tasks->SetParalaxOffset(offset);
        m_tasks->OnScrollDidScroll();
    }
}

void BattlePassDialogBase::UpdateTabsMarker()
{
    const bool newTasks = BattlePass().HasTaskMarker();
    const bool newRewards = BattlePass().HasRewardMarker() || BattlePass().HasRewardNotifyMarker();
    const TabType tab = GetCurrentTabType();
    if (tab == TasksTab)
        m_tasksSeen = newTasks;
    // An open tab carries no mark, as the player is looking at what it would point to.
    m_newMark1->setVisible(newTasks && tab != TasksTab);
    m_newMark2->setVisible(newRewards && tab != RewardsTab);
}

// Taps

void BattlePassDialogBase::OnTableTouchStarted(Touch* touch)
{
    // Only one finger is followed at a time; a second one is ignored until the first is lifted,
    // moves away or is cancelled.
    if (!m_touch && (IsTouchInBB(touch, m_spriteTasksBorder.GetNode()) || IsTouchInBB(touch, m_spriteStrip.GetNode())))
        m_touch = touch;
}

void BattlePassDialogBase::CheckTouch(const Touch& touch)
{
    if (!m_popup)
    {
        m_popup = BattlePassPopup::Create();
        if (!m_popup)
            return;
        m_popup->setVisible(false);
        addChild(m_popup.get(), c_topZ);
    }
    // Filled before it is placed, since PlacePopup needs the size that goes with the text.
    if (!FillPopup(touch))
        return;
    PlacePopup(touch);
    m_popup->setVisible(true);
    utils::sound::PlayClickSound();
}

/// False when there is nothing to tell about the place.
bool BattlePassDialogBase::FillPopup(const Touch& touch)
{
    const TabType tab = GetCurrentTabType();
    // The strip is there on every tab, so it is tried before the content of the current one.
    if (IsTouchInBB(&touch, m_spriteStrip.GetNode()))
        m_popup->SetTextData("", tr("T_BATTLEPASS_POINTS_DESC"));
    else if (tab == BankTab)
    {
        const BattlePassProgressBoost* bar = m_bank ? m_bank->GetProgressBarFromTouch(&touch) : nullptr;
        if (bar)
            bar->FillPopup(*m_popup);
        return bar;
    }
    else
    {
        IBPPopupHighlight* card = tab == TasksTab ? (m_tasks ? m_tasks->GetItemFromTouch(&touch) : nullptr)
                                                  : (m_rewards ? m_rewards->GetItemFromTouch(&touch) : nullptr);
        if (card)
            card->FillPopup(*m_popup);
        return card;
    }
    return true;
}

/// Beside the finger, towards the middle, and wholly within the window.
void BattlePassDialogBase::PlacePopup(const Touch& touch)
{
    const Vec2 point = toNode(touch.location());
    const engine::Size size = m_popup->GetSize();
    const float half = size.width / 2;
    // In a window 1000 wide, a popup of 300 has its middle at 250 for a tap at 100, and at 750 for
    // a tap at 900. The inner max keeps the limits of the clamp in order when the popup is larger
    // than the window.
    const float x = point.x + (point.x < contentSize().width / 2 ? half : -half);
    m_popup->setPosition(std::clamp(x, half, std::max(half, contentSize().width - half)),
                         std::clamp(point.y, 0.0f, std::max(0.0f, contentSize().height - size.height)));
}

// Points

void BattlePassDialogBase::FarmPreviousBank()
{
    CCBLayer* letter = BattlePassEndDialog::Create();
    // Without the letter no close signal would ever come, so the points are released right away.
    if (!Dialogs().PushDialog(letter))
        return OnChildClosed();
    m_seasonEnd = letter->GetCloseSignal().Connect([this] { OnChildClosed(); });
}

void BattlePassDialogBase::OnChildClosed()
{
    m_seasonEnd.Disconnect();
    m_bankPending = false;
    // If the tasks don't exist yet, the cleared flag is enough: CreateTasksScroll will farm them
    // when their tab is opened.
    if (!m_tasks)
        return;
    m_tasks->SetAnimationEnabled(true);
    FarmTaskResources();
    m_tasks->OnScrollDidScroll();
}

/// Shows the score without what done tasks bring, and gives it back.
int64_t BattlePassDialogBase::PrepareScoreToAnimateFarmTaskResources()
{
    const std::vector<int> amounts = m_tasks->GetUnfarmedAmount();
    // The points already include what the tasks bring. With 500 points and amounts of 30 and 20,
    // the score starts at 450. The int64_t zero makes the sum run in 64 bits.
    const int64_t score = BattlePass().GetPoints() - std::accumulate(amounts.begin(), amounts.end(), int64_t(0));
    SetScore(score);
    return score;
}

// Counts the score up from the lowered start, one flight for each amount. From 450 with 30 and 20,
// the flight with delay 0.4 sets 480 and the one with 0.6 sets 500. Each callback holds its own
// copy of the running total, so it shows the right sum after the loop has gone on. The amounts are
// read again after the tasks are farmed and must still be the same, or the count would end beside
// the true score.
void BattlePassDialogBase::FarmTaskResources()
{
    int64_t score = PrepareScoreToAnimateFarmTaskResources();
    m_tasks->FarmTaskResources();
    float delay = 0.4f;
    for (const int amount : m_tasks->GetUnfarmedAmount())
    {
        score += amount;
        FlyPoints(*m_nodeForBPScoreAnim, amount, delay, [this, score] { SetScore(score); });
        delay += 0.2f;
    }
}
