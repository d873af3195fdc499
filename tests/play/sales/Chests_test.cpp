// The chests of the golden key, and those of the pearl shop.

#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"
#include "dialogs/vorlaith/sales/ThreeChestsDialog.h"
#include "map_layers/home/HomeMapLayer.h"
#include "schemas/rewards_generated.h"
#include "tests/play/shop/Shopping.h"

using engine::Vec2;
using testing::ElementsAre;

namespace
{
ON_BOTH_SCREENS(Prizes);

// Gives a point and not the node, so a test can keep the place and tap it later, whatever the
// window shows by then.
Vec2 MiddleOf(Driver& game, const char* what)
{
    return screen::BoxOf(game.See(what)).center();
}

TEST_P(Prizes, TheGoldenKeyOpensOneOfThreeChests)
{
    Driver game({.player = "grown", .prepare = Holding({{c_gold, 0}}), .java = true, .screen = GetParam()});
    // Gives the mine time to fill, so that there is something to collect.
    game.Skip(1h);
    game.TapBuilding(c_mine);
    game.Tap("T_COLLECT"); // the key comes out of the mine that was emptied last
    game.Wait(4s);
    // Reckoned from the server's clock, so the clover has an hour left however far the test has
    // skipped ahead.
    const std::string end = std::to_string(game.server.Now() + 3600);
    game.server.Push("clover.found",
                     R"({"typeId":2,"used":false,"multiplier":2.5,"startTime":1,"endTime":)" + end + "}");
    game.Settle();
    game.Wait(3s);
    const auto& effects = gc()->GetHomeMapLayer()->GetLayer(MapZOrder::Effects)->children();
    ASSERT_FALSE(effects.empty());
    // The key is the last child of the effects layer. It is tapped by position: half its content
    // size is its middle in its own coordinates, and toWorld turns that into a place on the
    // screen.
    const engine::Node& key = *effects.back();
    game.stage.tap(key.toWorld(Vec2(key.contentSize()) / 2));
    game.See("ThreeChestsDialog", "T_OPEN_ONE_CHEST");
    game.Wait(2s);

    // Two drags that must not count as taps: one from the first chest to the third, one from near
    // the screen's edge to the first chest. Back must not open a chest either.
    const Vec2 first = MiddleOf(game, "m_chest1"), last = MiddleOf(game, "m_chest3");
    for (const auto& [from, to] : {std::pair(first, last), {Vec2(first.x, 20), first}})
        game.stage.drag(from, to);
    game.Back();
    game.Wait(3s);
    EXPECT_FALSE(game.Sees("T_GET_BONUS")) << "no chest was tapped";
    game.Picture("closed");

    // Only the first of these taps counts. The third chest therefore holds the 2.5 that the server
    // pushed, and the other two show what was missed.
    game.stage.tap(last);
    game.stage.tap(first);
    game.Wait(3s);
    EXPECT_EQ(game.Text("m_chest3"), "x2.5");
    // Which of the two holds which is left open. The set sorts them, and "500" comes before "x1.5"
    // because digits sort before letters.
    EXPECT_THAT((std::set{game.Text("m_chest1"), game.Text("m_chest2")}), ElementsAre("500", "x1.5"));
    game.See("T_CONGRATULATIONS");
    game.Picture("open");
    game.Tap("T_GET_BONUS");
    game.See("SaleDialog");
    EXPECT_FALSE(game.Sees("ThreeChestsDialog"));
}

TEST(ThreeChests, TellASmallBonusInPercentAndLeadNowhereOnceItHasEnded)
{
    Driver game({.player = "largest", .screen = {1920, 1080}});
    ThreeChestsDialog::ShowDialog();
    game.stage.tap(MiddleOf(game, "m_chest2")); // before it has dropped in
    game.Wait(3s);
    EXPECT_EQ(game.Text("m_chest2"), "+50%");
    game.See("+16%");
    game.Picture("early");
    // Passes the end of the offer while the window is open. Closing it afterwards must not go on
    // to the shop, whose loading text would show.
    game.Skip(24h * 4);
    game.Tap("ThreeChestsDialog", "m_buttonClose");
    game.SeeNo("ThreeChestsDialog");
    EXPECT_FALSE(game.Sees("T_SHOP_LOADING"));
}

// Goes from the village to the pearl page, picks the lot and confirms the spending. It returns
// with the reward window open, and the player must hold enough pearls beforehand.
void BuyWithPearls(Driver& game, const char* lot)
{
    game.Tap("m_buttonShop");
    game.Tap("m_buttonPearlPage");
    game.Wait(2s);
    game.Tap("Shop2PagePearl", lot);
    game.Tap("SpendDialog", "m_button");
    game.See("PearlShopRewardDialog");
}

// One tap and one step, so that a loop around it hurries the window frame by frame. The place is
// fixed and needs no node to be there.
void TapAnywhere(Driver& game)
{
    game.stage.tap({500, 700});
    game.Step();
}

/// The amounts, from the left.
std::vector<std::string> Row(Driver& game)
{
    // Keyed by the horizontal position, so the map puts the amounts in order from the left,
    // whatever the order of the children.
    std::map<float, std::string> amounts;
    for (const auto& item : game.See("m_nodeForRewards").children())
        amounts[item->positionX()] = screen::TextOf(*item.get());
    std::vector<std::string> row;
    for (const auto& [x, amount] : amounts)
        row.push_back(amount);
    return row;
}

TEST_P(Prizes, APearlChestShowsWhatTheServerHasDrawn)
{
    Driver game({.player = "grown", .prepare = Holding({{c_pearls, 60}}), .screen = GetParam()});
    BuyWithPearls(game, "Hero's chest");
    game.Wait(3.1s);
    game.stage.shot("opening");
    game.Wait(10s);
    game.See("T_HERO_STONES_DESC");
    EXPECT_FALSE(game.Sees("T_COLLECT")) << "it waits for a tap";
    game.Picture("presented");
    TapAnywhere(game);
    game.See("T_COLLECT");
    game.Wait(1s);
    EXPECT_THAT(Row(game), ElementsAre("x30"));

    // The finger stays down: the tooltip is there while the item is held and must go once it is
    // lifted.
    game.stage.down(MiddleOf(game, "PearlShopRewardItem"));
    game.See("m_labelTooltip", "T_HERO_STONES_DESC");
    game.Picture("told");
    game.stage.up();
    game.SeeNo("m_labelTooltip");
    game.Tap("T_COLLECT");
    game.SeeNo("PearlShopRewardDialog");
    game.See("Shop2PagePearl");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

/// 700 of its gold are given for stones that the player can't use; and a unit has the id of gold.
constexpr const char* c_richChest = R"({"resource": [{"id": 70, "amount": 25}, {"id": 1, "amount": 1000}],
    "unit": [{"id": 1, "amount": 3}], "converted": [{"id": 1, "amount": 700, "fromId": 63, "fromAmount": 7}]})";

