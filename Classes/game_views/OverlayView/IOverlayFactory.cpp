#include "game_logic/controller/GameController.h"
#include "game_logic/village/map/Map.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "map_layers/home/HomeMapLayer.h"
#include "utils/EventBus.h"

std::shared_ptr<IOverlayFactory> IOverlayFactory::Create(std::string_view name, int order, const JsonValue& params)
{
    for (const OverlayKinds family :
         {SceneOverlayKinds(), ProgressOverlayKinds(), TextOverlayKinds(), BubbleOverlayKinds(), HintOverlayKinds()})
    {
        const auto kind = std::ranges::find(family, name, &OverlayKind::name);
        if (kind == family.end())
            continue;
        const std::shared_ptr<IOverlayFactory> factory = kind->make(params);
        factory->m_order = order;
        return factory;
    }
    return nullptr;
}

namespace BuildingOverlayHelper
{
bool HasClass(const OverlayController& controller, GameBuildingHelpers::Classes classes)
{
    return controller.GetObject().GetType() == GameObject::Type::Building &&
           GameBuildingHelpers::BuildingHasOneOfClasses(GetBuilding(controller), classes);
}

bool HasType(const OverlayController& controller, int typeId)
{
    const GameObject& object = controller.GetObject();
    return object.GetType() == GameObject::Type::Building && object.GetTypeId() == typeId;
}

GameBuilding* FindBuilding(int serverId)
{
    return gc()->GetHomeMap()->GetBuildingByServerId(serverId);
}

void SelectBuilding(int serverId)
{
    if (GameBuilding* building = FindBuilding(serverId))
        EventBus::Instance()->m_selectBuilding.Call(building);
}

void FlyTo(const engine::Vec2& cell)
{
    if (HomeMapLayer* layer = gc()->GetHomeMapLayer())
        layer->LookAtIsoAndZoomAction(cell, layer->maxScale(), 0.5f);
}
} // namespace BuildingOverlayHelper
