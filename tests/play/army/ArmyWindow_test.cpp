#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/army/ArmyTrainItem.h"
#include "game_logic/army/ArmyManager.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/driver/Books.h"

#include <gmock/gmock.h>

using army_gui::Armies;
using testing::IsEmpty;

namespace
{
// Prices, by which the items of the table are found.
constexpr const char* c_fighterItem = "25";
constexpr const char* c_archerItem = "50";
constexpr const char* c_lightningItem = "1 500";

void Open(Driver& game)
{
    game.Tap("m_button_OnArmy");
    game.See<ArmyControlDialog>();
}

engine::Vec2 PlaceOf(Driver& game, const char* item)
{
    return game.stage.middleOf(game.See("m_tableView", item)) + engine::Vec2(0, 50);
}

void Press(Driver& game, const char* item, Driver::Seconds time = 0s)
{
    game.stage.down(PlaceOf(game, item));
    game.Wait(time);
    game.stage.up();
    game.Step();
}

int Count(int army, int typeId)
{
    return Armies().GetUnitInfo(army, typeId).count;
}
} // namespace

TEST(ArmyWindow, ComposesBothArmiesByTappingAndHolding)
{
    Driver game("grown", ReadyToTrain);
    Open(game);
    game.See("T_ARMY_UNIT_SLOTS_EMPTY");
    game.Picture("empty");

    Press(game, c_archerItem);
    Press(game, c_lightningItem);
    EXPECT_EQ(Count(1, c_archer), 1);
    EXPECT_EQ(game.Sent("enqueueArmyItem").size(), 2u) << "a finger that lifts sends at once";
    Press(game, c_fighterItem, 4s);
    EXPECT_EQ(Count(1, c_fighter), 29) << "the hold ends with the room";
    game.See("30/30");
    game.See("T_ARMY_FULL");
    EXPECT_LE(game.Sent("enqueueArmyItem").size(), 4u) << "a hold is sent in few calls";
    game.Skip(55s);
    game.Wait(4s);
    game.Picture("training");

    game.Tap("m_button_OnTab2");
    game.See("T_2ND_ARMY_TUTORIAL");
    game.Picture("hint");
    game.stage.tap(PlaceOf(game, c_archerItem));
    game.SeeNo("T_2ND_ARMY_TUTORIAL");
    EXPECT_EQ(Count(2, c_archer), 0) << "the touch was for the adviser";
    Press(game, c_archerItem);
    EXPECT_EQ(Count(2, c_archer), 1);
    EXPECT_EQ(Count(1, c_archer), 1);
    game.Picture("waiting");

    game.Tap("m_button_OnOtherArmy");
    game.Tap("m_button_OnAccelerate");
    game.See("m_armyUnit2", "29x");
    game.SeeNo("m_button_OnAccelerate");
    game.Picture("ready");
    game.Tap("m_button_OnTab2");
    game.See("m_button_OnAccelerate");
    EXPECT_FALSE(game.Sees("T_2ND_ARMY_TUTORIAL")) << "once is enough";
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, QueuesNothingForAFingerThatMeantSomethingElse)
{
    Driver game("grown", ReadyToTrain);
    Open(game);
    game.Wait(1s);
    const engine::Vec2 fighter = PlaceOf(game, c_fighterItem);

    Press(game, c_fighterItem, 250ms);
    game.stage.drag(fighter, fighter + engine::Vec2(60, 0), 3);
    game.Wait(1s);
    Press(game, "T_BUILDING_6");
    game.stage.down(fighter);
    game.stage.cancel();
    game.Wait(1s);
    EXPECT_THAT(Armies().GetUnits(1), IsEmpty()) << "too long for a tap, a swipe, a locked unit, a touch taken away";

    for (const bool slides : {true, false})
    {
        game.stage.down(fighter);
        game.Wait(400ms);
        const int held = Count(1, c_fighter);
        slides ? game.stage.move(PlaceOf(game, c_archerItem)) : game.stage.cancel();
        game.Wait(2s);
        EXPECT_EQ(Count(1, c_fighter), held);
        if (slides)
            game.stage.up();
    }
    EXPECT_EQ(Count(1, c_fighter), 2);
    EXPECT_EQ(Count(1, c_archer), 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, AHeldMinusRemovesOneKindOnly)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.armies[0].units.items = {{c_guard, 1, 1}, {c_fighter, 15, 15}, {c_archer, 10, 10}};
    });
    Open(game);
    game.Hold("m_armyUnit1", 3s);
    EXPECT_EQ(Armies().GetUnits(1), (std::vector{c_fighter, c_archer}));
    EXPECT_EQ(Count(1, c_fighter), 15) << "he took the place under the finger";

    game.stage.down(game.stage.middleOf(game.See("m_armyUnit1")));
    game.Step(2);
    game.Picture("minus");
    game.stage.cancel();
    const int left = Count(1, c_fighter);
    game.Wait(3s);
    EXPECT_EQ(Count(1, c_fighter), left);

    game.Hold("m_armyUnit1", 5s);
    EXPECT_EQ(Armies().GetUnits(1), std::vector{c_archer});
    EXPECT_EQ(Count(1, c_archer), 10);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, RefillsWhatBattlesTookAndTrainsFaster)
{
    Driver game({.player = "grown", .prepare = AfterBattles, .screen = Driver::c_narrow});
    Open(game);
    game.See("m_nodeForReplenishCost", "1 650");
    game.Tap("m_nodeForReplenishItems", "x6");
    game.See("m_nodeForReplenishCost", "1 625");
    game.Tap("m_button_OnReplenishInfo");
    game.Picture("refill");
    game.Tap("m_button_OnAutoreplenishCheck");
    EXPECT_FALSE(game.Sees("T_AUTOREPLENISH_TOOLTIP"));
    const bool automatic = game.Sees("m_spriteV");
    game.Tap("m_button_OnReplenish");
    game.See("m_armyUnit1", "4/9");
    EXPECT_EQ(Armies().GetAutoReplenish(), automatic);

    game.Tap("m_button_OnSpeedUp");
    game.Picture("boost");
    const int64_t premium = Held(c_premium);
    game.Tap("m_button_OnBuy");
    game.See("m_labelSpeedUpTimer");
    EXPECT_EQ(Held(c_premium), premium - 30);
    EXPECT_FALSE(game.Sees("m_button_OnSpeedUp"));
    game.Picture("boosted");
    game.Skip(1h);
    game.See("m_button_OnSpeedUp");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, ShowsABeginnerWhatIsStillToCome)
{
    Driver game("beginner");
    Open(game);
    game.Picture("first");
    EXPECT_FALSE(game.Sees("m_labelSpellSlots"));
    game.Tap("m_button_OnTab2");
    game.Picture("second");
    game.Tap("m_button_OnBuildHQ");
    game.SeeNo("ArmyControlDialog");
}

TEST(ArmyWindow, ListsWhatAlliesAndGiftsHaveBrought)
{
    for (const bool hasAny : {true, false})
    {
        Driver game("grown", [=](server::Turn& turn) {
            turn.player.helpUnits.clear();
            turn.player.units.clear();
            turn.player.spells.clear();
            if (!hasAny)
                return;
            turn.player.helpUnits = {{1, c_archer, 7, 1}};
            turn.player.units = {{c_fighter, 12}, {c_guard, 0}, {c_owl, 2}};
            turn.player.spells = {{c_lightning, 3}};
        });
        game.TapBuilding(c_camp);
        game.Tap("T_EXTRA_ARMY_BTN");
        game.See("T_EXTRA_ARMY_TITLE");
        game.Picture(hasAny ? "some" : "none");
        EXPECT_EQ(game.Sees("m_tableViewClanArmy", "7x"), hasAny);
        EXPECT_EQ(game.Sees("m_tableViewGifts", "12x"), hasAny);
        EXPECT_FALSE(game.Sees("m_tableViewGifts", "0x"));
        EXPECT_NE(game.Sees("m_button_OnRequestArmy"), hasAny);
        EXPECT_NE(game.Sees("T_GIFT_ARMY_EMPTY"), hasAny);
    }
}
