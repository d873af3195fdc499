/*
 * Turns touches into taps, drags and map scrolling, and lets a dragged building change places with
 * the one below it. The first finger is kept in m_mapState and classified when it lands; moving it
 * past a threshold decides between dragging the selection and scrolling, and lifting it commits
 * the move or taps. While a building is dragged, each new cell restarts a timer that ends in a
 * swap shown on the screen. The map itself changes only when the finger lifts, so a swap can be
 * called off until then.
 */
#include "common/utils/MasterSLocator.h"
#include "common/utils/Time.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/input/Touch.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameGroupView.h"
#include "map_layers/editable/CustomizableMapLayer.h"

using namespace engine;

namespace
{
// Multiplied by the scale of the layer when compared: at a scale of 2 the finger has to go more
// than 30.
constexpr float c_dragThreshold = 15; // points of the layer
constexpr int64_t c_quickTap = 200;   // milliseconds

constexpr const char* c_swapTimer = "Swap";
constexpr float c_swapWait = 0.15f; // seconds that a building rests on another before that one makes way
constexpr int c_swapTag = 10;
} // namespace

void CustomizableMapLayer::onTouchesBegan(const std::vector<Touch*>& touches, Event* event)
{
    // Only the first finger is followed. Another one marks the touch as moved, unless a drag is
    // already under way, which goes on undisturbed.
    if (m_mapState.touch)
        m_mapState.moved |= !m_mapState.dragging; // a pinch is no tap
    else if (touches.size() == 1 && gettouches().empty())
    {
        m_mapState.touch = touches.front();
        m_mapState.touchTime = utils::time::TimeMilliseconds();
        if (CheckCustomTouch())
            m_mapState.touchKind = TouchKind::Custom;
        else
            ClassifyTouch();
    }
    if (m_mapScrollElement.IsEnabled())
        MapLayerBase::onTouchesBegan(touches, event);
}

void CustomizableMapLayer::ClassifyTouch()
{
    MapState& state = m_mapState;
    if (IsTouchInCurrentView())
    {
        state.touchKind = TouchKind::Selection;
        state.touchedBuilding = state.linked ? state.linked : state.selected.get();
        // To the middle of the corner cell: the finger has as far to go in every direction.
        state.touchOffset = Isometry::PositionForIsoAt(state.selected->GetIsoPos() + Vec2(0.5f, 0.5f)) -
                            toNode(state.touch->location());
        return;
    }

    // Captions and cells are tried first, the sprite only when they give nothing.
    const GameBuilding* building = GetBuildingFromTouch(state.touch.get());
    state.touchedBuilding = building ? building : GetBuildingBySprite(state.touch.get());
    if (state.touchedBuilding)
        state.touchKind = TouchKind::Building;
    else if (CheckIsTouchEmpty())
        state.touchKind = TouchKind::Empty;
}

void CustomizableMapLayer::onTouchesMoved(const std::vector<Touch*>& touches, Event* event)
{
    MapState& state = m_mapState;
    // The choice between drag and scroll is made once and holds until the touch is forgotten.
    if (IsFollowed(touches) && !state.moved && !state.dragging)
    {
        // Below the threshold the base class hears nothing either, so a slightly shaking finger
        // does not scroll the map.
        if (state.touch->location().distance(state.touch->startLocation()) <= c_dragThreshold * scale())
            return;
        state.dragging = state.touchKind == TouchKind::Selection && CanMoveBuilding(*state.selected);
        state.moved = !state.dragging;
    }
    if (state.dragging)
        Drag();
    else
        MapLayerBase::onTouchesMoved(touches, event);
}

void CustomizableMapLayer::Drag()
{
    GameBuilding& selected = *m_mapState.selected;
    Vec2 cell = Isometry::IsoPositionFor(toNode(m_mapState.touch->location()) + m_mapState.touchOffset);
    Isometry::ClampIsoPos(cell, int(selected.GetIsoSize().width), int(selected.GetIsoSize().height));
    // Movement within one cell ends here. Otherwise every event would restart the swap wait in
    // OnSelectedMoved, and a slowly moving finger would never get its swap.
    if (cell == selected.GetIsoPos())
        return;
    selected.SetIsoPos(cell);
    // A glide still running would go on towards its old cell.
    if (m_mapState.linked)
        StopSwapMovement(*m_mapState.linked);
    CheckPlacement();
    ShowSelection();
    OnSelectedMoved();
}

