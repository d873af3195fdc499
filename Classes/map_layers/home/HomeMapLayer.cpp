/*
 * Links the village map on screen to the controllers behind it. init registers the layer and
 * subscribes to the game's signals; the overridden hooks then report moves, swaps and removals to
 * the home controller. A new building runs through three steps that share m_mapState:
 * AddBuildingGizmo makes it and selects it, a signal from the home controller leads to
 * BuildTempObject, which starts its construction, and after a wall ProposeNextWall goes back to
 * the first step with cells beside it.
 */
#include "map_layers/home/HomeMapLayer.h"

#include "ads/AdController.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/BuyResourceDialog.h"
#include "dialogs/vorlaith/shop/CompleteBuilderDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using GameCore::Map;

namespace
{
bool IsRegion(const GameBuilding& building)
{
    return GameBuildingHelpers::BuildingHasClass(building, Lib::Buildings::Class::Region);
}

void AnnounceMove(int typeId)
{
    EventBus::Instance()->m_buildingsMoved.Call();
    Perks().OnUpdateBuilding(typeId);
}
} // namespace

HomeMapLayer* HomeMapLayer::createWithMap(const std::shared_ptr<Map>& map)
{
    return make<HomeMapLayer>(map);
}

HomeMapLayer::HomeMapLayer() : CustomizableMapLayer(std::make_shared<CompositeViewFactoryHome>())
{
    LoggerDoLog(ILogger::Info, "HomeMapLayer", "HomeMapLayer::HomeMapLayer");
}

HomeMapLayer::~HomeMapLayer()
{
    LoggerDoLog(ILogger::Info, "HomeMapLayer", "HomeMapLayer::~HomeMapLayer");
    // A newer layer may have registered itself before this one is destroyed, so the pointer is
    // cleared only while it still names this layer.
    if (gc() && gc()->GetHomeMapLayer() == this)
        gc()->SetHomeMapLayer(nullptr);
}

bool HomeMapLayer::init(const std::shared_ptr<Map>& map)
{
    // Comes before the base class's init, so the controller already knows this layer while the
    // rest is set up. The destructor takes the registration back.
    gc()->SetHomeMapLayer(this);
    if (!CustomizableMapLayer::init(map))
        return false;
    InitMoveNodes();
    InitTutorialNodes();
    Home().ResetUnits();
    ListenToGame();
    ShowDecor(*map);
    return true;
}

void HomeMapLayer::ListenToGame()
{
    // The slots capture this and must not outlive the layer, so each connection is handed to
    // m_connections. A new subscription here should go through this helper too.
    const auto listen = [this](auto& signal, auto slot) { m_connections.AddConnection(signal.Connect(slot)); };
    listen(EventBus::Instance()->m_selectBuilding, [this](GameBuilding* building) { ExecuteSelection(building); });
    listen(EventBus::Instance()->m_recovered, [this] { CleanTempObjects(); });
    listen(EventBus::Instance()->m_buildingUpdated, [this](const GameBuilding* building) {
        // The two flags are equal exactly when the state has flipped since the menu was made. A
        // menu opened on a site stores true; when the building is completed, true == true opens
        // the menu again and stores false, so later updates of the finished building leave it
        // alone.
        if (building == m_mapState.linked && building->GetBuildingInfo().IsCompleted() == m_isMenuOfSite)
            ShowPopupMenu(building); // the finished building may have another kind of menu
    });
    listen(Dialogs().GetDialogPushedSignal(), [this](CCBLayer* dialog) { OnDialogPushed(dialog); });
    listen(Sl::Get<GuiSignals>()->m_lookAtCell, [this](const Vec2& cell) { LookAtIso(cell); });
    listen(Sl::Get<GuiSignals>()->m_lookAtPortal,
           [this](float delay) { scheduleOnce([this](float) { LookAtPortal(); }, delay, "LookAtPortal"); });
    listen(Home().GetBuildTempSignal(), [this](bool instant) { BuildTempObject(instant); });
    listen(Home().GetCleanTempObjectsSignal(), [this] { CleanTempObjects(); });
    listen(Home().GetUpdateDecorsSignal(), [this](const std::shared_ptr<Map>& map) { ShowDecor(*map); });
    listen(TopEvent().GetUpgradeSignal(), [] { TopEvent().UpdateBuildingState(); });
}

