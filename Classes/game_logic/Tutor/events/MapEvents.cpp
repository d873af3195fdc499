/*
 * Works on the village map for the tutorial: it moves the camera, marks cells, and waits for
 * buildings. CreateMapEvent makes a class for steps that have settings and wraps the plain ones in
 * Instant. Camera steps end at once or when the motion's own signal arrives. The building step
 * gathers several sources of change into one check of the whole village, and can leave named
 * anchors behind for the pointing events to use.
 */
#include "common/utils/Schedule.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/Tutor/events/EventParts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/ObjectView/RSXObjectView.h"
#include "map_layers/IGameMap.h"
#include "map_layers/IGameScene.h"
#include "map_layers/MapLayerBase.h"
#include "utils/EventBus.h"

// The camera, marked ground, and the buildings of the village.
namespace tutor::event
{
namespace
{
using namespace engine;

/// Scale and the point in the middle of the screen both change evenly.
class ScaleAndMoveMapAction final : public IntervalAction
{
public:
    /// The end position is that for a scale of 1.
    bool init(float duration, float endScale, const Vec2& endPosition)
    {
        m_endScale = endScale;
        m_endPosition = endPosition;
        return initWithDuration(duration);
    }

    // Dividing by the scale puts the start in the same terms as m_endPosition, that is, for a
    // scale of 1. At scale 2, a position of (-600, -400) becomes (-300, -200). The node's scale
    // must not be 0.
    void startWithTarget(Node* node) override
    {
        m_startScale = node->scale();
        m_startPosition = node->position() / m_startScale;
        IntervalAction::startWithTarget(node);
    }

    void update(float progress) override
    {
        // The scale goes first, because the position is multiplied by what the node then reports.
        // From scale 1 at (-300, -200) to scale 2 with the end at (-500, -400), halfway gives
        // scale 1.5 and (-400, -300), so the node is put at (-600, -450).
        target()->setScale(std::lerp(m_startScale, m_endScale, progress));
        target()->setPosition((m_startPosition + (m_endPosition - m_startPosition) * progress) * target()->scale());
    }

private:
    float m_startScale = 1;
    float m_endScale = 1;
    Vec2 m_startPosition;
    Vec2 m_endPosition;
};

/// Brings a cell to the middle of the screen.
class MoveMapEvent final : public EventBase
{
public:
    explicit MoveMapEvent(const JsonValue& value)
        : EventBase(value),
          m_cell(float(Number(value, "x", 0)), float(Number(value, "y", 0))),
          m_time(Number(value, "time", 0.0f)),
          m_zoom(Number(value, "zoom", -1.0f)),
          m_wait(Number(value, "wait", 0) == 1)
    {
    }

    void Perform() override
    {
        auto* map = MapOf<MapLayerBase>(Gui().GetAttachableScene());
        if (map && m_time >= 0)
            return Glide(*map);
        // The zoom is set before the cell is looked at, so that the cell is centred at the new
        // scale.
        if (map && m_zoom > 0)
            map->setScale(m_zoom);
        if (map)
            map->LookAtIso(m_cell);
        // Without a map there is nothing to move, and the scenario goes on.
        NotifyDone();
    }

private:
    void Glide(MapLayerBase& map)
    {
        constexpr float c_speed = 2000; // points a second
        const Vec2 target = map.PositionOfIso(m_cell);
        // Without a given time the distance decides: 1000 points take half a second.
        const float time = m_time > 0 ? m_time : map.position().distance(target) / c_speed;
        // The target holds for the map's present scale, while the zooming action wants it for a
        // scale of 1. At scale 0.5, (-300, -200) is passed as (-600, -400). Without a zoom the
        // plain target will do.
        Action* move = m_zoom > 0
                           ? static_cast<Action*>(make<ScaleAndMoveMapAction>(time, m_zoom, target / map.scale()))
                           : MoveTo::create(time, target);

        const auto arrived = std::make_shared<Signal<>>(); // the motion may outlive the event
        // The closing call holds the signal and not the event, so the signal lives for as long as
        // the action needs it.
        map.runAction(Sequence::create(easeInOut(move, 1.8f), Call::create([arrived] { arrived->Call(); })));
        // When it doesn't wait, the next events start while the map is still moving.
        if (m_wait)
            m_connection = arrived->Connect([this] { NotifyDone(); });
        else
            NotifyDone();
    }

