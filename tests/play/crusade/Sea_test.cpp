/*
 * Plays the crusade's map of islands, from the port and back. A change function writes stars,
 * totems and settings into the server's player, Voyager turns it into the options of a Driver, and
 * SetSail brings the game to the sea, where islands are tapped and chests opened. Later changes on
 * the server reach the client with the next crusade info, so a test may ask for it by hand. The
 * expectations look at the screen, at the requests sent and at what the server has recorded.
 */
#include "Crusade.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "promo_actions/PromoActionsManager.h"
#include "tests/support/driver/Books.h"

using namespace sea;
using Crusade::IslandType;
using testing::SizeIs;

TEST(Sea, OpensWithTheStars)
{
    // Stars of the battles won, totems taken, and how many islands can then be selected. Two stars
    // in one battle make 4 islands open, and taking totem 1 as well makes 5.
    struct Voyage
    {
        std::vector<int> stars;
        std::vector<int> totems;
        std::ptrdiff_t open;
    };
    for (const Voyage& voyage :
         {Voyage{{}, {}, 2}, {{2}, {}, 4}, {{2}, {1}, 5}, {{3, 1}, {1}, 8}, {{3, 2, 2, 3, 1, 1}, {1, 2}, 15}})
    {
        const bool isLast = voyage.open == 15;
        const auto prepare = [&](server::Turn& turn) {
            Sailor(voyage.stars)(turn);
            turn.player.crusade.energyPoints = voyage.totems;
        };
        Driver game(isLast ? Voyager(prepare, "largest", Driver::c_narrow) : Voyager(prepare));
        SetSail(game);
        EXPECT_EQ(std::ranges::count_if(Islands(), &CrusadeIsland::IsSelectable), voyage.open);
        ShowAll(game);
        game.Picture("map");
    }
}

TEST(Sea, TheCaptainShowsTheChestsToANewcomer)
{
    Driver game(Voyager(nullptr));
    SetSail(game);
    game.See("T_CRUSADE_TUTOR_NEXT");
    game.Picture("chests");
    game.Tap("T_CRUSADE_TUTOR_NEXT");
    game.Wait(3s);
    game.Picture("first-island");
    // Asked for again on purpose: a fresh answer must not bring out the quest button at this
    // stage.
    Voyage().RequestCrusadeInfo();
    game.Settle();
    EXPECT_FALSE(game.Sees("m_button_OnQuest")) << "not yet";
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::MapIntro));
    game.Tap("m_button_OnHome");
    game.ComeHome();
}

TEST(Sea, TheFirstVoyageBeginsOnceTheServerKnowsOfIt)
{
    Driver::Options options = Voyager(nullptr);
    // The game must not start by itself, as the answer has to be in place before the first
    // request.
    options.start = false;
    Driver game(options);
    game.server.SetAnswer("crusade_getInfo", R"({"started":false})");
    game.ComeHome();
    TapPort(game);
    game.See("SmallDialog", "T_ERROR_UNKNOWN");
    game.Picture("unknown");
    game.Tap("SmallDialog", "T_OK");
    game.ComeHome();
    game.server.SetAnswer("crusade_getInfo", "");
    SetSail(game);
    game.See("T_CRUSADE_TUTOR_NEXT");
}

TEST(Sea, ATotemOpensTheWay)
{
    Driver game(Voyager(Sailor({1})));
    SetSail(game);
    TapIsland(game, Find(IslandType::Totem));
    game.Picture("totem");
    game.Tap("T_COLLECT_TOTEM");
    game.Wait(1s);
    game.Picture("force");
    EXPECT_THAT(game.Sent("crusade_energyFarm"), SizeIs(1));
    game.Wait(5s);
    game.Picture("way");
    EXPECT_TRUE(Find(IslandType::Map, 1).IsSelectable());
    EXPECT_FALSE(game.Sees("T_COLLECT_TOTEM"));
    EXPECT_EQ(game.Record().refusals, 0);
}

TEST(Sea, AChestTellsWhatItHoldsAndIsOpened)
{
    Driver game(Voyager([](server::Turn& turn) {
        Sailor({3, 1})(turn);
        turn.player.crusade.energyPoints = {1};
        // The mask has its low 20 bits set, so those steps count as done except ToSkelet, whose
        // hint is to appear.
        server::Set(turn.player.settings, "crusadeTutor", server::ToJson(0xFFFFF & ~Crusade::ToSkelet));
    }));
    SetSail(game);
    game.See("T_CRUSADE_TUTOR_TO_SKELET");
    game.Tap("T_CRUSADE_TUTOR_NEXT");
    game.Wait(3s);
    game.Picture("captain");
    game.See("T_COLLECT_SKELET");
    CrusadeIsland& chest = Find(IslandType::Skelet);
    ShowAll(game);
    // The position is in the parent's space, so the offset of 300 is added before the conversion
    // to world coordinates. This touch is to open the contents, not to collect.
    game.stage.tap(chest.parent()->toWorld(chest.position() + engine::Vec2(0, 300)));
    game.See("CrusadeIslandInfoDialog", "T_COLLECT");
    game.Picture("contents");
    game.Tap("CrusadeIslandInfoDialog", "T_COLLECT");
    game.Wait(1s);
    game.Picture("jump");
    EXPECT_THAT(game.Sent("crusade_chestFarm"), SizeIs(1));
    SeePrizes(game);
    for (const char* amount : {"x4", "x6", "x10", "x20"})
        game.See("PearlShopRewardDialog", amount);
    game.Picture("reward");
    game.Tap("PearlShopRewardDialog", "T_COLLECT");
    game.SeeNo("PearlShopRewardDialog");
    game.Picture("empty");
    EXPECT_FALSE(chest.IsButtonEnabled());
}

