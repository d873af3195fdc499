/*
 * Plays at home through a Driver and checks what the HUD shows against what the server holds. A
 * test starts from a sample player, may alter him in a lambda that gets the server::Turn, and then
 * acts by taps, through the game's own managers, or by changing the server and letting the game
 * learn of it. The HUD follows with counts, flights and dialogs, so time has to pass through Wait,
 * Skip or Until before a settled state can be read. Nodes are found by name in the active
 * GuiLayer, which a journey home replaces.
 */
#include "common/utils/StringUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiButtonTwoArmies.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/widgets/ActionIcon.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/map/Map.h"
#include "tests/game_logic/army/Sample.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace std::string_literals;
using testing::Contains;
using testing::HasSubstr;
using utils::string::toStringGrouped;

namespace
{
constexpr int c_goldMine = 2;
constexpr int c_sandPit = 25;
constexpr int c_sandStore = 26;

// Looks the name up anew in the layer that is active now, so the same call yields another node
// once the home screen has been replaced. The name must exist in the layout, as the result is
// dereferenced at once.
Node& Element(const char* name)
{
    return *GuiLayer::GetActive()->GetElement(name);
}

// Takes two opposite corners, (0, 0) and the content size, to world space, so that the place and
// scale of the parents are counted in. The result holds for nodes that are neither rotated nor
// mirrored.
Rect OnScreen(const Node& node)
{
    const Vec2 low = node.toWorld({});
    const Vec2 high = node.toWorld(Vec2(node.contentSize()));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// The test unpacks this by position, so the order of the fields matters.
struct Look
{
    const char* player;
    Size screen;
};

class HudLook : public testing::TestWithParam<Look>
{
};
} // namespace

TEST_P(HudLook, ShowsThePlayerAndLeavesTheMiddleFree)
{
    const auto [player, screen] = GetParam();
    Driver game({.player = player, .screen = screen});
    game.Wait(2s);
    game.Picture("hud");

    server::Player record = game.Record();
    for (const auto& [label, id] :
         {std::pair{"m_labelCoins", c_gold}, {"m_labelFood", c_food}, {"m_labelStarmoney", c_premium}})
        EXPECT_EQ(dynamic_cast<Label&>(Element(label)).string(), toStringGrouped(record.resources[id]));

    // The middle counts as taken from the start, so no group may reach into it. On 1920 by 1080 it
    // spans x from 499.2 to 1420.8 and y from 216 to 972.
    std::vector<Rect> taken{{screen.width * 0.26f, screen.height * 0.2f, screen.width * 0.48f, screen.height * 0.7f}};
    for (const char* group : {"m_nodeTop", "m_nodeTopLeft", "m_nodeTopRight", "m_nodeBottomLeft", "m_nodeBottomRight"})
    {
        const Rect place = OnScreen(Element(group));
        EXPECT_TRUE(place.x >= 0 && place.y >= 0 && place.maxX() <= screen.width && place.maxY() <= screen.height)
            << group;
        for (const Rect& other : taken)
            EXPECT_FALSE(place.intersects(other)) << group;
        // Later groups are held against this one too: the five groups make 1 + 2 + 3 + 4 + 5 = 15
        // comparisons, which cover every pair once.
        taken.push_back(place);
    }
}

INSTANTIATE_TEST_SUITE_P(Players, HudLook,
                         testing::Values(Look{"new", Driver::c_wide}, Look{"new", Driver::c_narrow},
                                         Look{"grown", Driver::c_wide}, Look{"grown", Driver::c_narrow},
                                         Look{"largest", Driver::c_wide}, Look{"largest", Driver::c_narrow},
                                         Look{"grown", {1920, 1080}}),
                         [](const auto& look) {
                             // Gives names such as grown1920. GoogleTest wants them unique, so two
                             // looks of one player must differ in their whole width.
                             return look.param.player + std::to_string(int(look.param.screen.width));
                         });

TEST(Hud, CountsToWhatThePlayerHolds)
{
    // Starts from a round sum, so that the figures below follow from it: 1000 + 8000 = 9000, and
    // 99 more make 9099.
    Driver game("grown", [](server::Turn& turn) { turn.player.resources[c_gold] = 1000; });
    EXPECT_EQ(game.Text("m_labelCoins"), "1 000");
    ResourceManager& resources = Resources();

    resources.AddResource(c_gold, 8000);
    game.Wait(0.3s);
    // These are compared as strings, character by character. That agrees with the order of the
    // numbers here because everything between 1 000 and 9 000 has four digits and the same
    // grouping.
    EXPECT_THAT(game.Text("m_labelCoins"), testing::AllOf(testing::Gt("1 000"), testing::Lt("9 000")));
    game.Wait(1s);
    EXPECT_EQ(game.Text("m_labelCoins"), "9 000");

    // Taken back before the count has moved.
    resources.AddResource(c_gold, 500);
    resources.AddResource(c_gold, -500);
    game.Wait(2s);
    EXPECT_EQ(game.Text("m_labelCoins"), "9 000");

    // The sum is booked without a sign on the HUD and the flight is started apart from it. The
    // label must therefore still read 9 000 after a second, while the particles are on their way,
    // and come to 9 099 later.
    resources.SilentAddResource(c_gold, 99);
    GuiLayer::GetActive()->RunResourcesIncomeAnimation(c_gold, 99);
    game.Wait(1s);
    game.stage.shot("income");
    game.See("CrusadeParticleSystem");
    EXPECT_EQ(game.Text("m_labelCoins"), "9 000");
    game.See("m_labelCoins", "9 099");
    game.SeeNo("CrusadeParticleSystem");

    // A sum this large is shown as a text instead of digits.
    Tell(game, [](server::Turn& turn) { turn.player.resources[c_premium] = 1'000'000'000; });
    game.See("m_nodeStarmoney", "T_ALOT_RESOURCE");
    game.Picture("plenty");
}

TEST(Hud, SandGetsItsRowWithItsFirstStore)
{
    std::vector<server::Building> sandWorks;
    Driver game("largest", [&](server::Turn& turn) {
        const auto isForSand = [](const server::Building& b) {
            return b.typeId == c_sandPit || b.typeId == c_sandStore;
        };
        // Copy first, then erase: the buildings go back to the server later in the test, and after
        // the erasure nothing would be left to copy.
        std::ranges::copy_if(turn.player.buildings, std::back_inserter(sandWorks), isForSand);
        std::erase_if(turn.player.buildings, isForSand);
    });
    // Without sand works in the sample village the rest would prove nothing.
    ASSERT_FALSE(sandWorks.empty());
    EXPECT_FALSE(game.Sees("m_nodeSand"));
    // While sand has no row, starmoney stands in its place. This position is what the sand row
    // must take over.
    const Vec2 thirdRow = Element("m_nodeStarmoney").position();

    game.OnServer([&](server::Turn& turn) { std::ranges::copy(sandWorks, std::back_inserter(turn.player.buildings)); });
    // The buildings were changed on the server alone, so the game has to ask for its data before
    // the row can appear.
    gc()->RequestServerDataSync(true, false);
    game.See("m_nodeSand");
    game.Wait(1s);
    EXPECT_EQ(Element("m_nodeSand").position(), thirdRow);
    // World y grows upwards, so starmoney now lies wholly below the sand row.
    EXPECT_LT(OnScreen(Element("m_nodeStarmoney")).maxY(), OnScreen(Element("m_nodeSand")).y);
}

TEST(Hud, FollowsBuildersAndShield)
{
    Driver game("beginner", [](server::Turn& turn) {
        turn.player.protectedUntil = 0;
        // Replaces the whole set of resources, so what the sample player held before does not
        // count. The sums have to cover both the shield and the castle's upgrade.
        turn.player.resources = {{c_premium, 500}, {c_gold, 100'000}, {c_food, 100'000}};
    });
    game.See("m_nodeProtection", "M_NO_PROTECTION");
    ASSERT_TRUE(Shop().BuyProtection(1));
    game.See("m_buttonShieldFull");
    EXPECT_FALSE(game.Sees("m_buttonShieldEmpty") || game.Sees("M_NO_PROTECTION"));
    game.Tap("m_buttonShieldFull");
    game.See("ShieldInfoDialog");
    // The shield runs out during the absence while its dialog stays open, and the dialog has to
    // change its text by itself.
    game.LeaveFor(25h);
    game.See("ShieldInfoDialog", "T_INFO_NO_SHIELD");
    game.Back();
    game.See("m_buttonShieldEmpty");

    const std::string idle = game.Text("m_buildersLabel");
    // Kept in a local, so that the iterator to the castle stays valid while the upgrade is bought.
    const server::Player player = game.Record();
    const auto castle = std::ranges::find(player.buildings, c_castle, &server::Building::typeId);
    ASSERT_TRUE(Shop().UpgradeItem(castle->id));
    game.Settle();
    // One builder fewer is free: the leading digit drops by one and the rest stands, as 2/2 would
    // become 1/2. This needs a one-digit count of at least one.
    EXPECT_EQ(game.Text("m_buildersLabel"), char(idle[0] - 1) + idle.substr(1));
    // Long enough for the upgrade to end, which gives the builder back.
    game.Skip(48h);
    game.See("m_buildersLabel", idle);
}

TEST(Hud, ButtonsTakeTheirTaps)
{
    Driver game("grown");
    for (const auto& [button, window] :
         {std::pair{"m_buttonGold", "ResourceInfoDialog"}, {"m_buttonExp", "ExpInfoDialog"}})
    {
        game.Tap(button);
        game.See(window);
        game.Back();
        game.SeeNo(window);
    }
    for (const char* button : {"m_buttonAddMoneyPlus", "m_buttonAddProtectionTime", "m_buttonTop",
                               "m_menuMessageControl", "m_buttonClan", "m_buttonPerks", "m_buttonShop",
                               "m_buttonEditTown", "m_button_OnArmy", "m_menuBattleControl", "m_buttonHammer"})
    {
        game.Tap(button);
        game.Step(2);
        // Whatever the tap opened must go before the next round, or it would cover the next
        // button. For these buttons the windows themselves are not checked; only the billing
        // window's report is, after the loop.
        Dialogs().CloseAllDialogs();
    }
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("billingWindow")));
}

TEST(Hud, TheArmyButtonShowsHowReadyTheArmyIs)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        std::erase_if(turn.player.buildings, [](const server::Building& b) { return b.typeId == c_spellTower; });
    });
    auto& button = game.See<GuiButtonTwoArmies>();
    Node& bar = *button.GetElement("m_spriteGrayFiller1");
    // With no troops the bar is hidden altogether, not drawn with a width of zero.
    EXPECT_FALSE(bar.isVisible());
    game.See("GuiButtonTwoArmies", "m_nodeNewMark");

    ArmyManager& armies = Armies();
    float width = 0;
    // The numbers are added to what is already there, so the army grows to 7, 17 and 30 fighters,
    // and the bar turns from red through orange to green.
    for (const auto& [more, colour] : {std::pair{7, Color3B{218, 24, 25}}, {10, {239, 121, 0}}, {13, {138, 205, 0}}})
    {
        for (int count = 0; count < more; ++count)
            ASSERT_EQ(armies.Enqueue(1, c_fighter, false, false), ArmyManager::Status::Ok);
        armies.Flush();
        game.Skip(9min);
        // Done once everything queued is also trained, for only ready troops should fill the bar.
        game.Until([&] { return armies.GetReadyCapacity(1, false) == armies.GetCurrentCapacity(1, false); });
        EXPECT_TRUE(bar.isVisible());
        EXPECT_EQ(bar.color(), colour);
        // Each round must beat the width of the one before; the first only has to beat zero.
        EXPECT_GT(bar.contentSize().width, width);
        width = bar.contentSize().width;
    }

    auto& boost = dynamic_cast<RSX::StateNode&>(*button.GetElement("m_stateNodeBoost"));
    EXPECT_EQ(boost.GetState(), 0);
    game.Give({{c_premium, 1000}});
    ASSERT_EQ(armies.BuyBoost(0), ArmyManager::Status::Ok);
    // The last state stands for a running boost and state 0 for none.
    game.Until([&] { return boost.GetState() == boost.GetStateCount() - 1; });
    game.Wait(1s);
    game.Picture("boosted");
    // One second past the end, so that the boost is surely over.
    game.Skip(std::chrono::seconds(armies.GetBoostTimeLeft() + 1));
    EXPECT_EQ(boost.GetState(), 0);
}

