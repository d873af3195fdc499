/*
 * Stages the battle steps of a tutorial scenario: a raid on the village, units sent into it, its
 * outcome, the way back home, and missions. CreateBattleEvent picks a class by type, and the class
 * reads its settings from JSON when it is built. Perform then starts the step and usually
 * subscribes to signals, whose callbacks end it with NotifyDone. The connections are kept in
 * members, because the callbacks hold the event's address. Battle and mission starts share one
 * helper that tries again after a refusal.
 */
#include "haxe/hxinternal/BattleEvents.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/Schedule.h"
#include "game_logic/Tutor/events/EventParts.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/village/GameObject.h"
#include "haxe/BattleResult.h"
#include "haxe/IBattleWrapper.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "map_layers/home/HomeMapLayer.h"
#include "map_layers/home/HomeScene.h"
#include "utils/EventBus.h"

// A raid on the player's village, and his first mission.
namespace tutor::event
{
namespace
{
constexpr std::string_view c_battleWindow = "BattleGuiLayer";
constexpr std::string_view c_homeWindow = "GuiLayer";
constexpr float c_retryTime = 3; // seconds after a refusal, since the lesson can't go on without its battle
// Names the retry timer. The destructors cancel it by this name and their own address, so it must
// be the name that ScheduleOnce was given.
constexpr const char* c_retry = "battle retry";

/// Starts a battle, and again whenever it is refused, as long as the connection lives.
template <class Start>
ScopedConnection StartUntilItBegins(void* owner, Start start)
{
    start();
    // The caller must keep the returned connection for as long as refusals should be answered.
    // Each refusal leads to one more try, and a refusal of that try leads to the next.
    return gc()->GetCantStartBattle().Connect(
        [owner, start] { ScheduleOnce([start](float) { start(); }, owner, c_retryTime, c_retry); });
}

// Gives null when the scene is null or its map is no battle map. The pointer is borrowed, so
// callers look the battle up when they need it and don't store it.
IBattleWrapper* BattleOf(IGameScene* scene)
{
    const auto* map = MapOf<BattleMapLayer>(scene);
    return map ? map->GetBattle().get() : nullptr;
}

/// Where a map's camera stood.
struct View
{
    /// Nothing changes without a map.
    void Note(const engine::Node* map)
    {
        if (map)
            *this = {map->position(), map->scale()};
    }

    engine::Vec2 position;
    // Stays 0 until a map has been noted; BattleEndEvent reads that as having no view to restore.
    float scale = 0;
};

/// Has units attack the player's village, from home. Done when the battle is on the screen, which the player only
/// watches and the server doesn't hear of.
class BattleEvent final : public EventBase
{
public:
    explicit BattleEvent(const JsonValue& value) : EventBase(value), m_duration(Number(value, "duration", 300))
    {
        // Entries with the same id are added up: id 5 with counts 3 and 4 becomes a single group
        // of 7.
        std::map<int, int> counts;
        JsonHelper::EnumerateArr(value, "aunits", [&](uint64_t, const JsonValue& unit) {
            counts[Number(unit, "id", 0)] += Number(unit, "count", 0);
        });
        // The level is read from the event and not from the unit's entry, so the groups share it.
        for (const auto& [typeId, count] : counts)
            m_units.push_back({typeId, Number(value, "alevel", 1), count});
    }

    // A retry still waiting would call into the destroyed event, since its function holds this.
    ~BattleEvent() override { Unschedule(c_retry, this); }

    void Perform() override
    {
        // Away from home the event only waits for a scene change and then runs Perform again, so
        // the raid is not started before the home scene is active.
        if (!dynamic_cast<HomeScene*>(Gui().GetActiveScene()))
        {
            m_sceneConnection = Gui().GetSceneChangedSignal().Connect([this](IGameScene*) { Perform(); });
            return;
        }
        m_refusalConnection = StartUntilItBegins(this, [this] { Scenes().StartDefense(m_units, m_duration); });
        // The member that waited for home now serves another signal. The camera is noted when the
        // screen turns to "Battle"; if the active scene is no longer home by then, MapOf gives
        // null and the earlier view stays.
        m_sceneConnection = EventBus::Instance()->m_screenChanged.Connect([this](std::string_view name) {
            if (name == "Battle")
                m_homeView.Note(MapOf<HomeMapLayer>(Gui().GetActiveScene()));
        });
        m_windowConnection = Gui().GetWindowOpenedSignal().Connect([this](CCBLayer& window) {
            if (window.GetWindowName() == c_battleWindow)
                OnBattleShown();
        });
    }

private:
    void OnBattleShown()
    {
        // Disconnecting comes first, so that a later battle window can't report this event as done
        // again.
        m_sceneConnection.Disconnect();
        m_windowConnection.Disconnect();
        m_refusalConnection.Disconnect();
        if (auto* map = MapOf<BattleMapLayer>(Gui().GetAttachableScene()))
        {
            map->SetSendMode(BattleManager::DataSendPolicy::SendNothing);
            map->SetDeployMode(DeployMode::None);
            // Hands the home camera over to the battle map, so that the raid is seen from where
            // the player was looking.
            map->SetDefenceMapPos(m_homeView.position, m_homeView.scale);
        }
        // Reported even if no battle map was found, so the scenario goes on.
        NotifyDone();
    }

