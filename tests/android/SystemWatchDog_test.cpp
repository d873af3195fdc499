#include "common/utils/SystemWatchDog.h"

#include "engine/base/Scheduler.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/RecordedJava.h"

#include <gtest/gtest.h>

TEST(SystemWatchDogAndroid, TellsWhatTheJavaSideAnswers)
{
    ExpectComplaint("GetNetworkConnectivity");
    const LogCapture log;
    RecordedJava java;
    int connectivity = 0;
    SystemWatchDog::Init(1000, 0); // asks at every tick
    const auto tick = [&] {
        const size_t before = log.Lines().size();
        engine::Scheduler::instance().tick(0.2f);
        EXPECT_GT(log.Lines().size(), before);
        return log.Lines().back();
    };

    EXPECT_EQ(tick(), "Network connectivity: Cellullar");
    EXPECT_EQ(log.Count("[Vorlaith] SystemInfo.GetNetworkConnectivity not found"), 1);

    java.define("com/zandorav/qzk/SystemInfo", "GetNetworkConnectivity", "()I",
                [&](const std::vector<JavaValue>&) { return JavaValue(connectivity); });
    const char* const lines[] = {"Nor present", "Cellullar", "WiFi", "UNKNOWN"};
    for (connectivity = 0; connectivity < 4; ++connectivity)
        EXPECT_EQ(tick(), std::string("Network connectivity: ") + lines[connectivity]);
    EXPECT_EQ(java.localReferences(), 0);
}
