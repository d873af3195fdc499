/*
 * Lets the player arrange a layout in the editor, on top of the touch handling of the base class.
 * Moves, new buildings and stashed ones are reported to the TownEditManager, which init also
 * listens to for commands on the whole layout or a group. A building from the stash first exists
 * as a temporary selection with a bubble, and BuildTempBuilding takes it out of the stash and puts
 * it on the map. Changes to the map and records in the manager have to be made in pairs, or the
 * two drift apart.
 */
#include "map_layers/editor/TownEditMapLayer.h"

#include "common/utils/SoundHelper.h"
#include "engine/input/Touch.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "utils/EventBus.h"

using namespace engine;

namespace
{
// Turns what may not be edited into null, so touch and selection treat it as no building at all.
const GameBuilding* IfEditable(const GameBuilding* building)
{
    return building && TownEditManager::IsEditable(*building) ? building : nullptr;
}

void RecordMove(const GameBuilding& building)
{
    Editor().InsertBuilding(building.GetServerId(), building.GetIsoPos());
}
} // namespace

TownEditMapLayer* TownEditMapLayer::create()
{
    return make<TownEditMapLayer>();
}

TownEditMapLayer::TownEditMapLayer() : CustomizableMapLayer(std::make_shared<CompositeViewFactoryTownEdit>()) {}

bool TownEditMapLayer::init()
{
    if (!CustomizableMapLayer::init(Editor().GetEditVillageInfo().map))
        return false;
    InitMoveNodes();
    AddDecorVisuals(*m_map, MapEnviromentManager::GetStartMapId());
    // The layer works without the bubble, which is why its users test the pointer.
    if ((m_editOverlay = EditOverlayGameObjectView::create(this)))
        GetLayer(MapZOrder::Overlays)->addChild(m_editOverlay);

    // The handlers capture the layer, so the connections are kept with it in m_connections.
    const auto listen = [this](Connectable<>& signal, auto method) {
        m_connections.AddConnection(signal.Connect([this, method] { (this->*method)(); }));
    };
    listen(Editor().GetStashAllSignal(), &TownEditMapLayer::OnStashAll);
    listen(Editor().GetSelectGroupSignal(), &TownEditMapLayer::SelectGroup);
    listen(Editor().GetRotateGroupSignal(), &TownEditMapLayer::RotateGroup);
    listen(Editor().SaveVillageSignal(), &TownEditMapLayer::CleanTempObjects);
    listen(EventBus::Instance()->m_recovered, &TownEditMapLayer::CleanTempObjects);
    return true;
}

// The selection and its bubble

const GameBuilding* TownEditMapLayer::GetBuildingFromTouch(const Touch* touch) const
{
    return IfEditable(CustomizableMapLayer::GetBuildingFromTouch(touch));
}

const GameBuilding* TownEditMapLayer::GetBuildingBySprite(const Touch* touch) const
{
    return IfEditable(CustomizableMapLayer::GetBuildingBySprite(touch));
}

void TownEditMapLayer::SelectBuilding(const GameBuilding* building)
{
    // A building that may not be edited arrives as null and so clears the selection. The bubble is
    // shown by the resulting state, not by the argument.
    CustomizableMapLayer::SelectBuilding(IfEditable(building));
    if (m_mapState.selected)
        ShowOverlay(false);
}

void TownEditMapLayer::CleanTempObjects()
{
    if (m_editOverlay)
        m_editOverlay->Hide();
    CustomizableMapLayer::CleanTempObjects();
}

void TownEditMapLayer::ShowOverlay(bool isNew)
{
    if (m_editOverlay)
        m_editOverlay->Select(isNew);
    PlaceOverlay();
}

void TownEditMapLayer::PlaceOverlay()
{
    // The view is missing without a single selection, for instance with a group. The selection is
    // dereferenced only after this test.
    GameObjectView* picture = m_mapState.selectedView ? m_mapState.selectedView->GetObjectView() : nullptr;
    if (!m_editOverlay || !picture)
        return;
    const GameBuilding& selected = *m_mapState.selected;
    m_editOverlay->PlaceView(selected.GetIsoPos(), selected.GetIsoSize());
    // The height of the health bar puts the bubble above the picture. Level 0 is looked up as
    // level 1.
    m_editOverlay->setPosition(picture->position() +
                               Vec2(0, picture->GetHpBarPosition(std::max(selected.GetLevel(), 1)).y));
}

void TownEditMapLayer::ShowPopupMenu(const GameBuilding* building)
{
    Editor().ShowPopupMenu(building);
}