TEST(PearlChest, ShowsAConversionAndIsHurriedByTaps)
{
    Driver game({.player = "grown", .prepare = Holding({{c_pearls, 60}}), .screen = {1920, 1080}});
    // Replaces the server's draw, and so has to be set before the purchase is made.
    game.server.SetAnswer("shop_buy", c_richChest);
    BuyWithPearls(game, "Hero's chest");
    game.See("T_UNIT");
    game.Wait(1s);
    EXPECT_FALSE(game.Sees("T_MAX"));
    TapAnywhere(game);
    game.See("Battle cry");
    game.Wait(1s);
    game.See("x700");
    game.Picture("before");
    TapAnywhere(game);
    game.SeeNo("T_MAX");
    game.Wait(2s);
    game.Picture("converted");

    for (int frame = 0; frame < 45; ++frame) // unhurried, each of the two that are left takes longer
        TapAnywhere(game);
    game.See("T_COLLECT");
    game.Wait(1s);
    // Of the 1000 gold 700 came from the conversion, so it is shown in two parts, 700 and 1000 -
    // 700 = 300. The unit with id 1 keeps its own place and isn't added to the gold.
    EXPECT_THAT(Row(game), ElementsAre("x3", "x700", "x300", "x25"));
    game.Picture("all");
}

