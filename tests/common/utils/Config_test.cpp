/*
 * Checks that settings come from the file named in the environment, that a missing one gives the
 * caller's fallback, and that the key among them changes the secret digest.
 */
#include "common/utils/Config.h"
#include "common/utils/Md5.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

TEST(Config, ReadsTheNamedFileAndFallsBack)
{
    // The file is read once in a process: this must stay the only test here that needs one.
    const std::string path = testing::TempDir() + "settings.json";
    std::ofstream(path) << R"({"api.host": "game.test", "api.port": 8443.25})";
    // Has to be set before the first read, since the file isn't looked up again later.
    setenv("QZK_CONFIG", path.c_str(), 1);

    EXPECT_EQ(config::Text("api.host", "localhost"), "game.test");
    EXPECT_EQ(config::Number("api.port", 1), 8443.25);
    EXPECT_EQ(config::Text("push.host", "localhost"), "localhost");
    config::Set("push.port", 1234567890123.0);
    EXPECT_EQ(config::Number("push.port", 1), 1234567890123.0);
}

TEST(Config, HoldsTheKeyOfFingerprints)
{
    config::Set("digest.fingerprintKey", "FF000000000000000000000000000001");
    const std::string text = "abc"; // 90015098...28e17f72
    // The digest is combined with the key by exclusive or: the first byte 90 with FF gives 6F, the
    // last byte 72 with 01 gives 73, and the zero bytes between leave the rest as it was.
    EXPECT_EQ(secretmd5(text), "6F1397F58C96FBAF058817F158A20E93");
    EXPECT_EQ(secretmd5(std::vector<uint8_t>(text.begin(), text.end())), secretmd5(text));
}
