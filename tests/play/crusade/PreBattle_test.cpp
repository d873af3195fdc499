// An island before its battle: the army, its price, and what the player is told.

#include "Raid.h"
#include "tests/support/driver/JavaSide.h"

using namespace raid;

// Goes from empty places to a started battle. Gold begins at 30, the cost is shown as 30 and the
// record ends at 0, so a player who cannot pay the full price gives what he has instead of being
// refused.
TEST(PreBattle, AnArmyIsPutTogetherAndAPlaceBought)
{
    const auto prepare = [](server::Turn& turn) {
        Sailor({3, 1})(turn);
        // Two unit places are open and no hero place. The third unit place is bought with
        // doubloons below, and what is left then does not pay for the first hero place.
        turn.player.crusade.slots = {{"unit", 2}, {"spell", 0}, {"hero", 0}};
        turn.player.resources[c_doubloons] = 30;
        turn.player.resources[c_amber] = 0;
        turn.player.resources[c_resourceGold] = 30; // less than a battle takes
    };
    Driver game(Voyager(prepare));
    Land(game, 2);
    game.Picture("empty");
    game.Tap("T_TO_BATTLE");
    game.See("T_CRUSADE_ALL_SLOTS");
    EXPECT_THAT(game.Sent("battle_startCrusade"), IsEmpty());

    game.See("m_nodeForBattleCost", "30");
    game.Tap("m_itemUnit1");
    game.Picture("packs");
    game.Tap("12x");
    // Choosing 12x has moved the choice to the next open place, so this pack needs no tap on a
    // place. With both filled the list must close by itself.
    game.Tap("10x");
    game.SeeNo("CrusadePreBattleSelectItem");

    game.Tap("m_itemUnit3");
    game.Picture("question");
    game.Tap("T_OPEN");
    EXPECT_EQ(game.Sent("crusade_buySlot").size(), 1u);
    EXPECT_EQ(Voyage().GetUnlockedUnitSlots(), 3);
    game.Tap("m_packSelector", "12x");
    game.Picture("full");

    game.Tap("m_itemHero1");
    game.See("T_CRUSADE_NOT_ENOUGH_RESOURCES");
    game.Tap("T_OK");
    game.Tap("m_itemHero3");
    game.See("T_CRUSADE_UNLOCK_PREVIOUS_SLOT");
    game.Tap("m_button_OnShowReward");
    game.Picture("rewards");
    game.stage.tap({600, 400});

    if (!JavaSide::IsAlwaysThere())
        ExpectComplaint("no haxe implementation"); // the battle itself needs the Java side
    game.Tap("T_TO_BATTLE");
    EXPECT_EQ(game.Sent("battle_startCrusade").size(), 1u);
    EXPECT_EQ(game.Record().resources[c_resourceGold], 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(PreBattle, ARefusedPlaceClosesTogetherWithItsChoice)
{
    Driver game(Voyager([](server::Turn& turn) {
        Sailor({3, 1})(turn);
        turn.player.resources[c_doubloons] = 30;
    }));
    Land(game, 2);
    // The client still counts 30 doubloons, so it sends the purchase and learns of the refusal
    // from the answer. The pack list must not stay open for a place that was not bought.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_doubloons] = 0; }); // spent on another device
    game.Tap("m_itemUnit3");
    game.Tap("T_OPEN");
    EXPECT_EQ(game.Sent("crusade_buySlot").size(), 1u);
    game.SeeNo("m_packSelector");
    EXPECT_EQ(Voyage().GetUnlockedUnitSlots(), 2);
}

// Back takes away one thing at a time: rewards, building, pack list. With none of them left it
// leaves the island, and one more press during the passage must not raise a ConfirmDialog.
TEST(PreBattle, TheBackKeyLeadsToTheMapStepByStep)
{
    Driver game(Voyager());
    Land(game, 1);
    game.Tap("m_button_OnShowReward");
    game.See("CrusadeRewardPopup");
    game.Back();
    game.SeeNo("CrusadeRewardPopup");
    game.See("T_BUILDING_1"); // chosen at the arrival
    game.Back();
    game.SeeNo("T_BUILDING_1");
    game.Tap("m_itemUnit1");
    game.See("m_packSelector", "12x");
    game.Back();
    game.SeeNo("m_packSelector");
    EXPECT_TRUE(IsAshore());
    game.Back();
    game.Back(); // while the clouds come
    ReachSea(game);
    EXPECT_FALSE(game.Sees("ConfirmDialog"));
}

TEST(PreBattle, ANewcomerIsToldWhatToDo)
{
    Driver game(Voyager([](server::Turn& turn) {
        Sailor()(turn);
        // The setting is a bit mask of finished steps. Written after Sailor, it leaves MapIntro as
        // the one step done, so the hint about units is due.
        server::Set(turn.player.settings, "crusadeTutor", server::ToJson(Crusade::MapIntro));
    }));
    Land(game, 1);
    game.See("T_CRUSADE_TUTOR_ADD_UNITS");
    game.Picture("first");
    game.Tap("m_itemUnit1");
    game.SeeNo("T_CRUSADE_TUTOR_ADD_UNITS");
    game.Tap("m_packSelector", "12x");
    game.Tap("m_packSelector", "10x");
    game.Tap("m_itemHero1");
    game.Tap("T_OPEN");
    game.Tap("m_packSelector", "1x"); // heroes want their pay even before the first battle
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::AddUnits));
    game.Tap("m_button_ToHome");
    ReachSea(game);
    game.Wait(1s);

    // Marked by hand to spare a fight; the hint about the price is due at the landing that
    // follows.
    Crusade::SetTutorStepCompleted(Crusade::FirstBattle, true);
    Land(game, 2);
    game.Tap("m_itemUnit1");
    game.See("T_CRUSADE_TUTOR_BATTLE_COST_RAISE");
    game.Picture("price");
    game.Tap("m_packSelector", "12x");
    game.SeeNo("T_CRUSADE_TUTOR_BATTLE_COST_RAISE");
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::BattleCostRaise));
}