namespace
{
// Six battles with three stars and two totems; the tests below open chests 0, 1 and 2 from this
// state.
void ReachesAllChests(server::Turn& turn)
{
    Sailor({3, 3, 3, 3, 3, 3})(turn);
    turn.player.crusade.energyPoints = {1, 2};
}
} // namespace

TEST(Sea, TheOtherChestsOpenToo)
{
    Driver game(Voyager(ReachesAllChests));
    SetSail(game);
    for (const int chest : {1, 2})
    {
        OpenChest(game, chest);
        SeePrizes(game);
        game.Picture("reward");
        game.Tap("PearlShopRewardDialog", "T_COLLECT");
        game.SeeNo("PearlShopRewardDialog");
    }
    EXPECT_EQ(game.Record().refusals, 0);
}

TEST(Sea, ACastleThatIsFinishedMeanwhileIsCelebratedAtHome)
{
    // In the first round the day passes before the sea is reached, in the second while the player
    // is there. Either way the castle is done in his absence, and the splash must wait until he is
    // home.
    for (const bool isOnTheWay : {true, false})
    {
        Driver game(Voyager());
        game.Give({{1, 10'000'000}, {2, 10'000'000}});
        ASSERT_TRUE(Shop().UpgradeItem(GameBuildingHelpers::GetCastle()->GetServerId()));
        ASSERT_TRUE(Scenes().OpenCrusadeMap(true, true));
        if (!isOnTheWay)
            ReachSea(game);
        game.Skip(24h);
        ReachSea(game);
        game.Tap("m_button_OnHome");
        game.ComeHome();
        game.See("OnCompleteSplashDialog", "T_COMPLETE_SPLASH_BUILDING_1");
    }
}

TEST(Sea, ASecondChestWaitsForWhatIsInTheFirst)
{
    Driver game(Voyager(ReachesAllChests));
    SetSail(game);
    // Up to 1000 answers to this one request are spoiled, so the first chest stays unfinished
    // until Heal while the second is tapped.
    game.server.FailNext(server::Fault::CutAnswer, 1000, "crusade_chestFarm");
    for (const int chest : {0, 2})
        OpenChest(game, chest);
    EXPECT_TRUE(Voyage().IsOpeningChest());
    game.server.Heal();
    game.Until([] { return !Voyage().IsOpeningChest(); });
    // OpenChest counts from 0 and the server from 1: chest 0 is sent as 1, and the chest with id 3
    // must neither be asked for nor be marked as collected.
    EXPECT_THAT(game.Sent("crusade_chestFarm"), testing::Each(testing::StrEq(R"({"chestId":1})")));
    EXPECT_FALSE(Voyage().IsRewardCollected(3));
}

TEST(Sea, AChestWhoseAnswerIsLostCanBeOpenedAgain)
{
    Driver game(Voyager(ReachesAllChests));
    SetSail(game);
    ASSERT_TRUE(Scenes().OpenCrusadeVisitMap(1, true, true)); // where a new connection loads nothing anew
    game.Wait(4s);
    game.server.FailNext(server::Fault::ConnectionRefused);
    Voyage().FarmReward(1);
    game.Until([&] { return game.Sees("DisconnectedDialog"); });
    game.server.Heal();
    game.LeaveFor(5s);
    // The failed attempt must leave the chest neither in the making nor collected.
    game.Until([] { return !Voyage().IsOpeningChest() && !Voyage().IsRewardCollected(1); });
}

