/*
 * Builds a graph of events from JSON and runs it by a queue of ids. Each event that is done
 * appends its children's ids, and Update starts the queued ones first in, first out. The player
 * calls Update from the scheduler, so that events left over by its limit go on later, and passes
 * the scenario's signals on to its own listeners.
 */
#include "game_logic/Tutor/Scenario.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "game_logic/Tutor/events/EventFactory.h"

namespace tutor
{
namespace
{
constexpr const char* c_category = "Vorlaith:Tutor";
}

// Events

EventBase::EventBase(const JsonValue& value, int defaultId) : m_id(defaultId)
{
    JsonHelper::ReadInt(value, "id", m_id);
    JsonHelper::ReadString(value, "key", m_key);
    JsonHelper::ReadNumbers(value, "parents", m_parents);
    // An id of 0 counts as no parent: [0, 3] becomes [3].
    std::erase(m_parents, 0);
}

EventBase::~EventBase()
{
    engine::Scheduler::instance().unscheduleAll(TimerTarget());
}

void EventBase::NotifyDone()
{
    if (const std::shared_ptr<Scenario> scenario = m_scenario.lock())
        scenario->OnEventDone(*this);
}

void EventBase::NotifyFinished()
{
    if (const std::shared_ptr<Scenario> scenario = m_scenario.lock())
        scenario->Finish();
}

// The graph

std::shared_ptr<Scenario> Scenario::FromJson(const JsonValue& params)
{
    const auto scenario = std::make_shared<Scenario>();
    JsonHelper::EnumerateArr(params, "events", [&](uint64_t, const JsonValue& value) {
        if (std::unique_ptr<EventBase> event = event::CreateEvent(value))
            scenario->AddEvent(std::move(event));
    });
    return scenario;
}

void Scenario::AddEvent(std::unique_ptr<EventBase> event)
{
    const int id = event->GetId();
    // Runs before a duplicate id is turned away below: of two events 4 with parents 2 and 3 the
    // first stays, and starts after 2 and again after 3.
    for (const int parent : event->GetParents())
        m_children[parent].push_back(id);
    event->SetScenario(weak_from_this());
    m_events.try_emplace(id, std::move(event));
}

void Scenario::Start()
{
    if (!m_events.contains(EventBase::c_startId))
    {
        LoggerDoLog(ILogger::Error, c_category, "No start event!");
        return Finish();
    }
    m_queue.push_back(EventBase::c_startId);
    Update();
}

void Scenario::Update()
{
    constexpr int c_maxStarts = 500;
    const std::shared_ptr<Scenario> self = shared_from_this(); // an event may have the player let go of it
    // While this is set, OnEventDone only queues the children for the loop below, instead of
    // calling Update from within it.
    m_updating = true;
    for (int started = 0; started < c_maxStarts && !m_paused && !m_queue.empty(); ++started)
    {
        const int id = m_queue.front();
        m_queue.pop_front();
        // The lookup can't fail: AddEvent enters each child's id in m_events too, and Start checks
        // for the start event.
        m_events.at(id)->Perform();
    }
    m_updating = false;
}

void Scenario::OnEventDone(const EventBase& event)
{
    m_eventCompleted.Call(event);
    const std::vector<int>& children = utils::FindOrDefault(m_children, event.GetId());
    m_queue.insert(m_queue.end(), children.begin(), children.end());
    if (!m_updating)
        Update();
}

void Scenario::Finish()
{
    // An Update that is running ends after the current event, as its queue is empty.
    m_queue.clear();
    m_finished.Call();
}

// The player

void SMHPlayer::PlayScenario(std::shared_ptr<Scenario> scenario)
{
    StopPlayer();
    m_scenario = scenario;

    const auto update = [this](float) {
        m_scenario->Update();
        return false;
    };
    const auto end = [this](float) {
        StopPlayer();
        m_finished.Call();
    };
    ScheduleUntil(update, this, 0, 0, "tutor::SMHPlayer::Update");
    // The end waits for the scheduler, because Finish may be called from inside Update, and
    // StopPlayer lets go of the scenario.
    m_connections.AddConnection(scenario->GetFinishedSignal().Connect(
        [this, end] { ScheduleOnce(end, this, 0, "tutor::SMHPlayer::OnFinished"); }));
    m_connections.AddConnection(
        scenario->GetEventCompletedSignal().Connect([this](const EventBase& event) { m_eventCompleted.Call(event); }));
    scenario->Start();
}

void SMHPlayer::StopPlayer()
{
    // The update timer uses m_scenario without a check, so it has to go before the scenario does.
    engine::Scheduler::instance().unscheduleAll(this);
    m_connections.ClearConnections();
    // The pause stops an Update that is still running further up the stack.
    if (const std::shared_ptr<Scenario> scenario = std::exchange(m_scenario, nullptr))
        scenario->Pause();
}
} // namespace tutor
