/*
 * Pins down when the scheduler calls whom, frame by frame. Timers made by note log their name, the
 * frame number and the elapsed milliseconds; a test runs some frames and compares m_log with the
 * calls it expects. The scheduler is one object for the whole program, so the fixture's destructor
 * takes its targets off again, and objects that a test registers itself have to be taken off
 * before they die. A timer is known by key and target together, an update by its object alone.
 */
#include "engine/base/FunctionQueue.h"
#include "engine/base/Ref.h"
#include "engine/base/Scheduler.h"

#include <gmock/gmock.h>

#include <cmath>
#include <string>
#include <vector>

using namespace engine;
using testing::ElementsAre;

namespace
{

Scheduler& scheduler()
{
    return Scheduler::instance();
}

/// Writes down who was called in which frame, with the elapsed time in milliseconds: "a 3:100".
class SchedulerTest : public testing::Test
{
protected:
    ~SchedulerTest() override
    {
        // Timers hold the fixture's this, so they have to go while m_log still exists. Functions
        // still in the queue are run off for the same reason.
        for (int& target : m_targets)
            scheduler().unscheduleAll(&target);
        runPostedFunctions();
    }

    void* target(int index = 0) { return &m_targets[index]; }

    Timer note(std::string name, std::function<void()> then = {})
    {
        return [this, name, then](float elapsed) {
            // Written before then runs, so a call that cancels itself is in the log first.
            // Rounding hides that ten times 0.1f isn't exactly 1.
            m_log.push_back(name + " " + std::to_string(m_frame) + ":" + std::to_string(std::lround(elapsed * 1000)));
            if (then)
                then();
        };
    }

    /// One whole frame; `input` runs where the director hands out touches.
    void frame(float dt = 0.1f, const std::function<void()>& input = {})
    {
        ++m_frame;
        // Has to come before the input: a timer that a touch makes with delay 0 then belongs to
        // the next frame and not to the tick below.
        scheduler().beginFrame(dt);
        if (input)
            input();
        scheduler().tick(dt);
    }

    void frames(int count, float dt = 0.1f)
    {
        for (int i = 0; i < count; ++i)
            frame(dt);
    }

    int m_frame = 0;
    int m_targets[3] = {};
    std::vector<std::string> m_log;
};

} // namespace

TEST_F(SchedulerTest, CallsAtTheRightFramesWithTheTimeSinceTheLastCall)
{
    struct Case
    {
        const char* what;
        float interval;
        unsigned repeat;
        float delay;
        std::vector<float> frames;
        std::vector<std::string> calls;
    };
    const std::vector<float> tenths(12, 0.1f);
    // repeat counts the calls after the first, so 1 gives two calls and 2 gives three. With a
    // repeat of 0 a delay alone decides: 0.2 fires in frame 2 whatever the interval of 5. Time
    // beyond the interval is not carried over: frames of 0.3 reach 1.2 in frame 4, and the next
    // call is in frame 8, not in frame 7 at 2.1.
    const Case cases[] = {
        {"every frame, twice", 0, 1, 0, {0.1f, 0.2f, 0.1f}, {"t 1:100", "t 2:200"}},
        {"once, after the interval", 0.3f, 0, 0, tenths, {"t 3:300"}},
        {"once, after the delay", 5, 0, 0.2f, tenths, {"t 2:200"}},
        {"ten tenths are a second", 1, Scheduler::Forever, 0, tenths, {"t 10:1000"}},
        {"delay, then interval", 0.4f, Scheduler::Forever, 0.2f, tenths, {"t 2:200", "t 6:400", "t 10:400"}},
        {"a delay of next to nothing starts a series on the next frame",
         0.5f,
         1,
         0.001f,
         tenths,
         {"t 1:100", "t 6:500"}},
        {"a long frame gives one call with all of its time",
         0.1f,
         2,
         0,
         {1, 0.1f, 0.1f, 1},
         {"t 1:1000", "t 2:100", "t 3:100"}},
        {"frames that don't divide the interval", 1, 1, 0, std::vector<float>(8, 0.3f), {"t 4:1200", "t 8:1200"}},
        {"frames without time", 0, 1, 0, {0, 0, 0}, {"t 1:0", "t 2:0"}},
    };
    for (const Case& c : cases)
    {
        m_frame = 0;
        m_log.clear();
        scheduler().schedule(note("t"), target(), c.interval, c.repeat, c.delay, false, "key");
        for (const float dt : c.frames)
            frame(dt);
        EXPECT_EQ(m_log, c.calls) << c.what;
        EXPECT_EQ(scheduler().isScheduled("key", target()), c.repeat == Scheduler::Forever) << c.what;
        scheduler().unscheduleAll(target());
    }
}

