/*
 * Goes through the settings window: its switches, the change of name, the language, support, and
 * signing in and out. What a tap does is checked in up to three places: the window's own text, the
 * game's settings or services, and the server's record with the requests sent to it. Signing in
 * makes the game load anew, so those tests wait for the window to vanish, come home and open it
 * again. Several tests run on both screen shapes, since the windows are laid out for each.
 */
#include "account/SignInService.h"
#include "account/SocialNetwork.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/system/Settings2Dialog.h"
#include "dialogs/vorlaith/system/VillageSyncDialog.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "game_logic/army/ArmyManager.h"
#include "platform/PlatformUtils.h"
#include "tests/support/Browser.h"
#include "tests/support/driver/Driver.h"
#include "utils/Settings.h"
#include "utils/TextValues.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// The first two are keys into the player's resources. A rename at c_renameCost leaves 150 - 100 =
// 50, too little for another.
constexpr int c_premium = 0;
constexpr int c_newName = 372;
constexpr int c_renameCost = 100;

class BothShapes : public testing::TestWithParam<engine::Size>
{
};

// Confirms with a double tap on purpose. The first tap leads to the page with the price, and the
// second must not accept that price unseen; the renaming test checks that nothing has been sent by
// then.
void TypeName(Driver& game, const char* name)
{
    game.Tap("ChangeNameDialog", "EditBox");
    game.Type(name);
    game.DoubleTap("ChangeNameDialog", "m_button_OnButton", 4);
}
} // namespace

INSTANTIATE_TEST_SUITE_P(Settings, BothShapes, testing::Values(Driver::c_wide, Driver::c_narrow),
                         [](const auto& shape) { return std::to_string(int(shape.param.width)); });

TEST_P(BothShapes, SwitchesHold)
{
    Driver game({.player = "largest", .screen = GetParam()});
    game.Tap("m_buttonSettings");
    game.See("m_buttonMusic", "M_OFF");
    game.Tap("m_buttonMusic");
    game.See("m_buttonMusic", "M_ON");
    game.Tap("m_buttonEffects");
    game.See("m_buttonEffects", "M_OFF");
    // The sample player comes with music off and effects on, so one tap on each turns both round.
    EXPECT_EQ(Settings::GetMusicVolume(), 1);
    EXPECT_EQ(Settings::GetSoundVolume(), 0);
    game.Picture("settings");
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr(R"("sound":"off")")));
    game.Tap("m_buttonEffects");

    // Read beforehand, as the sample player decides it. The button must then show the other mode
    // from the one he started with.
    const bool wasAutomatic = Armies().GetAutoReplenish();
    game.Tap("m_buttonAutoreplenish");
    game.See("m_buttonAutoreplenish", wasAutomatic ? "T_MANUAL_BTN" : "T_AUTO_BTN");

    game.Tap("m_buttonLanguage");
    game.See("Settings2Dialog", "Einstellungen");
    // This label belongs to the HUD behind the window, so the change of language must reach more
    // than the dialog.
    EXPECT_EQ(game.Text("m_labelAttack"), "Angriff");
    EXPECT_EQ(Settings::GetLanguage(), "de");
    EXPECT_EQ(game.Record().language, "de");
    game.Picture("german");
    game.Tap("m_buttonLanguage");
    game.See("English");
}

