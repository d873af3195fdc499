/*
 * Keeps the player's selection on a village map and moves it as a copy, so that the map itself
 * changes only in CommitMove. Selecting fills m_mapState; after a change CheckPlacement decides
 * whether the copy may stand where it is, and ShowSelection, which reads that verdict, places and
 * tints the view. The map reports changes through the Object methods, where m_committing tells the
 * player's own moves from others. CleanTempObjects ends a selection and has to give the views back
 * before the state is reset.
 */
#include "map_layers/editable/CustomizableMapLayer.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Find.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "engine/input/Touch.h"
#include "engine/render/DrawNode.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameGroupView.h"
#include "game_views/ObjectView/RegionView.h"
#include "game_views/OverlayView/ObjectOverlayAspect.h"
#include "game_views/effects/DecorViews.h"
#include "map_layers/GridNode.h"
#include "map_layers/MapDrawing.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using GameCore::Map;

namespace
{
constexpr int c_liftedZ = 30000; // what is not put down yet floats above everything

// Only regions are animated by a click. The using declaration keeps the base's other Visit
// overloads visible, which the override would otherwise hide.
struct OnClickVisitor final : GameObjectViewVisitor
{
    using GameObjectViewVisitor::Visit;
    void Visit(RegionView& region) override { region.AnimateClick(); }
};

void PlayClick()
{
    SoundHelper::GetDension()->PlaySound("sound/ClickMetall.mp3");
}

void SelectOverlay(CompositeGameObjectView& view, bool selected)
{
    if (auto* overlay = view.GetComponent<ObjectOverlayAspect>())
        overlay->Select(selected);
}
} // namespace

// Leaves the selection and its mode alone, so a building can stay selected after the finger is
// gone.
void CustomizableMapLayer::MapState::ForgetTouch()
{
    touch = nullptr;
    touchKind = TouchKind::Empty;
    touchedBuilding = nullptr;
    moved = dragging = false;
}

void CustomizableMapLayer::MapState::Reset()
{
    // The assignment below goes through the members in the order of their declaration, where
    // selected comes before selectedView. Without this line the building could be destroyed while
    // its view is still held.
    selectedView = nullptr; // before its building
    *this = {};
}

CustomizableMapLayer::CustomizableMapLayer(std::shared_ptr<CompositeViewFactory> viewFactory)
    : MapLayerBase(std::move(viewFactory))
{
}

CustomizableMapLayer::~CustomizableMapLayer()
{
    // Disconnects first, so that no event can call CancelTouch on a layer that is being torn down.
    // The selection is then cleaned up while the map is still attached, because restoring the
    // views reads the map's buildings.
    m_connections.ClearConnections();
    if (!m_map)
        return;
    CustomizableMapLayer::CleanTempObjects();
    DetachMap(m_map);
}

bool CustomizableMapLayer::init(const std::shared_ptr<Map>& map)
{
    // On failure m_map stays null, which the destructor takes as a sign that there is nothing to
    // detach.
    if (!map || !MapLayerBase::init())
        return false;
    m_map = map;
    m_connections.AddConnection(EventBus::Instance()->m_recovered.Connect([this] { CancelTouch(); }));
    m_rangeVisualizer.emplace(*this);
    m_highlightVisualizer.emplace(*this, *map);
    runAction(RepeatForever::create(
        FuncAnimation::create([this](float progress) { UpdateSelectedColor(progress); }, 2 * ArrowNode::c_animTime)));

    addChild(m_gridNode = GridNode::create());
    m_gridNode->SetMap(map.get(), false);
    addChild(m_boundDrawNode = DrawNode::create());
    AttachMap(map);
    DoInitialUpdateViews();
    return true;
}

// Without this call both nodes stay null: SelectGroup then does nothing, and arrows are never
// shown.
void CustomizableMapLayer::InitMoveNodes()
{
    addChild(m_groupView = GameGroupView::create());
    addChild(m_arrowNode = ArrowNode::create(), int(MapZOrder::Effects)); // behind the buttons over a building
}

