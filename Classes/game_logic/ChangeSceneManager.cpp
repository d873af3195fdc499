/*
 * Replaces the running scene, and goes home either at once or by way of a sync with the server.
 */
#include "game_logic/ChangeSceneManager.h"

#include "common/utils/Logger.h"
#include "engine/scene/Director.h"
#include "game_logic/GameController.h"
#include "map_layers/HomeScene.h"
#include "utils/EventBus.h"

bool ChangeSceneManager::TransitToScene(engine::Scene* scene)
{
    LoggerDoLog(ILogger::Critical, "ChangeSceneManager", "ChangeSceneManager::TransitToScene");
    engine::Director::instance().replaceScene(scene);
    return true;
}

bool ChangeSceneManager::TransitToHome(bool, bool, bool syncFirst)
{
    // A sync that answers false has started no full reload, so the way home goes on below.
    if (syncFirst && gc()->RequestServerDataSync(false, true))
        return true; // the recovery leads home

    LoggerDoLog(ILogger::Critical, "GameController", "GameController::TransitToHome");
    EventBus::Instance()->m_screenChanged.Call("Home");
    return TransitToScene(HomeScene::create());
}
