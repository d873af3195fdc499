/*
 * Hides the change from the battle to the next scene behind a black layer and keeps it black while
 * Voyage() is still committing. m_state leads the way: the fade to black ends in HideOut, update
 * asks TryShow again in each frame, and TryShow clears the cover and ends in Finish. A network
 * error or used-up patience ends in ShowDisconnect, and no step leads out of that state.
 * ChangeSceneManager hears of the start in the constructor and of the end in the destructor, so
 * the transition counts as running for the whole life of this object.
 */
#include "Crusade/raid/CrusadeTransitionBattleScene.h"

#include "Crusade/CrusadeManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "map_layers/IGameScene.h"
#include "map_layers/splash/SplashScene.h"
#include "network/GameProtocol.h"

using namespace engine;

namespace
{
constexpr float c_leastPatience = 0.1f; // below it the setting is missing
constexpr float c_usualPatience = 5;

// Null and scenes that are no IGameScene are passed over: the cast gives null for both.
void TellOfSwitch(Scene* scene)
{
    if (auto* gameScene = dynamic_cast<IGameScene*>(scene))
        gameScene->TransitionSceneSwitch();
}
} // namespace

CrusadeTransitionBattleScene* CrusadeTransitionBattleScene::create(float duration, Scene* next,
                                                                   const GameProtocol* protocol)
{
    return make<CrusadeTransitionBattleScene>(duration, next, protocol);
}

CrusadeTransitionBattleScene::CrusadeTransitionBattleScene()
{
    Scenes().StartTransition();
}

CrusadeTransitionBattleScene::~CrusadeTransitionBattleScene()
{
    if (auto* scenes = Sl::TryGet<ChangeSceneManager>()) // gone already when the game ends
        scenes->EndTransition();
}

bool CrusadeTransitionBattleScene::init(float duration, Scene* next, const GameProtocol* protocol)
{
    m_protocol = protocol;
    return TransitionScene::init(duration, next);
}

void CrusadeTransitionBattleScene::onEnter()
{
    TransitionScene::onEnter();
    incoming()->setVisible(false);
    m_cover = ColorLayer::create(Color4B(0, 0, 0, 0));
    addChild(m_cover, 2);
    const float patience = BattleSettingsTable().GetBattleCommitTimeout();
    // A setting of 0 gives 5 seconds, one of 3 stays 3. The time runs only in the Waiting state,
    // so the fade doesn't use it up.
    m_timeLeft = patience < c_leastPatience ? c_usualPatience : patience;
    if (HasNetworkError())
        ShowDisconnect();
    m_cover->runAction(Sequence::create(FadeIn::create(duration() / 2), Call::create([this] { HideOut(); })));
}

void CrusadeTransitionBattleScene::onExit()
{
    TransitionScene::onExit();
    m_cover->removeFromParent();
}

bool CrusadeTransitionBattleScene::HasNetworkError() const
{
    return !m_protocol || m_protocol->GetStatus().error != GameProtocol::Error::Ok;
}

void CrusadeTransitionBattleScene::HideOut()
{
    // The fade goes on after onEnter has shown the disconnect dialog. Without this check its end
    // would turn Disconnected back into Waiting.
    if (m_state != State::Leaving)
        return;
    m_state = State::Waiting;
    if (outgoing())
        outgoing()->setVisible(false);
    TellOfSwitch(outgoing());
    if (HasNetworkError())
        ShowDisconnect();
    else if (!TryShow())
        scheduleUpdate();
}

void CrusadeTransitionBattleScene::update(float elapsed)
{
    // Updates may still come after the wait has ended; they must not start a second fade or
    // dialog.
    if (m_state != State::Waiting)
        return;
    if (HasNetworkError() || m_timeLeft < 0)
        return ShowDisconnect();
    m_timeLeft -= elapsed;
    TryShow();
}

bool CrusadeTransitionBattleScene::TryShow()
{
    if (Voyage().IsCommitting())
        return false;
    m_state = State::Arriving;
    TellOfSwitch(incoming());
    incoming()->setVisible(true);
    // HideOut may call this from the last step of the fade to black, so that sequence is dropped
    // before the opposite one starts.
    m_cover->stopAllActions();
    m_cover->runAction(Sequence::create(FadeOut::create(duration() / 2), Call::create([this] { Finish(); })));
    return true;
}

/// In the next frame: the fade is still running its actions.
void CrusadeTransitionBattleScene::Finish()
{
    scheduleOnce([this](float) { finish(); }, 0, "setNewScene");
}

/// Only the way over the splash screen is left.
void CrusadeTransitionBattleScene::ShowDisconnect()
{
    m_state = State::Disconnected;
    Director::instance().setInputEnabled(true);
    auto* dialog = DisconnectedDialog::CreateForMessage(tr("M_NETWORK_ERROR"));
    if (!dialog)
        return;
    dialog->SetCallback([] {
        Director::instance().replaceScene(SplashScene::create(false));
        gc()->Recover(true);
    });
    // Above the cover, which lies at 2 and may be black by now.
    addChild(dialog, 3);
}
