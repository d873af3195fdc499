#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "tests/support/Holdings.h"

#include "schemas/diamonds_generated.h"

namespace
{
using enum Lib::Diamond::Effect;
constexpr int c_fighter = 1, c_archer = 2, c_tower = 10;
constexpr int c_fighterTome = 70, c_towerTome = 71, c_archerTome = 72, c_puzzle = 74;

void ExpectServersLevels(Driver& game)
{
    auto kept = game.Record().diamonds;
    for (int id = 1; id <= 6; ++id)
        EXPECT_EQ(Diamonds().GetDiamondLevel(id), kept[id]) << "diamond " << id;
}

TEST(Diamonds, LevelsTieTomesUpUntilRecycled)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.diamonds = {{1, 1}};
        turn.player.resources = {{0, 250}, {c_fighterTome, 50}, {c_towerTome, (1ll << 32) + 1}};
    });
    EXPECT_EQ(Diamonds().GetDiamondResource(c_fighterTome), 40);
    EXPECT_FALSE(Diamonds().Upgrade(true, c_fighter, Health, 0)) << "not at that level";
    EXPECT_FALSE(Diamonds().Upgrade(true, c_fighter, Ability, -1)) << "no such diamond";
    EXPECT_TRUE(Diamonds().Upgrade(true, c_fighter, Health, 1));
    EXPECT_TRUE(Diamonds().Upgrade(true, c_fighter, Attack, -1));
    EXPECT_FALSE(Diamonds().Upgrade(true, c_fighter, Attack, -1)) << "5 are free";
    EXPECT_TRUE(Diamonds().Upgrade(false, c_tower, Attack, 0));
    ExpectServersLevels(game);
    EXPECT_EQ(Held(c_fighterTome), 50);

    EXPECT_FALSE(Diamonds().Recycle(true, c_archer)) << "nothing is set";
    EXPECT_TRUE(Diamonds().Recycle(true, c_fighter));
    EXPECT_EQ(Diamonds().GetDiamondResource(c_fighterTome), 50);
    EXPECT_EQ(Held(0), 150) << "paid at once";
    ExpectServersLevels(game);
    EXPECT_EQ(game.Record().resources[0], 150);
    EXPECT_EQ(Diamonds().GetDiamondLevel(4), 1);

    game.OnServer([](server::Turn& turn) { turn.player.resources[0] = 50; });
    EXPECT_TRUE(Diamonds().Recycle(false, c_tower)) << "the server will refuse it";
    game.Give({});
    Diamonds().Reset();
    EXPECT_FALSE(Diamonds().Upgrade(true, c_fighter, Health, -1)) << "waiting";
    EXPECT_EQ(Diamonds().GetUsedResource(c_towerTome), 0);
    ExpectServersLevels(game);
    EXPECT_EQ(Diamonds().GetUsedResource(c_towerTome), 15) << "counted anew with the answer";

    Heard told(gc()->GetNotificationSignal());
    EXPECT_FALSE(Diamonds().Recycle(false, c_tower));
    EXPECT_EQ(told.Value(), tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
}

TEST(Diamonds, AnAbilityIsUnlockedByItsPuzzleAndStays)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.diamonds.clear();
        turn.player.resources = {{0, 500}, {c_puzzle, 8}};
    });
    auto markers = Diamonds().GetDiamondUpdatesController();
    Heard overlay(Diamonds().GetUpdateOverlayConnection());
    EXPECT_FALSE(markers->HasNewMarker(true));
    EXPECT_FALSE(Diamonds().Unlock(true, c_archer));
    markers->LockResourceShown(c_puzzle);
    markers->LockResourceShown(c_puzzle);
    EXPECT_EQ(markers->GetLockResource(c_puzzle), 8);

    Resources().AddResource(c_resourceGold, 1);
    EXPECT_EQ(overlay.count, 0);
    Resources().AddResource(c_puzzle, 1);
    EXPECT_EQ(overlay.count, 1);
    EXPECT_TRUE(markers->HasNewMarker(true, c_archer));
    EXPECT_FALSE(markers->HasNewMarker(true, c_fighter));
    EXPECT_FALSE(markers->HasNewMarker(false));

    game.Give({{c_puzzle, 1}, {c_archerTome, 10}});
    EXPECT_TRUE(Diamonds().Unlock(true, c_archer));
    EXPECT_TRUE(Diamonds().Upgrade(true, c_archer, Attack, 0));
    EXPECT_FALSE(markers->HasNewMarker(true, c_archer)) << "the ability is at its top, the tomes are tied up";
    ExpectComplaint("Allready max level");
    EXPECT_FALSE(Diamonds().Upgrade(true, c_archer, Ability, -1));

    EXPECT_TRUE(Diamonds().Recycle(true, c_archer));
    ExpectServersLevels(game);
    EXPECT_EQ(Diamonds().GetDiamondLevel(3), 1);
    EXPECT_EQ(Diamonds().GetDiamondLevel(5), 0);

    Diamonds().Reset();
    markers = Diamonds().GetDiamondUpdatesController();
    markers->LockResourceShown(c_puzzle);
    EXPECT_EQ(markers->GetLockResource(c_puzzle), DiamondUpdatesController::c_unlocked);
    EXPECT_EQ(server::ToText(server::Get(game.Record().settings, "diamondLocks")),
              R"({"last":[{"id":74,"amount":-1}]})");

    game.server.SetAnswer("diamond_getAll",
                          R"([{"id":1,"level":2},{"id":1,"level":5},{"id":2,"level":null},{"id":99,"level":1},7])");
    Diamonds().Reset();
    game.Settle();
    EXPECT_EQ(Diamonds().GetUsedResource(c_fighterTome), 35);
}
} // namespace
