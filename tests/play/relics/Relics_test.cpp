/*
 * Drives the relic windows as a player would and compares the screen with what the server has
 * recorded. A test first passes the Driver a change that sets the player's relics and shards on
 * the server, then opens RelicsMainDialog and taps its way on, or calls ArtefactsManager directly.
 * What follows is checked in up to three places: the texts in the window, the requests sent, and
 * the server's record. Server answers are replaced or made to fail before the tap or request that
 * is to meet them.
 */
#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/treasures/RelicsItemRelic.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/Bonuses.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/JavaSide.h"

namespace
{
ON_BOTH_SCREENS(Relics);

// The id under which TapBuilding finds the building that opens the relic list.
constexpr int c_shrine = 37;
// Relic ids. A relic's shard has the relic's id plus 300, so 101 goes with 401 and 104 with 404;
// the chest test below counts on this step.
constexpr int c_shield = 101, c_bow = 102, c_banner = 104;
constexpr int c_oakShard = 401, c_bowShard = 402, c_bannerShard = 404, c_eyeShard = 409;

/// Owns the oak shield with shards to raise it, and holds those for the bow.
void Collecting(server::Turn& turn)
{
    // Both maps are assigned whole, so nothing that the chosen player had in them remains. A test
    // that wants another amount has to write it after this call.
    turn.player.artefacts = {{c_shield, 1}};
    turn.player.resources = {{c_rubies, 700}, {c_gold, 20000}, {c_food, 500}, {c_oakShard, 30}, {c_bowShard, 12}};
}

Driver::Change Owning(std::map<int, int> relics, server::Amounts resources)
{
    // Captures by copy, because the Driver runs the change after the parameters of this function
    // are gone.
    return [=](server::Turn& turn) {
        turn.player.artefacts = relics;
        turn.player.resources = resources;
    };
}

TEST_P(Relics, ArePutTogetherAndRaised)
{
    Driver game({.player = "grown", .prepare = Collecting, .screen = GetParam()});
    if (GetParam() == Driver::c_wide)
        game.TapBuilding(c_shrine);
    else
        RelicsMainDialog::ShowDialog("", false); // the shrine hides behind the resources
    game.See("RelicsMainDialog", "T_YOUR_RELICS");
    game.Picture("relics");

    game.Tap("Hunter's bow", "m_iconRelic");
    game.See("RelicsUpgradeDialog", "T_RELIC_CREATE");
    game.Picture("create");
    // Two taps on the price must make one purchase; the count of sent requests below proves it.
    game.DoubleTap("RelicsUpgradeDialog", "m_buttonPrice");
    game.SeeNo("RelicsUpgradeDialog");
    game.Settle();
    // Stops in the middle of the animation for the picture; the longer wait after it lets the
    // animation run out before the next tap.
    game.Wait(0.9s);
    game.Picture("rising");
    game.Wait(2.5s);
    EXPECT_EQ(game.Sent("artifact_relic_combineShards").size(), 1u);
    EXPECT_EQ(game.Record().artefacts[c_bow], 1);

    game.Tap("Oak shield", "m_iconRelic");
    game.See("RelicsUpgradeDialog", "+3%");
    game.Picture("improve");
    game.Tap("RelicsUpgradeDialog", "m_buttonPrice");
    game.Settle();
    game.Wait(3s);
    EXPECT_EQ(game.Record().artefacts[c_shield], 2);
    // 30 shards were held and 5 are left, so the second level took 25; the third asks for 35.
    game.See("Oak shield", "5"); // of the shards that the third level takes beyond the second
    game.See("Oak shield", "/35");

    game.Tap("Oak shield", "m_buttonInfo");
    game.See("RelicsInfoDialog", "6%");
    game.Picture("info");
    game.Tap("m_buttonChest");
    game.See("RelicsPageChests", "Golden");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Relics, ComeOutOfChests)
{
    const auto prepare = [](server::Turn& turn) {
        // Has to come first, since it replaces the whole resource map and would wipe out the 59.
        Collecting(turn);
        // From the first level the shield can still use 25 + 35 = 60 shards. With 59 in hand one
        // more fills it, and further ones from the chest turn into runes.
        turn.player.resources[c_oakShard] = 59; // of 60
    };
    Driver game({.player = "grown", .prepare = prepare, .screen = GetParam()});
    RelicsMainDialog::ShowDialog("relics", false);
    game.Tap("RelicsMainDialog", "T_CHESTS");
    game.Picture("chests");
    game.Tap("Wooden", "m_nodeForChest");
    game.See("RelicsInfoChest", "T_WHATS_INSIDE");
    game.Picture("chest");
    game.DoubleTap("RelicsInfoChest", "m_buttonBuy");
    // A Back pressed right after the purchase must not lose the reward: the popup is still
    // expected 1.2 seconds later.
    game.Back();
    game.Wait(1.2s);
    game.See("DailyChestPopup", "Runes"); // for the shards that the oak shield no longer needs
    game.Picture("reward");
    EXPECT_EQ(game.Sent("artifact_relic_openPaidChest").size(), 1u);
    game.Tap("DailyChestPopup", "m_okButton");
    game.See("RelicsMainDialog", "T_YOUR_RELICS");
    game.SeeNo("DailyChestPopup");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(RelicChest, ThatIsRefusedStaysClosed)
{
    Driver game("grown", Collecting);
    // Three ways to say no: a result with nothing in it, a bare false and an empty object. After
    // each the buy button has to be there again, so that the player can retry.
    for (const char* answer : {R"({"result": {}})", "false", "{}"})
    {
        game.server.SetAnswer("artifact_relic_openPaidChest", answer);
        ASSERT_TRUE(RelicsMainDialog::ShowDialog("chests", false));
        game.Tap("Silver", "m_nodeForChest");
        game.Tap("RelicsInfoChest", "m_buttonBuy");
        game.Wait(1s);
        EXPECT_TRUE(game.Sees("RelicsInfoChest", "m_buttonBuy")) << answer;
        game.Back();
        game.SeeNo("RelicsInfoChest");
        // The first Back closes the chest's window and this one the list, so that the next answer
        // meets a newly opened dialog.
        game.Back();
    }
}

TEST(RelicChest, IsAwaitedForAsLongAsTheLineMayBringIt)
{
    Driver game("largest", Collecting); // whose chests hold the most
    ASSERT_TRUE(RelicsMainDialog::ShowDialog("chests", false));
    game.Tap("Silver", "m_nodeForChest");
    // Set before the tap, so that the purchase itself meets the dead line. The button must stay
    // away until the line heals and the answer arrives.
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("RelicsInfoChest", "m_buttonBuy");
    game.Wait(35s);
    EXPECT_FALSE(game.Sees("RelicsInfoChest", "m_buttonBuy")) << "a second tap would pay twice";
    game.server.Heal();
    game.See("DailyChestPopup");
    game.Wait(1s);
    // Walks the nine shard ids 401 to 409 and turns each one found into its relic's name: 404 -
    // 401 + 101 = 104 gives T_ARTEFACT_NAME_104.
    for (const auto& [id, amount] : game.Record().resources)
        if (id >= c_oakShard && id <= c_eyeShard)
            game.See("DailyChestPopup", tr("T_ARTEFACT_NAME_" + std::to_string(id - c_oakShard + c_shield)));
}

TEST(RelicChest, IsNotPaidWithoutRubies)
{
    Driver game("grown", Owning({}, {{c_rubies, 10}, {c_gold, 100}}));
    ASSERT_TRUE(RelicsMainDialog::ShowDialog("chests", false));
    game.Tap("Wooden", "m_nodeForChest");
    game.Tap("RelicsInfoChest", "m_buttonBuy");
    const bool hasStore = JavaSide::IsAlwaysThere(); // its shop takes the place of the chest's window
    game.See(hasStore ? "StarmoneyShop2" : "SmallDialog");
    EXPECT_TRUE(game.Sent("artifact_relic_openPaidChest").empty());
    game.Back();
    // The shop has replaced the chest's window, so Back leads to the page of chests; the small
    // dialog only lay on top, so Back uncovers the window again.
    game.See(hasStore ? "RelicsPageChests" : "RelicsInfoChest");
}

TEST(RelicList, ShowsEachStateOfTheCollection)
{
    struct Case
    {
        const char* name;
        std::map<int, int> relics;
        server::Amounts shards;
        // Each of these must be found in RelicsMainDialog, and none of those in absent.
        std::vector<const char*> shown;
        std::vector<const char*> absent;
    };
    // With the nine relics at level 3 there is nothing left to raise, hence the check mark and no
    // T_UPGRADE.
    std::map<int, int> all;
    for (int id = 101; id <= 109; ++id)
        all[id] = 3;
    const Case cases[] = {{"none", {}, {}, {"T_NOT_YOUR_RELICS"}, {"T_YOUR_RELICS", "T_CREATE"}},
                          {"all", all, {}, {"T_YOUR_RELICS", "m_spriteCheck"}, {"T_NOT_YOUR_RELICS", "T_UPGRADE"}}};
    for (const Case& one : cases)
    {
        // A new game for each case, so that no relic or open window is carried over.
        Driver game("grown", Owning(one.relics, one.shards));
        game.TapBuilding(c_shrine);
        game.See("RelicsMainDialog");
        game.Picture(one.name);
        for (const char* word : one.shown)
            EXPECT_TRUE(game.Sees("RelicsMainDialog", word)) << one.name << ": " << word;
        for (const char* word : one.absent)
            EXPECT_FALSE(game.Sees("RelicsMainDialog", word)) << one.name << ": " << word;
    }
}

TEST(RelicList, IsThereWhileARelicRises)
{
    Driver game("grown", Collecting);
    // There is no Settle after this, so the list is opened while the raise is still under way.
    Artefacts().UpgradeRelic(c_shield);
    ASSERT_TRUE(RelicsMainDialog::ShowDialog("relics", false));
    game.See("RelicsMainDialog", "T_YOUR_RELICS");
}

/// A row may be given another relic while the old one rises.
TEST(RelicIcon, ForgetsTheRiseOfTheRelicBefore)
{
    Driver game("grown", Collecting);
    ASSERT_TRUE(RelicsMainDialog::ShowDialog("relics", false));
    // The same icon object is kept through the change of relic. The cast throws if the node found
    // is of another type.
    auto& icon = dynamic_cast<RelicsIconRelic&>(game.See("Oak shield", "m_iconRelic"));
    icon.RunUpgradeAnimation();
    game.Wait(0.5s);
    icon.SetData({.id = c_banner});
    // Looks at once and again two seconds later, since an action left over from the old relic
    // could still change the scale or the text after SetData.
    for (const auto moment : {0s, 2s})
    {
        game.Wait(moment);
        EXPECT_EQ(icon.scale(), 1);
        EXPECT_EQ(game.Text("Oak shield", "m_iconRelic"), "");
    }
}

TEST(RelicList, ScrollsToOneAndTellsWhereItsShardsAre)
{
    Driver game("grown", Owning({}, {}));
    RelicsMainDialog* relics = RelicsMainDialog::ShowDialog("relics", true);
    ASSERT_TRUE(relics);
    // No tap follows: the scroll itself must also open the info window of the banner, which this
    // player doesn't own.
    relics->ScrollToItem(c_banner, true);
    game.See("RelicsInfoDialog", "King's banner");
    game.See("RelicsInfoDialog", "T_FRAGMENT_ANSWER_LEGENDARY_CHEST");
    game.Picture("legendary");
    game.Back();
    game.See("RelicsMainDialog", "King's banner");
}

/// What a relic and an artefact give counts at once, also for who has looked before.
TEST(RelicGain, ShowsInTheUnitsInfo)
{
    static constexpr int c_fighter = 1, c_whetstone = 1, c_runes = 199;
    // Artefacts, diamonds and tasks are emptied, so that the units' bonuses change through what
    // the test adds.
    Driver game("grown", [](server::Turn& turn) {
        turn.player.artefacts.clear();
        turn.player.diamonds.clear();
        turn.player.tasks.clear();
        turn.player.resources = {{c_gold, 600}, {c_oakShard, 10}, {c_runes, 300}};
    });
    // Three readings are compared in turn: with nothing, with the shield made from 10 shards, and
    // with the whetstone as well. Each has to differ from the one before.
    const std::string before = BonusesOf(game, c_fighter);
    Artefacts().UpgradeRelic(c_shield);
    game.Settle();
    const std::string withRelic = BonusesOf(game, c_fighter);
    EXPECT_NE(withRelic, before);
    ASSERT_TRUE(Artefacts().CreateArtefact(c_whetstone));
    EXPECT_NE(BonusesOf(game, c_fighter), withRelic);
}

TEST(RelicRules, WithHolesOfferNothingThatCannotBeMade)
{
    Driver game("grown", Owning({}, {{c_bannerShard, 50}}));
    ArtefactsManager& artefacts = Artefacts();
    // Relic 7 has no levels, 8 starts at level 2, and 9 has levels 1 and 3 but no 2. The 50 shards
    // held cover each cost listed, so a lack of shards can't be what keeps a relic from being
    // ready.
    artefacts.OnGotLibData(JsonHelper::FromString(R"({
        "artefact": [{"id": 7, "relicType": 1, "shardResourceId": 404}, {"id": 8, "relicType": 2, "shardResourceId": 404},
                     {"id": 9, "relicType": 3, "shardResourceId": 404}],
        "artefactLevel": [
            {"artefactId": 8, "level": 2, "shardCost": 5, "researchCost": {"resource": [{"id": 1, "amount": 5}]}},
            {"artefactId": 9, "level": 1, "shardCost": 5, "researchCost": {"resource": [{"id": 1, "amount": 5}]}},
            {"artefactId": 9, "level": 3, "shardCost": 9, "researchCost": {"resource": [{"id": 1, "amount": 5}]}}],
        "rule": {"paidRelicChests": {"chestForSale": []}}})"));
    // Makes 9 owned at level 1, where the missing level 2 would come next. The answer must be in
    // place before RequestArtefacts asks for it.
    game.server.SetAnswer("artefactGetList", R"({"artefact": [{"typeId": 9, "level": 1}]})");
    artefacts.RequestArtefacts();
    game.Settle();
    const RelicsDataSource& list = artefacts.GetRelicsDataSource();
    for (const int id : {7, 8, 9})
        EXPECT_FALSE(list.GetDataById(id)->IsReady()) << id;
    EXPECT_EQ(list.GetDataById(9)->level, 1) << "owned, though its next level is unknown";
    ASSERT_EQ(list.GetTriads().size(), 4u);
    EXPECT_EQ(list.GetTriads()[1][0]->id, 9);
}
} // namespace
