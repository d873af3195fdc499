/*
 * Checks the wording of durations and the layout of dates, using a tiny English table so that the
 * expected texts stay short. Durations take their unit texts from the loaded Localization, and
 * dates depend on the process's time zone.
 */
#include "utils/TimeFormat.h"

#include "engine/files/Files.h"
#include "support/TemporaryFolder.h"
#include "utils/Localization.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace utils::timeFormat;

namespace
{
constexpr int64_t c_day = 86400;

/// Texts as short as "1d 1h".
class TimeFormat : public testing::Test
{
protected:
    TimeFormat()
    {
        engine::files::setPackagePath(package.path());
        package.write("locale/locale.list", "en");
        package.write("locale/en.csv", "T_ROUNDED_DAYS,%param1%d\nT_ROUNDED_HOURS,%param1%h\n"
                                       "T_ROUNDED_MINUTES,%param1%m\nT_ROUNDED_SECONDS,%param1%s");
        // The member was constructed before this body wrote the package, so the table has to be
        // read explicitly.
        texts.TryReadLocale(unread, "en", true);
    }
    ~TimeFormat() override { engine::files::setPackagePath(oldPackage); }

    std::string oldPackage = engine::files::packagePath();
    TemporaryFolder package;
    std::vector<std::string> unread;
    Localization texts;
};

TEST_F(TimeFormat, Durations)
{
    struct Case
    {
        int64_t seconds;
        const char* rounded;
        const char* full;
    };
    // The rounded form keeps at most two units that are not zero and drops seconds from an hour
    // upwards: 3630 seconds is "1h", but "1h 30s" in full.
    for (const Case& c : {Case{-5, "0s", "0s"}, Case{59, "59s", "59s"}, Case{90, "1m 30s", "1m 30s"},
                          Case{120, "2m", "2m"}, Case{3630, "1h", "1h 30s"}, Case{c_day + 3660, "1d 1h", "1d 1h 1m"},
                          Case{c_day + 65, "1d 1m", "1d 1m 5s"}, Case{90061, "1d 1h", "1d 1h 1m 1s"}})
    {
        EXPECT_EQ(formatTime(c.seconds), c.rounded);
        EXPECT_EQ(formatTime(c.seconds, true), c.full);
    }
    EXPECT_EQ(formatTimeBasic(-1), "00:00:00");
    EXPECT_EQ(formatTimeBasic(c_day - 1), "23:59:59");
    EXPECT_EQ(formatTimeBasic(c_day), "1d");
    EXPECT_EQ(formatTimeHMS(59), "00:00:59");
    // The flag drops the hours when they are zero; 25 hours stay hours and do not become a day.
    EXPECT_EQ(formatTimeHMS(59, true), "00:59");
    EXPECT_EQ(formatTimeHMS(90000, true), "25:00:00");
    // Started days count as whole ones, so one second past a day gives 2.
    EXPECT_EQ(formatDays(0) + formatDays(c_day) + formatDays(c_day + 1), "0d1d2d");
}

TEST_F(TimeFormat, Moments)
{
    // POSIX reverses the sign: UTC-2 is two hours ahead of UTC, which turns 17:05 into 19:05.
    setenv("TZ", "UTC-2", 1);
    tzset();
    constexpr int64_t moment = 1577207159; // 2019-12-24 17:05:59 UTC
    EXPECT_EQ(formatShortTime(moment), "19:05");
    EXPECT_EQ(formatDate(moment), "19-05-59 24-12-2019");
    EXPECT_EQ(formatDateYMDHMS(moment), "2019-12-24 19:05:59");
    EXPECT_EQ(formatShortDate(moment), "19:05 24.12");
    unsetenv("TZ");
    tzset();
}
} // namespace