void CustomizableMapLayer::onTouchesEnded(const std::vector<Touch*>& touches, Event* event)
{
    MapLayerBase::onTouchesEnded(touches, event);
    if (!IsFollowed(touches))
        return;

    MapState& state = m_mapState;
    // The swap comes first, because it clears the cell that CheckPlacement then judges, and
    // CommitMove needs that verdict. The flag is cleared before any of these calls run.
    if (std::exchange(state.dragging, false))
    {
        ForceBuildingSwap();
        CheckPlacement();
        ShowSelection();
        CommitMove();
    }
    else if (state.touchKind == TouchKind::Selection && state.linked && IsDisplaced())
        CommitMove(); // its place has become free meanwhile
    else if (state.touchKind == TouchKind::Selection && state.mode == InteractionMode::Selected &&
             utils::time::TimeMilliseconds() - state.touchTime < c_quickTap)
        state.touchedBuilding = GetNextBuilding();

    // moved is still false after a drag, so Tap runs then too. The touch is tested again in case
    // it was forgotten during the steps above.
    if (state.touch && !state.moved && !CheckCustomTouchEnd())
        Tap();
    state.ForgetTouch();
}

/// Selects what the finger was on, after a tap or a drag. A building that stands where it may not stays selected.
void CustomizableMapLayer::Tap()
{
    // A new building stays selected whatever is tapped. A group is dropped by any tap that gets
    // past this test.
    if (m_mapState.mode == InteractionMode::NewBuilding ||
        (m_mapState.touchKind == TouchKind::Selection && !m_mapState.placementValid))
        return;
    if (m_mapState.mode == InteractionMode::Group)
        return SelectBuilding(nullptr);

    const GameBuilding* building = m_mapState.touchedBuilding;
    OnBuildingTouch(building);
    ExecuteSelection(building);
    DoSelectedBuildingClick(building);
}

void CustomizableMapLayer::DoSelectedBuildingClick(const GameBuilding* building)
{
    if (!tutor::Enabled())
        return;
    Node* wanted = Sl::Get<GuiAccessibilityManager>()->GetElement("Building", "Selected");
    auto* anchor = dynamic_cast<GuiCustomElementAnchor*>(wanted);
    // The tutorial's anchor counts only if it belongs to the view of the tapped building. A tap on
    // another building or on nothing clicks the anchor for no selection.
    if (anchor && building && anchor->GetRef() == GetObjectView(building))
        anchor->Click();
    else if (m_unselectedAnchor)
        m_unselectedAnchor->Click();
}

void CustomizableMapLayer::onTouchesCancelled(const std::vector<Touch*>& touches, Event* event)
{
    MapLayerBase::onTouchesCancelled(touches, event);
    if (IsFollowed(touches))
        CancelTouch();
}

void CustomizableMapLayer::onExit()
{
    MapLayerBase::onExit();
    m_mapState.ForgetTouch(); // nobody will tell when it lifts
}

void CustomizableMapLayer::CancelTouch()
{
    // A drag that is cut short is never committed: with a linked building the temporary objects
    // are cleaned up, without one the selection stays on its last cell.
    if (m_mapState.dragging && m_mapState.linked)
        CleanTempObjects();
    m_mapState.ForgetTouch();
}

bool CustomizableMapLayer::IsFollowed(const std::vector<Touch*>& touches) const
{
    return std::ranges::find(touches, m_mapState.touch.get()) != touches.end();
}

// What is under the finger

Vec2 CustomizableMapLayer::CellOf(const Touch& touch) const
{
    return Isometry::IsoPositionFor(toNode(touch.location()));
}

bool CustomizableMapLayer::IsTouchInCurrentView() const
{
    const MapState& state = m_mapState;
    if (!state.selected)
        return false;
    const Vec2& point = state.touch->location();
    // Half a cell is added to test the middle of the touched cell and not its corner. With a
    // footprint of 2 by 2 at (4, 4), cell (5, 5) is tested as (5.5, 5.5) and lies inside, cell (6,
    // 6) as (6.5, 6.5) and lies outside.
    return (state.group && m_groupView->IsTouchInView(point)) ||
           (state.selectedView && state.selectedView->IsTouchInView(point)) ||
           state.selected->GetFootprint().contains(CellOf(*state.touch) + Vec2(0.5f, 0.5f));
}

const GameBuilding* CustomizableMapLayer::GetBuildingFromTouch(const Touch* touch) const
{
    // Captions go before cells, as a caption can hang over the cells of another building.
    for (const auto& [id, building] : m_map->GetBuildings())
        if (const View view = GetCompositeObjectView(building.get()); view && view->IsTouchOnCaption(touch->location()))
            return building.get();

    // Buildings rise from their cells, so the search reaches further down the screen.
    constexpr Vec2 c_nearby[] = {{0, 0}, {1, 1}, {1, 0}, {0, 1}, {-1, -1}, {0, -1}, {-1, 0}, {2, 2}, {2, 1}, {1, 2}};
    const Vec2 cell = CellOf(*touch);
    // The first hit wins, so the order is a ranking: a finger on (10, 10) tries that cell, then
    // (11, 11), (11, 10) and so on.
    for (const Vec2& offset : c_nearby)
        if (const GameBuilding* building = m_map->GetBuildingAtPos(int(cell.x + offset.x), int(cell.y + offset.y)))
            return building;
    return nullptr;
}

