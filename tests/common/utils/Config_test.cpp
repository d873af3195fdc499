#include "common/utils/Config.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

TEST(Config, ReadsTheNamedFileAndFallsBack)
{
    // The file is read once in a process: this must stay the only test here that needs one.
    const std::string path = testing::TempDir() + "settings.json";
    std::ofstream(path) << R"({"api.host": "game.test", "api.port": 8443.25})";
    setenv("QZK_CONFIG", path.c_str(), 1);

    EXPECT_EQ(config::Text("api.host", "localhost"), "game.test");
    EXPECT_EQ(config::Number("api.port", 1), 8443.25);
    EXPECT_EQ(config::Text("push.host", "localhost"), "localhost");
    config::Set("push.port", 1234567890123.0);
    EXPECT_EQ(config::Number("push.port", 1), 1234567890123.0);
}