void CustomizableMapLayer::InitTutorialNodes()
{
    m_arrowsElement.Init("HomeMap", "BuildingArrows");
    m_mapScrollElement.Init("HomeMap", "MapScroll");
    m_unselectedAnchor = GuiCustomElementAnchor::create("Building", "Unselected");
}

bool CustomizableMapLayer::AreArrowsAllowed() const
{
    return m_arrowNode && m_arrowsElement.IsVisible();
}

bool CustomizableMapLayer::SetUserBackground()
{
    if (!MapLayerBase::SetUserBackground())
        return false;
    LookAtCastle(m_map->GetObjectIterator(true).get());
    return true;
}

bool CustomizableMapLayer::SetCrusadeBackground()
{
    if (!MapLayerBase::SetCrusadeBackground())
        return false;
    LookAtCastle(m_map->GetObjectIterator(true).get());
    return true;
}

void CustomizableMapLayer::AddDecorVisuals(const Map& map, const std::string& mapType)
{
    for (Node* view : std::exchange(m_decorVisuals, {}))
        view->removeFromParent();

    const auto isWild = [&](float x, float y) {
        const GameBuilding* building = map.GetBuildingAtPos(int(x), int(y));
        return building && GameBuildingHelpers::BuildingHasClass(*building, Lib::Buildings::Class::Region);
    };
    const auto liesInRegions = [&](float x, float y, int width, int height) {
        // Half a cell is taken off to land inside the last cell: a decor at x 10 with width 2 ends
        // at 11.5, which is cut to cell 11, while 12 would already be its neighbour.
        const Vec2 last(x + float(width) - 0.5f, y + float(height) - 0.5f);
        return isWild(x, y) && isWild(last.x, y) && isWild(x, last.y) && isWild(last.x, last.y);
    };
    const auto place = [this](float x, float y, const MapEnviromentManager::EnviromentInfo& kind) {
        MapDecorView* view = MapDecorView::create(kind);
        view->PlaceView({x, y}, {float(kind.width), float(kind.height)});
        GetLayer(MapZOrder::Objects)->addChild(view);
        m_decorVisuals.push_back(view);
    };
    Sl::Get<MapEnviromentManager>()->EnumerateDecorsForMap(mapType, 0, place, liesInRegions);
}

const GameObject* CustomizableMapLayer::GetBuildingObject(int typeId, int level) const
{
    return m_map->GetBuilding(typeId, level);
}

// The map's events

void CustomizableMapLayer::AddObjectViewAndOverlay(const GameObject* object)
{
    MapLayerBase::AddObjectViewAndOverlay(object);
    const GameBuilding* building = object ? AsBuilding(*object) : nullptr;
    if (!building || !QX_ASSERT(!m_selectors.contains(object), "Selector for this object exists already!"))
        return;
    if (MapLayerObjectSelector selector = CreateSelector(*building))
        m_selectors.emplace(object, std::move(selector));
}

MapLayerObjectSelector CustomizableMapLayer::CreateSelector(const GameBuilding& building)
{
    return CreateCommonSelector(building, *this);
}

void CustomizableMapLayer::ObjectAdded(const GameObject& object)
{
    MapLayerBase::ObjectAdded(object);
    if (AsBuilding(object))
        CellsChanged();
}

void CustomizableMapLayer::ObjectMoved(const GameObject& object)
{
    if (!AsBuilding(object))
        return MapLayerBase::ObjectMoved(object);
    // The player's own moves skip CellsChanged at the end, so the bound is redrawn here.
    if (m_committing)
        ShowBound();
    if (m_swapInProgress) // their views are on the way
        return;

    // The server has moved it. A building in the player's hand stays there; a line is none any more.
    if (!m_committing && (&object == m_swapCandidate || IsInSelection(object)))
    {
        CancelBuildingSwap();
        // A single building that isn't being dragged takes its copy along: if the map moves it
        // from (4, 4) to (8, 4), the copy goes there too and doesn't count as displaced. A dragged
        // copy keeps its cell and is checked anew below.
        if (m_mapState.group)
            CleanTempObjects();
        else if (&object == m_mapState.linked && !m_mapState.dragging)
            m_mapState.selected->SetIsoPos(object.GetIsoPos());
    }
    StopSwapMovement(object);
    if (m_views.contains(&object))
        MapLayerBase::ObjectMoved(object);
    // Comes last, so that ShowSelection decides where the selected view finally stands.
    if (!m_committing)
        CellsChanged();
}

