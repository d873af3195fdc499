/*
 * Checks who owns a registered service, when replacing one is reported, and that a singleton is
 * built once under contention. Services note their own destruction in a vector, which makes
 * lifetimes visible as a sequence. Local Pair objects serve the ownership tests, while the lookup
 * of a missing service goes through the global Sl.
 */
#include "common/utils/MasterSLocator.h"

#include "common/utils/ServiceLocator.h"
#include "common/utils/Singleton.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <thread>

namespace
{
struct First
{
    // Held by reference, so the vector must outlive the service, whose destructor writes to it.
    std::vector<std::string>& order;
    ~First() { order.push_back("first"); }
};
struct Second
{
    std::vector<std::string>& order;
    ~Second() { order.push_back("second"); }
};
using Pair = ServiceLocator::Locator<First, Second>;
} // namespace

TEST(ServiceLocator, ReportsReplacementUnlessAllowed)
{
    LogCapture log;
    std::vector<std::string> order;
    Pair locator;
    const std::string report = "Use custom deleter for services";

    locator.Register<First>(nullptr);
    locator.Register<First>(std::make_shared<First>(order), true);
    locator.Register<First>(std::make_shared<First>(order), true);
    // Not reported, although this call lacks the flag: the service being replaced was registered
    // with true. The new one was not, so the next replacement is reported.
    locator.Register<First>(std::make_shared<First>(order));
    EXPECT_EQ(log.Count(report), 0);
    EXPECT_EQ(order.size(), 2u);

    // Registering the same object again counts as a replacement but destroys nothing; order grows
    // to 3 when null takes its place.
    locator.Register<First>(locator.Share<First>());
    EXPECT_EQ(log.Count(report), 1);
    locator.Register<First>(nullptr);
    EXPECT_EQ(log.Count(report), 2);
    EXPECT_EQ(order.size(), 3u);
    EXPECT_EQ(locator.Find<First>(), nullptr);
}

TEST(ServiceLocator, ServicesGoInSlotOrder)
{
    std::vector<std::string> order;
    {
        // The inner scope destroys the locator before the check. Second is registered first, yet
        // First goes first, following the order of Pair's template arguments.
        Pair locator;
        locator.Register<Second>(std::make_shared<Second>(order));
        locator.Register<First>(std::make_shared<First>(order));
    }
    EXPECT_EQ(order, (std::vector<std::string>{"first", "second"}));
}

TEST(ServiceLocator, MissingServiceIsReportedTwice)
{
    ExpectComplaint("is not registered");
    ExpectComplaint("service not found");
    LogCapture log;
    EXPECT_EQ(Sl::TryGet<TimeManager>(), nullptr);
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(Sl::Get<tutor::TutorialManager>(), nullptr);
    ASSERT_EQ(log.Lines().size(), 2u);
    // The name is in the Itanium ABI's form, with 5 and 15 as the lengths of its two parts; a
    // compiler with another ABI would spell it differently.
    EXPECT_THAT(log.Lines()[0], testing::HasSubstr("Service N5tutor15TutorialManagerE is not registered"));
    EXPECT_THAT(log.Lines()[1], testing::HasSubstr("ServiceLocator::Get : service not found"));
}

TEST(Singleton, ThreadsRacingForTheFirstUseGetOneObject)
{
    struct Counted
    {
        Counted() { ++Count(); }
        // A function holds the counter because a local class can't have static data members.
        static std::atomic<int>& Count()
        {
            static std::atomic<int> count;
            return count;
        }
        int value = 5;
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([] { EXPECT_EQ(Singleton<Counted>::instance()->value, 5); });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(Counted::Count(), 1);
}