/// Quick taps on the selection go round the buildings whose pictures are under the finger.
const GameBuilding* CustomizableMapLayer::GetNextBuilding() const
{
    // Sorted by id, so that repeated taps go round in a fixed order.
    std::map<int, const GameBuilding*> touched;
    for (const auto& [id, building] : m_map->GetBuildings())
        if (const View view = GetCompositeObjectView(building.get());
            view && view->IsTouchInView(m_mapState.touch->location()))
            touched.emplace(id, building.get());
    if (touched.empty())
        return m_mapState.linked;
    // With ids 3, 7 and 12 under the finger and 7 linked, the next is 12; after 12 the search runs
    // off the end and starts again at 3.
    const auto next = touched.upper_bound(m_mapState.linked->GetServerId());
    return (next != touched.end() ? next : touched.begin())->second;
}

// Swapping

bool CustomizableMapLayer::CanSwap() const
{
    return m_mapState.mode == InteractionMode::Selected &&
           m_map->CanSwapBuilding(m_mapState.selected.get(), m_mapState.linked, GetHighlight());
}

void CustomizableMapLayer::OnSelectedMoved()
{
    // A partner that has already made way for the former cell goes back before the wait starts
    // anew.
    CancelBuildingSwap();
    if (CanSwap())
        scheduleOnce([this](float) { TrySwapBuildings(); }, c_swapWait, c_swapTimer);
}

/// The building under the dragged one makes way, so far only on the screen.
void CustomizableMapLayer::TrySwapBuildings()
{
    // An existing candidate is kept, so a second call from ForceBuildingSwap changes nothing. The
    // swap is checked again because the map may have changed during the wait.
    if (m_swapCandidate || !CanSwap())
        return;
    // Relies on CanSwap to hold only when there is a building below, as the result is used without
    // a test.
    m_swapCandidate = m_map->GetBuildingBelow(m_mapState.selected.get(), m_mapState.linked);
    AnimateSwapMovement(*m_swapCandidate, m_mapState.linked->GetIsoPos());
}

// The finger may lift before the wait is over, so the timer is dropped and its work done at once.
// Without a partner nothing changes on the map.
void CustomizableMapLayer::ForceBuildingSwap()
{
    unschedule(c_swapTimer);
    TrySwapBuildings();
    const GameBuilding* partner = std::exchange(m_swapCandidate, nullptr);
    if (!partner)
        return;

    // IsSwapInProgress lets OnBuildingChanged know that the linked building has moved as well, so
    // the flags must stay set until that call returns.
    m_swapInProgress = m_committing = true;
    // The partner must move first, while the linked building still has its old cell. With linked
    // at (3, 3) and the drag ending at (8, 8), the partner goes to (3, 3); in reverse order it
    // would be sent to (8, 8).
    m_map->ModifyBuilding(partner).SetIsoPos(m_mapState.linked->GetIsoPos());
    m_map->ModifyBuilding(m_mapState.linked).SetIsoPos(m_mapState.selected->GetIsoPos());
    OnBuildingChanged(partner);
    m_swapInProgress = m_committing = false;
}

void CustomizableMapLayer::CancelBuildingSwap()
{
    // The partner has moved only on the screen, so its own position in the map is still the way
    // back.
    unschedule(c_swapTimer);
    if (const GameBuilding* candidate = std::exchange(m_swapCandidate, nullptr))
        AnimateSwapMovement(*candidate, candidate->GetIsoPos());
}

void CustomizableMapLayer::AnimateSwapMovement(const GameBuilding& building, const Vec2& cell)
{
    // Views are placed by the middle of the building: cell (4, 6) with a size of 2 by 2 aims at
    // (5, 7).
    const Vec2 target = Isometry::PositionForIsoAt(Rect(cell, building.GetIsoSize()).center());
    // Two glides at once would pull the same node to different places.
    StopSwapMovement(building);
    ForViewNodes(GetCompositeObjectView(&building), [&](ViewNode& node) {
        // Up and down take 0.25 seconds each, as long together as the glide, and cancel out, so
        // the hop does not shift the final place.
        Action* hop = Sequence::create(MoveBy::create(0.25f, {0, 20}), MoveBy::create(0.25f, {0, -20}));
        Action* glide = easeInOut(Spawn::create(MoveTo::create(0.5f, target), hop), 5);
        glide->tag = c_swapTag;
        node.UpdateZOrder(cell, building.GetIsoSize(), 0);
        node.runAction(glide);
    });
}

void CustomizableMapLayer::StopSwapMovement(const GameObject& building)
{
    ForViewNodes(GetCompositeObjectView(&building), [](ViewNode& node) { node.stopActionsByTag(c_swapTag); });
}