void TownEditMapLayer::HidePopupMenu()
{
    Editor().HidePopupMenu();
}

// Moving

void TownEditMapLayer::OnSelectedMoved()
{
    CustomizableMapLayer::OnSelectedMoved();
    PlaceOverlay();
}

// A swap reports only the partner, so the linked building is recorded here too. Both already have
// their new cells by then.
void TownEditMapLayer::OnBuildingChanged(const GameBuilding* building)
{
    RecordMove(*building);
    if (IsSwapInProgress())
        RecordMove(*m_mapState.linked);
}

void TownEditMapLayer::OnGroupChanged()
{
    // The group holds copies, but the manager needs the ids and cells of the originals. A copy
    // without an original is passed over.
    for (const auto& copy : m_mapState.group->GetBuildings())
        if (const GameBuilding* wall = m_mapState.group->GetBuildingOriginal(copy.get()))
            RecordMove(*wall);
}

// Out of the stash

bool TownEditMapLayer::CheckIsTouchEmpty()
{
    // With nothing selected on the map and something chosen in the stash, the touch sets that
    // building down. False then keeps the touch from counting as one on empty ground.
    if (m_mapState.mode != InteractionMode::None || !Editor().GetSelectedStashInfo())
        return true;
    AddBuildingGizmo(CellOf(*m_mapState.touch));
    return false;
}

void TownEditMapLayer::AddBuildingGizmo(Vec2 cell)
{
    std::shared_ptr<GameBuilding> building = Editor().GetSelectedStashBuilding();
    if (!building)
        return;
    // Near the edge the cell is pulled in until the whole building fits.
    Isometry::ClampIsoPos(cell, int(building->GetIsoSize().width), int(building->GetIsoSize().height));
    building->SetIsoPos(cell);
    SelectNewBuilding(std::move(building));
    if (m_mapState.selectedView)
        m_mapState.selectedView->UpdateState(*m_mapState.selected);
    ShowOverlay(true);
}

void TownEditMapLayer::BuildTempBuilding()
{
    if (m_mapState.mode != InteractionMode::NewBuilding)
        return;
    if (Editor().GetStash().empty()) // another finger has discarded the layout
        return CleanTempObjects();
    // Holds the building through CleanTempObjects, which drops the selection, until the map has
    // it.
    const std::shared_ptr<GameBuilding> building = m_mapState.selected;
    // The placement is tested first, so that a refused building is not taken out of the stash.
    // After a refusal it stays selected and can be moved on.
    if (!m_mapState.placementValid || !Editor().PopObject(building->GetBuildingInfo()))
        return gc()->AddNotification(tr("T_CANT_PLACE_BUILDING_THERE"));

    SoundHelper::GetDension()->PlaySound("sound/ConstructionStart.mp3");
    // The temporary selection has to go before the same building enters the map as a real one.
    CleanTempObjects();
    m_map->AddObject(building);
    RecordMove(*building);

    const TownEditManager::StashInfo* next = Editor().GetSelectedStashInfo();
    // Asked after PopObject, so this is what remains chosen in the stash. The line goes on only
    // from wall to wall.
    if (const Vec2 cell = building->GetIsoPos(); building->IsWall() && next && next->typeId == BuildingTypes::c_wall)
    {
        // Walls at (5, 5) and then (6, 5) suggest (7, 5); the diagonal from (4, 4) to (5, 5) gives
        // 5.71, rounded to (6, 6). The first wall has no direction yet, so the next goes one cell
        // along y.
        AddBuildingGizmo(m_wallLine.Continue(cell).value_or(cell + Vec2(0, 1)));
        FollowSelection();
    }
}

// Into the stash

void TownEditMapLayer::RemoveBuilding()
{
    if (m_mapState.mode != InteractionMode::Selected)
        return;
    // The building's info is read before the building leaves the map.
    Editor().StashObject(m_mapState.linked->GetBuildingInfo());
    m_map->RemoveObject(m_mapState.linked);
}

void TownEditMapLayer::OnStashAll()
{
    // The selection goes first, so that it cannot refer to a building removed below.
    CleanTempObjects();
    GameCore::Map::BuildingList buildings;
    // Records without a building on the map are skipped and not stashed. The rest are gathered and
    // removed together after the loop.
    for (const auto& [id, record] : Editor().GetEditVillageInfo().buildings)
        if (const GameBuilding* building = m_map->GetBuildingByServerId(id))
        {
            Editor().StashObject(record);
            buildings.push_back(building);
        }
    m_map->RemoveBuildings(buildings);
}