    const Vec2 m_cell;
    const float m_time; // negative: at once; 0: as long as the way takes
    const float m_zoom; // negative: as it is
    const bool m_wait;
    ScopedConnection m_connection;
};

/// Highlights cells of the map. Without a map it waits for ever.
class HighlightMapSquareEvent final : public EventBase
{
public:
    explicit HighlightMapSquareEvent(const JsonValue& value) : EventBase(value)
    {
        const auto cells = [&](const char* name) { return float(Number(value, name, 0)); };
        m_square = {cells("x"), cells("y"), cells("w"), cells("h")};
        m_point = {cells("px"), cells("py")};
    }

    void Perform() override
    {
        IGameMap* map = MapOf(Gui().GetActiveScene());
        if (!map)
            return;
        map->HighliteSquare(m_square, m_point);
        NotifyDone();
    }

private:
    Rect m_square;
    Vec2 m_point;
};

void ClearHighlight()
{
    if (IGameMap* map = MapOf(Gui().GetActiveScene()))
        map->ClearHighlight();
}

// Puts a new anchor in the place of an older one, so that the pair of names leads to the latest
// parent. The anchor belongs to the parent's children; the pointer returned is only for setting it
// up.
GuiCustomElementAnchor* ReplaceAnchor(const char* window, const char* element, Node& parent)
{
    if (Node* old = Gui().GetElement(window, element))
        old->removeFromParent();
    auto* anchor = GuiCustomElementAnchor::create(window, element);
    parent.addChild(anchor);
    return anchor;
}

/// Waits until the village has so many buildings of a type and level, standing or in construction, and if a cell is
/// named, one of them there. It is done a frame later: what tells it is in the middle of changing the village.
class BuildingEvent final : public EventBase, GameCore::Map::Listener
{
public:
    explicit BuildingEvent(const JsonValue& value)
        : EventBase(value),
          m_inConstruction(Text(value, "state") == "CONSTRUCTION"),
          m_typeId(Number(value, "building", 0)),
          m_level(Number(value, "level", 0)),
          m_count(Number(value, "count", 1)),
          m_select(Flag(value, "select")),
          m_x(Number(value, "isox", -1)),
          m_y(Number(value, "isoy", -1))
    {
    }

    // The map keeps the address of this listener, so the event must leave it before it is gone.
    ~BuildingEvent() override { StopListening(); }

    void Perform() override
    {
        // A restart would otherwise be subscribed twice to each source.
        StopListening();
        m_connections.AddConnection(BuildingManager::GetUpdateSignal().Connect([this] { OnBuildingsChanged(); }));
        m_connections.AddConnection(Home().GetBuildingUpdateSignal().Connect([this] { OnBuildingsChanged(); }));
        // A whole list of buildings is announced by neither.
        m_connections.AddConnection(
            EventBus::Instance()->m_buildingUpdated.Connect([this](const auto&) { OnBuildingsChanged(); }));
        // The map's own notices matter only for a cell, so it isn't joined when none is named.
        if (const std::shared_ptr<GameCore::Map> map = gc()->GetHomeMap(); map && NamesCell())
        {
            map->AddListener(this);
            m_joinedMap = map;
        }
        // The village may already be as wanted, and then no change would come to tell it.
        OnBuildingsChanged();
    }

private:
    // Both coordinates must be given; 0 is a cell like the others, and the default of -1 means
    // none.
    bool NamesCell() const { return m_x >= 0 && m_y >= 0; }

    bool CheckPosition() const
    {
        const std::shared_ptr<GameCore::Map> map = gc()->GetHomeMap();
        const GameBuilding* building = map ? map->GetBuildingAtPos(m_x, m_y) : nullptr;
        return building && (building->GetIsoPos().x == float(m_x) || building->GetIsoPos().y == float(m_y)) &&
               building->GetTypeId() == m_typeId && building->GetLevel() >= m_level;
    }

