#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/controller/HomeSceneLifeHandler.h"
#include "game_logic/controller/SceneWatchDog.h"
#include "support/LogCapture.h"
#include "support/Service.h"

#include <gtest/gtest.h>

#include <optional>

namespace
{
struct RecordedHelp : ClanHelpManager
{
    void EnableNotifications(bool enabled) override { notifies = enabled; }
    std::optional<bool> notifies;
};
} // namespace

TEST(SceneLife, HelpIsCalledForWhileAHomeSceneLives)
{
    Service<ClanHelpManager, RecordedHelp> service;
    const auto& help = static_cast<RecordedHelp&>(*service);

    auto first = std::make_unique<HomeSceneLifeHandler>();
    EXPECT_EQ(help.notifies, true);
    auto second = std::make_unique<HomeSceneLifeHandler>();
    first.reset();
    EXPECT_EQ(help.notifies, true) << "the old home silenced the new one";
    second.reset();
    EXPECT_EQ(help.notifies, false);
}

TEST(SceneLife, LeavesATrailInTheCrashLog)
{
    LogCapture log;
    {
        SceneWatchDog dog("100%s");
        dog.OnTransitionDidFinish();
    }
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"Scene 100%s constructed", "Scene 100%s OnTransitionDidFinish",
                                                     "Scene 100%s destroyed"}));
}
