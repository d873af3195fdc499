/*
 * Works out which runs of each promo type are past, current and next, and signals when that
 * changes. The design data gives the events, a yearly binary file gives their times, and
 * CalculateTypeEvents joins the two by event id, on the first query of a type or when the game is
 * ready. FireDueEvents then carries the cycle: it collects the changes that have come due,
 * recalculates those types, sets one timer for the earliest change ahead and calls the listeners;
 * the timer leads back to it.
 */
#include "promo_actions/PromoActionsManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/EventBus.h"

#include "schemas/schedules_generated.h"

namespace
{
constexpr const char* c_category = "PromoActionsManager";
// A run with this end has no end to announce, and adding the one second to it would overflow.
constexpr int64_t c_never = std::numeric_limits<int64_t>::max();

struct Change
{
    int eventId;
    int64_t time;
    const char* kind;
};

int64_t Now()
{
    return Sl::Get<TimeManager>()->GetTime(0);
}
} // namespace

// An end is put one second late because a run is still current in its last second: one that ends
// at 200 changes at 201. A type not yet calculated holds no runs and yields nothing.
template <class Visit>
void PromoActionsManager::TypeEvents::ForEachChange(Visit visit) const
{
    for (const EventScheduleInfo& run : current)
    {
        if (run.end < c_never)
            visit(Change{run.eventId, run.end + 1, "end"});
    }
    if (next)
        visit(Change{next->eventId, next->start, "start"});
}

PromoActionsManager::PromoActionsManager()
    : m_gameReady(EventBus::Instance()->m_gameReady.Connect([this] { FireDueEvents(); }))
{
    Sl::Lend<IPromoEvents>(this);
}

PromoActionsManager::~PromoActionsManager()
{
    Sl::Lend<IPromoEvents>(nullptr);
}

void PromoActionsManager::OnGotLibData(const JsonValue& root)
{
    // This points into the file below, so both go together; the next calculation reads the file
    // again.
    m_schedules = nullptr;
    m_scheduleFile = {};
    m_events.clear();
    m_promoByType.clear();
    JsonHelper::EnumerateArr(root, "promoEvent", [this](uint64_t, const JsonValue& entry) {
        const int id = JsonHelper::ReadInt<int>(JsonHelper::GetValue(entry, "id"));
        // The first good entry with an id wins; later ones are dropped.
        if (id < 1 || m_events.contains(id))
            return;
        PromoEventBase event;
        event.FromJson(entry);
        if (!QX_ASSERT(!event.GetType().empty(), "promo event with no type") || !event.GetData())
            return;
        // Both steps belong together, as the signal and the log look up each listed id with at().
        // The type is read before the event is moved away.
        m_promoByType[event.GetType()].eventIds.push_back(id);
        m_events.emplace(id, std::move(event));
    });
}

/// Reads this year's schedules, unless some are held.
bool PromoActionsManager::Init()
{
    using Lib::FlatFault;
    if (m_schedules)
        return true;
    const std::string path = "flat/year/" + std::to_string(Sl::Get<TimeManager>()->GetServiceYear()) + "/schedules.fl";
    const FlatFault fault = Lib::ReadFlat(path, &Lib::VerifyFlat<Lib::Schedule::PromoSchedules>, m_scheduleFile);
    if (!QX_ASSERT(fault != FlatFault::Missing, "flat schedules lib not found") ||
        !QX_ASSERT(fault != FlatFault::Empty, "flat schedules lib is empty") ||
        !QX_ASSERT(fault != FlatFault::Broken, "broken shedules lib data"))
        return false;
    const Lib::Schedule::PromoSchedules* file = Lib::Schedule::GetPromoSchedules(m_scheduleFile.bytes());
    // Set only on success, so after a failed read the types stay uncalculated and the next query
    // tries again.
    if (QX_ASSERT(file->schedules(), "no events in shedules lib"))
        m_schedules = file;
    return m_schedules;
}

const PromoEventBase* PromoActionsManager::GetEvent(int eventId) const
{
    return utils::Find(m_events, eventId);
}

const EventScheduleInfo* PromoActionsManager::GetCurrentEvent(const std::string& type)
{
    const TypeEvents* events = FindType(type);
    return events && !events->current.empty() ? &events->current.front() : nullptr;
}

