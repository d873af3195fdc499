#include "map_layers/visit/VisitMapLayer.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/OverlayView/SceneOverlays.h"
#include "utils/EventBus.h"

namespace
{
std::shared_ptr<CompositeViewFactory> MakeViewFactory(const UserInfo& user)
{
    auto factory = std::make_shared<CompositeViewFactoryBattle>();
    factory->SetClanInfo(user.allianceTitle, user.allianceIcon);
    return factory;
}
} // namespace

VisitMapLayer* VisitMapLayer::createWithMap(const std::shared_ptr<GameCore::Map>& map, const UserInfo& user,
                                            bool crusade)
{
    auto* layer = new VisitMapLayer(user);
    layer->autorelease();
    if (!layer->init(map))
        return nullptr;
    layer->m_connections.AddConnection(EventBus::Instance()->m_selectBuilding.Connect(
        [layer](GameBuilding* building) { layer->ExecuteSelection(building); }));
    layer->AddDecorVisuals(*map,
                           crusade ? MapEnviromentManager::GetCrusadeMapId() : MapEnviromentManager::GetStartMapId());
    if (!crusade)
        layer->AddPerksMarker(*map);
    return layer;
}

VisitMapLayer::VisitMapLayer(const UserInfo& user) : CustomizableMapLayer(MakeViewFactory(user)) {}

void VisitMapLayer::AddPerksMarker(const GameCore::Map& map)
{
    const GameBuilding* building = map.GetBuilding(VisitOverlayGameObjectView::c_perksBuildingType);
    const GameObjectView* picture = GetObjectView(building);
    if (!picture)
        return;
    auto* marker = VisitOverlayGameObjectView::create(*building, *picture);
    marker->setPosition(picture->position());
    GetLayer(MapZOrder::Overlays)->addChild(marker);
}

void VisitMapLayer::ShowPopupMenu(const GameBuilding* building)
{
    Sl::Get<GuiSignals>()->m_showPopupMenu.Call(building);
}