TEST_P(BothShapes, RenamingIsFreeOnceAndThenCostsItsPriceOnce)
{
    const auto prepare = [](server::Turn& turn) {
        // Looks like markup, but must be shown as it was written and compared as plain text.
        turn.player.caption = "<b>Oak";
        turn.player.resources[c_premium] = 150;
        // One free rename. The first change uses it up and the second has to be paid for.
        turn.player.resources[c_newName] = 1;
    };
    Driver game({.prepare = prepare, .screen = GetParam()});
    game.Tap("m_buttonSettings");
    game.Tap("M_RENAME");
    game.Tap("T_CONTINUE");
    game.See("T_CHANGE_NAME_ERROR_EMPTY");
    EXPECT_EQ(game.Text("m_labelText2"), "<b>Oak");
    game.Picture("empty");
    TypeName(game, "<b>Oak");
    game.See("T_CHANGE_NAME_ERROR_SAME");
    game.Picture("same");

    TypeName(game, "Oakhill");
    game.See("T_FREE");
    game.Picture("free");
    // The free price is only shown so far; the request goes out with the next tap.
    EXPECT_THAT(game.Sent("playerRename"), IsEmpty());
    game.Tap("ChangeNameDialog", "m_button_OnButton");
    game.SeeNo("ChangeNameDialog");
    EXPECT_EQ(game.Record().caption, "Oakhill");

    game.Tap("M_RENAME");
    TypeName(game, "Willowmere upon Water");
    game.See("T_CHANGE_NAME_CONFIRM_TEXT");
    game.Picture("price");
    game.Tap("ChangeNameDialog", "m_button_OnButton");
    game.SeeNo("ChangeNameDialog");
    // Exactly two requests in this order, so the double taps have added none.
    EXPECT_THAT(game.Sent("playerRename"), ElementsAre(HasSubstr(R"("free":true)"), HasSubstr(R"("free":false)")));
    // The name is cut to 16 characters, and the space after "upon" is the sixteenth.
    EXPECT_EQ(game.Record().caption, "Willowmere upon ");
    game.See("m_labelStarmoney", std::to_string(150 - c_renameCost));

    game.Tap("M_RENAME");
    TypeName(game, "Too dear");
    game.Picture("too dear");
    game.Tap("ChangeNameDialog", "m_button_OnButton");
    game.SeeNo("ChangeNameDialog");
    // With 50 left against a price of 100 the tap closes the window without a third request.
    EXPECT_EQ(game.Sent("playerRename").size(), 2u);
}

TEST(Settings, TheLanguageButtonGoesRoundOnce)
{
    // The next language in sorted order is taken, and the last leads back to the first. A current
    // language that is not in the set also leads to the first: "fr" gives "en", not "ru", which
    // would follow it in the alphabet. An empty set leaves the language as it is.
    const struct
    {
        std::set<std::string> languages;
        const char* current;
        const char* next;
    } cases[] = {
        {{"en", "jp", "ru", "zx"}, "en", "jp"},
        {{"en", "jp", "ru", "zx"}, "ru", "en"},
        {{"en", "ru", "zx"}, "zx", "en"},
        {{"en", "ru"}, "fr", "en"},
        {{"zx"}, "zx", "zx"},
        {{}, "en", "en"},
    };
    for (const auto& [languages, current, next] : cases)
        EXPECT_EQ(Settings2Dialog::NextLanguage(languages, current), next) << current << " of " << languages.size();
}

TEST(Settings, SupportOpensItsPageOnceItsParametersHaveCome)
{
    // Must come before the game starts, so that the page is recorded in Browser::pages.
    Browser::Install();
    Driver game;
    game.Tap("m_buttonSettings");
    EXPECT_FALSE(game.Sees("m_buttonAutoreplenish"));
    game.Picture("beginner");
    game.Tap("M_SUPPORT");
    game.Settle();
    // Exactly one page, and it carries the player's id.
    EXPECT_THAT(Browser::pages, ElementsAre(HasSubstr(game.PlayerId())));
    game.See("M_SUPPORT");
}

