#include "game_logic/controller/ChangeSceneManager.h"

#include "Crusade/raid/CrusadeTransitionBattleScene.h"
#include "Crusade/raid/CrusadeVisitScene.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "Crusade/scenes/CrusadeTransitionScene.h"
#include "common/engine_extras/DialogAtlasLoader.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/battle/WaitForBattleDialog.h"
#include "engine/scene/Director.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/perks/GuiAction.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/QXTransitionScene.h"
#include "map_layers/home/HomeScene.h"
#include "utils/EventBus.h"

using HomeSceneState = HomeMapController::HomeSceneState;

namespace
{
constexpr float c_fadeTime = 1; // seconds
}

bool ChangeSceneManager::TransitToScene(engine::Scene* scene, bool instant)
{
    if (m_isTransitionInProgress || !QX_ASSERT(scene, "No scene!"))
        return false;

    LoggerDoLog(ILogger::Critical, "ChangeSceneManager", "ChangeSceneManager::TransitToScene");
    Home().SetHomeSceneState(dynamic_cast<HomeScene*>(scene) ? HomeSceneState::Transition : HomeSceneState::Invalid);
    if (m_waitDialogActive || !instant)
        scene = QXTransitionScene::create(c_fadeTime, scene, engine::Color3B::Black, m_waitDialogActive);
    else if (auto* gameScene = dynamic_cast<IGameScene*>(scene))
        gameScene->TransitionSceneSwitch();
    engine::Director::instance().replaceScene(scene);
    return true;
}

void ChangeSceneManager::StartTransition()
{
    QX_ASSERT(!m_isTransitionInProgress, "yesss");
    m_isTransitionInProgress = true;
}

void ChangeSceneManager::EndTransition()
{
    QX_ASSERT(m_isTransitionInProgress, "naaaa");
    m_isTransitionInProgress = false;
    if (const Action start = std::exchange(m_lateStart, nullptr))
        ScheduleOnce( // the old scene has yet to go
            [start](float) {
                if (gc()->IsConnected()) // else a recovery is on its way, and nobody waits for the battle
                    start();
            },
            gc(), 0, "ChangeSceneManager:lateStart");
}

// The way home

bool ChangeSceneManager::TransitToHome(bool instant, bool animateGui, bool syncFirst)
{
    m_foolsCounter = 0;
    if (Home().GetHomeSceneState() == HomeSceneState::Transition)
        return true;
    if (m_isTransitionInProgress)
        return false;
    if (!gc()->GetLoadingManager()->IsReady() && !gc()->IsConnected())
        return true; // the loading leads home, and replaces design data that a scene made now would keep
    const bool withBuildings = !gc()->IsConnected(); // what was lost with the line may have moved them
    if (syncFirst && gc()->RequestServerDataSync(withBuildings, true))
        return true; // the recovery leads home

    LoggerDoLog(ILogger::Critical, "GameController", "GameController::TransitToHome");
    EventBus::Instance()->m_screenChanged.Call("Home");
    Armies().SetLastBattleArmy(0);
    return TransitToScene(CreateHomeScene(animateGui), instant);
}

HomeScene* ChangeSceneManager::CreateHomeScene(bool animateGui)
{
    return HomeScene::create(gc()->GetHomeMap(), animateGui);
}

bool ChangeSceneManager::TransitToHomeWithAction(std::shared_ptr<GuiAction> action)
{
    KeepAction(std::move(action));
    if (TransitToHome(false, false, true))
        return true;
    m_action = nullptr;
    return false;
}

void ChangeSceneManager::KeepAction(std::shared_ptr<GuiAction> action)
{
    QX_ASSERT(m_action == nullptr, "An action waits already");
    m_action = std::move(action);
}

void ChangeSceneManager::OnReturnHome()
{
    if (const std::shared_ptr<GuiAction> action = std::exchange(m_action, nullptr))
        action->DoAction();
}

bool ChangeSceneManager::TryReturn()
{
    const Action callback = std::exchange(m_returnCallback, nullptr);
    if (callback)
        callback();
    return bool(callback);
}

// Waiting

bool ChangeSceneManager::CheckNotWaitingForData() const
{
    if (m_waitingForData)
        gc()->AddNotification(tr("T_WAIT"));
    return !m_waitingForData;
}

bool ChangeSceneManager::RunActionIfNotWaitingForData(const Action& request)
{
    if (CheckNotWaitingForData())
    {
        m_waitingForData = true;
        request();
    }
    return m_waitingForData;
}

void ChangeSceneManager::WaitDialog(bool show)
{
    m_waitDialogActive = show && WaitForBattleDialog::ShowDialog();
}

// The crusade. Its transitions go to the director as they are, and leave the home scene's state alone.

bool ChangeSceneManager::GoThroughClouds(const char* screen, const char* logLine,
                                         const std::function<CrusadeTransitionScene*()>& create)
{
    if (m_isTransitionInProgress)
        return false;
    EventBus::Instance()->m_screenChanged.Call(screen);
    LoggerDoLog(ILogger::Critical, "ChangeSceneManager", "%s", logLine);
    CrusadeTransitionScene* clouds = create();
    if (clouds)
        engine::Director::instance().replaceScene(clouds);
    return clouds != nullptr;
}

bool ChangeSceneManager::OpenCrusadeMap(bool withClouds, bool animateEntry)
{
    return GoThroughClouds("Crusade", "ChangeSceneManager::CreateHomeToCrusade",
                           [=] { return CrusadeTransitionScene::CreateToCrusade(withClouds, animateEntry); });
}

bool ChangeSceneManager::OpenCrusadeVisitMap(int islandId, bool withClouds, bool animateEntry)
{
    return GoThroughClouds("CrusadeVisit", "ChangeSceneManager::CreateCrusadeToPreBattle", [=] {
        return CrusadeTransitionScene::CreateToPreBattle(islandId, withClouds, animateEntry);
    });
}

bool ChangeSceneManager::TransitFromCrusadeBattle(int islandId)
{
    if (m_isTransitionInProgress)
        return false;
    const bool toIsland = islandId > 0;
    if (!toIsland)
        DialogAtlasLoader::LoadLists("CrusadeMap0,CrusadeMap1,CrusadeGui,CrusadePng.sfli"); // no clouds wait for them
    EventBus::Instance()->m_screenChanged.Call(toIsland ? "CrusadeVisit" : "Crusade");
    engine::Scene* next = toIsland ? static_cast<engine::Scene*>(CrusadeVisitScene::Create(islandId))
                                   : static_cast<engine::Scene*>(CrusadeScene::Create());
    if (!next)
        return false;
    engine::Director::instance().replaceScene(
        CrusadeTransitionBattleScene::create(c_fadeTime, next, gc()->GetProtocol()));
    return true;
}

bool ChangeSceneManager::CrusadeToHome(std::shared_ptr<GuiAction> action)
{
    if (m_isTransitionInProgress || gc()->RequestServerDataSync(false, true))
        return false;
    m_action = std::move(action);
    return GoThroughClouds("Home", "ChangeSceneManager::CreateCrusadeToHome",
                           [] { return CrusadeTransitionScene::CreateToHome(); });
}

GAME_MANAGER(ChangeSceneManager);