TEST(PearlChest, IsEmptiedByTheBackKeyAtAnyMoment)
{
    Driver game("grown");
    JsonDocument answer;
    GiftReward reward;
    ReadRewardData(answer.Parse(c_richChest), reward, false);
    // An empty reward opens no window.
    EXPECT_FALSE(PearlShopRewardDialog::Show({}, 0, false));
    // Twenty passes, with 0, 7, 14 and so on up to 133 frames before the Back key, so that it
    // falls into different stages of the presentation.
    for (int frames = 0; frames < 135; frames += 7) // with a tap in each
    {
        PearlShopRewardDialog::Show(reward, frames, true);
        game.See("PearlShopRewardDialog");
        // Stops as soon as the collect button is there, since a further tap would no longer hurry
        // anything.
        for (int frame = 0; frame < frames && !game.Sees("T_COLLECT"); ++frame)
            TapAnywhere(game);
        // The first Back skips to the full row. The second comes at once and must not close the
        // window, or the row couldn't be read two seconds later; the third, after the check,
        // closes it.
        game.Back();
        game.Back(); // too early
        game.Wait(2s);
        EXPECT_THAT(Row(game), ElementsAre("x3", "x700", "x300", "x25")) << frames;
        game.Back();
        game.SeeNo("PearlShopRewardDialog");
    }
}

TEST(PearlChest, HasAPictureAndANameForEveryKindOfReward)
{
    using enum Lib::RewardSubtype;
    // One row for each kind: the id is looked up within the subtype, and the text is how the
    // item's words must begin.
    const struct
    {
        Lib::RewardSubtype subtype;
        int id;
        const char* text;
    } kinds[] = {{Unit, 4, "x15 Guard Troops"},
                 {Spell, 1, "x15 Lightning Spell"},
                 {Artefact, 4, "War horn +"},
                 {ResourcePercent, 2, "15% of your stores It waits for you"},
                 {Resource, 199, "x15 Runes"},
                 {Resource, 320, "x15 Catalyst"},
                 {Consumable, 1, "x15"},
                 {Starmoney, 0, "x15 Rubies"},
                 {BuildingResource, 370, "Harvest wreath +25% room in stores"},
                 {HeroShard, 62, "x15 Ranger"},
                 {HeroSecondSkillShard, 64, "x15 Shield bash"},
                 {DiamondBuilding, 71, "x15 Tower tome"},
                 {DiamondPuzzle, 74, "x15 Fire arrows"},
                 {Random_DiamondPuzzle, 0, "x15 Puzzle pieces"},
                 {Random_ConsumableBoost, 0, "x15 Boost"},
                 {Random_HeroFirstSkillShard, 1, "x15 Skill stones"}};
    Driver game("grown");
    std::vector<PearlShopInnerItem*> items;
    for (const auto& kind : kinds)
    {
        PearlShopInnerItem* item = PearlShopInnerItem::Create();
        // Fills the item with another kind first, so that a picture or text left behind would
        // spoil the check of the second call.
        item->SetInfo(Random_HeroShard, 1, 1, false, true); // nothing of it may stay
        item->SetInfo(kind.subtype, kind.id, 15, kind.subtype == ResourcePercent, false);
        item->PlayReward(0);
        item->setScale(0.48f);
        // Four to a row: the sixth item, with index 5, lands in column 1 and row 1, at 560 and
        // 545. The size is read before the item is added below, so it equals the item's index.
        item->setPosition(300 + 260 * float(items.size() % 4), 700 - 155 * float(items.size() / 4));
        Dialogs().GetActiveGui()->addChild(items.emplace_back(item), DialogManager::Normal);
    }
    game.Step(5);
    for (size_t i = 0; i < items.size(); ++i)
    {
        EXPECT_TRUE(items[i]->HasImage()) << kinds[i].text;
        // Only the beginning is compared, as the text may go on, like the number after "War horn
        // +".
        EXPECT_THAT(screen::TextOf(*items[i]), testing::StartsWith(kinds[i].text));
    }
    game.Picture("kinds");
}
} // namespace
