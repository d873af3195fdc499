/*
 * Formats two kinds of time, both given in seconds. Durations become either translated units or
 * clock digits, by plain division; moments go through Clock, which converts them to the device's
 * local time zone. Units and the month names come from the translations.
 */
#include "utils/TimeFormat.h"

#include "common/utils/StringUtils.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>

namespace utils::timeFormat
{
namespace
{
constexpr int64_t c_minute = 60;
constexpr int64_t c_hour = 60 * c_minute;
constexpr int64_t c_day = 24 * c_hour;

std::string Count(const char* key, int64_t count)
{
    // The number goes in as plain digits, without the grouping that a TextValue would give it.
    return string::replace(tr(key), "%param1%", std::to_string(count));
}

void Append(std::string& text, const std::string& part)
{
    if (!text.empty())
        text += ' ';
    text += part;
}

std::string Clock(const char* format, int64_t time)
{
    const time_t moment = time_t(time);
    tm local{};
    std::array<char, 80> text{};
    if (!localtime_r(&moment, &local))
        return {};
    // strftime returns 0 when the result doesn't fit, which makes this an empty string, the same
    // as after a failed conversion.
    return {text.data(), strftime(text.data(), text.size(), format, &local)};
}

std::string Digits(int64_t hours, int64_t seconds, bool withHours)
{
    std::array<char, 40> text{};
    // Minutes within the hour: for 3725 seconds, 125 / 60 = 2, which gives "01:02:05" with hours.
    const long minutes = long(seconds % c_hour / c_minute);
    if (withHours)
        std::snprintf(text.data(), text.size(), "%.2ld:%.2ld:%.2ld", long(hours), minutes, long(seconds % c_minute));
    else
        std::snprintf(text.data(), text.size(), "%.2ld:%.2ld", minutes, long(seconds % c_minute));
    return text.data();
}
} // namespace

std::string formatTime(int64_t seconds, bool full)
{
    if (seconds < 1)
        return Count("T_ROUNDED_SECONDS", 0);

    struct Unit
    {
        int64_t length;
        const char* key;
    };
    static constexpr Unit c_units[] = {
        {c_day, "T_ROUNDED_DAYS"}, {c_hour, "T_ROUNDED_HOURS"}, {c_minute, "T_ROUNDED_MINUTES"}};

    std::string text;
    int64_t rest = seconds;
    int64_t largest = 0;
    int written = 0;
    for (const Unit& unit : c_units)
    {
        // Units that would be zero are skipped and don't count towards the limit of two. 90061
        // seconds give 1 day and 1 hour, and with full also 1 minute and 1 second.
        if (rest < unit.length || (!full && written == 2))
            continue;
        Append(text, Count(unit.key, rest / unit.length));
        rest %= unit.length;
        largest = std::max(largest, unit.length);
        ++written;
    }
    // Unless full is set, seconds are shown only when nothing above minutes was written: 65 gives
    // 1 minute 5 seconds, but 3605 just 1 hour.
    if (rest > 0 && (full || largest <= c_minute))
        Append(text, Count("T_ROUNDED_SECONDS", rest));
    return text;
}

std::string formatTimeBasic(int64_t seconds)
{
    return seconds < c_day ? formatTimeHMS(std::max<int64_t>(seconds, 0)) : formatTime(seconds);
}

std::string formatTimeHMS(int64_t seconds, bool dropZeroHours)
{
    const int64_t hours = seconds / c_hour;
    // Hours aren't wrapped at a day, so 90000 seconds give "25:00:00". With dropZeroHours, 125
    // seconds give "02:05".
    return Digits(hours, seconds, hours != 0 || !dropZeroHours);
}

std::string formatDays(int64_t seconds)
{
    // Rounds up, so a day that has begun counts in full: 86400 seconds are 1 day, 86401 are 2.
    return Count("T_ROUNDED_DAYS", seconds <= 0 ? 0 : (seconds + c_day - 1) / c_day);
}

std::string formatShortTime(int64_t time)
{
    return Clock("%H:%M", time);
}

std::string formatDate(int64_t time)
{
    return Clock("%H-%M-%S %d-%m-%Y", time);
}

std::string formatDateYMDHMS(int64_t time)
{
    return Clock("%Y-%m-%d %H:%M:%S", time);
}

std::string formatShortDate(int64_t time)
{
    return Clock("%H:%M %d.%m", time);
}

std::string formatMoment(int64_t time)
{
    const std::vector<std::string> months = string::split(tr("T_MONTHS"), '|');
    // Months count from 1 and the list from 0. A parsed 0 would wrap to a huge index, which the
    // size check below turns into an empty name.
    const size_t month = string::toNumber<size_t>(Clock("%m", time)) - 1;
    // Going through int drops the leading zero, "05" to "5". Day and year are passed as texts, so
    // the year isn't grouped and neither picks a word form.
    return tr("T_MOMENT", std::to_string(string::toNumber<int>(Clock("%d", time))),
              month < months.size() ? months[month] : "", Clock("%Y", time), formatShortTime(time));
}
} // namespace utils::timeFormat
