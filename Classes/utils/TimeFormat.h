#pragma once

#include <cstdint>
#include <string>

/// Durations (seconds) and moments (seconds since 1970, shown in the device's time zone) as the player reads them.
namespace utils::timeFormat
{
/// In words: the two largest units that aren't 0, seconds only below an hour; or, in full, all of them.
std::string formatTime(int64_t seconds, bool full = false);
/// "hh:mm:ss" below a day, else in words.
std::string formatTimeBasic(int64_t seconds);
/// "hh:mm:ss", or "mm:ss" where hours of 0 may be dropped.
std::string formatTimeHMS(int64_t seconds, bool dropZeroHours = false);
/// Days, rounded up.
std::string formatDays(int64_t seconds);

std::string formatShortTime(int64_t time);  // 17:05
std::string formatDate(int64_t time);       // 17-05-59 24-12-2019
std::string formatDateYMDHMS(int64_t time); // 2019-12-24 17:05:59
std::string formatShortDate(int64_t time);  // 17:05 24.12
std::string formatMoment(int64_t time);     // 24 December 2019, 17:05
} // namespace utils::timeFormat