    bool CheckCount() const
    {
        const BuildingManager& buildings = Buildings();
        // More buildings than asked for will do as well, so a player who is ahead isn't held up.
        return m_count <= (m_inConstruction ? buildings.GetBuildingsCountOfTypeInConstruction(m_typeId, m_level)
                                            : buildings.GetBuildingsCountOfType(m_typeId, m_level, true));
    }

    void OnBuildingsChanged()
    {
        // A named cell must hold the building and the count must be right too; without a cell the
        // count alone decides.
        if ((NamesCell() && !CheckPosition()) || !CheckCount())
            return;
        // The anchors are set before the event is done, so that the events after it can already
        // point at them.
        if (m_select)
            Select();
        Done();
    }

    void OnObject(const GameObject& object)
    {
        // The map also tells of units and other objects, so the type is tested before the cell is
        // looked up.
        if (object.GetType() == GameObject::Type::Building && CheckPosition())
            Done();
    }

    /// Gives arrows and clicks a name for the building, and one for where its bubble floats.
    void Select() const
    {
        // If the map, the building or a fitting view is missing, earlier anchors stay as they
        // were.
        const IGameMap* map = MapOf(Gui().GetAttachableScene());
        const GameObject* building = map ? map->GetBuildingObject(m_typeId, m_level) : nullptr;
        auto* view = building ? dynamic_cast<RSXBuildingView*>(map->GetBuildingNode(building)) : nullptr;
        if (!view)
            return;
        Node* top = map->GetBuildingTopNode(building);
        // A building without a top node gets the anchor on its view. The anchor refers to the view
        // in both cases.
        ReplaceAnchor("Building", "Selected", top ? *top : *view)->SetRef(view);
        ReplaceAnchor("HomeMap", "BuildingBubble", *view)->setPosition(view->GetOverlayPosition(building->GetLevel()));
    }

    void Done()
    {
        // The listeners are dropped in the timer and not here, because Done is called from inside
        // their callbacks, while the signal or the map is still going through them.
        const auto report = [this](float) {
            StopListening();
            NotifyDone();
        };
        ScheduleOnce(report, TimerTarget(), 0, "BuildingEvent::Done");
    }

    void StopListening()
    {
        m_connections.ClearConnections();
        // Leaves the map that was joined, which need not be the present home map. If that one is
        // gone, lock gives null and there is nothing to leave. The exchange empties the member, so
        // a second call does nothing here.
        if (const std::shared_ptr<GameCore::Map> map = std::exchange(m_joinedMap, {}).lock())
            map->RemoveListener(this);
    }

    // A building can come to the cell by being added or moved, or fit after a change of state. The
    // other notices are ignored.
    void ObjectAdded(const GameObject& object) override { OnObject(object); }
    void ObjectMoved(const GameObject& object) override { OnObject(object); }
    void ObjectStateChanged(const GameObject& object) override { OnObject(object); }
    void ObjectRemoving(const GameObject&) override {}
    void BuildingsRemoving(const GameCore::Map::BuildingList&) override {}
    void BuildingsRemoved() override {}
    void StartAttack(const GameObject&) override {}
    void MissileAttackLaunch(const Battle::Attack&) override {}
    void MissileAttackArrive(const Battle::Attack&) override {}
    void ObjectDied(const GameObject&) override {}
    void ObjectHealthChanged(const GameObject&, bool) override {}

    const bool m_inConstruction;
    const int m_typeId;
    const int m_level; // at least
    const int m_count;
    const bool m_select;
    const int m_x;
    const int m_y;
    ConnectionContainer m_connections;
    std::weak_ptr<GameCore::Map> m_joinedMap; // the village may be rebuilt meanwhile
};
} // namespace

std::unique_ptr<EventBase> CreateMapEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::MoveMap:
        return std::make_unique<MoveMapEvent>(value);
    case Type::HighlightMapSquare:
        return std::make_unique<HighlightMapSquareEvent>(value);
    case Type::ClearMapSquare:
        // This step and the next keep nothing between calls, so a function is enough, and they are
        // done even if no map is there.
        return Instant(value, ClearHighlight);
    case Type::Deselect:
        return Instant(value, [] { EventBus::Instance()->m_selectBuilding.Call(nullptr); });
    case Type::Building:
        return std::make_unique<BuildingEvent>(value);
    default:
        return nullptr;
    }
}
} // namespace tutor::event
