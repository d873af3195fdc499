#include "game_logic/controller/ScheduleContainer.h"

#include "common/network/Http.h"
#include "engine/base/Clock.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/TimeManager.h"
#include "network/GameProtocol.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Service.h"

#include <gtest/gtest.h>

namespace
{
class Schedule : public testing::Test
{
protected:
    Schedule()
    {
        Http::Init();
        engine::clock::stopAt(c_start * 1'000'000);
    }
    ~Schedule() override { engine::clock::use({}); }

    /// Goes to that many seconds after the start, and runs a frame.
    void At(int64_t second)
    {
        engine::clock::stopAt((c_start + second) * 1'000'000);
        engine::Scheduler::instance().tick(0.1f);
    }

    std::function<void()> Note(char name)
    {
        return [this, name] { calls += name; };
    }

    static constexpr int64_t c_start = 1'700'000'000;

    LogCapture log; // the time manager complains that no server has told the time
    GameProtocol protocol;
    Service<TimeManager> time{&protocol};
    ScheduleContainer a;
    ScheduleContainer b;
    ScheduleContainer c;
    std::string calls;
};
} // namespace

TEST_F(Schedule, CallsInOrderOfTimeThenOfScheduling)
{
    AllowComplaints("Server time diff not inited");
    a.Schedule(Note('a'), c_start + 5);
    b.Schedule(Note('b'), c_start + 5);
    c.Schedule(Note('c'), c_start + 4);
    At(3);
    EXPECT_EQ(calls, "");
    At(5);
    At(6);
    EXPECT_EQ(calls, "cab");
    a.Schedule(Note('p'), c_start - 100);
    a.Schedule(Note('q'), c_start - 100); // replaces the one before
    b.Schedule(Note('b'), c_start);
    b.Schedule(nullptr, c_start);
    EXPECT_FALSE(b.IsScheduled());
    At(7);
    EXPECT_EQ(calls, "cabq");
}

TEST_F(Schedule, ACallMayChangeTheOthersAndItself)
{
    AllowComplaints("Server time diff not inited");
    auto gone = std::make_unique<ScheduleContainer>();
    a.Schedule(
        [&] {
            calls += 'a';
            EXPECT_FALSE(a.IsScheduled());
            a.Schedule(Note('A'), c_start); // due already, but not in this pass
            b.Unschedule();
            c.Schedule(Note('C'), c_start + 10);
            gone.reset();
        },
        c_start);
    b.Schedule(Note('b'), c_start);
    c.Schedule(Note('c'), c_start);
    gone->Schedule(Note('g'), c_start);
    At(1);
    EXPECT_EQ(calls, "a");
    At(1);
    EXPECT_EQ(calls, "aA");
    At(10);
    EXPECT_EQ(calls, "aAC");
}