TEST(Hud, KeepsTheBuildersListForTenSeconds)
{
    Driver game("grown");
    const Node& holder = Element("m_nodeBuildingSelector");
    game.Tap("m_buttonHammer");
    // The reference keeps the list alive, so a new list could not come to lie at the same address
    // and pass the comparison below.
    const RefPtr<Node> list(&game.See("BuildingUpgradeSelector"));
    game.stage.tap(game.See("m_buttonHammer"));
    game.SeeNo("BuildingUpgradeSelector");
    game.Wait(8s);
    game.Tap("m_buttonHammer");
    // By now 12 seconds have passed since the first closing, 8 closed and 4 open. The list is
    // still the same one, so opening it again must have stopped the countdown.
    game.Wait(4s);
    EXPECT_EQ(&game.See("BuildingUpgradeSelector"), list.get());

    game.stage.tap(game.See("m_buttonHammer"));
    game.Wait(11s);
    // The test still holds the list itself, so this asks whether the holder has let go of it.
    EXPECT_EQ(holder.childCount(), 0u);
}

TEST(Hud, AnnouncesCloversOneByOneWhenNoWindowIsInTheWay)
{
    Driver game("grown");
    game.Skip(1h);
    gc()->CollectResourceFromBuilding(gc()->GetHomeMap()->GetBuilding(c_goldMine)->GetServerId());
    game.Tap("m_buttonSettings");
    for (const char* typeId : {"3", "1"}) // an event's, then a chest's
        game.server.Push("clover.found",
                         R"({"used":false,"startTime":1,"endTime":9999999999,"multiplier":2,"typeId":)"s + typeId +
                             "}");
    // Judged by the report sent to the server. testing::Value gives a plain bool, so the same
    // question can be asked before and after the dialogs are closed.
    const auto isEventShown = [&] {
        return testing::Value(game.Sent("clientStat"), Contains(HasSubstr("clover.bonus.show")));
    };
    game.Wait(3s);
    game.See("Settings2Dialog");
    game.Back();
    // The chest's clover gets its window as soon as the settings are closed, though it was pushed
    // second. The event's must wait until that window has gone too.
    game.See("ChestsDialog");
    game.Wait(3s);
    EXPECT_FALSE(isEventShown());

    Dialogs().CloseAllDialogs();
    game.Wait(4s);
    EXPECT_TRUE(isEventShown());
    game.Picture("event");
}

