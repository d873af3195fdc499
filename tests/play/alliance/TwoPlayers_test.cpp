#include "game_logic/controller/GameController.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::IsEmpty;

namespace
{
constexpr int64_t c_hour = 3600;

/// Two players take turns on one server, each with a game on his own device.
class TwoPlayers : public testing::Test
{
protected:
    void Play(int who, const std::function<void(Driver&)>& play)
    {
        const std::string world = m_devices[who].path() + "/players.json";
        if (!m_world.empty() && m_world != world)
            std::filesystem::copy_file(m_world, world, std::filesystem::copy_options::overwrite_existing);
        m_world = world;
        Driver game({.player = "grown",
                     .prepare =
                         [](server::Turn& turn) {
                             server::Leave(turn, turn.player);
                             turn.player.allianceAvailable = 0;
                             turn.player.caption = turn.game.world.players.size() % 2 ? "Birchwood" : "Elmstead";
                             turn.player.resources[1] = 5000;
                         },
                     .screen = who ? Driver::c_narrow : Driver::c_wide,
                     .device = m_devices[who].path(),
                     .time = m_time += c_hour});
        play(game);
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }

private:
    TemporaryFolder m_devices[2];
    std::string m_world; // the server's players, as the last game has left them
    int64_t m_time = 1'781'085'600;
};

void Write(Driver& game, const std::string& text)
{
    game.Tap("m_buttonSendMessage");
    game.Type(text);
    game.See("ChatTab", text);
}
} // namespace

TEST_F(TwoPlayers, BecomeAClan)
{
    std::string founder;
    Play(0, [&](Driver& game) {
        founder = game.Record().caption;
        game.Tap("m_buttonClan");
        game.Tap("T_MAKE_ALLIANCE");
        game.Tap("m_inputName");
        game.Type("The Night Watch");
        game.Tap("m_nodeCloseBg");
        game.Tap("ClanSettingsDialog", "T_CREATE_ALLIANCE");
        game.See("T_YOU_CREATED_ALLIANCE");
        game.Wait(2s);
        game.Tap("T_OK");
        game.SeeNo("ClanSplash");
        game.Tap("m_openButton");
        Write(game, "Is anybody there?");
    });
    Play(1, [&](Driver& game) {
        game.Tap("m_buttonClan");
        game.Tap("m_nodeSearch");
        game.Type("night");
        game.Tap("The Night Watch");
        game.Tap("T_ALLIANCE_JOIN");
        game.See("T_INVITE_ALREADY_SEND");
    });
    Play(0, [&](Driver& game) {
        game.Tap("m_buttonClan");
        game.Tap("T_ALLIANCE_INVITATION_REQUESTS");
        game.Tap("1.");
        game.Tap("M_ACCEPT");
        game.See("T_CLAN_ENTER_REQUESTS_VERBOSE");
        game.Back();
        game.Tap("m_openButton");
        Write(game, "Welcome!");
        game.Tap("T_ALLIANCE_TROOPSREQUEST_ASK");
        game.Tap("AddDescriptionDialog", "T_SEND");
        game.See("ChatTab", "T_ALLIANCE_TROOPSREQUEST_DEFAULT_TEXT");
    });
    Play(1, [&](Driver& game) {
        EXPECT_TRUE(gc()->GetGameInfo().IsInClan());
        game.Tap("m_openButton");
        game.See("ChatTab", "Welcome!");
        game.Tap("T_ALLIANCE_TROOPSREQUEST_HELP");
        game.Tap("ClanHelpToGive");
        game.Settle();
        game.Picture("given");
        EXPECT_EQ(game.Sent("alliance_sharing_giveUnits").size(), 1u);
        game.Tap("m_buttonClan");
        game.Tap("ClanDialog", founder);
        game.Tap("M_VISIT");
        game.See("VisitGuiLayer", founder);
        game.Picture("visit");
    });
}
