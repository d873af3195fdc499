#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace server
{

/// The game counts time for its yearly files in years of 365 days.
int64_t ServiceYear(int64_t now);

struct Interval
{
    int64_t start;
    int64_t end;
};

/// When every event runs: 30 days less an hour, one after the other. The same at every start of the server.
std::vector<Interval> EventIntervals(int64_t year);

/// The event's interval that runs now, or the latest one that ran.
Interval CurrentEventInterval(int64_t now);

/// The yearly file that lists the intervals of these events; ids in ascending order.
std::string ScheduleFile(int64_t year, const std::vector<int>& eventIds);

/// The yearly file of temporary resources, without any.
std::string TemporaryIndexFile();

} // namespace server
