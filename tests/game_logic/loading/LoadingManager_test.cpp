/*
 * Runs the loading manager frame by frame with small scripted states and compares the whole story
 * they leave behind. A state writes +name when it starts, its name at each update and -name when
 * it is destroyed, while delegates and signals add their own words to the same string. One
 * comparison thus covers the order of calls, what was dropped and who was told.
 */
#include "game_logic/loading/LoadingManager.h"

#include "network/GameProtocol.h"
#include "tests/support/LogCapture.h"
#include "utils/EventBus.h"

#include <gtest/gtest.h>

using Loading::Error;

namespace
{
class LoadingManagerTest : public testing::Test
{
protected:
    /// Lasts some frames and writes down what happens to it. May do something in its first one.
    struct Part final : Loading::ILoadingState
    {
        Part(std::string& story, std::string name, int frames, std::function<void()> work = {})
            : story(story),
              name(std::move(name)),
              frames(frames),
              work(std::move(work))
        {
        }
        ~Part() override { story += "-" + name + " "; }

        void Start() override { story += "+" + name + " "; }
        void Update(float) override
        {
            story += name + " ";
            --frames;
            // Emptied before the call, so the work runs once. The function itself lives on as a
            // temporary until the call returns.
            if (work)
                std::exchange(work, {})();
        }
        bool IsFinished() const override { return frames <= 0; }

        std::string& story;
        std::string name;
        int frames;
        std::function<void()> work;
    };

    Loading::StatePtr Make(const std::string& name, int frames, std::function<void()> work = {})
    {
        return std::make_unique<Part>(story, name, frames, std::move(work));
    }

    LoadingManager::LoaderDelegates Tell()
    {
        return {[this] { story += "connection "; }, [this] { story += "done "; }, [this] { story += "failed "; },
                [this] { story += "banned "; }};
    }

    void Run(int frames)
    {
        while (frames-- > 0)
            manager.update(0.1f);
    }

    LogCapture log;
    // Declared before the manager and so destroyed after it: states that the manager still owns
    // write here as they go.
    std::string story;
    GameProtocol protocol;
    LoadingManager manager{&protocol};
};
} // namespace

TEST_F(LoadingManagerTest, RunsOneStateAfterAnother)
{
    const ScopedConnection told = manager.GetSignalLoadingStateChanged().Connect(
        [this](Loading::ILoadingState*, unsigned long left, unsigned long most) {
            story += std::to_string(left) + "/" + std::to_string(most) + " ";
        });
    manager.AddState(Make("a", 2, [this] { manager.AddNextState(Make("next", 1)); }));
    manager.AddState(Make("b", 1));
    EXPECT_FALSE(manager.IsReady());
    Run(5);
    // "next" goes ahead of b although it was added later. The signal comes before the finished
    // state is destroyed and counts the states that wait: next and b make 2. The second number
    // stays 2 though three states run.
    EXPECT_EQ(story, "+a a a 2/2 -a +next next 1/2 -next +b b 0/2 -b ");
    EXPECT_TRUE(manager.IsReady());
}

TEST_F(LoadingManagerTest, TheFirstErrorEndsTheRun)
{
    const ScopedConnection restart = EventBus::Instance()->m_restartRequired.Connect([this] { story += "restart "; });
    const struct
    {
        Error error;
        const char* told;
    } cases[] = {
        {Error::Connection, "connection "}, {Error::Resource, "connection "}, {Error::GameLib, "failed "},
        {Error::Index, "failed "},          {Error::TempIndex, "failed "},    {Error::FlatFiles, "failed "},
        {Error::Unpack, "failed "},         {Error::Banned, "banned "},       {Error::Restart, "restart "},
    };
    for (const auto& [error, told] : cases)
    {
        manager.Reset();
        // Cleared after the reset, since a state destroyed by it would write into the new story.
        story.clear();
        manager.AddState(Make("a", 2, [this, error = error] {
            // Delete is told to nobody and doesn't take the place of the real error, while the
            // Connection after it comes too late to be told.
            manager.OnError(Error::Delete);
            manager.OnError(error);
            manager.OnError(Error::Connection);
        }));
        manager.AddState(Make("b", 1));
        manager.DoLoading(Tell());
        Run(4);
        // b is dropped before the failure is told, but a, which is in the middle of its update,
        // still gets its second frame. "done" doesn't follow a failure.
        EXPECT_EQ(story, std::string("+a a -b ") + told + "a -a ") << int(error);
        EXPECT_TRUE(manager.IsReady());
    }
}

TEST_F(LoadingManagerTest, AFailedConnectionDropsWhatFollows)
{
    manager.AddState(Make("a", 2, [this] { protocol.BreakProtocol(); }));
    manager.AddState(Make("b", 1));
    Run(4);
    // No delegates were given, so the failure shows only in b, which goes without having started.
    EXPECT_EQ(story, "+a a -b a -a ");
    EXPECT_TRUE(manager.IsReady());
}

TEST_F(LoadingManagerTest, AResetTellsWhoShowsThatTexturesAreGone)
{
    const ScopedConnection changed = manager.GetSignalLoadedStateChanged().Connect(
        [this] { story += std::to_string(manager.GetTexturesLoaded() + manager.GetLocalesLoaded()) + " "; });
    manager.OnTexturesLoaded();
    manager.OnLocalesLoaded();
    manager.Reset();
    // Both flags fall before the one signal of the reset, so no 1 is told in between.
    EXPECT_EQ(story, "1 2 0 ");
}

TEST_F(LoadingManagerTest, HearsNothingFromWhatItDrops)
{
    struct Complainer final : Loading::ILoadingState
    {
        explicit Complainer(LoadingManager& manager, bool resets) : manager(manager), resets(resets) {}
        // Reports an error while the manager is cleaning up. If that were heard, the story would
        // read "connection ".
        ~Complainer() override { manager.OnError(Error::Resource); }
        void Update(float) override
        {
            if (resets)
                manager.Reset();
        }
        bool IsFinished() const override { return false; }

        LoadingManager& manager;
        const bool resets;
    };
    for (const bool fromWithin : {false, true})
    {
        manager.AddState(std::make_unique<Complainer>(manager, fromWithin));
        manager.DoLoading(Tell());
        Run(1);
        manager.Reset();
        EXPECT_EQ(story, "");
        // A manager that was reset isn't ready, unlike one that has run out of states.
        EXPECT_FALSE(manager.IsReady());
    }
}

TEST_F(LoadingManagerTest, AStateMayHaveAllBeginAnew)
{
    manager.AddState(Make("a", 1, [this] {
        manager.Reset();
        manager.AddState(Make("new", 1));
        // Runs after the reset, so the manager must keep the state until its update has returned:
        // -a comes later. The reset drops b but not "new", which was added after it.
        story += "still there ";
    }));
    manager.AddState(Make("b", 1));
    Run(2);
    EXPECT_EQ(story, "+a a still there -a -b +new new -new ");
}