const std::vector<EventScheduleInfo>* PromoActionsManager::GetCurrentEvents(const std::string& type)
{
    const TypeEvents* events = FindType(type);
    return events ? &events->current : nullptr;
}

const EventScheduleInfo* PromoActionsManager::GetNearestEvent(const std::string& type, bool next, bool current)
{
    const TypeEvents* events = FindType(type);
    if (!events)
        return nullptr;
    if (current && !events->current.empty())
        return &events->current.front();
    const std::optional<EventScheduleInfo>& run = next ? events->next : events->last;
    return run ? &*run : nullptr;
}

PromoActionsManager::TypeEvents* PromoActionsManager::FindType(const std::string& type)
{
    const auto found = m_promoByType.find(type);
    if (found == m_promoByType.end())
        return nullptr;
    if (!found->second.calculated)
        CalculateTypeEvents(found->second);
    return &found->second;
}

/// A run counts as current through the second of its end.
void PromoActionsManager::CalculateTypeEvents(TypeEvents& events)
{
    using Lib::Schedule::Interval;
    using Lib::Schedule::PromoSchedule;
    if (!Init())
        return;
    events.current.clear();
    events.last = events.next = std::nullopt;
    events.calculated = true;

    const int64_t now = Now();
    for (const int id : events.eventIds)
    {
        const PromoSchedule* schedule = Lib::FindSorted(m_schedules->schedules(), id, &PromoSchedule::id);
        const auto* times = schedule ? schedule->times() : nullptr;
        if (!times)
            continue;
        const auto runAt = [&](unsigned i) {
            return EventScheduleInfo{id, times->Get(i)->start(), times->Get(i)->end()};
        };

        // Needs the times sorted by start. With runs 100-200, 300-400 and 500-600 and now at 400,
        // two have begun, so the third is next; the second ends at 400 and is still current, which
        // takes the count down to one, and the first becomes last.
        unsigned begun = Lib::CountLeading(times, [now](const Interval* time) { return time->start() <= now; });
        if (begun < times->size() && (!events.next || runAt(begun).start < events.next->start))
            events.next = runAt(begun);
        for (; begun > 0 && runAt(begun - 1).end >= now; --begun)
            events.current.push_back(runAt(begun - 1));
        // Several events can share a type: the latest end wins here, as the earliest start does
        // for next.
        if (begun > 0 && (!events.last || runAt(begun - 1).end > events.last->end))
            events.last = runAt(begun - 1);
    }
}

/// All that has come due, however long the game has slept. Listeners find every type up to date.
void PromoActionsManager::FireDueEvents()
{
    const int64_t now = Now();
    std::vector<Change> due;
    for (auto& [type, events] : m_promoByType)
    {
        const size_t before = due.size();
        // Collected before the recalculation, which replaces the runs that these changes come
        // from.
        events.ForEachChange([&](const Change& change) {
            if (change.time <= now)
                due.push_back(change);
        });
        if (due.size() > before || !events.calculated)
            CalculateTypeEvents(events);
    }
    ScheduleNextEvent();

    // Changes were collected type by type, so they are put in order of time here. At equal times a
    // type's ends stay ahead of its start: a run to 200 and a next one from 201 both change at
    // 201, the end first.
    std::ranges::stable_sort(due, {}, &Change::time);
    for (const Change& change : due)
    {
        const PromoEventBase& event = m_events.at(change.eventId);
        LoggerDoLog(ILogger::Info, c_category, "fired event %i \"%s\" %s", change.eventId, event.GetIdent().c_str(),
                    change.kind);
        m_notifySignal.Call(change.eventId, event.GetType());
    }
}

void PromoActionsManager::ScheduleNextEvent()
{
    std::optional<Change> first;
    for (const auto& [type, events] : m_promoByType)
    {
        events.ForEachChange([&](const Change& change) {
            if (!first || change.time < first->time)
                first = change;
        });
    }
    if (!first)
        return LoggerDoLog(ILogger::Info, c_category, "no events to schedule");

    LoggerDoLog(ILogger::Info, c_category, "event %i \"%s\" %s will fire in %i sec", first->eventId,
                m_events.at(first->eventId).GetIdent().c_str(), first->kind, int(first->time - Now()));
    m_nextEventTimer.Schedule([this] { FireDueEvents(); }, first->time);
}

GAME_MANAGER(PromoActionsManager);