    const int m_duration;
    std::vector<DefenseUnitConfig> m_units;
    View m_homeView;
    ScopedConnection m_sceneConnection;
    ScopedConnection m_windowConnection;
    ScopedConnection m_refusalConnection;
};

/// Sends units in about a cell, at once or one by one. Without cell, spread and interval it waits until the player has.
class BattleSpawnUnitsEvent final : public EventBase
{
public:
    // The defaults mark what the description leaves out, and Perform tells the waiting mode by
    // them. A new default here needs the same change there.
    explicit BattleSpawnUnitsEvent(const JsonValue& value)
        : EventBase(value),
          m_typeId(Number(value, "uid", 1)),
          m_count(Number(value, "count", 1)),
          m_spread(Number(value, "spread", 0)),
          m_x(Number(value, "x", -1)),
          m_y(Number(value, "y", -1)),
          m_interval(Number(value, "interval", 0.0f))
    {
    }

    void Perform() override
    {
        m_spawned = 0;
        // All four must have their defaults. A cell of 0, 0 counts as named and makes the event
        // send the units itself.
        if (m_spread == 0 && m_x == -1 && m_y == -1 && m_interval == 0)
            return AwaitPlayer();
        // The count is tested here because ScheduleNext spawns before it counts, so a count of 0
        // would still send one unit. With 0 the loop below does nothing and the event is done at
        // once.
        if (m_interval > 0 && m_count > 0)
            return ScheduleNext();
        for (int i = 0; i < m_count; ++i)
            Spawn();
        NotifyDone();
    }

private:
    void AwaitPlayer()
    {
        IBattleWrapper* battle = BattleOf(Gui().GetAttachableScene());
        if (!battle)
            return;
        m_connection = battle->GetEvents().OnObjectAdded().Connect([this](const GameObject& object) {
            // The counter is raised last in the condition, so only units of the wanted type add to
            // it. With a count of 3, two such units change nothing and the third ends the event.
            if (object.GetType() == GameObject::Type::Unit && object.GetTypeId() == m_typeId && ++m_spawned >= m_count)
                NotifyDone();
        });
    }

    // Each timer sends one unit, then sets the next timer or ends the event. With a count of 3 and
    // an interval of 0.5, units come after 0.5, 1.0 and 1.5 seconds; the first one waits too.
    void ScheduleNext()
    {
        const auto next = [this](float) {
            Spawn();
            ++m_spawned < m_count ? ScheduleNext() : NotifyDone();
        };
        ScheduleOnce(next, TimerTarget(), m_interval, "BattleSpawnUnitsEvent::Perform");
    }

    void Spawn() const
    {
        // The shift runs from -spread to spread - 1: cell 10 with a spread of 2 gives 8 to 11. It
        // is drawn anew for x and y. A spread of 0 must not get to the remainder, which would
        // divide by zero.
        const auto near = [this](int cell) {
            return float(m_spread > 0 ? cell + std::rand() % (2 * m_spread) - m_spread : cell);
        };
        // Without a battle map the unit is left out, but the callers count it all the same, so the
        // event still ends.
        if (auto* map = MapOf<BattleMapLayer>(Gui().GetActiveScene()))
            map->DoDeployUnit({near(m_x), near(m_y)}, m_typeId, -1);
    }

    const int m_typeId;
    const int m_count;
    const int m_spread; // cells to each side
    const int m_x;
    const int m_y;
    const float m_interval;
    int m_spawned = 0;
    ScopedConnection m_connection;
};

/// Done when the battle ends as named; with the other outcome it waits for ever.
class BattleResultEvent final : public EventBase
{
public:
    explicit BattleResultEvent(const JsonValue& value) : EventBase(value), m_win(Flag(value, "win")) {}

    void Perform() override
    {
        IBattleWrapper* battle = BattleOf(Gui().GetActiveScene());
        // A battle that is already over is judged now, since this event was not yet listening when
        // it ended.
        if (battle && battle->IsCompleted())
            OnBattleResultsReady();
        else if (battle)
            m_connection = battle->GetEvents().OnBattleCompleted().Connect([this] { OnBattleResultsReady(); });
    }

private:
    void OnBattleResultsReady()
    {
        // The battle is looked up again and not captured, so if the scene has changed meanwhile
        // the result is simply null and nothing is reported.
        IBattleWrapper* battle = BattleOf(Gui().GetActiveScene());
        if (battle && battle->GetResult().victory == m_win)
            NotifyDone();
    }

