// The chest of the top event's gifts, and its large tiles.

#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "tests/play/top_event/Festival.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/JavaSide.h"
#include "tests/support/driver/Screen.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventBigItem.h"
#include "top_event/gifts/TopEventChestDialog.h"

using Lib::RewardType;
using testing::IsEmpty;
using testing::SizeIs;

namespace
{
constexpr int c_guard = 4;
constexpr int c_oakShard = 401;
constexpr int c_eyeShard = 409; // the last

/// He can pay for 21 gifts.
void HasTent(server::Turn& turn)
{
    // The tent is set up first, and the rubies are then set to an exact sum that the tests count
    // down from.
    PitchTent(turn, 20);
    // One gift costs 25, so this makes 525: two lots of ten leave 25, too little for a third lot.
    turn.player.resources[c_resourceStarMoney] = 21 * 25;
}

int64_t Rubies(Driver& game)
{
    return game.Record().resources[c_resourceStarMoney];
}

ON_BOTH_SCREENS(EventChest);

TEST_P(EventChest, GiftsFlyOutAndHeapUp)
{
    Driver game({.player = "largest", .prepare = HasTent, .screen = GetParam()});
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.Tap("Open 10 gifts");
    game.See("TopEventChestDialog", "Your gifts");
    // Two seconds in, the gifts are still flying, which is the moment for both the picture and the
    // back key.
    game.Wait(2s);
    game.stage.shot("flying");
    // The back key must not close the chest here, since the wait that follows needs its reopen
    // button.
    game.Back();
    AwaitGifts(game);
    game.Picture("gifts");
    // 525 less 250 for ten gifts leaves 275.
    EXPECT_EQ(Rubies(game), 11 * 25);
    game.See("TopEventChestDialog", "250");
    EXPECT_EQ(game.Text("m_labelReward1"), "No shards this time") << "he has all that he can use";
    // Takes every shard from 401 to 409 away on the server, so that the next lot has shards to
    // give and the first label changes.
    game.OnServer([](server::Turn& turn) {
        for (int shard = c_oakShard; shard <= c_eyeShard; ++shard)
            turn.player.resources.erase(shard);
    });

    const engine::Vec2 gift = screen::BoxOf(game.See("TopEventChestDialog", "TopEventRSXSmallItem")).center();
    // The tooltip lives only as long as the press, so down and up are separate steps with the
    // checks between them.
    game.stage.down(gift);
    game.See<UpgradeUnlockTooltip>();
    game.Picture("what it is");
    game.stage.up();
    game.SeeNo("UpgradeUnlockTooltip");

    game.Tap("m_buttonReopen");
    AwaitGifts(game);
    EXPECT_EQ(game.Text("m_labelReward1"), "Shards of relics");
    game.Picture("more gifts");
    // 275 less another 250.
    EXPECT_EQ(Rubies(game), 25);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // A third lot would cost 250 and he has 25, so the button leads to the shop and no third
    // request is sent.
    game.Tap("m_buttonReopen");
    game.Picture("shop");
    EXPECT_THAT(game.Sent("topEventFarm"), SizeIs(2)) << "he can't pay for ten more";
    game.Back();
    // With the store's shop the chest is gone by now, so the steps below, which need its button,
    // can't be played.
    if (JavaSide::IsAlwaysThere()) // the store's shop has taken the chest's place
        return void(game.See("TopEventGifts"));
    game.Tap("T_LOOK_FRAGMENTS");
    game.See("RelicsMainDialog");
    game.SeeNo("TopEventChestDialog");
}

TEST(EventChestTroubles, ABrokenLineKeepsNobodyLocked)
{
    Driver game("largest", HasTent);
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("T_EVENT_OPEN_GIFT");
    // After 35 seconds without an answer the back key still doesn't close the chest; ten seconds
    // later the disconnection window has replaced it.
    game.Wait(35s);
    game.Back();
    EXPECT_TRUE(game.Sees("TopEventChestDialog")) << "gifts may be on their way";
    game.Wait(10s);
    game.See("DisconnectedDialog");
    game.SeeNo("TopEventChestDialog");
}

TEST(EventChestTroubles, RefusedGiftsLeaveNoEmptyChest)
{
    Driver game("largest", HasTent);
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    // Only the server's record loses the rubies. The game still believes that he can pay, so it
    // sends the request and has to cope with the refusal.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_resourceStarMoney] = 0; });
    game.Tap("Open 10 gifts");
    game.See("T_SERVER_REFUSED");
    game.Picture("refused");
    game.SeeNo("TopEventChestDialog");
    game.See("TopEventGifts");
}

TEST(EventChestTroubles, TheEventEndsWhileItIsOpen)
{
    Driver game("largest", HasTent);
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.Tap("T_EVENT_OPEN_GIFT");
    AwaitGifts(game);
    // A minute past the end, with the gifts already out: they stay on show, but no more can be
    // opened, and the back key closes the chest.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 60));
    game.SeeNo("m_buttonReopen");
    game.Picture("after its end");
    game.Back();
    game.SeeNo("TopEventChestDialog");
}

TEST(EventRewards, IncludeAnArtefact)
{
    Driver game("largest", [](server::Turn& turn) {
        PitchTent(turn, 20);
        turn.player.resources[c_resourceStarMoney] = 100'000;
        // He starts without artefacts, so the first one that is won ends the loop below.
        turn.player.artefacts.clear();
    });
    // What the gifts hold is left to chance, so up to 20 lots of ten are opened. That costs 5,000
    // at most, well within his 100,000.
    for (int i = 0; i < 20 && game.Record().artefacts.empty(); ++i)
    {
        TopEvent().FarmTopEventBuilding(10);
        game.Settle();
    }
    ASSERT_THAT(game.Record().artefacts, SizeIs(1));
    // The server's record has the artefact; this checks that the game's own manager has heard of
    // it too.
    EXPECT_TRUE(Artefacts().HasArtefact(game.Record().artefacts.begin()->first));
}

TEST(EventRewards, StandLargeInTheirTiles)
{
    Driver game("largest");
    const std::vector<Gift> rewards{{RewardType::Resource, {}, c_ribbons, 12'000},
                                    {RewardType::Resource, {}, c_resourceGold, 0},
                                    {RewardType::Resource, {}, c_oakShard, 5},
                                    {RewardType::Unit, {}, c_guard, 1}};
    std::vector<TopEventRSXBigItem*> tiles;
    for (const Gift& reward : rewards)
    {
        // The tile is added to the list first, so the list's size already counts it when its
        // position is worked out below.
        TopEventRSXBigItem* tile = tiles.emplace_back(TopEventRSXBigItem::Create());
        EXPECT_TRUE(tile->SetItem(reward));
        tile->UseGoldFrame(reward.id == c_ribbons);
        tile->SetNameVisible(reward.id != c_resourceGold);
        // The size is 1 for the first tile, so they stand at 150, 350, 550 and 750.
        tile->setPosition(float(tiles.size()) * 200 - 50, 300);
        game.TopWindow().addChild(tile);
    }
    game.Picture("tiles");
    // An amount of 12,000 has to be shortened to fit the tile.
    EXPECT_EQ(game.Text("Ribbons", "m_labelAmount"), "12k");
}
} // namespace
