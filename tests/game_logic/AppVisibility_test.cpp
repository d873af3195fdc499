/*
 * Drives the engine's director through foreground and background and checks what the visibility
 * handlers pass on: the time away to listeners in milliseconds, one signal for the departure, and
 * the recovery callback. The test's App links the engine's events to the handlers, and the engine
 * clock is moved by hand, so the expected times are exact.
 */
#include "game_logic/AppVisibility.h"

#include "engine/base/Clock.h"
#include "engine/files/Store.h"
#include "engine/scene/Director.h"
#include "game_logic/LoginErrorManager.h"
#include "support/LogCapture.h"
#include "support/Stage.h"
#include "utils/SystemEvents.h"

#include <gtest/gtest.h>

namespace
{
/// The engine's way to the game's handlers, as in the application object.
struct App final : engine::Application
{
    void onEnteredBackground() override { AppVisibility::OnEnteredBackground(); }
    void onWillEnterForeground() override { AppVisibility::OnWillEnterForeground(recover); }

    std::function<void()> recover;
};
} // namespace

TEST(AppVisibility, ListenersHearHowLongTheAppWasAwayAndTheGameGoesOn)
{
    const LogCapture log;
    Stage stage({64, 64}, Stage::Undrawn);
    App app;
    engine::Director& director = engine::Director::instance();
    engine::store::set("system:bgtime", "");
    LoginErrorManager::SetCrashCount(2);

    std::vector<long> away;
    int recoveries = 0;
    int departures = 0;
    SystemEvents* events = SystemEvents::Provide();
    EXPECT_EQ(SystemEvents::Provide(), events);
    const ScopedConnection back = events->OnAppGoesToForeground().Connect([&](long time) { away.push_back(time); });
    const ScopedConnection gone = events->OnAppGoesToBackground().Connect([&] { ++departures; });

    director.enterForeground(); // the first start
    director.enterBackground();
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 0u);
    EXPECT_FALSE(director.isAnimating());
    engine::clock::advance(12.5);
    // Set only now, so the first start runs with an empty callback and just the two later returns
    // count as recoveries.
    app.recover = [&] { ++recoveries; };
    director.enterForeground();
    EXPECT_TRUE(director.isAnimating());
    // No departure comes in between, so the time still counts from the same one: 12.5 - 20 = -7.5
    // s, told as -7500 and not cut to zero.
    engine::clock::advance(-20); // the player set the clock back
    director.enterForeground();

    EXPECT_EQ(away, (std::vector<long>{0, 12500, -7500}));
    EXPECT_EQ(departures, 1);
    EXPECT_EQ(recoveries, 2);
}