void HomeMapLayer::update(float elapsed)
{
    CustomizableMapLayer::update(elapsed);
    // Done after the base update and repeated in every frame in which a landmark is selected.
    // CanMoveBuilding refuses the same range of type ids.
    if (m_mapState.selected && m_mapState.selected->GetTypeId() >= BuildingTypes::c_firstLandmark)
        HideBound();
    Home().UpdateCitizens(elapsed);
}

void HomeMapLayer::ObjectStateChanged(const GameObject& object)
{
    CustomizableMapLayer::ObjectStateChanged(object);
    if (const GameBuilding* building = AsBuilding(object))
        Home().StaffChanged(*building);
}

void HomeMapLayer::UnitRemoving(const GameObject& unit)
{
    Home().UnitRemoving(unit);
}

void HomeMapLayer::ObjectRemoving(const GameObject& object)
{
    CustomizableMapLayer::ObjectRemoving(object);
    // The callback captures the layer but not the object, which may be gone by the time it runs.
    if (AsBuilding(object) && IsRegion(*AsBuilding(object))) // its trees go once its cells are free
        scheduleOnce([this](float) { ShowDecor(*m_map); }, 0, "ShowDecor");
}

void HomeMapLayer::ShowDecor(const Map& map)
{
    AddDecorVisuals(map, MapEnviromentManager::GetStartMapId());
}

// The selection

MapLayerObjectSelector HomeMapLayer::CreateSelector(const GameBuilding& building)
{
    return CreateHomeSelector(building, *this);
}

void HomeMapLayer::ShowPopupMenu(const GameBuilding* building)
{
    // Remembered for the m_buildingUpdated slot, which compares it with the building's later state
    // to see whether this menu is out of date.
    m_isMenuOfSite = !building->GetBuildingInfo().IsCompleted();
    Sl::Get<GuiSignals>()->m_showPopupMenu.Call(building);
}

void HomeMapLayer::HidePopupMenu()
{
    Sl::Get<GuiSignals>()->m_hidePopupMenu.Call();
}

void HomeMapLayer::OnBuildingTouch(const GameBuilding* building)
{
    if (building && building->GetTypeId() == Ad::c_rubyChestType)
        Ad::Controller()->SetRubyPlacement(Ad::Placement::RubyChest);
}

/// Ends the selection when a window opens, unless that asks something on the way to a purchase.
void HomeMapLayer::OnDialogPushed(const CCBLayer* dialog)
{
    // The casts also accept classes derived from these three, so such a window keeps the selection
    // as well.
    if (!dynamic_cast<const SmallDialog*>(dialog) && !dynamic_cast<const BuyResourceDialog*>(dialog) &&
        !dynamic_cast<const CompleteBuilderDialog*>(dialog))
        CleanTempObjects();
}

// Moving

bool HomeMapLayer::CanMoveBuilding(const GameBuilding& building) const
{
    return AreArrowsAllowed() && building.GetTypeId() < BuildingTypes::c_firstLandmark && !IsRegion(building);
}

void HomeMapLayer::OnBuildingChanged(const GameBuilding* building)
{
    // In a swap the linked building is the other partner, and the two ids are enough. Otherwise
    // the cell sent is the one the building holds now, cut to whole numbers.
    if (IsSwapInProgress())
        Home().SwapBuildings(building->GetServerId(), m_mapState.linked->GetServerId());
    else
        Home().MoveBuilding(building->GetServerId(), int(building->GetIsoPos().x), int(building->GetIsoPos().y));
    AnnounceMove(building->GetTypeId());
}

void HomeMapLayer::OnGroupChanged()
{
    // The group works on copies, while the controller is given the originals. A copy without an
    // original is left out. The whole group goes in one call and is announced once, under its
    // common type.
    Map::BuildingList walls;
    for (const auto& copy : m_mapState.group->GetBuildings())
        if (const GameBuilding* wall = m_mapState.group->GetBuildingOriginal(copy.get()))
            walls.push_back(wall);
    Home().MoveBuildings(walls);
    AnnounceMove(m_mapState.group->GetTypeId());
}

// New buildings

GameBuilding* HomeMapLayer::AddBuildingGizmo(int typeId)
{
    // Without a free place the cell under the current camera position is used. It need not be
    // free: the other overload clamps it, tests it and shows the building even if it fails.
    Vec2 cell = m_map->GetBuildPlace(typeId, GetHighlight());
    if (cell == Map::c_nowhere)
        cell = Isometry::IsoPositionFor(IsoOfCurrentPos());
    GameBuilding* building = AddBuildingGizmo(typeId, {cell});
    if (!building)
        return nullptr;

    // The camera stays unless the building is over a third of the width or a quarter of the height
    // away. With a content size of 1200 by 800 that means more than 400 sideways or 200
    // vertically.
    const Vec2 way = position() - PositionOfIso(building->GetIsoPos());
    if (std::abs(way.x) > contentSize().width / 3 || std::abs(way.y) > contentSize().height / 4)
        LookAtIsoAction(building->GetIsoPos(), 0);
    return building;
}