TEST_F(SchedulerTest, DelayZeroIsTheNextFrameFromWherever)
{
    const auto nextFrame = [this](const char* name) {
        scheduler().schedule(note(name), target(), 0, 0, 0, false, name);
    };
    struct Updated
    {
        std::function<void()> call;
        void update(float) { call(); }
    } updated{[&] { nextFrame("update"); }};

    scheduler().scheduleUpdate(&updated, 0, false);
    scheduler().schedule([&](float) { nextFrame("timer"); }, target(1), 0, 0, 0, false, "key");
    runOnEngineThread([&] { nextFrame("posted"); });
    frame(0.1f, [&] { nextFrame("touch"); });
    scheduler().unscheduleUpdate(&updated);
    EXPECT_THAT(m_log, ElementsAre());

    frame(0.2f);
    // The four timers were made during frame 1 and are called in frame 2 in the order they were
    // made. The elapsed 200 is the second frame's own time; the 100 of the first is not counted
    // in.
    EXPECT_THAT(m_log, ElementsAre("touch 2:200", "update 2:200", "timer 2:200", "posted 2:200"));
}

TEST_F(SchedulerTest, OneTickHasAnOrder)
{
    struct Updated
    {
        std::vector<std::string>& log;
        std::string name;
        void update(float) { log.push_back(name); }
    };
    Updated loading{m_log, "loading"}, queue{m_log, "queue"}, game{m_log, "game"}, second{m_log, "second"},
        actions{m_log, "actions"};
    runOnEngineThread([this] { m_log.push_back("posted"); });
    scheduler().schedule([this](float) { m_log.push_back("mute"); }, target(1), 0, 0, 0, false, "z");
    scheduler().schedule([this](float) { m_log.push_back("restore"); }, target(0), 0, 0, 0, false, "a");
    scheduler().scheduleUpdate(&loading, 100, false);
    scheduler().scheduleUpdate(&queue, 12, false);
    scheduler().scheduleUpdate(&game, 0, false);
    scheduler().scheduleUpdate(&second, 0, false);
    scheduler().scheduleUpdate(&actions, Scheduler::FirstOfAll, false);
    scheduler().scheduleUpdate(&game, 0, false); // twice is harmless
    frame();
    // Updates go by priority, lowest first, and by order of scheduling where it is equal. Timers
    // follow in the order they were made, whatever their keys and targets, and posted functions
    // come last.
    EXPECT_THAT(m_log, ElementsAre("actions", "game", "second", "queue", "loading", "mute", "restore", "posted"));

    m_log.clear();
    // A new priority moves an update that is already scheduled: -1 puts loading before game but
    // still behind FirstOfAll.
    scheduler().scheduleUpdate(&loading, -1, false);
    scheduler().unscheduleUpdate(&queue);
    frame();
    EXPECT_THAT(m_log, ElementsAre("actions", "loading", "game", "second"));
    for (Updated* updated : {&loading, &game, &second, &actions})
        scheduler().unscheduleAll(updated);
}

TEST_F(SchedulerTest, ALiveKeyTakesOnlyTheNewInterval)
{
    scheduler().schedule(note("old"), target(), 1, 2, 0, false, "key");
    scheduler().schedule(note("other target"), target(1), 0.5f, 0, 0, false, "key");
    frames(2);
    // Function, repeat, delay and pause of this call are dropped, since the key is live. The 0.2
    // seconds already waited stay, so the interval of 0.3 is full in frame 3, and the old repeat
    // of 2 gives three calls.
    scheduler().schedule(note("new"), target(), 0.3f, 0, 9, true, "key");
    frames(8);
    EXPECT_THAT(m_log, ElementsAre("old 3:300", "other target 5:500", "old 6:300", "old 9:300"));
}