TEST(Sea, WhoTurnsAwayFromAChestGetsWhatItHolds)
{
    Driver game(Voyager(ReachesAllChests));
    SetSail(game);
    OpenChest(game, 1);
    Sea().SelectIsland(&Find(IslandType::LightHouse));
    SeePrizes(game);
    game.Picture("reward");
    game.Tap("PearlShopRewardDialog", "T_COLLECT");

    // Taken before the chest is opened, so that the later comparison proves the prize was credited
    // although the player left for home at once.
    const server::Amounts before = game.Record().resources;
    OpenChest(game, 2);
    game.Tap("m_button_OnHome");
    SeePrizes(game);
    game.Tap("PearlShopRewardDialog", "T_COLLECT");
    game.ComeHome();
    EXPECT_NE(game.Record().resources, before);
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

TEST(Sea, TheMarketsGiftIsThereUntilItIsTakenAndBackTheNextDay)
{
    Driver game(Voyager(Sailor({3, 3, 3, 3, 3, 3})));
    SetSail(game);
    CrusadeIsland& market = Find(IslandType::Shop);
    const auto looks = [&](const char* clip) { return market.GetIslandAnim()->GetAnimationName() == clip; };
    TapIsland(game, market);
    EXPECT_TRUE(looks("ShopIsland"));
    game.Tap("T_TO_CRUSADE_SHOP");
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    // The shop is still open; the island must change its clip behind it within 3 seconds, and a
    // day later change back without a new voyage.
    game.Until([&] { return looks("ShopIslandInactive"); }, 3s);
    game.Tap("CrusadeShopDialog", "m_button_OnClose");
    game.SeeNo("CrusadeShopDialog");
    game.Picture("taken");
    game.Skip(24h);
    game.Until([&] { return looks("ShopIsland"); }, 3s);
}

TEST(Sea, NewStarsAreShownWhereTheyWereWon)
{
    Driver game(Voyager());
    SetSail(game);
    TapIsland(game, Find(IslandType::Map));
    game.Tap("m_button_OnHome");
    game.ComeHome();

    // Changes the server's record alone. The client learns of the stars from the request below,
    // still at home, so the next voyage has something new to show.
    game.OnServer([](server::Turn& turn) { turn.player.crusade.missions["1"].stars = 2; });
    Voyage().RequestCrusadeInfo();
    game.Settle();
    SetSail(game);
    game.Picture("stars");
    game.Wait(6s);
    game.Picture("opened");
    EXPECT_TRUE(Find(IslandType::Totem).IsSelectable());
}

TEST(Sea, TheEndOfTheCrusadeLeadsHome)
{
    for (const Driver::Seconds later : {Driver::Seconds(5s), Driver::Seconds(2h)}) // by then the next one has begun
    {
        Driver game(Voyager(Sailor({1})));
        SetSail(game);
        game.Tap("m_button_OnPlus"); // the shop is open
        game.Skip(Driver::Seconds(gc()->GetTimeLeft(PromoCalendar().GetCurrentEvent("crusade")->end)) + later);
        game.See("T_CRUSADE_IS_ENDED");
        game.Picture("over");
        game.Tap("DisconnectedDialog", "T_HOME");
        game.ComeHome();
    }
}

TEST(Sea, ALineCutAmongTheCloudsLeadsOn)
{
    struct Way
    {
        const char* name;
        std::function<void(Driver&)> take;
    };
    // The inner lambda copies the pointer because it outlives the call of press; the literals
    // behind it live as long as the program.
    const auto press = [](const char* button) { return [button](Driver& game) { game.Tap(button); }; };
    for (const Way& way :
         {Way{"to-sea", TapPort}, Way{"to-island", press("m_button_OnAttack")}, Way{"home", press("m_button_OnHome")}})
    {
        Driver game(Voyager(Sailor({1})));
        // Compared as a std::string, since two char pointers would compare addresses. The way to
        // sea begins in the port, the others at sea.
        if (way.name != std::string("to-sea"))
            SetSail(game);
        way.take(game);
        game.server.FailNext(server::Fault::ConnectionRefused);
        // Forces a request during the passage, so that the cut line is noticed there.
        Voyage().RequestCrusadeInfo();
        game.Until([&] { return game.Sees("DisconnectedDialog"); });
        game.Picture(way.name);
        game.server.Heal();
        game.Tap("DisconnectedDialog", "m_closeButton");
        game.ComeHome();
    }
}

TEST(Sea, TheShipComesIntoThePortOnce)
{
    Driver game(Voyager([](server::Turn& turn) {
        for (const char* shown : {"LoginWindow_CrusadeStart_Shown", "crusade"})
            turn.player.settings.RemoveMember(shown);
    }));
    // The setting must be found and be true; a missing one counts as not shown.
    const auto wasShown = [] {
        bool shown = false;
        return Crusade::GetBoolUserSetting("CrusadeStartShown", shown) && shown;
    };
    game.Until(wasShown);
    game.Wait(2500ms);
    game.Picture("arrival");
    game.Wait(4s);
    game.Picture("moored");
}

TEST(Sea, WhoSailsAsTheShipArrivesFindsTheCountdownAfterwards)
{
    Driver game(Voyager([](server::Turn& turn) {
        Sailor()(turn);
        for (const char* shown : {"LoginWindow_CrusadeStart_Shown", "crusade"})
            turn.player.settings.RemoveMember(shown);
    }));
    bool shown = false;
    game.Until([&] { return Crusade::GetBoolUserSetting("CrusadeStartShown", shown) && shown; });
    // Nothing is written over the port while the ship comes in. Sailing off at that moment must
    // not lose the countdown, which the digits prove after the return.
    EXPECT_EQ(Over(c_port), "");
    ASSERT_TRUE(Scenes().OpenCrusadeMap(true, true));
    ReachSea(game);
    game.Wait(1s);
    game.Tap("m_button_OnHome");
    game.ComeHome();
    EXPECT_THAT(Over(c_port), testing::ContainsRegex("[0-9]"));
}
