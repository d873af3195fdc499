/*
 * Tests in which order and how often the info windows open, with fake windows in place of real
 * dialogs. Loading the game data makes the windows through Make, the game and its modules report
 * ready, and the manager then calls the popup callback, counted here. RunNextAction picks the
 * window. The engine's clock is stopped and moved by hand, because pauses and new days depend on
 * it.
 */
#include "game_logic/controller/InfoWindowsManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "tests/support/GameLine.h"
#include "tests/support/Service.h"
#include "utils/EventBus.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

namespace
{
/// Opens whenever it is willing; its dialog is only a mark.
struct FakeWindow final : IInfoWindow
{
    bool IsByActiveCooldown() const override { return waits; }
    int GetOrder() const override { return order; }
    CCBLayer* CheckAndShow(const std::function<void()>& onClose) override
    {
        close = onClose;
        // The pointer serves as an identity only: Next compares it with its windows and must not
        // use it as a layer.
        return willing ? reinterpret_cast<CCBLayer*>(this) : nullptr;
    }
    void ResetFrequency(Frequency) override { ++resets; }

    std::string name;
    int order = 0;
    bool waits = true;
    bool willing = true;
    int resets = 0;
    std::function<void()> close;
};

class InfoWindows : public testing::Test
{
protected:
    InfoWindows()
        : connected(line.Connect()),
          time(line.protocol.get()),
          settings(line.protocol.get()),
          manager([this](const JsonValue& entry) { return Make(entry); }, [this] { ++popups; })
    {
        time->RequestTime();
        settings->SyncSettings();
        EXPECT_TRUE(
            line.Pump([&] { return time->GetTimeStatus() == TimeStatus::OK && settings->IsUserSettingsReady(); }));
        // The middle of a day, so that a few minutes don't begin the next one.
        engine::clock::stopAt((time->GetTime(0) / 86400 * 86400 + 43200) * 1'000'000);
        // "bad" has no order, so Make returns null for it and it must be left out. The cycle is
        // listed as c, a, b but runs by order as a, b, c, at places 0, 1 and 2.
        Load(R"({"rule":{"LoginWindow_Config":{"issue":[{"name":"issue","order":1},{"name":"bad"}],)"
             R"("cycle":[{"name":"c","order":3},{"name":"a","order":1},{"name":"b","order":2}]}}})");
        // A willing issue window would come before the cycle and hide its order.
        Find("issue")->willing = false;
    }

    void Load(const char* lib)
    {
        const JsonDocument root = JsonHelper::FromString(lib);
        EventBus::Instance()->m_libLoaded.Call(root);
    }

    std::shared_ptr<IInfoWindow> Make(const JsonValue& entry)
    {
        auto window = std::make_shared<FakeWindow>();
        // The window is dropped before it is entered in windows, so Find doesn't know it either.
        if (!JsonHelper::ReadInt(entry, "order", window->order))
            return nullptr;
        JsonHelper::ReadString(entry, "name", window->name);
        windows.push_back(window);
        return window;
    }

    FakeWindow* Find(const std::string& name)
    {
        for (const auto& window : windows)
        {
            if (window->name == name)
                return window.get();
        }
        return nullptr;
    }

    /// The name of the window that opens next, "" for none.
    std::string Next()
    {
        const CCBLayer* layer = manager.RunNextAction();
        for (const auto& window : windows)
        {
            if (reinterpret_cast<const CCBLayer*>(window.get()) == layer)
                return window->name;
        }
        return "";
    }

    // Members are built in this order: the services need the line's protocol, and the manager's
    // callbacks use windows and popups, so the manager comes last.
    GameLine line;
    bool connected;
    Service<TimeManager> time;
    Service<UserSettingsManager> settings;
    std::vector<std::shared_ptr<FakeWindow>> windows;
    int popups = 0;
    InfoWindowsManager manager;
};
} // namespace

TEST_F(InfoWindows, WaitForTheHomeScreenAndComeInTurn)
{
    EventBus::Instance()->m_gameReady.Call();
    EventBus::Instance()->m_gameReady.Call();
    EXPECT_EQ(popups, 0);
    manager.ModuleReady("GuiLayer");
    EXPECT_EQ(popups, 1);

    EXPECT_EQ(Next(), "a");
    EXPECT_EQ(Next(), "b");
    // After c the cycle starts over; a now refuses, so b opens, and its place 1 is what gets
    // stored.
    Find("a")->willing = false;
    EXPECT_EQ(Next(), "c");
    EXPECT_EQ(Next(), "b");
    EXPECT_EQ(settings->GetIntSetting("LoginWindow_LastWindow", -1), 1);

    // The next session goes on after the last window, whatever order the data is loaded in again.
    Load(R"({"rule":{"LoginWindow_Config":{"cycle":[{"name":"new","order":0}]}}})");
    manager.OnGameReady();
    EXPECT_EQ(popups, 2);
    // The loaded "new" has the lowest order but doesn't shift the others: the stored place 1 is
    // still b, so c follows.
    EXPECT_EQ(Next(), "c");
    Find("issue")->willing = true;
    EXPECT_EQ(Next(), "issue");
}

TEST_F(InfoWindows, AClosedWindowHoldsTheOthersBack)
{
    manager.ModuleReady("GuiLayer");
    manager.OnGameReady();
    EXPECT_EQ(Next(), "a");
    Find("a")->close();
    EXPECT_EQ(popups, 2);
    EXPECT_EQ(Next(), "");
    // Closing a began a pause that holds back windows with waits set. c is exempt and opens at
    // once, ahead of b.
    Find("c")->waits = false;
    EXPECT_EQ(Next(), "c");

    // The pause lasts 900 seconds: at 899 nothing may show, one second later the cycle goes on
    // from c to a.
    engine::clock::advance(899);
    EXPECT_FALSE(manager.CanShow());
    engine::clock::advance(1);
    EXPECT_EQ(Next(), "a");

    // With the module missing again, closing a window must not ask for the next popup.
    manager.WaitForModule("GuiLayer");
    Find("a")->close();
    EXPECT_EQ(popups, 2);
}

TEST_F(InfoWindows, ANewDayBeginsANewCycle)
{
    manager.OnGameReady();
    EXPECT_EQ(Find("issue")->resets, 1);
    EXPECT_EQ(Next(), "a");
    // A second start on the same day resets nothing and keeps the place in the cycle.
    manager.OnGameReady();
    EXPECT_EQ(Find("a")->resets, 1);
    EXPECT_EQ(manager.GetLastAction(), 0u);

    engine::clock::advance(86400);
    manager.OnGameReady();
    EXPECT_EQ(Find("a")->resets, 2);
    EXPECT_EQ(Next(), "a");

    // A cycle time of 0 switches the daily reset off, so the next day leaves the count at 2.
    Load(R"({"rule":{"LoginWindow_CicleTime":0}})");
    engine::clock::advance(86400);
    manager.OnGameReady();
    EXPECT_EQ(Find("a")->resets, 2);

    // A stored place outside the cycle must lead back to its beginning.
    settings->SetSetting("LoginWindow_LastWindow", -5);
    manager.OnGameReady();
    EXPECT_EQ(Next(), "a");
}
