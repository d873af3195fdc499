/*
 * Keeps the views of a map's objects in `m_views` and turns the map's events into changes to them.
 * `AttachMap` makes the views of the buildings that are already there; from then on events add,
 * move, update and remove views, until `DetachMap` drops them all. Objects that stick to another
 * are moved along with it. The outlines of the occupied cells are traced lazily: `GenerateBounds`
 * only discards them, `ShowBound` starts their time, `FadeBound` runs it down and `DrawBound`
 * paints them by what is left of it.
 */
#include "map_layers/MapLayerBase.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/Time.h"
#include "engine/input/Touch.h"
#include "engine/render/DrawNode.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/RSXUnderlayView.h"
#include "game_views/effects/ViewEffects.h"
#include "map_layers/GridNode.h"
#include "map_layers/HighlightColors.h"
#include "map_layers/MapDrawing.h"

using namespace engine;
using GameCore::Map;

namespace
{
void UpdateSpecialAspect(CompositeGameObjectView& view)
{
    if (auto* aspect = view.GetComponent<ISpecialViewAspect>())
        aspect->Update();
}
} // namespace

MapLayerBase::MapLayerBase(std::shared_ptr<CompositeViewFactory> viewFactory) : m_viewFactory(std::move(viewFactory)) {}

MapLayerBase::~MapLayerBase()
{
    Detach();
}

bool MapLayerBase::init()
{
    if (!CCLayerPanZoom::init())
        return false;
    setKeypadEnabled(true);
    AddAllToParent(this);
    m_highlightDrawNode = DrawNode::create();
    GetLayer(MapZOrder::Objects)->addChild(m_highlightDrawNode);
    return true;
}

void MapLayerBase::AttachMap(const std::shared_ptr<Map>& map)
{
    map->AddListener(this);
    map->RecalculateCells();
    AttachMap(*map->GetObjectIterator(true));
    LocalObjectsChanged(map->GetRemains());
}

// Leaves the bound hidden, with any outlines of earlier cells discarded, so the first `GetBounds`
// afterwards traces the new ones.
void MapLayerBase::AttachMap(IGameObjectIterator& objects)
{
    ForEachBuilding(objects, [this](const GameBuilding& building) { AddObjectViewAndOverlay(&building); });
    GenerateBounds();
    HideBound();
}

void MapLayerBase::DetachMap(const std::shared_ptr<Map>& map)
{
    Detach();
    map->RemoveListener(this);
}

// The node pointers are reset together with the children they point to. `DrawBound` and
// `GenerateBounds` check theirs for null, so they may still be called afterwards.
void MapLayerBase::Detach()
{
    m_views.clear();
    m_remainsViews.clear();
    m_highlightDrawNode = m_boundDrawNode = nullptr;
    m_gridNode = nullptr;
    ClearMapLayers();
    removeAllChildren();
}

// Views

void MapLayerBase::AddObjectViewAndOverlay(const GameObject* object)
{
    if (!object)
        return;
    // Only a view that could be made is stored, which is why the loops over `m_views` use its
    // entries unchecked. Adding the same object again replaces its view.
    if (View view = CreateObjectViewAndPlaceOnMap(*object))
        m_views[object] = std::move(view);
    else
        LoggerDoLog(ILogger::Error, "MapLayer:MapLayerBase", "Cannot create view for object id=%d, type=%s, typeId=%d",
                    object->GetServerId(), object->GetType() == GameObject::Type::Unit ? "Unit" : "Building",
                    object->GetTypeId());
}

MapLayerBase::View MapLayerBase::CreateObjectViewAndPlaceOnMap(const GameObject& object)
{
    const View view = m_viewFactory->Create(object, *this);
    if (view)
        UpdateSpecialAspect(*view);
    return view;
}

void MapLayerBase::ForViewNodes(const View& view, FunctionRef<void(ViewNode&)> function)
{
    if (!view)
        return;
    for (ViewNode* node :
         std::array<ViewNode*, 3>{view->GetObjectView(), view->GetOverlayView(), view->GetUnderlayView()})
        if (node)
            function(*node);
}

// Each view was updated once when it was made, but at that time the views of later objects did not
// exist yet. This second pass lets them take each other into account.
void MapLayerBase::DoInitialUpdateViews()
{
    for (const auto& [object, view] : m_views)
        UpdateSpecialAspect(*view);
}

// Returns a shared pointer, so the view stays alive for the caller even if the object is removed
// meanwhile.
MapLayerBase::View MapLayerBase::GetCompositeObjectView(const GameObject* object) const
{
    return utils::FindOrDefault(m_views, object);
}

GameObjectView* MapLayerBase::GetObjectView(const GameObject* object) const
{
    const View* view = utils::Find(m_views, object);
    return view ? (*view)->GetObjectView() : nullptr;
}

