#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <deque>
#include <map>
#include <string>

namespace tutor
{
class Scenario;

/// One thing that a scenario does or waits for. It is started each time one of its parents is done.
class EventBase
{
public:
    static constexpr int c_startId = -1;

    /// Reads "id", "key" and "parents"; each kind reads its own members.
    explicit EventBase(const JsonValue& value, int defaultId = 0);
    /// Ends the event's timers.
    virtual ~EventBase();
    EventBase(const EventBase&) = delete;

    int GetId() const { return m_id; }
    /// A label for statistics.
    const std::string& GetKey() const { return m_key; }
    const std::vector<int>& GetParents() const { return m_parents; }
    void SetScenario(std::weak_ptr<Scenario> scenario) { m_scenario = std::move(scenario); }

    /// The event outlives this call, whatever it sets off.
    virtual void Perform() = 0;

protected:
    /// Starts the children. What they do may end the scenario, and this event with it: outside Perform, it is the last
    /// thing that a handler does.
    void NotifyDone();
    void NotifyFinished();
    /// Names the event to the scheduler.
    void* TimerTarget() { return this; }

private:
    int m_id;
    std::string m_key;
    std::vector<int> m_parents;
    std::weak_ptr<Scenario> m_scenario;
};

/// A graph of events, which begins with the start event and ends when one finishes it.
class Scenario : public std::enable_shared_from_this<Scenario>
{
public:
    /// Reads the member "events". Leaves out events of an unknown type or without parents.
    static std::shared_ptr<Scenario> FromJson(const JsonValue& params);
    /// Adds an event. Of two with one id the first stays, and takes the parents of both.
    void AddEvent(std::unique_ptr<EventBase> event);

    void Start();
    /// Starts the events that are due. A circle of events that never waits goes on in the next call.
    void Update();
    void Pause() { m_paused = true; }
    void Resume() { m_paused = false; }

    void OnEventDone(const EventBase& event);
    void Finish();

    Connectable<>& GetFinishedSignal() { return m_finished; }
    Connectable<const EventBase&>& GetEventCompletedSignal() { return m_eventCompleted; }

private:
    std::map<int, std::unique_ptr<EventBase>> m_events;
    std::map<int, std::vector<int>> m_children; // by parent
    std::deque<int> m_queue;                    // of events to start
    bool m_updating = false;
    bool m_paused = false;
    SafeSignal<> m_finished;
    SafeSignal<const EventBase&> m_eventCompleted;
};

/// Plays one scenario at a time.
class SMHPlayer
{
public:
    SMHPlayer() = default;
    SMHPlayer(const SMHPlayer&) = delete;
    ~SMHPlayer() { StopPlayer(); }

    /// Plays a scenario in place of the one before. Its events begin within this call.
    void PlayScenario(std::shared_ptr<Scenario> scenario);
    /// Ends the scenario without firing a signal.
    void StopPlayer();
    bool IsFinished() const { return !m_scenario; }

    /// Fired a frame after the scenario has finished.
    Connectable<>& GetFinishedSignal() { return m_finished; }
    Connectable<const EventBase&>& GetEventCompletedSignal() { return m_eventCompleted; }

private:
    std::shared_ptr<Scenario> m_scenario;
    ConnectionContainer m_connections;
    Signal<> m_finished;
    SafeSignal<const EventBase&> m_eventCompleted;
};
} // namespace tutor
