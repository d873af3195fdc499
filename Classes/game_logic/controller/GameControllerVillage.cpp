#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuilderDialogController.h"
#include "game_logic/village/HomeMapController.h"

std::shared_ptr<GameCore::Map> GameController::GetHomeMap() const
{
    return Sl::Get<HomeMapController>()->GetHomeMap();
}

void GameController::GotBuildingsInfo(const std::string& ident, const JsonValue& answer)
{
    Sl::Get<HomeMapController>()->GotBuildingsInfo(ident, answer);
    UpdateGui();
    Sl::Get<BuilderDialogController>()->ProcessDelayedActions();
}

void GameController::StartBuilding(int typeId, int clientId, int x, int y, bool instant)
{
    Sl::Get<HomeMapController>()->StartBuilding(typeId, clientId, x, y, instant);
    UpdateGui();
}

void GameController::BuildStarted(int serverId, int clientId)
{
    LoggerDoLog(ILogger::Debug, "GameController", "build started, temp id %i, new id %i", clientId, serverId);
    Sl::Get<HomeMapController>()->ReplaceBuildingId(serverId, clientId);
}

void GameController::CollectResourceFromBuilding(int buildingId)
{
    if (Sl::Get<OnlineAssaultManager>()->IsOnlineAssaultInProgress())
        m_signals.resourceCollectionLocked.Call();
    else
        Sl::Get<HomeMapController>()->MassCollectResourcesFromBuilding(buildingId);
}

int GameController::GetLastFarmedBuildingId() const
{
    return Sl::Get<HomeMapController>()->GetLastFarmedBuildingId();
}

/// The stock has had these since the tap, and the state that follows this answer settles what is left to differ.
void GameController::ResourceCollected(int, const ResourceMap& resources)
{
    for (const auto& [resourceId, amount] : resources)
        Sl::Get<PerksManager>()->OnFarmResource(resourceId, amount);
    UpdateGui();
}
