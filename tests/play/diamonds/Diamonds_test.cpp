#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/diamonds/DiamondDialog.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/Holdings.h"
#include "tests/support/OtherFiles.h"

#include "schemas/diamonds_generated.h"

namespace
{
ON_BOTH_SCREENS(Jeweler);

constexpr int c_jeweler = 136;
constexpr int c_fighterTome = 70, c_archerTome = 72, c_puzzle = 74, c_otherPuzzle = 75;
constexpr int c_fighterHealth = 1, c_fireArrows = 3;

Driver::Change Holding(std::map<int, int> diamonds, server::Amounts resources)
{
    return [=](server::Turn& turn) {
        turn.player.diamonds = diamonds;
        turn.player.resources = resources;
    };
}

void Open(Driver& game)
{
    game.TapBuilding(c_jeweler);
    game.Tap("T_DIAMONDS_MENU");
    game.See("DiamondDialog");
}

TEST_P(Jeweler, SetsRaisesAndTakesOutDiamonds)
{
    Driver game({.player = "grown",
                 .prepare = Holding({{c_fighterHealth, 1}}, {{c_rubies, 300}, {c_fighterTome, 45}, {c_archerTome, 30}}),
                 .screen = GetParam()});
    Open(game);
    game.See("DiamondDialog", "T_UNIT_1");
    game.See("m_statLineHealth", "+5%");
    game.See("m_statLineHealth", "+10%");
    game.Picture("fighter");
    game.stage.down(screen::BoxOf(game.See("m_nodeResItem")).center());
    game.See("DiamondDialog", "m_tooltip");
    game.stage.shot("hint");
    game.stage.up();
    game.SeeNo("DiamondDialog", "m_tooltip");

    game.Tap("m_button_OnHealth");
    game.Wait(0.6s);
    game.See("m_statLineHealth", "+15%");
    game.Tap("m_button_OnHealth"); // 60 tomes, and 10 are free
    game.See("T_DIAMOND_NOT_ENOUGH_DIAMONDS");
    EXPECT_EQ(game.Record().diamonds[c_fighterHealth], 2);
    EXPECT_EQ(game.Text("m_labelResAmount"), "10");

    game.Tap("m_button_OnReset");
    game.Picture("question");
    game.Tap("SmallDialog", "m_okButton");
    game.Wait(0.6s);
    EXPECT_EQ(game.Text("m_labelResAmount"), "45");
    game.See("m_statLineHealth", "+0%");
    EXPECT_EQ(game.Record().diamonds.count(c_fighterHealth), 0u);

    game.Tap("m_button_OnTab2");
    game.See("DiamondDialog", "T_BUILDING_1");
    game.Picture("buildings");
    game.Tap("m_button_OnInfo");
    game.See("InfoGameObjectDialog", "T_BUILDING_1");
    game.Settle();
}

TEST_P(Jeweler, UnlocksAnAbilityWithAWholePuzzle)
{
    Driver game({.player = "grown", .prepare = Holding({}, {{c_puzzle, 7}, {c_archerTome, 30}}), .screen = GetParam()});
    Open(game);
    game.Tap("m_tableView", "T_UNIT_2");
    game.See("DiamondDialog", "7 / 9");
    game.Tap("m_button_OnUnlock");
    game.See("T_DIAMOND_NOT_ENOUGH_PUZZLES");
    game.Wait(3s);
    game.Picture("puzzle");

    game.Give({{c_puzzle, 2}});
    game.Tap("m_tableView", "T_UNIT_1");
    game.Tap("m_tableView", "T_UNIT_2");
    game.DoubleTap("DiamondDialog", "m_button_OnUnlock", 8); // there is its next level now
    game.See("m_abilityStatLine1", "T_DIAMOND_ABILITY_STATS_UNIT_2");
    game.Picture("unlocked");
    EXPECT_EQ(game.Record().diamonds[c_fireArrows], 1);
    EXPECT_EQ(game.Sent("diamond_levelUp").size(), 1u);
}

TEST(DiamondRaise, ADoubleTapBuysOneLevel)
{
    Driver game("grown", Holding({}, {{c_fighterTome, 500}}));
    Open(game);
    for (const int level : {1, 2})
    {
        game.DoubleTap("DiamondDialog", "m_button_OnHealth", 8);
        EXPECT_EQ(game.Record().diamonds[c_fighterHealth], level);
        game.Wait(1s);
    }
}

TEST(DiamondRefusal, IsNoSuccess)
{
    Driver game("grown", Holding({}, {{c_puzzle, 9}, {c_fighterTome, 50}}));
    Open(game);
    game.Tap("m_tableView", "T_UNIT_2");
    DiamondManager& diamonds = Diamonds();
    diamonds.Reset(); // its answer is awaited
    EXPECT_FALSE(diamonds.Unlock(true, 2));
    EXPECT_EQ(diamonds.GetDiamondUpdatesController()->GetLockResource(c_puzzle), 9);
    game.Settle();
    game.See("DiamondDialog", "m_button_OnUnlock");

    game.OnServer([](server::Turn& turn) { turn.player.resources[c_puzzle] = 0; });
    EXPECT_TRUE(diamonds.Unlock(true, 2)); // the game doesn't know yet that the puzzle is gone
    game.Settle();
    game.Give({{c_puzzle, 9}});
    EXPECT_EQ(diamonds.GetDiamondUpdatesController()->GetLockResource(c_puzzle), 9);
    game.Tap("m_button_OnUnlock");
    game.See("m_abilityStatLine1");
    EXPECT_EQ(game.Record().diamonds[c_fireArrows], 1);
    EXPECT_EQ(diamonds.GetDiamondUpdatesController()->GetLockResource(c_puzzle), DiamondUpdatesController::c_unlocked);
}

/// The fighter and the archer have an ability with a puzzle each, and the fighter's health has lost all levels but one.
/// Buildings have no diamonds.
std::string RulesForSoldiers(int ability)
{
    using namespace Lib::Diamond;
    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<Info>> diamonds;
    const auto add = [&](Effect effect, int unit, int tome, int puzzle) {
        const Type type(int(diamonds.size()) + 1, effect, true, unit, tome, puzzle, puzzle ? 10 : 0);
        const std::vector<Ability> abilities{{ability, 1}};
        const std::vector levels{CreateLevelDirect(builder, 1, 0, 0.05f, &abilities)};
        diamonds.push_back(CreateInfoDirect(builder, &type, &levels));
    };
    add(Effect::Ability, 1, c_fighterTome, c_puzzle);
    add(Effect::Ability, 2, c_archerTome, c_otherPuzzle);
    add(Effect::Health, 1, c_fighterTome, 0);
    FinishDiamondsBuffer(builder, CreateDiamondsDirect(builder, &diamonds));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

TEST(DiamondRules, MayChangeBelowTheWindow)
{
    const OtherFiles files;
    Driver game("grown", Holding({{3, 4}}, {{c_puzzle, 9}, {c_otherPuzzle, 2}}));
    AllowComplaints(); // of texts for these abilities
    auto& rules = *Lib::Loc::Get<Lib::DiamondLib>();
    files.Put("flat/diamonds.fl", RulesForSoldiers(rules.GetAbilityId(c_fireArrows)));
    rules.LoadFromJson(JsonHelper::FromString("{}"));
    Diamonds().Reset();
    game.Settle();

    ASSERT_TRUE(DiamondDialog::Show(true));
    game.See("DiamondDialog", "T_DIAMOND_MAX_LEVEL");
    EXPECT_FALSE(game.Sees("m_button_OnHealth")) << "it is above the last level";

    // The fighter's pieces are still being counted up.
    const float half = game.See("m_spriteProgressFull").boundingBox().width;
    game.Tap("m_tableView", "T_UNIT_2");
    game.Wait(2s);
    const float archers = game.See("m_spriteProgressFull").boundingBox().width;
    game.Tap("m_tableView", "T_UNIT_1");
    game.Wait(2s);
    const float fighters = game.See("m_spriteProgressFull").boundingBox().width;
    EXPECT_LT(half, fighters);
    EXPECT_NEAR(archers / fighters, 2 / 9.0f, 0.05f);

    game.Tap("m_button_OnTab2"); // has nothing to show
    game.Step(3);
    game.Tap("m_tableView", "T_UNIT_2");
    game.See("DiamondDialog", "2 / 10");
}

TEST(DiamondList, LocksWhatNoBuildingTeaches)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.resources[c_puzzle] = 3; });
    ASSERT_TRUE(DiamondDialog::Show(true));
    game.See("DiamondDialog");
    game.Tap("m_tableView", "T_UNIT_4");
    game.See("m_labelLockReason");
    EXPECT_FALSE(game.Sees("m_button_OnReset"));
    game.Picture("locked");
    EXPECT_FALSE(DiamondDialog::Show(false)) << "one is open";
}

/// A gain reaches the window that tells of the unit, and the figures of a battle.
TEST(DiamondGain, ShowsInTheUnitsInfo)
{
    Driver game("grown", Holding({}, {{c_fighterTome, 50}}));
    Open(game);
    game.Tap("m_button_OnAttack");
    game.Settle();
    game.Tap("m_button_OnInfo");
    game.See("InfoGameObjectDialog", "T_UNIT_1");
    game.See("InfoBonusPanel");
    game.Picture("info");
}
} // namespace
