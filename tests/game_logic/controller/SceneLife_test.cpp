#include "game_logic/controller/SceneWatchDog.h"
#include "support/LogCapture.h"

#include <gtest/gtest.h>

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