// Searches all views one by one, as they are keyed by pointer; prefer the overload with the object
// where there is one.
GameObjectView* MapLayerBase::GetObjectView(int serverId) const
{
    for (const auto& [object, view] : m_views)
        if (object->GetServerId() == serverId)
            return view->GetObjectView();
    return nullptr;
}

ViewNode* MapLayerBase::GetObjectOverlay(const GameObject* object) const
{
    const View* view = utils::Find(m_views, object);
    return view ? (*view)->GetOverlayView() : nullptr;
}

Node* MapLayerBase::GetBuildingNode(const GameObject* object) const
{
    return GetObjectView(object);
}

Node* MapLayerBase::GetBuildingTopNode(const GameObject* object) const
{
    Node* overlay = GetObjectOverlay(object);
    return overlay ? overlay : GetBuildingNode(object);
}

// A layer that can be asked for buildings by type must override this. The base only asserts and
// returns null.
const GameObject* MapLayerBase::GetBuildingObject(int, int) const
{
    QX_ASSERT(false, "Invalid call");
    return nullptr;
}

const GameBuilding* MapLayerBase::GetBuildingBySprite(const Touch* touch) const
{
    // The id settles ties, so that the same tap always finds the same building.
    const auto nearness = [](const GameObject& object) {
        // The greater sum of x and y is nearer: a building at (10, 12) has 22 and beats one at
        // (11, 10) with 21. Fractions are cut off, and among equal sums the higher server id wins.
        return std::pair(int(object.GetIsoPos().x + object.GetIsoPos().y), object.GetServerId());
    };
    const GameBuilding* nearest = nullptr;
    for (const auto& [object, view] : m_views)
    {
        const GameBuilding* building = AsBuilding(*object);
        // The touch test comes last, so it is made only for buildings that would replace the
        // nearest one so far.
        if (building && (!nearest || nearness(*building) > nearness(*nearest)) &&
            view->IsTouchInView(touch->location()))
            nearest = building;
    }
    return nearest;
}

void MapLayerBase::PlaceObject_v2(Node* node, const Vec2& iso, const Size& size, ViewNode::MapLayerOrder order)
{
    if (!node)
        return;
    // The node goes to the middle of the footprint: a 3 by 3 one at (4, 4) is centred on (5.5,
    // 5.5). The depth is reckoned from the whole footprint instead.
    node->setPosition(Isometry::PositionForIsoAt(Rect(iso, size).center()));
    node->setZ(ViewNode::ZOf(iso, size, order));
}

// The map's events

void MapLayerBase::ObjectMoved(const GameObject& object)
{
    // The object must already have a view. Whatever is stuck to it is then placed again, found by
    // server id, so that it travels along.
    const View* view = utils::Find(m_views, &object);
    if (!QX_ASSERT(view, "No sprite for object"))
        return;
    (*view)->PlaceView(object.GetIsoPos(), object.GetIsoSize(), 0, {});
    for (const auto& [stuck, targetId] : m_stuckObjects)
        if (targetId == object.GetServerId())
            PlaceOn(stuck, object);
}

void MapLayerBase::Stick(const GameObject& object, const GameObject& target)
{
    PlaceOn(&object, target);
    m_stuckObjects.emplace(&object, target.GetServerId());
}

/// Places the view of a stuck object on the target. The object itself may be gone: it is only a key.
void MapLayerBase::PlaceOn(const GameObject* stuck, const GameObject& target)
{
    const View view = GetCompositeObjectView(stuck);
    if (!view)
        return;
    const GameObjectView* own = view->GetObjectView();
    const GameObjectView* carrier = GetObjectView(&target);
    // The carrier's visual offset less the stuck object's own: heights of 30 and 10 give 20. It is
    // zero when either has no picture.
    const Vec2 offset = own && carrier ? carrier->GetVisualOffset() - own->GetVisualOffset() : Vec2();
    view->PlaceView(target.GetIsoPos(), target.GetIsoSize(), 0, offset);
}

void MapLayerBase::ObjectStateChanged(const GameObject& object)
{
    if (const View view = GetCompositeObjectView(&object))
        view->UpdateState(object);
}

void MapLayerBase::ObjectEffectsChanged(const GameObject& object, const ViewEffects& effects)
{
    if (const View view = GetCompositeObjectView(&object))
        view->ApplyEffects(effects);
}

