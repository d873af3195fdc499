/*
 * Checks what lies on the village ground besides working buildings: remains, ruins, rewards that
 * jump out, and a wild region. The tests change the village on the server or let time pass, act by
 * a tap, and compare three places: the map, the nodes in the layers and the server's record. Nodes
 * are counted against a number taken earlier where others may be about.
 */
#include "HomeScreen.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_views/effects/ViewEffects.h"

using namespace home_screen;

namespace
{
engine::Node& Effects()
{
    return *Layer().GetLayer(MapZOrder::Effects);
}

// Taps the middle of the newest effect, so the reward must be the last child, and there must be
// one.
void TapInEffects(Driver& game)
{
    const engine::Node& reward = *Effects().children().back();
    game.stage.tap(reward.toWorld(Vec2(reward.contentSize()) / 2));
}
} // namespace

TEST(Village, RemainsAreGatheredAllAtOnce)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.remains = {{34, 34}, {26, 26}, {27, 34}};
    });
    ASSERT_EQ(gc()->GetHomeMap()->GetRemains().size(), 3u);
    game.Picture("remains");
    game.DragCell({34, 34}, {36, 34});
    EXPECT_TRUE(game.Sent("cemeteryFarm").empty()) << "a drag gathers nothing";

    game.TapCell({27, 34});
    EXPECT_EQ(SelectedId(), 0) << "the mine beside them stays as it is";
    EXPECT_TRUE(gc()->GetHomeMap()->GetRemains().empty());
    // One tap takes all three remains, with one effect for each; the effects then remove
    // themselves.
    EXPECT_EQ(Effects().childCount(), 3u);
    EXPECT_TRUE(game.Record().remains.empty());
    game.Wait(3s);
    EXPECT_EQ(Effects().childCount(), 0u);
}

TEST(Village, AnAttackLeavesRuinsThatMendAndGravesThatAreGathered)
{
    Driver game("grown");
    const auto ruins = [] {
        return std::ranges::count_if(gc()->GetHomeMap()->GetBuildings(), [](const auto& entry) {
            return entry.second->GetState() == Lib::ObjectState::Destroyed;
        });
    };
    // Counts the views that can be seen, not the map's entries, so a grave that is gathered but
    // still drawn would show up here.
    const auto graves = [] {
        return std::ranges::count_if(Layer().GetLayer(MapZOrder::Objects)->children(), [](const auto& node) {
            return dynamic_cast<const RemainsView*>(node.get()) && node->isVisible();
        });
    };
    game.server.Attack(game.PlayerId(), 20);
    game.Skip(22s);
    game.Until([&] { return ruins() > 5 && graves() == 3; });
    EXPECT_NE(gc()->GetHomeMap()->GetBuilding(c_castle)->GetState(), Lib::ObjectState::Destroyed);
    game.Picture("ruins");

    const int64_t food = game.Record().resources[2];
    // Refers into the map's own list, which gathering empties, so it is read before the tap and
    // not after it.
    const GameCore::Map::Remains& grave = gc()->GetHomeMap()->GetRemains().front();
    game.TapCell({int(grave.x), int(grave.y)});
    EXPECT_GT(game.Record().resources[2], food);
    game.Wait(1s);
    EXPECT_EQ(graves(), 0);
    game.Skip(11s);
    EXPECT_EQ(ruins(), 0);
    gc()->RequestBuildings(); // they are told only once
    game.Settle();
    EXPECT_EQ(ruins(), 0);
}

TEST(Village, RewardsJumpOutOfAMineAndWaitForATap)
{
    Driver game("beginner", LayOut);
    Layer().RunNewbieCloverAnimation();
    EXPECT_EQ(Effects().childCount(), 0u) << "nothing was collected yet";
    // Gives the mine time to produce something, as the clover needs a collection first.
    game.Skip(1h);
    gc()->CollectResourceFromBuilding(c_theMine);
    game.Wait(4s);

    // Taken after the collection's own effects have had 4 s to end; the rewards must leave just
    // this many behind.
    const size_t others = Effects().childCount();
    int taps = 0;
    const ScopedConnection key = Sl::Get<GuiSignals>()->m_goldenKey.Connect([&] { taps += 1; });
    Layer().RunNewbieCloverAnimation();
    game.Wait(2s);
    Layer().OpenPortal({36, 36});
    game.Wait(0.6s);
    game.Picture("key-and-portal");
    TapInEffects(game);
    game.stage.tap(game.See("ThreeChestsDialog", "m_chest1"));
    game.Back();
    Layer().RunEventCloverAnimation([&] { taps += 10; }, "");
    game.Wait(2.1s);
    TapInEffects(game);
    // The key adds 1 and the event 10, so 11 means that each came once; a key told twice would
    // make 12.
    EXPECT_EQ(taps, 11);
    EXPECT_EQ(Effects().childCount(), others);
    EXPECT_EQ(SelectedId(), 0);
}

TEST(Village, WildRegionTellsWhatItNeedsAndLosesItsTrees)
{
    Driver game("beginner", LayOut);
    game.TapCell({55, 7});
    game.See("level 4");
    game.Picture("locked");

    const size_t pictures = Layer().GetLayer(MapZOrder::Objects)->childCount();
    // The first building is the castle, laid out at level 3, one short of what the message asks
    // for.
    ChangeOnServer(game, [](auto& buildings) { buildings.front().level = 4; });
    game.Give({{0, 5000}});
    Buildings().CleanRegion(gc()->GetHomeMap()->GetBuilding(c_thicket), true);
    game.Settle();
    EXPECT_EQ(SelectedId(), 0);
    // The region's trees are nodes of their own, so more than twenty of them have to go with it.
    EXPECT_LT(Layer().GetLayer(MapZOrder::Objects)->childCount(), pictures - 20);
}
