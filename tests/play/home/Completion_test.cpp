#include "dialogs/vorlaith/home/OnCompleteSplashDialog.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "tests/game_logic/army/Sample.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::HasSubstr;

namespace
{
/// Of the player's buildings of a type, the first or a later one.
void Upgrade(Driver& game, int typeId, int skip = 0)
{
    for (const server::Building& building : game.Record().buildings)
    {
        if (building.typeId != typeId || skip-- > 0)
            continue;
        game.Give({{c_gold, 10'000'000}, {c_food, 10'000'000}});
        ASSERT_TRUE(Shop().UpgradeItem(building.id));
        game.Skip(24h * 14);
        game.Wait(1s);
        return;
    }
    FAIL() << "no building of type " << typeId;
}

class Completion : public testing::TestWithParam<engine::Size>
{
};
} // namespace

INSTANTIATE_TEST_SUITE_P(Shapes, Completion, testing::Values(Driver::c_wide, Driver::c_narrow),
                         [](const auto& shape) { return std::to_string(int(shape.param.width)); });

TEST_P(Completion, TheCastleShowsWhatMayBeBuiltNow)
{
    Driver game({.screen = GetParam()});
    Upgrade(game, c_castle);
    game.See("OnCompleteSplashDialog", "T_COMPLETE_SPLASH_BUILDING_1");
    game.Picture("castle");

    const std::vector<Novelty> novelties = Novelty::OfLevel(c_castle, 2);
    for (const Novelty& novelty : novelties)
        EXPECT_TRUE(novelty.id != c_castle && novelty.count > 0 && novelty.count < 100) << novelty.id;
    const Novelty& last = novelties.back();
    game.ScrollTo("TableView", last.GetTitle());
    game.stage.down(Stage::middleOf(game.See("TableView", last.GetTitle())));
    game.See("m_tooltip", last.GetDescription());
    game.stage.shot("tooltip");
    game.stage.up();
    game.SeeNo("m_tooltip");

    game.Tap("T_COMPLETE_SPLASH_BUTTON_1");
    game.SeeNo("OnCompleteSplashDialog");
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("ButtonPress")));
}

TEST(CastleCompletion, WaitsForThePlayersReturn)
{
    Driver game("beginner");
    game.Give({{c_gold, 10'000'000}, {c_food, 10'000'000}});
    RawPlayer other = game.AddPlayer("grown");
    const int castle = GameBuildingHelpers::GetCastle()->GetServerId();
    ASSERT_TRUE(Shop().UpgradeItem(castle));
    Scenes().VisitVillage(other.id);
    game.See("VisitGuiLayer");
    game.Wait(1.2s);
    game.Skip(24h);
    game.Tap("m_homeControl");
    game.ComeHome();
    game.See("OnCompleteSplashDialog", "T_COMPLETE_SPLASH_BUILDING_1");
}

TEST(CastleCompletion, WaitsWhileABuildingIsPlaced)
{
    Driver game("beginner");
    game.Give({{c_gold, 10'000'000}, {c_food, 10'000'000}});
    ASSERT_TRUE(Shop().UpgradeItem(GameBuildingHelpers::GetCastle()->GetServerId()));
    game.Settle();
    gc()->GetHomeMapLayer()->AddBuildingGizmo(c_wall);
    game.Skip(24h);
    game.Wait(2s);
    EXPECT_EQ(GameBuildingHelpers::GetCastle()->GetLevel(), 2);
    EXPECT_TRUE(HomeMapController::GetTempObject());
    game.Back();
    game.See("OnCompleteSplashDialog", "T_COMPLETE_SPLASH_BUILDING_1");
}

TEST(CastleCompletion, ARefusedUpgradeIsNone)
{
    Driver game("beginner");
    game.Give({{c_gold, 10'000'000}, {c_food, 10'000'000}});
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_gold] = turn.player.resources[c_food] = 0; });
    const GameBuilding* castle = GameBuildingHelpers::GetCastle();
    ASSERT_TRUE(Shop().UpgradeItem(castle->GetServerId()));
    EXPECT_TRUE(castle->IsInConstruction());
    game.Settle();
    game.Wait(1s);
    EXPECT_FALSE(castle->IsInConstruction());
    EXPECT_FALSE(game.Sees("OnCompleteSplashDialog"));
}

TEST_P(Completion, OnlyTheFirstBarracksToGetThereShowsItsSoldiers)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         for (server::Building& building : turn.player.buildings)
                             if (building.typeId == c_barracks || building.typeId == c_laboratory ||
                                 building.typeId == c_tower)
                                 building.level = 1;
                     },
                 .screen = GetParam()});
    Upgrade(game, c_barracks);
    game.See("OnCompleteSplashDialog", "Archer");
    EXPECT_FALSE(game.Sees("OnCompleteSplashDialog", "T_LVL"));
    game.Picture("barracks");
    game.Hold("OnCompleteSplashDialog", "Archer", 0.3s);
    game.SeeNo("m_tooltip");
    game.Tap("OnCompleteSplashDialog", "m_button_OnClose");

    Upgrade(game, c_barracks, 1);
    Upgrade(game, c_tower);
    EXPECT_FALSE(game.Sees("OnCompleteSplashDialog"));

    Upgrade(game, c_laboratory);
    game.See("OnCompleteSplashDialog", "T_LVL");
    game.Picture("laboratory");
}