TEST(Hud, BoastsOfNoDiscountOnABuilderAtHisUsualPrice)
{
    Driver game;
    game.See("m_promoActionsButton", "1 d 23 h"); // the second builder's offer has its turn
    game.See("m_promoActionsButton", "T_SALE_ICON");
    EXPECT_FALSE(game.Sees("m_promoActionsButton", "0%"));
}

TEST(Hud, OneGoldenChestStandsAsLongAsItsClover)
{
    Driver game("grown");
    const CloverData* clover = Clovers().GetActiveClover(CloverKind::NewbieBilling);
    ASSERT_TRUE(clover);
    // Read before the clovers are fetched again, so the pointer is not needed after that.
    const std::chrono::seconds left(gc()->GetTimeLeft(clover->endTime));
    // Asking for the clovers once more brings the same one again, which must not put a second
    // chest beside the first.
    Clovers().GetClovers();
    game.Settle();
    EXPECT_EQ(Element("m_nodeGoldenChest").childCount(), 1u);

    game.stage.tap(game.See<ActionIcon>());
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("gui_chest_tap")));
    game.Skip(left + 2s);
    EXPECT_EQ(Element("m_nodeGoldenChest").childCount(), 0u);
}

TEST(Hud, ComesBackWholeAfterARecoveryAndAfterAnotherHome)
{
    Driver game("grown");
    game.Tap("m_buttonSettings");
    game.See("Settings2Dialog");
    // Changed on the server only, so the HUD can show 4 321 only if the recovery has really
    // fetched the record.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_food] = 4321; });
    gc()->Recover(true);
    game.SeeNo("Settings2Dialog");
    game.ComeHome();
    game.See("m_labelFood", "4 321");
    game.Picture("recovered");

    // The old one goes only after the new one has come, flying in.
    const Vec2 place = Element("m_nodeTopRight").position();
    // Held, so that its parent can still be asked for after the old HUD has been taken down.
    const RefPtr<Node> marker = &Element("m_nodeTop");
    ASSERT_TRUE(Scenes().TransitToHome(false, true, false));
    // Element finds the new HUD once that is active. Its top right group starts above its place
    // and comes down to it.
    game.Until([&] { return Element("m_nodeTopRight").positionY() > place.y; });
    game.Wait(3s);
    EXPECT_FALSE(marker->parent());
    EXPECT_EQ(Element("m_nodeTopRight").position(), place);
    EXPECT_TRUE(Sl::Get<InfoWindowsManager>()->AreAllReady());
}