void MapLayerBase::OnObjectReplaced(const GameObject& object, const GameObject& replaced, bool hideReplaced)
{
    // The new view takes over the old picture's visual offset, so that the swap causes no jump. It
    // must exist by now: without it the old view is still hidden if asked, but nothing is put in
    // its place.
    const GameObjectView* oldPicture = GetObjectView(&replaced);
    const Vec2 offset = oldPicture ? oldPicture->GetVisualOffset() : Vec2();
    if (const View old = GetCompositeObjectView(&replaced); old && hideReplaced)
        old->Hide();

    const View view = GetCompositeObjectView(&object);
    if (!view)
        return;
    if (GameObjectView* picture = view->GetObjectView())
        picture->SetVisualOffset(offset);
    view->PlaceView(object.GetIsoPos(), object.GetIsoSize(), 0, {});
    view->UpdateState(object);
}

void MapLayerBase::BuildingsRemoving(const Map::BuildingList& buildings)
{
    // Goes through the virtual `ObjectRemoving`, so a derived class that overrides it hears of
    // each building here too.
    for (const GameBuilding* building : buildings)
        if (building)
            ObjectRemoving(*building);
}

// Rebuilds all remains from the given list rather than comparing it with the old one. The list of
// nodes is emptied as the loop starts, so it keeps no pointer to a removed node.
void MapLayerBase::LocalObjectsChanged(const std::vector<Map::Remains>& remains)
{
    for (Node* view : std::exchange(m_remainsViews, {}))
        view->removeFromParent();
    for (const Map::Remains& piece : remains)
    {
        RemainsView* view = RemainsView::create(piece);
        view->setTag(int(piece.type));
        view->PlaceView({piece.x, piece.y}, {1, 1});
        GetLayer(MapZOrder::Objects)->addChild(view);
        m_remainsViews.push_back(view);
    }
    GenerateBounds();
}

// Plays a mark over the target, at most once a second for each, however many units aim at it.
void MapLayerBase::NewUnitTarget(const GameObject&, const GameObject& target)
{
    constexpr int64_t c_pause = 1000; // milliseconds
    const int64_t now = utils::time::TimeMilliseconds();
    // A target not seen before starts at 0 and may be marked at once. After a mark at 5000 the
    // next is possible from 6000.
    int64_t& next = m_aimTimes[target.GetServerId()];
    const GameObjectView* view = next <= now ? GetObjectView(&target) : nullptr;
    SFLI::FrameLoader::Instance().LoadFile("MapMarks_pkm.sfli");
    RSX::FlatPlayer* aim = view ? RSX::FlatPlayer::Create("anims/Aim.rsaf", "AimAnim") : nullptr;
    if (!aim)
        return;
    aim->setPosition(view->position() + view->GetVisualOffset());
    GetLayer(MapZOrder::Effects)->addChild(aim);
    aim->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);
    // Set only when a mark was really started, so a missing view or animation does not begin the
    // pause.
    next = now + c_pause;
}

// The bound and the highlighted squares

void MapLayerBase::GenerateBounds()
{
    m_bounds.reset();
    if (m_gridNode)
        m_gridNode->CellsChanged();
}

// The reference holds until the next `GenerateBounds`, so don't keep it across changes to the map.
const std::vector<Outline>& MapLayerBase::GetBounds()
{
    if (!m_bounds)
        m_bounds = TraceOutlines(GetOccupiedForUnitCells());
    return *m_bounds;
}

void MapLayerBase::ShowBound()
{
    m_boundTime = c_boundTime;
    GenerateBounds();
    if (m_boundDrawNode)
        m_boundDrawNode->setVisible(true);
}

void MapLayerBase::DrawBound(float outlineAlpha)
{
    // Falls from 1 to 0: with 0.5 of the 2 seconds left it is 0.25, which gives the grid an
    // opacity of 63 and, for an `outlineAlpha` of 0.8, lines of 0.2.
    const float strength = m_boundTime / c_boundTime;
    if (m_gridNode)
        m_gridNode->setOpacity(uint8_t(strength * 255));
    if (!m_boundDrawNode)
        return;
    // Cleared before the check below, so that the last faint outlines vanish when the time is up.
    // The early return then spares tracing outlines that nobody would see.
    m_boundDrawNode->clear();
    if (strength <= 0)
        return;
    for (const Outline& outline : GetBounds())
        m_boundDrawNode->drawPolygon(outline.data(), outline.size(), Color4F::Transparent, 1,
                                     {1, 0, 0, strength * outlineAlpha});
}

void MapLayerBase::HighliteSquare(const Rect& cells, const Vec2& point)
{
    // The list is what `GetHighlight` hands out and the drawing is what the player sees. Both grow
    // with each call, and `ClearHighlight` must empty both.
    m_highlights.push_back({cells, point});
    DrawSquare(m_highlightDrawNode, cells.origin(), cells.size(), c_highlightGreen, c_highlightGreenBorder);
}

void MapLayerBase::ClearHighlight()
{
    m_highlights.clear();
    m_highlightDrawNode->clear();
}
