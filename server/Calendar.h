#pragma once

#include <cstdint>
#include <string>

#include "server/Json.h"

namespace server
{

/// The number by which the game names its yearly files. It counts years of 365 days.
int64_t ServiceYear(int64_t now);

struct Interval
{
    int64_t start;
    int64_t end;
};

/// The Monday with which the week began.
int64_t WeekStart(int64_t now);

/// The season that runs now, or the latest one that ran: 30 days less an hour, one after the other.
Interval CurrentEventInterval(int64_t now);

/// The run of a promo event that belongs to this moment. One with "dailyHours": [from, to] in the design data runs
/// each day between those hours, UTC, one with "weekDays" each week between those days, counted from Monday; all others
/// run with the seasons.
Interval RunOf(const Json& event, int64_t now);

/// Whether it is the event's turn: events of one kind that run with the seasons alternate.
bool HasTurn(const Json& events, const Json& event, int64_t now);

/// The yearly file that lists the intervals of the promo events of the design data.
std::string ScheduleFile(int64_t year, const Json& events);

/// The yearly file that lists temporary resources; it is empty.
std::string TemporaryIndexFile();

} // namespace server