void CustomizableMapLayer::ObjectRemoving(const GameObject& object)
{
    // The selection, the swap and the touch hold plain pointers to the object, so they let go of
    // it before the base handles the removal. A new building has no linked one and stays selected
    // here.
    if (IsInSelection(object))
        CleanTempObjects();
    if (&object == m_swapCandidate)
        CancelBuildingSwap();
    if (&object == m_mapState.touchedBuilding)
        CancelTouch();

    MapLayerBase::ObjectRemoving(object);
    // Selectors are keyed by address. A stale entry would trip the assertion in
    // AddObjectViewAndOverlay if a later object got the same address.
    RemoveSelector(&object);
    if (AsBuilding(object))
        CellsChanged();
    else
        UnitRemoving(object);
}

/// The selection's place may have become free, or taken.
void CustomizableMapLayer::CellsChanged()
{
    ShowBound();
    if (!m_mapState.selected)
        return;
    CheckPlacement();
    ShowSelection();
}

// The selection

void CustomizableMapLayer::SetMode(InteractionMode mode)
{
    if (mode == InteractionMode::None)
        CleanTempObjects();
    m_mapState.mode = mode;
}

void CustomizableMapLayer::ExecuteSelection(const GameBuilding* building)
{
    SelectBuilding(nullptr);
    // The selector is held as a copy, so it stays whole even if running it removes its entry from
    // m_selectors. Null has no entry, so then the call only deselects.
    if (const MapLayerObjectSelector selector = utils::FindOrDefault(m_selectors, building))
        selector();
}

void CustomizableMapLayer::SelectBuilding(const GameBuilding* building)
{
    if (!building)
    {
        // CleanTempObjects hides the menu only if something was selected, hence the separate call
        // after it.
        CleanTempObjects();
        return HidePopupMenu();
    }
    GameObjectView* picture = GetObjectView(building);
    if (building == m_mapState.linked || !picture)
        return;

    OnClickVisitor click;
    picture->AcceptVisitor(click);
    PlayClick();
    m_mapState.selectedView = GetCompositeObjectView(building);
    m_mapState.selected = building->CloneForMovement();
    m_mapState.selected->SetServerId(0);
    m_mapState.linked = building;
    m_mapState.placementValid = true;
    m_mapState.mode = InteractionMode::Selected;
    SelectOverlay(*m_mapState.selectedView, true);
    VisualizeEffect();
    ShowPopupMenu(building);
}

void CustomizableMapLayer::SelectNewBuilding(std::shared_ptr<GameBuilding> building)
{
    // CleanTempObjects resets the touch along with the selection. The local reference keeps the
    // touch alive meanwhile and puts it back, so that the same finger can go on to place the
    // building.
    if (const RefPtr<Touch> touch = m_mapState.touch; m_mapState.selected)
    {
        CleanTempObjects();
        m_mapState.touch = touch;
    }
    // The view is made before the pointer is moved away on the next line. The linked building
    // stays null, which marks the selection as displaced wherever it stands.
    m_mapState.selectedView = CreateObjectViewAndPlaceOnMap(*building);
    m_mapState.selected = std::move(building);
    m_mapState.mode = InteractionMode::NewBuilding;
    CheckPlacement();
    ShowSelection();
    SetMoveArrowsVisible(m_mapState.selected.get(), true);
}