TEST_F(SchedulerTest, AKeyDuringItsOwnCall)
{
    const auto again = [this] { scheduler().schedule(note("again"), target(), 0.2f, 0, 0, false, "key"); };
    struct Case
    {
        const char* what;
        std::function<void()> inside;
        std::vector<std::string> calls;
    };
    // The timer being called still holds its key, so plain scheduling only changes the interval of
    // a one-shot that ends anyway. Once cancelled, the key is free: 0.2 seconds after frame 1 is
    // frame 3.
    const Case cases[] = {
        {"a one-shot is live until it returns: no second timer", again, {"first 1:100"}},
        {"cancelled and made again: a fresh timer",
         [&] {
             scheduler().unschedule("key", target());
             EXPECT_FALSE(scheduler().isScheduled("key", target()));
             again();
         },
         {"first 1:100", "again 3:200"}},
        {"all of the target cancelled and made again",
         [&] {
             scheduler().unscheduleAll(target());
             again();
         },
         {"first 1:100", "again 3:200"}},
        {"restarted",
         [&] { scheduler().restart(note("again"), target(), 0.2f, 0, 0, false, "key"); },
         {"first 1:100", "again 3:200"}},
    };
    for (const Case& c : cases)
    {
        m_frame = 0;
        m_log.clear();
        scheduler().schedule(note("first", c.inside), target(), 0, 0, 0, false, "key");
        frames(5);
        EXPECT_EQ(m_log, c.calls) << c.what;
        EXPECT_FALSE(scheduler().isScheduled("key", target())) << c.what;
    }
}

TEST_F(SchedulerTest, TheFunctionOutlivesItsOwnCancelling)
{
    auto text = std::make_shared<std::string>("a text that is long enough to live on the heap");
    const std::weak_ptr<std::string> watch = text;
    // The move leaves the function as the text's only owner. The text is read after the
    // cancelling, so the scheduler has to keep a running function until it returns; watch then
    // shows that it is let go afterwards.
    scheduler().schedule(
        [this, text = std::move(text)](float) {
            scheduler().unscheduleAll(target());
            m_log.push_back(*text);
        },
        target(), 0, Scheduler::Forever, 0, false, "key");
    frames(2);
    EXPECT_THAT(m_log, ElementsAre("a text that is long enough to live on the heap"));
    EXPECT_TRUE(watch.expired());
}

TEST_F(SchedulerTest, CancelledByAnEarlierCallOfTheSameFrame)
{
    // The second timer is due in this very frame. Cancelling it from the first must stop it and
    // must not make the scheduler skip the third.
    scheduler().schedule(note("first", [this] { scheduler().unscheduleAll(target(1)); }), target(), 0, 0, 0, false, "");
    scheduler().schedule(note("cancelled"), target(1), 0, 0, 0, false, "");
    scheduler().schedule(note("last"), target(2), 0, 0, 0, false, "");
    frame();
    EXPECT_THAT(m_log, ElementsAre("first 1:100", "last 1:100"));
}

TEST_F(SchedulerTest, PausesDoNotCount)
{
    scheduler().schedule(note("t"), target(), 0.5f, Scheduler::Forever, 0, false, "key");
    frames(3);
    scheduler().pauseTarget(target());
    EXPECT_TRUE(scheduler().isTargetPaused(target()));
    // A pause holds the timers there are, not later ones: this one runs in frame 4, while the next
    // asks for the pause itself and waits for the resume.
    scheduler().schedule(note("runs at once"), target(), 0, 0, 0, false, "on its own");
    scheduler().schedule(note("waits, too"), target(), 0, 0, 0, true, "paused");
    frames(10);
    scheduler().resumeTarget(target());
    EXPECT_FALSE(scheduler().isTargetPaused(target()));
    // t had 0.3 seconds before the pause, so frames 14 and 15 fill its 0.5.
    frames(3);
    EXPECT_THAT(m_log, ElementsAre("runs at once 4:100", "waits, too 14:100", "t 15:500"));
}

TEST_F(SchedulerTest, AnObjectMayDieInItsOwnUpdate)
{
    struct Mortal : Ref
    {
        RefPtr<Mortal>* owner;
        int updates = 0;
        void update(float)
        {
            // Gives up the test's only reference. The lines below still use the object, so the
            // scheduler has to hold it until update returns.
            owner->reset();
            ++updates;
            Scheduler::instance().unscheduleAll(this);
        }
    };
    RefPtr<Mortal> owner = RefPtr<Mortal>::adopt(new Mortal);
    owner->owner = &owner;
    scheduler().scheduleUpdate(owner.get(), 0, false);
    frames(2);
    EXPECT_FALSE(owner);
}
