#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuilderDialogController.h"
#include "game_logic/village/HomeMapController.h"

std::shared_ptr<GameCore::Map> GameController::GetHomeMap() const
{
    return Home().GetHomeMap();
}

void GameController::GotBuildingsInfo(const std::string&, const JsonValue& answer)
{
    Home().GotBuildingsInfo(answer);
    UpdateGui();
    Sl::Get<BuilderDialogController>()->ProcessDelayedActions();
}

void GameController::StartBuilding(int typeId, int clientId, int x, int y, bool instant)
{
    Home().StartBuilding(typeId, clientId, x, y, instant);
    UpdateGui();
}

void GameController::BuildStarted(int serverId, int clientId)
{
    LoggerDoLog(ILogger::Debug, "GameController", "build started, temp id %i, new id %i", clientId, serverId);
    Home().ReplaceBuildingId(serverId, clientId);
}

void GameController::CollectResourceFromBuilding(int buildingId)
{
    if (Sl::Get<OnlineAssaultManager>()->IsOnlineAssaultInProgress())
        m_signals.resourceCollectionLocked.Call();
    else
        Home().MassCollectResourcesFromBuilding(buildingId);
}

int GameController::GetLastFarmedBuildingId() const
{
    return Home().GetLastFarmedBuildingId();
}

/// The stock has had these since the tap, and the state that follows this answer settles what is left to differ.
void GameController::ResourceCollected(int, const ResourceMap& resources)
{
    for (const auto& [resourceId, amount] : resources)
        Perks().OnFarmResource(resourceId, amount);
    UpdateGui();
}