void CustomizableMapLayer::FollowSelection()
{
    if (!m_mapState.selected)
        return;
    const Vec2 middle = IsoOfCurrentPos();
    const Vec2 way = Isometry::PositionForIsoAt(m_mapState.selected->GetIsoPos()) - middle;
    // The screen's share is divided by the scale to get the layer's points. With a content size of
    // 1200 by 720 and scale 2, the selection may be 150 points off the middle sideways and 30 up
    // or down; at 200 sideways the camera moves by 50.
    const Vec2 free = Vec2(contentSize().width / 4, contentSize().height / 12) / scale();
    const Vec2 inside(std::clamp(way.x, -free.x, free.x), std::clamp(way.y, -free.y, free.y));
    if (way != inside)
        LookAtPosAndZoomAction(middle + way - inside, scale(), 0);
}

void CustomizableMapLayer::SelectGroup()
{
    if (!m_mapState.linked || !m_mapState.placementValid || !m_groupView)
        return;
    const GameBuildingGroup* old = m_mapState.group;
    const GameBuilding* start = old ? old->GetBuildingOriginal(old->GetBaseBuilding()) : m_mapState.linked;
    // The first call asks for the x direction, and a call on an x line asks for the other one. The
    // start and the direction are read from the old group before SelectBuilding below resets the
    // state that owns it.
    const std::shared_ptr<GameBuildingGroup> group =
        GameBuildingGroup::SelectGroup(start, m_map, !old || !old->IsXDirection());
    SelectBuilding(nullptr);
    if (!group)
        return;

    // The shared pointer owns the group; linked and group are plain pointers to the same object
    // and are valid only as long as it is held.
    m_mapState.selected = group;
    m_mapState.linked = m_mapState.group = group.get();
    m_mapState.mode = InteractionMode::Group;
    FillGroupView();
    SetMoveArrowsVisible(group.get(), true);
    PlayClick();
    ShowPopupMenu(group.get());
}

void CustomizableMapLayer::RotateGroup()
{
    if (!m_mapState.group)
        return;
    m_mapState.group->Rotate();
    // Turning changes the members' offsets, so the view is filled anew. CommitMove comes before
    // ShowSelection, so that a line that fits is drawn as put down, while one that doesn't fit
    // stays lifted and red.
    FillGroupView();
    CheckPlacement();
    m_groupView->NotifyObjects(); // the copies' joints, until the map has joined its walls anew
    CommitMove();
    ShowSelection();
    SetMoveArrowsVisible(m_mapState.group, true);
    PlayClick();
}

void CustomizableMapLayer::FillGroupView()
{
    const GameBuildingGroup& group = *m_mapState.group;
    // Borrows the views of the original walls and places them around the middle of the group. In a
    // line of five 1 by 1 walls from x 10, the middle is 12.5 and the first wall's is 10.5, so its
    // offset is -2.
    m_groupView->Clear();
    for (const auto& member : group.GetBuildings())
        m_groupView->AddObject(GetCompositeObjectView(group.GetBuildingOriginal(member.get())),
                               member->GetFootprint().center() - group.GetFootprint().center(), member.get());
}

void CustomizableMapLayer::CleanTempObjects()
{
    const bool hadSelection = m_mapState.selected != nullptr;
    // The swap is cancelled while the selection still exists, and Reset runs after all the steps
    // that read it.
    CancelBuildingSwap();
    if (hadSelection)
    {
        RestoreViews();
        HideEffect();
        SetMoveArrowsVisible(nullptr, false);
        HidePopupMenu();
    }
    m_mapState.Reset();
    if (auto* home = Sl::TryGet<HomeMapController>()) // gone already when the game ends
        home->SetTrapsOverlayActive(false);
}

/// The selected buildings look and stand as the map has them.
void CustomizableMapLayer::RestoreViews()
{
    if (const View view = m_mapState.selectedView)
    {
        view->SetViewColor(Color3B::White);
        SelectOverlay(*view, false);
        if (const GameBuilding* building = m_mapState.linked)
            view->PlaceView(building->GetIsoPos(), building->GetIsoSize(), 0, {});
    }
    if (!m_mapState.group)
        return;

    m_groupView->setColor(Color3B::White);
    m_groupView->Clear();
    for (const auto& member : m_mapState.group->GetBuildings())
    {
        const GameBuilding* wall = m_mapState.group->GetBuildingOriginal(member.get());
        if (const View view = GetCompositeObjectView(wall))
        {
            view->PlaceView(wall->GetIsoPos(), wall->GetIsoSize(), 0, {});
            // The view may still show the copy's joints after a rotation, so it is given the map's
            // wall again.
            view->UpdateState(*wall);
        }
    }
}

