/*
 * Exercises three ways of deferring work: a shared queue of callbacks that runs in passes, a
 * wrapper that completes a result after its call, and a list of conditional actions that start one
 * at a time. The callback queue is a singleton, so a test has to leave it empty for the next one.
 * Dialog is an action whose readiness and end the test sets by hand.
 */
#include "common/utils/AsyncFIFO.h"
#include "common/utils/ConditionalActions.h"
#include "engine/base/Scheduler.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

TEST(AsyncFIFO, RunsInOrderAndLaterPushesWaitForTheNextPass)
{
    AsyncFIFO* queue = AsyncFIFO::getInstance();
    std::vector<int> order;
    // An empty callback has to be skipped without holding up the ones behind it.
    queue->PushBack(nullptr);
    queue->PushBack([&] {
        order.push_back(1);
        queue->PushBack([&] { order.push_back(3); }); // used to wait for itself
    });
    queue->PushBack([&] { order.push_back(2); });
    engine::Scheduler::instance().tick(0.1f);
    EXPECT_THAT(order, ElementsAre(1, 2));
    engine::Scheduler::instance().tick(0.1f);
    EXPECT_THAT(order, ElementsAre(1, 2, 3));
}

TEST(AsyncFIFO, TakesFromManyThreadsWhileItRuns)
{
    AsyncFIFO* queue = AsyncFIFO::getInstance();
    // The callbacks run inside update() on this thread, so these counters need no lock. Starting
    // at -1 makes the check i - 1 hold for the first callback, i = 0.
    std::vector<int> last(4, -1);
    int count = 0;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&, thread] {
            for (int i = 0; i < 500; ++i)
                queue->PushBack([&, thread, i] {
                    EXPECT_EQ(last[size_t(thread)], i - 1);
                    last[size_t(thread)] = i;
                    ++count;
                });
        });
    // Runs while the others still push. It may stop at half of the 4 * 500 callbacks; the update
    // after the joins takes the rest.
    while (count < 1000)
        queue->update(0);
    for (std::thread& thread : threads)
        thread.join();
    queue->update(0);
    EXPECT_EQ(count, 2000);
}

TEST(Async, WrapperTellsTheResultAfterTheCall)
{
    struct Result : Async::QueueStub::Result<void>
    {
        bool IsReady() const override { return ready; }
        void OnComplete() override { ready = true; }
        bool ready = false;
    };
    const auto result = std::make_shared<Result>();
    const auto wrapper = Async::QueueStub::CreateWrapperFn<void>(result, [&] { EXPECT_FALSE(result->ready); });
    wrapper();
    EXPECT_TRUE(result->IsReady());
}

namespace
{
// Counts as executing from a successful Execute until the test clears open. The string is held by
// reference and must outlive the action.
struct Dialog : ConditionalActionBase
{
    Dialog(const char* name, std::string& opened) : ConditionalActionBase(name, 0), log(opened) {}

    bool Execute() override
    {
        if (!canOpen)
            return false;
        log += GetName();
        return open = true;
    }
    bool IsExecuting() const override { return open; }

    std::string& log;
    bool canOpen = true;
    bool open = false;
};
} // namespace

TEST(ConditionalActions, OneAtATimeInOrderAndNobodyHoldsBackTheOthers)
{
    const LogCapture log;
    std::string opened;
    ConditionalActions actions;
    auto first = std::make_unique<Dialog>("A", opened);
    auto second = std::make_unique<Dialog>("B", opened);
    Dialog& a = *first;
    Dialog& b = *second;
    a.canOpen = false;
    actions.AddAction(std::move(first));
    EXPECT_EQ(log.Lines().size(), 1u);
    actions.AddAction(std::move(second));
    actions.AddAction(std::make_unique<ConditionalAction>(
        "C", 0, [] { return true; }, [&] { opened += "C"; }));
    // B is added once but listed twice: with its own add and again when C comes.
    EXPECT_EQ(log.Count("action: name=B prior=0 blocker=false"), 2);

    actions.RunActions();
    // B is still open, so this run must neither open it again nor start C.
    actions.RunActions();
    EXPECT_EQ(opened, "B");
    b.open = false;
    actions.RunActions(); // only clears B away
    EXPECT_EQ(opened, "B");
    // A still refuses, so the turn passes on to C.
    actions.RunActions();
    a.canOpen = true;
    actions.RunActions(); // a finished C keeps its turn until it is seen
    EXPECT_EQ(opened, "BCA");
    EXPECT_EQ(log.Count("Can't be!"), 0);
}
