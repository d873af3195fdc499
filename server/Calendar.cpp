/*
 * Works out when promo events run and writes the yearly files as FlatBuffers built by hand,
 * without generated classes. An event has daily hours or week days of its own, or shares the
 * 30-day seasons with others of its promoType. ScheduleFile() walks through the year day by day,
 * asking RunOf() for the interval and HasTurn() whether it counts. Times are seconds since 1970,
 * UTC.
 */
#include "server/Calendar.h"

#include <optional>

#include <flatbuffers/flatbuffers.h>

namespace server
{

namespace
{

constexpr int64_t c_firstYear = 963014400; // 8 July 2000
constexpr int64_t c_hour = 3600;
constexpr int64_t c_day = 24 * c_hour;
constexpr int64_t c_year = 365 * c_day;
constexpr int64_t c_slot = 30 * c_day;
constexpr int64_t c_pause = c_hour;

// A vtable begins with two 16-bit sizes, so field 0 has its entry at byte 4 and field 1 at byte 6.
constexpr flatbuffers::voffset_t Field(int number)
{
    return static_cast<flatbuffers::voffset_t>(4 + 2 * number);
}

std::string Finish(flatbuffers::FlatBufferBuilder& builder, flatbuffers::uoffset_t table)
{
    builder.Finish(flatbuffers::Offset<flatbuffers::Table>(table));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

/// The run of an event with hours or days of its own; nothing for one that runs with the seasons.
std::optional<Interval> OwnRun(const Json& event, int64_t now)
{
    // Daily hours [18, 20] give 18:00 to 20:00 of today; week days [5, 7] give Saturday 0:00 to
    // Monday 0:00. Without an array of two there is no such run. Daily hours win over week days.
    const auto within = [&](const char* name, int64_t start, int64_t unit) -> std::optional<Interval> {
        const Json& part = Get(event, name);
        if (!part.IsArray() || part.Size() != 2)
            return std::nullopt;
        return Interval{start + AsInt(part[0]) * unit, start + AsInt(part[1]) * unit};
    };
    const auto daily = within("dailyHours", now - now % c_day, c_hour);
    return daily ? daily : within("weekDays", WeekStart(now), c_day);
}

} // namespace

int64_t ServiceYear(int64_t now)
{
    return (now - c_firstYear) / c_year;
}

int64_t WeekStart(int64_t now)
{
    constexpr int64_t c_firstMonday = 4 * c_day; // of 1970
    // On day 14, a Thursday, (14 - 4) % 7 = 3, so the week began on day 11.
    return now - (now - c_firstMonday) % (7 * c_day);
}

Interval CurrentEventInterval(int64_t now)
{
    const int64_t start = now - now % c_slot;
    return {start, start + c_slot - c_pause};
}

Interval RunOf(const Json& event, int64_t now)
{
    return OwnRun(event, now).value_or(CurrentEventInterval(now));
}

bool HasTurn(const Json& events, const Json& event, int64_t now)
{
    if (OwnRun(event, now))
        return true;
    // Numbers the season events of this kind in list order; the event has to be in the list
    // itself, or count stays 0. With three of them, season 700 gives 701 % 3 = 2, the turn of the
    // third.
    int64_t count = 0;
    int64_t own = 0;
    for (const Json& other : Items(events))
    {
        if (Text(other, "promoType") != Text(event, "promoType") || OwnRun(other, now))
            continue;
        if (Int(other, "id") == Int(event, "id"))
            own = count;
        ++count;
    }
    return (now / c_slot + 1) % count == own;
}

std::string ScheduleFile(int64_t year, const Json& promoEvents)
{
    std::map<int, std::vector<Interval>> runs;
    const int64_t begin = c_firstYear + year * c_year;
    for (const Json& event : Items(promoEvents))
    {
        std::vector<Interval>& intervals = runs[static_cast<int>(Int(event, "id"))];
        // Begins a season early and ends two late, to cover runs across the year's borders. Daily
        // steps meet a season up to 30 times; the comparison of starts lets it in once.
        for (int64_t time = begin - c_slot; time < begin + c_year + 2 * c_slot; time += c_day)
        {
            const Interval run = RunOf(event, time);
            if ((intervals.empty() || intervals.back().start < run.start) && HasTurn(promoEvents, event, time))
                intervals.push_back(run);
        }
    }

    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<flatbuffers::Table>> events;
    for (const auto& [id, intervals] : runs)
    {
        // FlatBuffers allows no nesting: the vector has to be finished before its table is
        // started.
        const auto times = builder.CreateVectorOfStructs(intervals);
        const auto start = builder.StartTable();
        builder.AddElement<int32_t>(Field(0), id, 0);
        builder.AddOffset(Field(1), times);
        events.emplace_back(builder.EndTable(start));
    }
    const auto list = builder.CreateVector(events);
    const auto start = builder.StartTable();
    builder.AddOffset(Field(0), list);
    return Finish(builder, builder.EndTable(start));
}

std::string TemporaryIndexFile()
{
    flatbuffers::FlatBufferBuilder builder;
    const auto items = builder.CreateVector(std::vector<flatbuffers::Offset<flatbuffers::Table>>());
    const auto start = builder.StartTable();
    builder.AddOffset(Field(0), items);
    return Finish(builder, builder.EndTable(start));
}

} // namespace server
