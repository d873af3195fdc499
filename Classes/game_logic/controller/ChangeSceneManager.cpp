#include "game_logic/controller/ChangeSceneManager.h"

#include "common/utils/Logger.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/Wiring.h"
#include "map_layers/HomeScene.h"
#include "map_layers/IGameScene.h"
#include "map_layers/QXTransitionScene.h"
#include "utils/EventBus.h"

namespace
{
constexpr float c_fadeTime = 1; // seconds
}

bool ChangeSceneManager::TransitToScene(engine::Scene* scene, bool instant)
{
    if (m_isTransitionInProgress)
        return false;

    LoggerDoLog(ILogger::Critical, "ChangeSceneManager", "ChangeSceneManager::TransitToScene");
    m_isGoingHome = dynamic_cast<HomeScene*>(scene) != nullptr;
    if (!instant)
        scene = QXTransitionScene::create(c_fadeTime, scene);
    else if (auto* gameScene = dynamic_cast<IGameScene*>(scene))
        gameScene->TransitionSceneSwitch();
    engine::Director::instance().replaceScene(scene);
    return true;
}

bool ChangeSceneManager::CheckNotWaitingForData() const
{
    if (m_waitingForData)
        gc()->AddNotification(tr("T_WAIT"));
    return !m_waitingForData;
}

bool ChangeSceneManager::StartBastion(int fairId, bool forPremium)
{
    if (!CheckNotWaitingForData())
        return false;
    // TODO(BattleScene): show the waiting window; the answer (OnStartMission) ends the wait and opens the battle.
    m_waitingForData = true;
    gc()->GetNetworkGame()->RpcStartBastion(fairId, forPremium);
    return true;
}

bool ChangeSceneManager::TransitToHome(bool instant, bool, bool syncFirst)
{
    if (m_isTransitionInProgress && m_isGoingHome)
        return true;
    if (syncFirst && gc()->RequestServerDataSync(false, true))
        return true; // the recovery leads home

    LoggerDoLog(ILogger::Critical, "GameController", "GameController::TransitToHome");
    EventBus::Instance()->m_screenChanged.Call("Home");
    return TransitToScene(HomeScene::create(), instant);
}

GAME_MANAGER(ChangeSceneManager);
