/*
 * Adds to the common window what differs with and without the gold pass, and plays the change from
 * one to the other. When a date update shows that the pass is owned, the plain window opens the
 * golden one beneath itself on the same tab and at the same scroll offset. PlayPurchase then flies
 * the emblem to the middle and back, AnimateGoldSwap wipes the plain top row away, and the plain
 * window closes. From the opening on, m_goldWindow marks that the change has begun, and the plain
 * window stops selling and updating.
 */
#include "battle_pass/windows/BattlePassDialog.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassBuyDialog.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "utils/Localization.h"

using namespace battle_pass;
using engine::Delay;
using engine::MoveTo;
using engine::Sequence;
using engine::Size;
using engine::Vec2;

CCB_CLASS(BattlePassDialog);
CCB_CLASS(BattlePassDialogGold);

namespace
{
constexpr float c_wipe = 1.2f; // seconds
}

// The golden one

void BattlePassDialogGold::OnStarted()
{
    BattlePassDialogBase::OnStarted();
    // Read after the base has fitted the window to the screen. At a width of 800, a gleam at 120
    // gets its twin at 680, and lines that start at 30 become 740 long.
    const float width = contentSize().width;
    m_spriteGBlick2->setPositionX(width - m_spriteGBlick1->positionX());
    const float margin = m_spriteGLine1->positionX();
    for (const auto* line : {&m_spriteGLine1, &m_spriteGLine2})
        (*line)->setPreferredSize({width - 2 * margin, (*line)->contentSize().height});
}

void BattlePassDialogGold::LockScrollForOffset(const Vec2& offset, float seconds)
{
    m_scrollView->setContentOffset(offset);
    // Scrolling is off when the content fits into the view. Then no timer is set, as it would
    // switch on scrolling that OpenTab had ruled out.
    if (!m_scrollView->isScrollingEnabled())
        return;
    m_scrollView->setScrollingEnabled(false);
    scheduleOnce([this](float) { m_scrollView->setScrollingEnabled(true); }, seconds, "USK");
}

// The plain one

void BattlePassDialog::OnStarted()
{
    BattlePassDialogBase::OnStarted();
    m_nodeTopMid->setPositionX(contentSize().width / 2);
    m_labelButtonBattlePass->SetText(tr("T_BATTLEPASS_BUY"));
    m_layoutBuyButton->UpdateLayout();
}

void BattlePassDialog::OnBattlePass()
{
    if (!m_goldWindow)
        BattlePassBuyDialog::Show();
}

// Once the golden window is there, a tab tapped here is meant for it: the choice is passed on if
// it is still on stage, and this window closes at once, cutting the wipe short.
void BattlePassDialog::OpenTab(TabType tab)
{
    if (!m_goldWindow)
        return BattlePassDialogBase::OpenTab(tab);
    if (m_goldWindow->isRunning())
        m_goldWindow->OpenTab(tab);
    Close();
}

void BattlePassDialog::OnDateUpdate()
{
    if (m_goldWindow)
        return;
    if (BattlePass().OwnsGoldPass())
        AnimateBuyBp();
    else
        BattlePassDialogBase::OnDateUpdate();
}

void BattlePassDialog::EnableButtons(bool enable)
{
    for (const auto* button : {&m_button_OnClose, &m_button_OnTab1, &m_button_OnTab2, &m_button_OnTab3})
        (*button)->setEnabled(enable);
}

void BattlePassDialog::AnimateBuyBp()
{
    // If this fails, m_goldWindow stays null, the plain window goes on working, and the next date
    // update tries again.
    m_goldWindow = OpenGoldWindow();
    if (!m_goldWindow)
        return;
    // Disabled apart from the others, because AnimateGoldSwap enables those again while this one
    // must stay off.
    m_button_OnBattlePass->setEnabled(false);
    EnableButtons(false);
    m_scrollView->setScrollingEnabled(false);
    m_spriteBPIcon->setVisible(false);
    if (!PlayPurchase())
        AnimateGoldSwap();
}

