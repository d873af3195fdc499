/*
 * Checks the logger's filtering, formatting and use from several threads, and the assertion macro
 * that writes through it. TestLogger is a separate object that keeps its finished lines in memory,
 * while the free functions go to the process's own logger, whose output LogCapture collects. Most
 * tests of the free functions therefore need that logger to exist, and the death test needs it to
 * be absent.
 */
#include "common/utils/Assert.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <thread>

using testing::EndsWith;
using testing::HasSubstr;

namespace
{
/// A logger of its own, for settings that differ from the process's.
struct TestLogger : Logger
{
    void SetParam(const std::string&, const std::string&, bool) override {}
    void PlatformLogImpl(const char* line, bool) override { lines.emplace_back(line); }

    // Turns the variable arguments into the va_list that Log takes. Severity comes as a plain int
    // so that tests can pass values outside the enumeration, such as 77 or -1.
    void Write(int severity, std::string_view category, const char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        Log(Severity(severity), category, format, arguments);
        va_end(arguments);
    }

    std::vector<std::string> lines;
};

struct OnlyNet : ILogger::Initializer
{
    void Init(ILogger::Settings& settings) override
    {
        settings.categories["Net"] = true;
        settings.defaultEnabled = false;
        settings.minSeverity = 1;
    }
};
} // namespace

TEST(LoggerDeathTest, BeforeItExistsOnlyThePlatformHears)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process of its own, without a logger
    // Exit code 0 shows that LoggerDoLog returned without a logger; the last argument is matched
    // against what the child process wrote to stderr.
    EXPECT_EXIT(
        {
            LoggerDoLog(ILogger::Error, "Early", "lost");
            std::exit(0);
        },
        testing::ExitedWithCode(0), "LoggerDoLog");
}

TEST(Logger, FiltersByCategoryAndSeverity)
{
    TestLogger logger;
    OnlyNet settings;
    logger.Init(settings);
    logger.Write(1, "Net", "kept %d", 1);
    logger.Write(0, "Net", "too low");
    // A high severity does not open a category that is switched off.
    logger.Write(4, "Other", "off");
    ASSERT_EQ(logger.lines.size(), 1u);
    EXPECT_THAT(logger.lines[0], EndsWith(" [I] [Net] kept 1"));
}

TEST(Logger, FormatsAnyLengthAndAnySeverity)
{
    // Without Init the default settings apply, and they let severity 0 and unlisted categories
    // through.
    TestLogger logger;
    const std::string message(40000, 'm');
    // Percent signs show that the category is copied as text and not read as a format.
    const std::string category(40000, '%');
    logger.Write(0, category, "%s", message.c_str());
    logger.Write(77, "A%sB", "short %d%%", 5);
    logger.Write(-1, "low", "dropped");
    logger.Write(1, "stray", "100%");
    ASSERT_EQ(logger.lines.size(), 3u);
    EXPECT_THAT(logger.lines[2], EndsWith("[stray] 100%"));
    EXPECT_THAT(logger.lines[0], EndsWith("[" + category + "] " + message));
    EXPECT_THAT(logger.lines[1], EndsWith("[???] [A%sB] short 5%"));
}

TEST(Logger, SecondCreationDoesNotInitialise)
{
    LogCapture log;
    // Init fails the test if it runs, so a second LoggerCreate must leave the existing logger as
    // it is.
    struct Never : ILogger::Initializer
    {
        void Init(ILogger::Settings&) override { ADD_FAILURE(); }
    } never;
    LoggerCreate(never);
    LoggerDoLogToCL("bare %s", "line");
    LoggerSetParam("glInfo.vendor", "none");
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"bare line"});
    EXPECT_EQ(log.Key("glInfo.vendor"), "none");
}

TEST(Logger, LinesOfManyThreadsArriveWhole)
{
    LogCapture log;
    std::vector<std::thread> threads;
    // The index is captured by value because the loop changes it while the threads run.
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([i] {
            const std::string text(100, char('a' + i));
            for (int line = 0; line < 200; ++line)
                LoggerDoLog(ILogger::Info, "Thread", "%s.", text.c_str());
        });
    for (std::thread& thread : threads)
        thread.join();
    // A line torn by another thread would not hold a hundred equal letters between its category
    // and the full stop, and would be missing from the 200.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(log.Count("[Thread] " + std::string(100, char('a' + i)) + "."), 200);
}

TEST(Assert, LogsConditionPlaceAndMessageAndGoesOn)
{
    ExpectComplaint("7 is odd");
    LogCapture log;
    const int left = 7;
    // The macro yields the condition's value, so callers can branch on it; a condition that holds
    // logs nothing.
    EXPECT_FALSE(QX_ASSERT(left % 2 == 0, "%d is odd, %s", left, "really"));
    EXPECT_TRUE(QX_ASSERT(left == 7, "fine"));
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_THAT(log.Lines()[0], HasSubstr("] [ASSERT] ASSERT left % 2 == 0, File: "));
    EXPECT_THAT(log.Lines()[0], EndsWith(", 7 is odd, really \n"));
}

TEST(Assert, CutsLongTextsBetweenPlaceholders)
{
    AllowComplaints();
    // The 511th character of the text falls at a different place of "%5.2f" each time.
    for (size_t length = 470; length < 520; ++length)
    {
        LogCapture log;
        const std::string condition(length, 'c');
        debug::AssertFailed(condition.c_str(), "f", 1, "%5.2f|%s", 1.5, "text");
        ASSERT_EQ(log.Lines().size(), 1u);
        // Searching for "ASSERT c" skips the category tag, where a bracket follows the word.
        const std::string line = log.Lines()[0].substr(log.Lines()[0].find("ASSERT c"));
        // A placeholder cut in half would leave its percent sign in the line. The closing newline
        // must survive the cut as well.
        EXPECT_EQ(line.find('%'), std::string::npos);
        EXPECT_EQ(line.back(), '\n');
    }
}