// Tries the candidates in order, then any free place the map can name. If that fails too, the
// building is still selected, on the last cell tried, and BuildTempObject refuses it until the
// placement is valid.
GameBuilding* HomeMapLayer::AddBuildingGizmo(int typeId, const std::vector<Vec2>& candidates)
{
    const std::shared_ptr<GameBuilding> building = GameBuildingsFactoryHome::CreateBuildingPtr(typeId);
    if (!building)
        return nullptr;
    // A provisional id; BuildTempObject asks for a fresh one when the player confirms. The level
    // of 1 set below is also just for the preview and goes to 0 there.
    building->SetServerId(m_map->GetNextIdForRealBuilding());
    building->GetBuildingInfo().SetTypeId(typeId);
    building->GetBuildingInfo().SetLevel(1);

    // Testing a cell also moves the building there. Since none_of stops at the first success, the
    // building is left standing on the cell that passed.
    const auto tryCell = [&](Vec2 cell) {
        Isometry::ClampIsoPos(cell, int(building->GetIsoSize().width), int(building->GetIsoSize().height));
        building->SetIsoPos(cell);
        return m_map->IsCorrectPosition(building.get(), nullptr, GetHighlight());
    };
    if (std::ranges::none_of(candidates, tryCell))
        if (const Vec2 free = m_map->GetBuildPlace(typeId, GetHighlight()); free != Map::c_nowhere)
            tryCell(free);

    SelectNewBuilding(building);
    ForViewNodes(m_mapState.selectedView, [](ViewNode& node) {
        RecursiveSetOpacity(&node, 0);
        node.runAction(RecursiveFadeTo::create(0.3f, 255));
    });
    return building.get();
}

void HomeMapLayer::BuildTempObject(bool instant)
{
    if (!IsInNewBuildingMode())
        return;
    // The building stays selected after the refusal, so the player can move it and confirm again.
    if (!m_mapState.placementValid)
        return gc()->AddNotification(tr("T_CANT_PLACE_BUILDING_THERE"));
    SoundHelper::GetDension()->PlaySound("sound/ConstructionStart.mp3");

    // CleanTempObjects drops the selection, so the shared pointer taken here keeps the building
    // alive through the rest of the method.
    const std::shared_ptr<GameBuilding> building = m_mapState.selected;
    const Vec2 cell = building->GetIsoPos();
    CleanTempObjects();

    building->SetServerId(m_map->GetNextIdForRealBuilding()); // the server may have added buildings meanwhile
    BuildingInfo& record = building->GetBuildingInfo();
    // Copies the server id, so it has to follow SetServerId above.
    record.SetId(building->GetServerId());
    record.SetPos(cell);
    record.SetLevel(0);
    record.SetCompleted(instant);
    GameBuildingEditor editor = m_map->ModifyBuilding(building.get());
    editor.SetIsBuilt(true);
    editor.SetInConstruction(true);
    if (!instant)
        editor.BeginUpgrade();

    if (!building->IsWall()) // the controller adds those
        m_map->AddObject(building);
    gc()->StartBuilding(building->GetTypeId(), building->GetServerId(), int(cell.x), int(cell.y), instant);
    EventBus::Instance()->m_buildingStarted.Call(building.get());
    // Asked after this wall has been started. Once no more walls are allowed, the chain of
    // proposals ends.
    if (building->IsWall() && Buildings().CanHaveMoreBuildings(BuildingTypes::c_wall))
        ProposeNextWall(cell);
}

void HomeMapLayer::ProposeNextWall(const Vec2& cell)
{
    // For a wall at (10, 10) these are (10, 11), (11, 10), (10, 9) and (9, 10). A cell that
    // continues the line goes in front of them, because AddBuildingGizmo takes the first that
    // fits.
    std::vector candidates = {cell + Vec2(0, 1), cell + Vec2(1, 0), cell - Vec2(0, 1), cell - Vec2(1, 0)};
    if (const std::optional<Vec2> inLine = m_wallLine.Continue(cell))
        candidates.insert(candidates.begin(), *inLine);
    if (AddBuildingGizmo(BuildingTypes::c_wall, candidates))
        FollowSelection();
}