BattlePassDialogGold* BattlePassDialog::OpenGoldWindow()
{
    auto* window = Dialogs().CreateFromModel<BattlePassDialogGold>(Model("BattlePassDialog"), "BattlePassDialogGold");
    if (!window)
        return nullptr;
    if (engine::SpriteFrame* icon = window->GetIconSpriteFrame())
        m_spriteBPIcon->setFrame(icon);
    // Has to be set before the window opens, since its OnStarted opens the default tab.
    window->SetDefaultTab(GetCurrentTabType());
    Dialogs().OpenDialog(window,
                         Dialogs().IsCurrent<BattlePassBuyDialog>() ? DialogAction::CloseCurrent : DialogAction::None);
    if (!window->isRunning())
        return nullptr;
    // Comes after the opening, because OpenTab has just scrolled the new window to a place of its
    // own.
    window->LockScrollForOffset(m_scrollView->contentOffset(), c_wipe);
    // The newcomer would cover this window, which has to stay on top until it is wiped away.
    setZ(window->z() + 1);
    m_spriteBgBlack->setVisible(false);
    return window;
}

/// The emblem turns to gold in the middle of the screen.
bool BattlePassDialog::PlayPurchase()
{
    constexpr float c_flight = 0.32f;
    GuiLayerBase* gui = Dialogs().GetActiveGui();
    auto* player = gui ? RSX::FlatPlayer::Create("rsx/BattlePass/BattlePassBuyRSXAnim.rsaf", "BuyAnim") : nullptr;
    if (!player)
        return false;
    const Vec2 home = gui->toNode(m_spriteBPIcon->toWorldFromAnchor({}));
    const Size screen = engine::Director::instance().visibleSize();
    player->setScale(utils::GetResolutionScale());
    player->setPosition(home);
    gui->addChild(player, z() + 1);
    m_swapConnection = player->GetFinishAnimationSignal().Connect([this] { AnimateGoldSwap(); });
    player->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);

    // Half of what the two flights leave over, spent on each side of the sound. An animation of 3
    // seconds gives 1.18, so the sound comes at 1.5 and the emblem is home at 3. Below 0.64
    // seconds there is no rest.
    const float rest = std::max(player->GetCurrentAnimDuration() / 2 - c_flight, 0.0f);
    player->runAction(Sequence::create(
        MoveTo::create(c_flight, gui->toNode({screen.width / 2, screen.height / 2})), Delay::create(rest),
        engine::Call::create([] { SoundHelper::GetDension()->PlaySoundForce("sound/Roulette/medium_win_v4.mp3"); }),
        Delay::create(rest), MoveTo::create(c_flight, home)));
    return true;
}

/// Wipes the upper row away from the left; what lies below it is golden already.
void BattlePassDialog::AnimateGoldSwap()
{
    EnableButtons(true);
    m_spriteBPIcon->setVisible(true);
    const Size size = contentSize();
    auto* wipe = engine::ClippingRectNode::create({0, 0, size.width, size.height});
    wipe->setContentSize(size);
    addChild(wipe);
    for (engine::Node* group : {m_nodeTopLeft.GetNode(), m_nodeTopRight.GetNode(), m_nodeTopMid.GetNode()})
        Reparent(group, wipe);
    // The left edge of the region moves to the right edge of the window while the width falls to
    // 0, so the row vanishes from left to right.
    wipe->runAction(Sequence::create(ClippingRegionAction::Create(c_wipe, {size.width, 0, 0, size.height}),
                                     engine::Call::create([this] { Close(); })));
    SweepGlow();
}

void BattlePassDialog::SweepGlow()
{
    constexpr float c_rim = 2;
    constexpr float c_turn = 0.2f;
    auto* glow = engine::NineSlice::createWithFrameName("BattlePassImg/swapGlow.png", {0, 17, 128, 2});
    if (!glow)
        return;
    const Size size = m_spriteBgBrown->contentSize();
    const Vec2 corner = m_spriteBgBrown->position() - m_spriteBgBrown->anchorInPoints();
    glow->setPreferredSize({glow->contentSize().width, size.height + 2 * c_rim});
    glow->setAnchor({0.92f, 0});
    glow->setScaleX(0);
    glow->setPosition(corner.x, corner.y - c_rim);
    addChild(glow);
    // Runs for as long as the wipe, to stay with its edge: 0.2 seconds to unfold, 0.8 at full
    // width and 0.2 to fold up make 1.2.
    glow->runAction(engine::Spawn::create(Sequence::create(engine::ScaleTo::create(c_turn, 1, 1),
                                                           Delay::create(c_wipe - 2 * c_turn),
                                                           engine::ScaleTo::create(c_turn, 0, 1)),
                                          MoveTo::create(c_wipe, {size.width, corner.y - c_rim})));
}
