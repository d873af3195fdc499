/*
 * Checks that texts and links leave the game for other apps and the browser, with the Java side
 * switched on. What goes out is logged in outside.log, which WhatLeft() reads back whole. The
 * second test first points the Java side at the driver's own server, so that the links lead to
 * pages it can tell by their titles.
 */
#include "account/GdprManager.h"
#include "common/network/Http.h"
#include "common/utils/MasterSLocator.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "platform/PlatformUtils.h"
#include "platform/Sharing.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/JavaSide.h"

#include <gmock/gmock.h>

#include <fstream>

namespace
{
// Gives an empty string while there is no such file, so it can be polled early.
std::string WhatLeft()
{
    std::ifstream file(engine::files::writablePath() + "/outside.log");
    return {std::istreambuf_iterator<char>(file), {}};
}
} // namespace

TEST(Sharing, TextsLeaveThroughTheApp)
{
    const Driver game({.java = true});
    Sharing& sharing = Sharing::Instance();
    EXPECT_TRUE(sharing.CanOpenWhatsappWithText("Come"));
    sharing.OpenWhatsappWithText("Come and play");
    sharing.Share("Title", "Subject", "Привет");

    EXPECT_THAT(WhatLeft(), testing::HasSubstr("message\tCome and play\nshare\tTitle\tSubject\tПривет\n"));
}

TEST(Sharing, LinksOpenWhatTheyName)
{
    Driver game({.java = true});
    JavaSide::Set("server.endpoint", game.server.Endpoint());
    JavaSide::Set("server.trust", Http::GetTrustFile());
    using PlatformUtils::Platform;
    // A page is logged some time after the call, hence the polling. Only the newest line counts,
    // so the title an earlier link left behind does not end the wait.
    const auto opens = [&](const std::string& title) {
        game.Until([&] { return WhatLeft().ends_with("page\t" + title + "\n"); });
    };
    Platform::OpenForeignUrl(Sl::Get<GdprManager>()->GetPolicyUrl());
    opens("What the game keeps about you");
    Platform::Instance()->OpenUrl(Platform::GetTermsUrl());
    opens("The rules");
    Platform::Instance()->OpenUrl(Platform::GetSupportUrlLocal());
    opens("Help");
    Platform::Instance()->OpenUrl(Lib::Loc::Get<Lib::RulesLib>()->GetLootboxUrl() + "roulette");
    opens("What the wheel of fortune brings");
    Platform::Instance()->OpenStorePage();
    opens("Rate us");
}