TEST(Settings, SignsInAndOutThroughThePlatform)
{
    Driver game({.java = true});
    size_t accounts = 0;
    game.Tap("m_buttonSettings");
    for (const char* button : {"m_buttonGoogle", "m_buttonFacebook"})
    {
        game.See(button, "M_DISCONNECTED");
        game.Tap(button);
        game.SeeNo("Settings2Dialog"); // the game loads anew, to bind the account
        game.ComeHome();
        // Each sign-in adds one id to the record, so the count goes to 1 and then 2. GoogleTest
        // evaluates the argument once, so the increment is safe here.
        EXPECT_EQ(game.Record().externalIds.size(), ++accounts);
        game.Tap("m_buttonSettings");
        game.See(button, "M_CONNECTED");
    }
    game.Picture("signed in");
    game.Tap("m_buttonGoogle");
    game.See("m_buttonGoogle", "M_DISCONNECTED");
    EXPECT_FALSE(SignInService::GetInstance()->IsSignedIn());
    // Signing out of one service must leave the other signed in.
    EXPECT_TRUE(SocialNetwork::Instance()->IsLoggedIn());
}

TEST_P(BothShapes, AVillageThatCannotBeOpenedLeavesThePlayerInHisOwn)
{
    Driver game({.java = true, .screen = GetParam()});
    const RawPlayer other = game.AddPlayer();
    // Lets the choice of the other village fail later on, when the game asks the server for it.
    game.server.SetAnswer("externalAuth", R"({"errorCode":"DOWN"})");
    for (const auto& [button, name] : {std::pair("m_buttonFacebook", "Facebook"), {"m_buttonGoogle", "Google"}})
    {
        game.Tap("m_buttonSettings");
        game.Tap(button);
        game.SeeNo("Settings2Dialog");
        game.ComeHome();
        game.Settle(); // his account is bound now, and becomes another's
        game.OnServer([&](server::Turn& turn) {
            server::Player& owner = *turn.game.world.Find(other.id);
            owner.caption = "Far Shore";
            // The ids move as a whole: this player is left with none, so the server now takes the
            // account for the other village's.
            owner.externalIds = std::exchange(turn.player.externalIds, {});
        });

        // Loading anew makes the game notice that the account belongs to Far Shore, and so it
        // offers the choice.
        gc()->Recover(true);
        game.See<VillageSyncDialog>();
        game.Picture("choice");
        game.Tap("Far Shore", "T_SYNC_CHOOSE_BTN");
        game.Tap("T_SYNC_CONTINUE");
        game.See("DisconnectedDialog", tr("T_EXTAUTH_LOCKED", name));
        game.Picture("locked");
        game.Tap("DisconnectedDialog", "T_OK");
        game.SeeNo("DisconnectedDialog");
        // The refused switch must not have changed who is playing.
        EXPECT_EQ(gc()->GetGameInfo().GetId(), game.PlayerId());
    }
}

TEST(Settings, TheTutorialGoesOnHoweverTheyAreClosed)
{
    Driver game;
    tutor::TutorialManager& tutorial = Tutorial();
    tutorial.StopTutorial(); // unfinished again, with no step that would lock the screen
    tutorial.ResumeTutorial();
    // Both ways have to resume the tutorial: the back key and a tap at the left edge, outside the
    // window. std::function is needed because two lambdas never share a type.
    const std::function<void()> ways[] = {[&] { game.Back(); }, [&] { game.stage.tap({20, 384}); }};
    for (const auto& close : ways)
    {
        game.Tap("m_buttonSettings");
        game.See("Settings2Dialog");
        EXPECT_TRUE(tutorial.IsPaused());
        game.Wait(0.5s); // a tap beside that comes at once may be half of a double tap
        close();
        game.SeeNo("Settings2Dialog");
        EXPECT_FALSE(tutorial.IsPaused());
    }

    // But not while he chooses between this village and the one that his sign-in has found.
    game.Tap("m_buttonSettings");
    game.See("Settings2Dialog");
    // Empty villages and empty callbacks will do, as only the change of windows and the pause are
    // looked at.
    GuiLayer::GetActive()->ShowExtAuthMismatchDialog(
        {}, {}, [] {}, [] {});
    game.See<VillageSyncDialog>();
    game.SeeNo("Settings2Dialog");
    EXPECT_TRUE(tutorial.IsPaused());
}
