#include "engine/files/Files.h"
#include "platform/Sharing.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

#include <fstream>

TEST(Sharing, TextsLeaveThroughTheApp)
{
    const Driver game({.java = true});
    Sharing& sharing = Sharing::Instance();
    EXPECT_TRUE(sharing.CanOpenWhatsappWithText("Come"));
    sharing.OpenWhatsappWithText("Come and play");
    sharing.Share("Title", "Subject", "Привет");

    std::ifstream file(engine::files::writablePath() + "/outside.log");
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(file), {}),
                testing::HasSubstr("message\tCome and play\nshare\tTitle\tSubject\tПривет\n"));
}
