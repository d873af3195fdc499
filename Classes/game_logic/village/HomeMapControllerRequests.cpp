#include "common/utils/Logger.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "top_event/TopEventManager.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr const char* c_category = "HomeMapController";

/// Queues a call, and after it the question what has changed.
void Send(GameProtocol& protocol, const char* name, const Args& args, const char* ident = nullptr)
{
    protocol.AddRequestToBatch(args, ident ? ident : name, name, false);
    protocol.AddStateRequest();
}

void PayForClearing(const GameBuilding& region, bool instant)
{
    ResourceMap cost;
    int price = 0;
    int64_t time = 0;
    Shop().GetCleanRegionResources(&region, cost, price, time);
    Resources().RemoveResources(instant ? ResourceMap{{c_resourceStarMoney, price}} : cost);
}

Args Position(int serverId, int x, int y)
{
    return {{"id", serverId}, {"x", x}, {"y", y}, {"flip", false}};
}
} // namespace

void HomeMapController::StartBuilding(int typeId, int temporaryId, int x, int y, bool instant)
{
    const Args args{{"typeId", typeId},        {"x", x},        {"y", y},
                    {"clientId", temporaryId}, {"flip", false}, {"instant", instant}};
    m_started[temporaryId] = m_protocol->GetNextCall();
    m_protocol->AddRequestToBatch(args, "build", "startBuilding", false);
    Resources().RemoveResources(Shop().GetBuyBuildingCost(typeId));
    if (typeId == BuildingTypes::c_wall)
    {
        AddWall(temporaryId, x, y);
        Perks().OnUpdateBuilding(typeId);
        return;
    }

    m_protocol->AddStateRequest();
    if (TopEventManager& event = TopEvent();
        typeId == event.GetEventBuildingId() && event.GetEventBuildingExpireTimestamp() <= 0)
    {
        RpcRequestBuildings();
        event.GetTopEvent(false);
    }
    Buildings().ApplyConstructingBuildingEffects(typeId);
}

void HomeMapController::AddWall(int temporaryId, int x, int y)
{
    const std::shared_ptr<GameBuilding> wall = GameBuildingsFactoryHome::CreateBuildingPtr(BuildingTypes::c_wall);
    if (!wall)
        return;
    BuildingInfo record;
    record.FillWallInfo(x, y);
    record.SetId(temporaryId);
    Buildings().ApplyBuildingEffects(record, true);
    m_map->SetBuildingInfo(wall.get(), record);
    LoggerDoLog(ILogger::Debug, c_category, "add wall id %i", temporaryId);
    m_map->AddObject(wall);
}

void HomeMapController::UpgradeBuilding(const GameBuilding* building, int costAlternative, bool instant,
                                        int consumableId)
{
    Args args{{"buildingId", building->GetServerId()}};
    if (costAlternative > 0)
        JsonHelperWrite::AddInt(args, "alternativeCost", costAlternative);
    if (instant)
        JsonHelperWrite::AddBool(args, "instant", true);
    if (consumableId > 0)
    {
        JsonHelperWrite::AddInt(args, "useConsumable", consumableId);
        Consumables().OnConsumableUsed(consumableId, building->GetServerId());
        Accelerated(building->GetServerId());
    }
    KeepUntilAnswered(building->GetServerId());
    Send(*m_protocol, "upgradeBuilding", args, "upgrade");
    if (consumableId <= 0)
        Resources().RemoveResources(Shop().GetUpgradeBuildingCost(building, costAlternative));
}

void HomeMapController::MoveBuilding(int serverId, int x, int y)
{
    KeepUntilAnswered(serverId);
    Send(*m_protocol, "moveBuilding", Position(serverId, x, y));
    Buildings().ApplyBuildingsBoosts();
}

void HomeMapController::SwapBuildings(int firstId, int secondId)
{
    KeepUntilAnswered(firstId);
    KeepUntilAnswered(secondId);
    Send(*m_protocol, "swapBuilding", {{"buildingId1", firstId}, {"buildingId2", secondId}});
    Buildings().ApplyBuildingsBoosts();
}

void HomeMapController::MoveBuildings(const GameCore::Map::BuildingList& buildings)
{
    JVal positions(rapidjson::kArrayType);
    for (const GameBuilding* building : buildings)
    {
        if (!building)
            continue;
        KeepUntilAnswered(building->GetServerId());
        JsonHelperWrite::PushBack(
            positions, Position(building->GetServerId(), int(building->GetIsoPos().x), int(building->GetIsoPos().y)));
    }
    if (positions.Empty())
        return;
    m_protocol->AddRequestToBatch(Args{{"positions", std::move(positions)}}, "villageLayoutSave", "villageLayoutSave",
                                  false);
    Buildings().ApplyBuildingsBoosts();
}

void HomeMapController::DestroyBuilding(const GameBuilding* region, bool instant)
{
    if (!region)
        return LoggerDoLog(ILogger::Critical, c_category, "DestroyBuilding(nullptr)");
    LoggerDoLog(ILogger::Info, c_category, "DestroyBuilding id=%d serverId=%d instant=%d", region->GetTypeId(),
                region->GetServerId(), instant);
    if (Buildings().CanCleanRegion(region->GetBuildingInfo()) != BuildingManager::CleanNow)
        return;
    Send(*m_protocol, "destructBuilding", {{"buildingId", region->GetServerId()}, {"instant", instant}});
    PayForClearing(*region, instant);
}

void HomeMapController::AccelerateBuildingDestroy(const GameBuilding* region)
{
    if (!region)
        return LoggerDoLog(ILogger::Critical, "AccelerateBuildingDestroy", "DestroyBuilding(nullptr)");
    LoggerDoLog(ILogger::Info, c_category, "AccelerateBuildingDestroy id=%d serverId=%d", region->GetTypeId(),
                region->GetServerId());
    Send(*m_protocol, "accelerateBuildingDestroy", {{"buildingId", region->GetServerId()}});
    PayForClearing(*region, true);
}
