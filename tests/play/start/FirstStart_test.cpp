#include "tests/support/driver/Driver.h"

TEST(FirstStart, AsksForConsentRegistersOnceAndComesBackAsTheSamePlayer)
{
    const TemporaryFolder device;
    std::string player;
    {
        Driver game({.player = "", .start = false, .java = true, .device = device.path()});
        game.Start();
        game.See("SplashScene");
        game.Wait(0.5s);
        game.Picture("splash");

        game.See("GdprDialog");
        game.See("4/6"); // the loading steps behind the window
        game.Picture("consent");
        EXPECT_EQ(game.Sent("registration").size(), 0u);
        game.Tap("GdprDialog", "m_buttonAccept");
        game.ComeHome();
        game.Picture("home");
        EXPECT_EQ(game.Sent("registration").size(), 1u);
        player = game.PlayerId();
    }
    Driver game({.player = "", .java = true, .device = device.path()});
    EXPECT_EQ(game.PlayerId(), player);
    EXPECT_EQ(game.Sent("registration").size(), 0u);
}

TEST(FirstStart, IsNotHarmedByOneThatWasKilledWhileItLoaded)
{
    const TemporaryFolder device;
    const TemporaryFolder remains;
    {
        Driver game({.player = "", .start = false, .device = device.path()});
        game.Start();
        game.Until([&] { return game.server.Resources().size() > 6; });
        std::filesystem::copy(device.path(), remains.path(), std::filesystem::copy_options::recursive);
    }
    Driver game({.device = remains.path()});
}