    const bool m_win;
    ScopedConnection m_connection;
};

/// Waits until the battle's screen has gone and the home screen is there, in either order.
class BattleEndEvent final : public EventBase
{
public:
    explicit BattleEndEvent(const JsonValue& value) : EventBase(value), m_keepView(Flag(value, "kmps")) {}

    void Perform() override
    {
        // Started again, the event needs both windows anew; what it saw in an earlier run doesn't
        // count.
        m_battleClosed = m_homeOpened = false;
        // Builds a listener that raises its own flag when the named window passes. The flag is
        // held by reference and must be a member, because the listener outlives this function.
        const auto await = [this](Connectable<CCBLayer&>& signal, std::string_view name, bool& seen) {
            return signal.Connect([this, name, &seen](CCBLayer& window) {
                if (window.GetWindowName() != name)
                    return;
                seen = true;
                CheckDone();
            });
        };
        m_closedConnection = await(Gui().GetWindowClosedSignal(), c_battleWindow, m_battleClosed);
        m_openedConnection = await(Gui().GetWindowOpenedSignal(), c_homeWindow, m_homeOpened);
    }

private:
    void CheckDone()
    {
        // The camera is noted while the battle's scene is still active. If home is active already,
        // the cast gives null and a view noted earlier is kept.
        if (m_battleClosed)
            m_view.Note(MapOf<BattleMapLayer>(Gui().GetActiveScene()));
        // Whichever of the two signals comes second gets past this line.
        if (!m_battleClosed || !m_homeOpened)
            return;
        if (auto* home = MapOf<HomeMapLayer>(Gui().GetAttachableScene()); home && m_keepView && m_view.scale > 0)
        {
            home->setScale(m_view.scale); // first: it limits the position
            home->setPosition(m_view.position);
        }
        m_closedConnection.Disconnect(); // a later battle is not this one's end
        m_openedConnection.Disconnect();
        NotifyDone();
    }

    const bool m_keepView;
    bool m_battleClosed = false;
    bool m_homeOpened = false;
    View m_view;
    ScopedConnection m_closedConnection;
    ScopedConnection m_openedConnection;
};

/// May start a mission; waits until it is won, or only until its scene comes.
class MissionEvent final : public EventBase
{
public:
    explicit MissionEvent(const JsonValue& value)
        : EventBase(value),
          m_mission(std::to_string(Number(value, "mission", 0))),
          m_autorun(Flag(value, "autorun")),
          m_await(Flag(value, "await") || !m_autorun)
    {
    }

    ~MissionEvent() override { Unschedule(c_retry, this); }

    void Perform() override
    {
        if (IsWon())
            NotifyDone();
        if (m_autorun)
            m_refusalConnection = StartUntilItBegins(this, [this] { Scenes().StartMission(m_mission, true); });
        if (m_await)
            m_connection = gc()->GetMissionsChangedSignal().Connect([this] { OnMissionsChanged(); });
        else
            m_connection =
                EventBus::Instance()->m_screenChanged.Connect([this](std::string_view name) { OnSceneLoaded(name); });
    }

private:
    // One star is enough. A mission that isn't in the list counts as not won.
    bool IsWon() const
    {
        const auto& missions = gc()->GetMissions();
        const auto mission = missions.find(m_mission);
        return mission != missions.end() && mission->second.GetStars() > 0;
    }

    void OnMissionsChanged()
    {
        // The signal doesn't say which mission has changed, so the wanted one is checked each
        // time.
        if (!IsWon())
            return;
        // The stars remain, so any later change of the missions would pass the check and report
        // the event again.
        m_connection.Disconnect();
        NotifyDone();
    }

    void OnSceneLoaded(std::string_view name)
    {
        if (name == "Mission")
            NotifyDone();
    }

    const std::string m_mission;
    // Must stay declared before m_await, whose initial value is worked out from it.
    const bool m_autorun;
    const bool m_await;
    ScopedConnection m_connection;
    ScopedConnection m_refusalConnection;
};
} // namespace

std::unique_ptr<EventBase> CreateBattleEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::Battle:
        return std::make_unique<BattleEvent>(value);
    case Type::BattleSpawnUnits:
        return std::make_unique<BattleSpawnUnitsEvent>(value);
    case Type::BattleResult:
        return std::make_unique<BattleResultEvent>(value);
    case Type::BattleEnd:
        return std::make_unique<BattleEndEvent>(value);
    case Type::Mission:
        return std::make_unique<MissionEvent>(value);
    default:
        return nullptr;
    }
}
} // namespace tutor::event