TEST(Hud, KeepsClearOfACutOut)
{
    // Sets the shared screen offset and clears it again however the test ends. It must stand
    // before the Driver, so that the HUD is laid out with the cut-out in force and the reset comes
    // after the game is gone.
    struct CutOut
    {
        CutOut()
        {
            utils::screen::GetOffset() = {
                .zone0Depth = 80, .zone0Top = 612, .zone0Bottom = 606, .minSideInset = 20, .state = 1};
        }
        ~CutOut() { utils::screen::GetOffset() = {}; }
    } cutOut;
    Driver game("largest");
    game.Wait(1s);
    // The x of a row without a cut-out. The rows give way by different amounts, so they are
    // expected at 90, 50, 30 and 10: the full depth of 80, half of it, 20, and nothing.
    const float laidOut = 10;
    EXPECT_FLOAT_EQ(OnScreen(Element("m_nodeSand")).x, laidOut + 80);
    EXPECT_FLOAT_EQ(OnScreen(Element("m_nodeFood")).x, laidOut + 40);
    EXPECT_FLOAT_EQ(OnScreen(Element("m_nodeCoins")).x, laidOut + 20);
    EXPECT_FLOAT_EQ(OnScreen(Element("m_nodeStarmoney")).x, laidOut);
}

TEST(Hud, TellsWhatIsMissingAndFliesGiftsToTheShop)
{
    Driver game;
    HomeGuiInterface::GetInterface()->ShowRequireTrapCatalystDialog();
    game.See("SmallDialog", "T_NOT_ENOUGH_CAT_WAIT");
    game.Picture("catalyst");
    game.Tap("T_OK");

    // Held by the test, because the flight ends with the sprite leaving its parent and its last
    // position is read after that.
    const RefPtr<Node> gift = Sprite::createWithFrameName("icon_gift.png");
    GuiLayer::GetActive()->AnimateShopNewBuilding(gift.get());
    game.Until([&] { return !gift->parent(); }, 2s);
    // Within one unit of the button's middle, which allows for rounding on the way.
    EXPECT_LT(gift->position().distance(Stage::middleOf(Element("m_buttonShop"))), 1);
}

TEST(Hud, LeavesRoomForAMenuOnTheNarrowScreen)
{
    Driver game({.player = "grown", .screen = Driver::c_narrow});
    for (const int type : {c_castle, c_barracks, c_tower})
    {
        game.TapBuilding(type);
        game.Wait(1s);
        EXPECT_GT(Element("m_nodeHolderMenu").childCount(), 1u);
        game.Picture("menu"); // no button lies on another
    }
}