bool CustomizableMapLayer::IsInSelection(const GameObject& object) const
{
    if (!m_mapState.group || !AsBuilding(object))
        return &object == m_mapState.linked;
    // One that is leaving the map is no original any more.
    return std::ranges::any_of(m_mapState.group->GetBuildings(), [&](const auto& member) {
        const GameBuilding* original = m_mapState.group->GetBuildingOriginal(member.get());
        return !original || original == &object;
    });
}

/// The selection stands elsewhere than the map has it.
bool CustomizableMapLayer::IsDisplaced() const
{
    if (m_mapState.group)
        return m_mapState.group->IsMovable();
    // A new building has no linked one and so is always displaced; that test also comes before the
    // selected building is read.
    return !m_mapState.linked || m_mapState.linked->GetIsoPos() != m_mapState.selected->GetIsoPos();
}

void CustomizableMapLayer::CheckPlacement()
{
    // What belongs to the selection is passed along, since a 3 by 3 building moved by one cell
    // still covers 6 of its 9 old cells. A place that was never left is valid without asking the
    // map, and a possible swap counts only during the drag.
    Map::BuildingList own;
    if (m_mapState.group)
        for (const auto& member : m_mapState.group->GetBuildings())
            own.push_back(member.get());
    else if (m_mapState.linked)
        own.push_back(m_mapState.linked);
    m_mapState.placementValid = !IsDisplaced() ||
                                m_map->IsCorrectPosition(m_mapState.selected.get(), own, GetHighlight()) ||
                                (m_mapState.dragging && CanSwap());
}

/// Brings its view, the arrows and its ranges to where the selection stands.
void CustomizableMapLayer::ShowSelection()
{
    const GameBuilding& selected = *m_mapState.selected;
    const int z = IsDisplaced() ? c_liftedZ : 0;
    if (m_mapState.group)
        m_groupView->PlaceView(selected.GetIsoPos(), selected.GetIsoSize(), z, {});
    else if (m_mapState.selectedView)
        m_mapState.selectedView->PlaceView(selected.GetIsoPos(), selected.GetIsoSize(), z, {});
    if (m_arrowNode)
        m_arrowNode->setPosition(Isometry::PositionForIsoAt(selected.GetIsoPos()));
    VisualizeEffect();
    TintSelection(m_mapState.placementValid ? Color3B::White : Color3B::Red);
}

/// Puts the selected buildings down on the map, if they have moved and may stand there.
void CustomizableMapLayer::CommitMove()
{
    // A new building is not put down here, as it has no linked one.
    if (!m_mapState.linked || !m_mapState.placementValid || !IsDisplaced())
        return;
    // Without the flag, ObjectMoved would take these moves for the server's and drop a selected
    // group in the middle of its move. It is cleared before the hooks below, so moves that they
    // cause are handled as usual.
    m_committing = true;
    if (m_mapState.group)
        m_mapState.group->Move();
    else
        m_map->ModifyBuilding(m_mapState.linked).SetIsoPos(m_mapState.selected->GetIsoPos());
    m_committing = false;

    if (m_mapState.group)
        OnGroupChanged();
    else
        OnBuildingChanged(m_mapState.linked);
}

void CustomizableMapLayer::SetMoveArrowsVisible(const GameBuilding* building, bool visible)
{
    // Hiding works even while the tutorial forbids the arrows; only showing them needs its leave.
    // Without an arrow node the next check returns, before a null building could be read.
    if (m_arrowNode && (!building || !visible))
        return m_arrowNode->setVisible(false);
    if (!AreArrowsAllowed())
        return;
    m_arrowNode->SetupArrows(building->GetIsoSize(), building->GetMiddle());
    m_arrowNode->setPosition(Isometry::PositionForIsoAt(building->GetIsoPos()));
    m_arrowNode->setVisible(true);
}
