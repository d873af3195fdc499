/*
 * Covers the screen in one of two roles. From ShowDialog it is an open dialog that plays an
 * opening, reports to the scene manager and hides if the battle is refused; from CreateForBattle
 * it skips the opening and hides when the battle is ready or completed. RequestHide serves both:
 * during the opening it just notes the wish, which OnOpened then carries out.
 */
#include "dialogs/vorlaith/battle/WaitForBattleDialog.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/input/Touch.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"

using namespace engine;
using motion::After;

CCB_CLASS(WaitForBattleDialog);

namespace
{
constexpr const char* c_layout = "wait_battle.ccbi";
constexpr float c_swingPeriod = 0.6283185f;
} // namespace

WaitForBattleDialog* WaitForBattleDialog::ShowDialog()
{
    auto* dialog = Dialogs().CreateUnlessCurrent<WaitForBattleDialog>(c_layout);
    return Dialogs().PushDialog(dialog, DialogAction::None, DialogManager::High);
}

WaitForBattleDialog* WaitForBattleDialog::CreateForBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    auto* dialog = Dialogs().Create<WaitForBattleDialog>(c_layout);
    if (dialog)
        dialog->m_pendingBattle = battle;
    return dialog;
}

/// The next scene waits until it has opened, which it may never do when another scene comes first.
WaitForBattleDialog::~WaitForBattleDialog()
{
    if (auto* scenes = m_opening ? Sl::TryGet<ChangeSceneManager>() : nullptr)
        scenes->WaitDialogDone();
}

/// A refusal may come before the window is on stage.
void WaitForBattleDialog::OnLoaded()
{
    m_connection = gc()->GetCantStartBattle().Connect([this] { RequestHide(); });
}

void WaitForBattleDialog::OnAdded()
{
    AddTargetedDelegate(this);
    setKeypadEnabled(true);
    // The exchange empties the member, so the window holds the battle no longer than this call.
    if (const auto battle = std::exchange(m_pendingBattle, nullptr))
        WaitFor(*battle);
    else if (m_opening)
        Open();
}

void WaitForBattleDialog::onKeyReleased(int, Event* event)
{
    if (!Dialogs().GetCurrentDialog()) // a message in front of this one may be closed
        event->stopPropagation();
}

void WaitForBattleDialog::WaitFor(IBattleWrapper& battle)
{
    // With these flags RequestHide acts at once, and Remove detaches the node instead of closing a
    // dialog.
    m_onDialogStack = m_opening = false;
    // Replaces the connection from OnLoaded, so a refusal has no effect from here on.
    m_connection = battle.GetEvents().OnBattleInfoReady().Connect([this] { RequestHide(); });
    m_failed = battle.GetEvents().OnBattleCompleted().Connect([this] { RequestHide(); }); // it is never ready then
    // Asked after connecting, since a battle that was ready before would not announce it again.
    if (battle.IsReady())
        RequestHide();
}

void WaitForBattleDialog::Open()
{
    SetIsDialog();
    motion::FadeIn(m_background, 0, 0.5f);
    m_nodeSprite->setScale(0);
    m_nodeSprite->runAction(After(0.1f, easeElasticOut(ScaleTo::create(0.5f, 1), c_swingPeriod)));
    motion::FadeIn(m_sprite, 0.1f, 0.5f);
    motion::FadeIn(m_text, 0.2f, 0.4f);
    // The movements above all end at 0.6 seconds, such as the text with its delay of 0.2 and
    // duration of 0.4.
    scheduleOnce([this](float) { OnOpened(); }, 0.6f, "WaitForBattleDialog::opening");
}

void WaitForBattleDialog::OnOpened()
{
    // Cleared before the report, so that the destructor does not make it a second time.
    m_opening = false;
    Scenes().WaitDialogDone();
    if (m_hideRequested)
        Hide();
}

void WaitForBattleDialog::RequestHide()
{
    m_hideRequested = true;
    if (!m_opening)
        Hide();
}

void WaitForBattleDialog::Hide()
{
    using motion::Restart;
    // The background ends last, at 0.6 seconds, so its action removes the window; the other parts
    // are gone by 0.5.
    Restart(m_background, After(0.2f, Sequence::create(FadeOut::create(0.4f), Call::create([this] { Remove(); }))));
    Restart(m_nodeSprite, easeElasticIn(ScaleTo::create(0.5f, 2), c_swingPeriod));
    Restart(m_sprite, FadeOut::create(0.5f));
    Restart(m_text, FadeOut::create(0.4f));
}

void WaitForBattleDialog::Remove()
{
    m_onDialogStack ? Close() : removeFromParent();
}

void WaitForBattleDialog::OnCloseInternal()
{
    Scenes().WaitDialogDone();
}
