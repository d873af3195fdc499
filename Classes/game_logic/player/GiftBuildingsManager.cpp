/*
 * Farms gift buildings and passes on news of their event. A notice of the event is sent on as the
 * promo signal and also schedules a state request. FarmBuilding marks the building locally and
 * batches the farm request; the answer comes to OnBuildingFarmed, which sends the gifts it holds
 * out through the farm signal.
 */
#include "game_logic/player/GiftBuildingsManager.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"

namespace
{
constexpr const char* c_promoType = "giftBuilding";
constexpr const char* c_farmIdent = "farm_temp_building";
} // namespace

GiftBuildingsManager::GiftBuildingsManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_farmIdent, this, &GiftBuildingsManager::OnBuildingFarmed);
    m_promoConnection = IPromoEvents::Get().GetNotifySignal().Connect([this](int, const std::string& type) {
        constexpr int c_slack = 3; // seconds by which the server's clock may be behind
        if (type != c_promoType)
            return;
        m_promoSignal.Call();
        // With a server clock that is behind, a request sent at once could be answered as if the
        // event had not changed yet.
        m_newEvent.Schedule([this] { m_protocol->AddStateRequest(); },
                            gc()->GetTime(c_slack)); // opened ones go with it
    });
}

int64_t GiftBuildingsManager::GetDueDate() const
{
    const EventScheduleInfo* event = IPromoEvents::Get().GetCurrentEvent(c_promoType);
    return event ? event->end : 0;
}

bool GiftBuildingsManager::IsGiftBuilding(int typeId)
{
    return GameBuildingHelpers::BuildingTypeHasClass(typeId, Lib::Buildings::Class::Gift);
}

bool GiftBuildingsManager::IsGiftBuilding(const GameBuilding* building)
{
    return building && IsGiftBuilding(building->GetTypeId());
}

bool GiftBuildingsManager::IsGiftBuildingType(const Lib::Buildings::Type* type)
{
    return type && type->buildingClass() == Lib::Buildings::Class::Gift;
}

bool GiftBuildingsManager::IsBuildingFarmed(const GameBuilding* building)
{
    // The volume serves as a flag here: FarmBuilding sets it to 1, and anything above 0 means the
    // gift was taken.
    return building && building->GetBuildingInfo().GetVolume() > 0;
}

void GiftBuildingsManager::FarmBuilding(int serverId)
{
    const auto map = gc()->GetHomeMap();
    // The local mark is optional: without a map or the building on it, the request still goes out.
    if (GameBuilding* building = map ? map->GetBuildingByServerId(serverId) : nullptr)
        building->GetBuildingInfo().SetVolume(1);
    m_protocol->AddRequestToBatch(Args{{"buildingId", serverId}}, c_farmIdent, "farmGiftBuilding", false);
    m_protocol->AddStateRequest();
}

void GiftBuildingsManager::OnBuildingFarmed(const JsonValue& answer)
{
    std::vector<Gift> gifts;
    ReadRewardData(answer, "reward", gifts, true);
    // Listeners are called even after a refusal, so they must cope with an empty list.
    if (gifts.empty())
        m_protocol->ReportRefusal();
    m_farmSignal.Call(gifts);
}

GAME_MANAGER(GiftBuildingsManager);
