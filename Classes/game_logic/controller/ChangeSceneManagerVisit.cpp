#include "common/utils/Logger.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "map_layers/visit/VisitScene.h"
#include "utils/EventBus.h"

bool ChangeSceneManager::VisitVillage(const std::string& userId, std::shared_ptr<GuiAction> onReturn)
{
    return RunActionIfNotWaitingForData([&] {
        m_visitAction = std::move(onReturn);
        gc()->GetNetworkGame()->VisitVillage(userId);
    });
}

void ChangeSceneManager::OnVisitVillage(const std::shared_ptr<UserInfo>& user, std::vector<BuildingInfo>& buildings,
                                        const std::shared_ptr<PerksInfo>& perks)
{
    m_waitingForData = false;
    if (!user || buildings.empty() || user->villageCaption.empty() || user->id.empty())
        return gc()->AddNotification(tr("T_ERROR_NOT_FOUND"));
    // The player is on his way elsewhere, or edits a layout that would be lost.
    if (m_isTransitionInProgress || Editor().GetEditVillageInfo().map)
        return;

    LoggerDoLog(ILogger::Info, "GameController", "GameController::OnVisitVillage");
    Home().ClearDestroyedBuildings();
    const auto map = std::make_shared<GameCore::Map>();
    MapController::UpdateMapBuildings(map, buildings, GameCore::Map::State::Home);
    VisitScene* scene = VisitScene::createWithMap(map, user, perks);
    if (!scene)
        return;
    EventBus::Instance()->m_screenChanged.Call("Visit");
    m_action = std::exchange(m_visitAction, nullptr);
    TransitToScene(scene, false);
    Perks().GetPerksInfoSignal().Call(perks);
}
