#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/NineSlice.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/village/BuildingManager.h"
#include "server/rules/Alliances.h"
#include "server/rules/Rewards.h"
#include "server/rules/Village.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Screen.h"
#include "utils/Localization.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// The cards of the table, by their names.
constexpr const char* c_fighterItem = "T_UNIT_1";
constexpr const char* c_archerItem = "T_UNIT_2";
constexpr const char* c_owlItem = "T_UNIT_3";
constexpr const char* c_guardItem = "T_UNIT_4";
constexpr const char* c_lightningItem = "T_SPELL_1";

constexpr int c_drillDrum = 4;
constexpr int c_boostPrice = 10;

void Open(Driver& game)
{
    game.Tap("m_button_OnArmy");
    game.See<ArmyControlDialog>();
}

engine::Vec2 PlaceOf(Driver& game, const char* item)
{
    return game.stage.middleOf(game.See("m_tableView", item)) + engine::Vec2(30, -70);
}

void Press(Driver& game, const char* item, Driver::Seconds time = 0s)
{
    game.stage.down(PlaceOf(game, item));
    game.Wait(time);
    game.stage.up();
    game.Step();
}

/// The second tap meets whatever the first has left in that place.
void TapTwice(Driver& game, const char* button)
{
    game.Wait(1s);
    const engine::Vec2 place = game.stage.middleOf(game.See(button)) - engine::Vec2(60, 0); // no gap of the table
    game.stage.tap(place);
    game.Wait(100ms);
    game.stage.tap(place);
    game.Settle();
}

int Count(int army, int typeId)
{
    return Armies().GetUnitInfo(army, typeId).count;
}

bool IsRed(Driver& game, const char* where, const char* price)
{
    const engine::Color3B colour = game.See(where, price).color();
    return colour.r > 2 * colour.g;
}

void OpenReinforcements(Driver& game)
{
    game.TapBuilding(c_camp);
    game.Tap("T_EXTRA_ARMY_BTN");
    game.See("T_EXTRA_ARMY_TITLE");
}
} // namespace

TEST(ArmyWindow, ComposesBothArmiesByTappingAndHolding)
{
    Driver game("grown", ReadyToTrain);
    Open(game);
    game.See("T_ARMY_UNIT_SLOTS_EMPTY");
    game.Picture("empty");

    Armies().RequestCake();
    game.Step();
    Press(game, c_archerItem);
    EXPECT_EQ(Count(1, c_archer), 1) << "the answer was asked for before";
    Press(game, c_lightningItem, 250ms);
    EXPECT_EQ(game.Sent("enqueueArmyItem").size(), 2u) << "a finger that lifts sends at once, also a slow one";
    Press(game, c_fighterItem, 4s);
    EXPECT_EQ(Count(1, c_fighter), 29) << "the hold ends with the room";
    game.See("30/30");
    game.See("T_ARMY_FULL");
    Press(game, c_archerItem);
    game.Picture("full");
    EXPECT_LE(game.Sent("enqueueArmyItem").size(), 4u) << "a hold is sent in few calls";
    game.Skip(55s);
    game.Wait(4s);
    game.Picture("training");
    const engine::Node& spell = game.See("m_armySpell1");
    for (const auto& child : spell.parent()->children())
        if (dynamic_cast<const engine::NineSlice*>(child.get()))
            EXPECT_LT(child->z(), spell.z()) << "its well lies behind it";

    game.Tap("m_button_OnTab2");
    game.See("T_2ND_ARMY_TUTORIAL");
    game.Wait(2s);
    game.Picture("hint");
    game.stage.tap(PlaceOf(game, c_archerItem));
    game.SeeNo("T_2ND_ARMY_TUTORIAL");
    EXPECT_EQ(Count(2, c_archer), 0) << "the touch was for the adviser";
    game.Wait(0.6s); // a quick second one would be, too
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
    game.Back();
    game.Wait(10s);
    const auto reports = game.Sent("clientStat");
    for (const auto& [action, detail] : {std::pair{"open", "main"}, {"tabClick", "army_2"}, {"close", ""}})
        EXPECT_THAT(reports, Contains(AllOf(HasSubstr("ReplenishDialog"), HasSubstr(action), HasSubstr(detail))));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, QueuesNothingForAFingerThatMeantSomethingElse)
{
    Driver game("grown", ReadyToTrain);
    Open(game);
    game.Wait(1s);
    const engine::Vec2 fighter = PlaceOf(game, c_fighterItem);

    game.stage.drag(fighter, fighter + engine::Vec2(60, 0), 3);
    game.Wait(1s);
    Press(game, c_owlItem);
    game.stage.down(fighter);
    game.stage.cancel();
    game.Wait(1s);
    EXPECT_THAT(Armies().GetUnits(1), IsEmpty()) << "a swipe, a locked unit, a touch taken away";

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

TEST(ArmyWindow, AMinusRemovesOneKindOnly)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.armies[0].units.items = {{c_owl, 1, 1}, {c_guard, 1, 1}, {c_fighter, 15, 15}, {c_archer, 10, 10}};
    });
    Open(game);
    game.Wait(1s);
    for (int tap = 0; tap < 4; ++tap, game.Step(6))
        game.stage.tap(game.stage.middleOf(game.See("m_armyUnit1")));
    EXPECT_EQ(Armies().GetUnits(1), (std::vector{c_guard, c_fighter, c_archer})) << "quick taps, more than two";
    game.Wait(1s);
    game.Hold("m_armyUnit1", 3s);
    EXPECT_EQ(Armies().GetUnits(1), (std::vector{c_fighter, c_archer}));
    EXPECT_EQ(Count(1, c_fighter), 15) << "he took the place under the finger";

    game.stage.down(game.stage.middleOf(game.See("m_armyUnit1")));
    game.Step(2);
    game.Picture("minus");
    const int left = Count(1, c_fighter);
    game.LeaveFor(10s);
    game.Wait(3s);
    EXPECT_EQ(Count(1, c_fighter), left) << "the finger doesn't go on while the game is away, or afterwards";
    game.stage.up();

    game.Hold("m_armyUnit1", 5s);
    EXPECT_EQ(Armies().GetUnits(1), std::vector{c_archer});
    EXPECT_EQ(Count(1, c_archer), 10);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, RefillsWhatBattlesTookAndTrainsFaster)
{
    Driver game({.player = "grown", .prepare = AfterBattles, .screen = Driver::c_narrow});
    Open(game);
    game.See("m_nodeForReplenishCost", "1 750"); // the box is ticked: both armies
    game.Tap("m_nodeForReplenishItems", "x6");
    game.See("m_nodeForReplenishCost", "1 725");
    game.Tap("m_button_OnReplenishInfo");
    game.Picture("refill");
    game.Tap("m_button_OnAutoreplenishCheck");
    EXPECT_FALSE(game.Sees("T_AUTOREPLENISH_TOOLTIP"));
    game.See("m_nodeForReplenishCost", "1 625");
    game.Tap("m_button_OnReplenish");
    game.See("m_armyUnit1", "4/9");
    EXPECT_FALSE(Armies().GetAutoReplenish());

    game.Tap("m_button_OnSpeedUp");
    game.Picture("boost");
    const int64_t premium = Held(c_premium);
    game.Tap("m_button_OnBuy");
    game.See("m_labelSpeedUpTimer");
    EXPECT_EQ(Held(c_premium), premium - c_boostPrice);
    EXPECT_FALSE(game.Sees("m_button_OnSpeedUp"));
    game.Picture("boosted");
    game.Skip(1h);
    game.See("m_button_OnSpeedUp");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, ShowsABeginnerWhatIsStillToCome)
{
    Driver game("beginner");
    EXPECT_FALSE(game.Sees("m_nodeSecondBar"));
    Open(game);
    game.Picture("first");
    EXPECT_FALSE(game.Sees("m_labelSpellSlots"));
    game.Tap("m_button_OnTab2");
    game.Picture("second");
    const engine::Rect build = screen::BoxOf(game.See("m_spriteToHQ"));
    game.stage.tap({build.maxX() - 5, build.center().y}); // it is as wide as its caption
    game.SeeNo("ArmyControlDialog");
    game.See("UpgradeDialog");
}

TEST(ArmyWindow, ARefillBeforeItCanBeAutomaticLeavesThatChoiceOpen)
{
    Driver game("beginner", [](server::Turn& turn) {
        turn.player.armies[0].units.items = {{.id = c_fighter, .wanted = 3}};
        turn.player.resources[c_food] = 1'000;
    });
    Open(game);
    EXPECT_FALSE(game.Sees("T_AUTOREPLENISH_NEXT_TIME"));
    game.Tap("m_button_OnReplenish");
    EXPECT_FALSE(game.Record().autoReplenish);
    EXPECT_TRUE(Armies().GetLastAutoReplenish());
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, LeadsToTheSpellTower)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.armies = {};
        std::erase_if(turn.player.buildings, [](const server::Building& b) { return b.typeId == c_spellTower; });
    });
    Open(game);
    game.Picture("no-tower");
    game.Tap("T_UNLOCK_SPELLS");
    game.SeeNo("ArmyControlDialog");
    game.See("Shop2Dialog", "T_BUILDING_20");
}

TEST(ArmyWindow, LeadsToTheSpellTowerThatIsBeingBuilt)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.armies = {};
        server::StartJob(turn.game.data, turn.player, KeepOne(turn.player, c_spellTower, 0), 600, turn.now);
    });
    Open(game);
    game.Tap("T_UNLOCK_SPELLS");
    game.SeeNo("ArmyControlDialog");
    game.See("T_BUILDING_20");
    EXPECT_FALSE(game.Sees("Shop2Dialog"));
    game.Picture("tower");
}

TEST(ArmyWindow, HoldsTheLargestArmyOnEveryScreen)
{
    constexpr engine::Size veryWide{1792, 768};
    for (const engine::Size screen : {Driver::c_narrow, Driver::c_wide, veryWide})
    {
        Driver game({.player = "largest", .screen = screen});
        Open(game);
        EXPECT_LE(game.See("m_spriteBgBlack").toWorld({0, 0}).x, 0) << "bright beside the window";
        game.Picture("full-" + std::to_string(int(screen.width)));
        game.Hold("m_armyUnit1", 2s);
        game.Hold("m_armyUnit4", 1s);
        game.Tap("m_armySpell2");
        for (const char* item : {c_guardItem, c_fighterItem, c_lightningItem})
            Press(game, item, 1s);
        game.Tap("m_button_OnSpeedUp");
        game.Tap("m_button_OnBuy");
        game.Wait(3s);
        game.Picture("busy-" + std::to_string(int(screen.width)));

        game.stage.tap({5, 300});
        game.Step();
        EXPECT_EQ(game.Sees("ArmyControlDialog"), screen != veryWide) << "only beside the window a tap closes it";
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(ArmyWindow, ScrollsWhenItsCardsDoNotFit)
{
    Driver game("grown", ReadyToTrain);
    Open(game);
    Press(game, c_fighterItem);
    const engine::Vec2 place = PlaceOf(game, c_fighterItem);
    game.Drag("m_tableView", {-300, 0});
    EXPECT_EQ(PlaceOf(game, c_fighterItem), place) << "all fit";
    EXPECT_FALSE(game.Sees("m_spriteArrowLeft") || game.Sees("m_spriteArrowRight"));

    auto& table = dynamic_cast<engine::TableView&>(game.See("m_tableView"));
    table.setViewSize({500, table.viewSize().height});
    ReloadStrip(table);
    EXPECT_FALSE(game.Sees("m_spriteArrowLeft"));
    game.See("m_spriteArrowRight");
    game.ScrollTo("m_tableView", "T_SPELL_3");
    game.See("m_spriteArrowLeft");
    game.SeeNo("m_spriteArrowRight");
    game.Wait(1s);
    Press(game, c_lightningItem);
    EXPECT_THAT(Armies().GetSpells(1), ElementsAre(c_lightning)) << "in a cell that has shown something else";
    EXPECT_THAT(Armies().GetUnits(1), ElementsAre(c_fighter));
}

TEST(ArmyWindow, OffersWhatIsTooDearAndGoesOn)
{
    Driver game("grown", [](server::Turn& turn) {
        AfterBattles(turn);
        turn.player.resources[c_food] = 60;
    });
    Open(game);
    EXPECT_TRUE(IsRed(game, "m_nodeForReplenishCost", "1 650"));
    game.Picture("refill");
    game.Give({{c_food, 1650}});
    EXPECT_FALSE(IsRed(game, "m_nodeForReplenishCost", "1 650"));
    game.Tap("m_button_OnReplenish");
    game.Wait(1s);

    EXPECT_FALSE(IsRed(game, "m_tableView", "50"));
    Press(game, c_fighterItem);
    EXPECT_TRUE(IsRed(game, "m_tableView", "50"));
    game.Picture("cards");
    Press(game, c_guardItem, 2s);
    game.Picture("offer");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.See("m_armyUnit2", "0/1");
    EXPECT_EQ(Count(1, c_guard), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, FollowsWhatEndsWhileItIsOpen)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.resources[c_gold] = 10'000;
        server::Building& camp = KeepOne(turn.player, c_camp, 2);
        camp.completed = false;
        camp.processingType = "build";
        camp.startTime = turn.now;
        camp.completeTime = turn.now + 600;
    });
    const int laboratory = Buildings().GetBuildingServerId(c_laboratory);
    Sl::Get<ResearchManager>()->StartUnitResearch(laboratory, c_fighter, 2, -1);
    Open(game);
    game.See("0/30");
    game.Skip(11min);
    game.SeeNo("0/30");
    game.See("m_tableView", "25");
    game.Skip(1h);
    game.See("m_tableView", "40");
}

TEST(ArmyWindow, ADoubleTapPaysOnceAndBuysNothingElse)
{
    Driver game("grown", [](server::Turn& turn) {
        AfterBattles(turn);
        KeepOne(turn.player, c_spellTower, 2);
    });
    Open(game);
    const int64_t food = Held(c_food);
    const int64_t premium = Held(c_premium);

    TapTwice(game, "m_button_OnReplenish");
    EXPECT_EQ(game.Sent("replenishArmy").size(), 1u);
    EXPECT_EQ(Held(c_food), food - 1750) << "both armies";

    game.Tap("m_button_OnSpeedUp");
    TapTwice(game, "m_button_OnBuy");
    EXPECT_EQ(Held(c_premium), premium - c_boostPrice);
    EXPECT_THAT(game.Sent("enqueueArmyItem"), IsEmpty()) << "cards lie below both buttons";

    game.Tap("m_button_OnTab2");
    game.Tap("T_2ND_ARMY_TUTORIAL");
    TapTwice(game, "m_button_OnOtherArmy");
    EXPECT_THAT(game.Sent("accelerateArmyQueue"), IsEmpty());
    TapTwice(game, "m_button_OnAccelerate");
    EXPECT_EQ(game.Sent("accelerateArmyQueue").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, TakesBackWhatTheServerRefusesAndWorksOn)
{
    Driver game("grown", AfterBattles);
    Open(game);
    // First with means that only the game believes in, then with real ones.
    const auto refusedAtFirst = [&](int resource, const auto& order, const auto& seeNothingDone) {
        game.Wait(1s);
        game.Settle();
        game.OnServer([&](server::Turn& turn) { turn.player.resources[resource] = 0; });
        order();
        game.Settle();
        seeNothingDone();
        EXPECT_THAT(Imbalances(game), ElementsAre(HasSubstr("the server has refused")));
        game.Give({{resource, 5000}});
        game.Wait(1s);
        order();
        EXPECT_THAT(Imbalances(game), IsEmpty());
    };

    refusedAtFirst(
        c_food, [&] { game.Tap("m_button_OnReplenish"); }, [&] { game.See("T_REPLENISH_ARMY"); });
    refusedAtFirst(
        c_food, [&] { Press(game, c_guardItem); }, [&] { game.SeeNo("m_armyUnit2", "0/1"); });
    game.See("m_armyUnit2", "0/1");

    const auto boost = [&] {
        game.Tap("m_button_OnSpeedUp");
        game.Tap("m_button_OnBuy");
    };
    refusedAtFirst(c_premium, boost, [&] {
        const int64_t end = game.Record().armies[0].spells.activeEnd;
        EXPECT_EQ(Armies().GetArmy(1).spells.active.endTs / 1000, end / 1000) << "no longer hurried";
    });
    game.See("m_labelSpeedUpTimer");

    refusedAtFirst(
        c_premium, [&] { game.Tap("m_button_OnAccelerate"); }, [&] { game.See("m_armyUnit2", "0/1"); });
    game.See("m_armyUnit2", "1x");
}

TEST(ArmyWindow, ADrumBoostsForNothingAndCancelForgetsTheLosses)
{
    Driver game("grown", [](server::Turn& turn) {
        AfterBattles(turn);
        server::AddConsumable(turn, c_drillDrum);
    });
    Open(game);
    const int64_t premium = Held(c_premium);
    game.Tap("m_button_OnSpeedUp");
    game.Tap("ArmyBoostConfirm", "m_button_OnClose");
    game.Tap("m_button_OnSpeedUp");
    game.Picture("offer");
    game.Tap("m_button_OnConsumable");
    game.See("m_labelSpeedUpTimer");
    game.Picture("boosted");
    EXPECT_EQ(Held(c_premium), premium);
    EXPECT_THAT(game.Record().consumables, IsEmpty());

    game.Tap("m_button_OnCancelReplenish");
    game.See("m_tableView");
    game.See("T_ARMY_SPELL_SLOTS_EMPTY");
    EXPECT_EQ(Count(1, c_fighter), 4);
    EXPECT_THAT(Imbalances(game), IsEmpty());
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
        OpenReinforcements(game);
        game.Picture(hasAny ? "some" : "none");
        EXPECT_EQ(game.Sees("m_tableViewClanArmy", "7x"), hasAny);
        EXPECT_EQ(game.Sees("m_tableViewGifts", "12x"), hasAny);
        EXPECT_FALSE(game.Sees("m_tableViewGifts", "0x"));
        EXPECT_NE(game.Sees("m_button_OnRequestArmy"), hasAny);
        EXPECT_NE(game.Sees("T_GIFT_ARMY_EMPTY"), hasAny);
    }
}

TEST(ArmyWindow, ManyReinforcementsScroll)
{
    const auto helped = [](server::Turn& turn) {
        turn.player.helpUnits.clear();
        for (const int level : {1, 2})
            for (const int unit : {c_fighter, c_archer, c_owl, c_guard})
                turn.player.helpUnits.push_back(
                    {int(turn.player.helpUnits.size()) + 1, unit, 10 * level + unit, level});
    };
    Driver game({.player = "grown", .prepare = helped, .screen = Driver::c_narrow});
    OpenReinforcements(game);
    game.Picture("many");
    game.See("m_spriteClanArrowRight");
    EXPECT_FALSE(game.Sees("m_spriteClanArrowLeft"));
    game.Drag("m_tableViewClanArmy", {-400, 0});
    game.Wait(1s);
    game.See("m_spriteClanArrowLeft");
    EXPECT_FALSE(game.Sees("m_spriteClanArrowRight"));
    game.See("m_tableViewClanArmy", "24x");
    game.Tap("m_tableViewClanArmy", "23x");
    game.See("TopEventGiftsCarousel", "Owl rider (Level 2)");
    game.Picture("large");
    EXPECT_FALSE(game.Sees("TopEventGiftsCarousel", "m_spriteGift"));
    game.Tap("TopEventGiftsCarousel", "m_buttonRight");
    game.See("TopEventGiftsCarousel", "Guard (Level 2)");
    game.See("TopEventGiftsCarousel", "m_buttonLeft");
    engine::TouchDispatcher::instance().wheelTurned({400, 400}, 1);
    game.Wait(1s);
    EXPECT_TRUE(game.Sees("TopEventGiftsCarousel", "Owl rider (Level 2)")) << "a notch of the wheel turns the page";
    game.Back();
    game.SeeNo("TopEventGiftsCarousel");
    game.See("T_EXTRA_ARMY_TITLE");
}

TEST(ArmyWindow, EachGiftOpensItsOwnPage)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.units = {{c_fighter, 12}, {c_archer, 5}, {c_owl, 4}, {c_guard, 6}};
        turn.player.spells = {{c_lightning, 3}, {2, 7}, {3, 8}};
    });
    OpenReinforcements(game);
    game.Picture("two-rows");
    EXPECT_TRUE(game.Sees("m_tableViewGifts", "6x")) << "too many for one row, so none is out of sight";
    for (const auto& [tile, name] : {std::pair("3x", c_lightningItem), {"4x", c_owlItem}, {"12x", c_fighterItem}})
    {
        if (game.Sees("TopEventGiftsCarousel"))
            game.Tap("TopEventGiftsCarousel", "m_buttonClose");
        game.Tap("m_tableViewGifts", tile);
        game.See("TopEventGiftsCarousel", name);
        game.See("TopEventGiftsCarousel", "m_spriteGift");
        game.Picture("gift");
    }
    Dialogs().CloseAllDialogs();
    OpenReinforcements(game);
    game.Tap("m_tableViewGifts", "3x");
    game.See("TopEventGiftsCarousel"); // the game ends with both windows open
}

TEST(ArmyWindow, AlliesAreAskedInTheUsualWordsOrInOnesOwn)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.helpUnits.clear(); });
    const std::string usual = tr("T_ALLIANCE_TROOPSREQUEST_DEFAULT_TEXT");
    const auto ask = [&]() -> engine::EditBox& {
        game.Tap("m_button_OnRequestArmy");
        return game.See<engine::EditBox>();
    };
    const auto requests = [&] {
        std::vector<std::string> texts;
        game.Settle();
        game.OnServer([&](server::Turn& turn) {
            for (const server::HelpRequest& request : turn.game.world.AllianceOf(turn.player)->help)
                if (request.userId == turn.player.id)
                    texts.push_back(request.message);
        });
        return texts;
    };
    OpenReinforcements(game);
    ask();
    game.Picture("request");
    game.Tap("AddDescriptionDialog", "T_CANCEL");
    ask();
    game.Back();
    EXPECT_THAT(requests(), IsEmpty());

    const engine::EditBox& box = ask();
    EXPECT_EQ(box.text(), usual);
    game.Tap("EditBox");
    EXPECT_EQ(box.text(), "");
    game.Type("");
    EXPECT_EQ(box.text(), usual);
    TapTwice(game, "T_SEND");
    EXPECT_THAT(requests(), ElementsAre(usual));
    EXPECT_EQ(game.Sent("alliance_sharing_addRequest").size(), 1u);
    EXPECT_FALSE(game.Sees("AddDescriptionDialog"));
    game.See("T_DONATED");
    game.Picture("asked");
    EXPECT_EQ(AddDescriptionDialog::ShowClanHelpRequest(), nullptr);

    game.Skip(std::chrono::seconds(gc()->GetTimeLeft(ClanHelp().GetRequestCooldown()) + 1));
    game.See("m_button_OnRequestArmy", "T_REQUEST_CLAN_HELP");
    ask();
    game.Tap("EditBox");
    const std::string plea = "Archers, please" + std::string(500, '!');
    game.Type(plea);
    game.Picture("long");
    game.Tap("T_SEND");
    EXPECT_THAT(requests(), ElementsAre(plea.substr(0, size_t(Alliance().GetAllianceMessageLength()))));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmyWindow, OutsideAnAllianceThereIsNobodyToAsk)
{
    const auto alone = [](server::Turn& turn) {
        server::Leave(turn, turn.player);
        turn.player.helpUnits.clear();
        turn.player.helpAvailable = turn.now + 600; // it doesn't keep him from joining
    };
    Driver game({.player = "grown", .prepare = alone, .screen = Driver::c_narrow});
    OpenReinforcements(game);
    game.See("T_CLAN_UNITS_EMPTY_NO_BRO");
    game.Picture("alone");
    game.Tap("T_TO_JOIN");
    game.See("ClanDialog");
    EXPECT_FALSE(game.Sees("AddDescriptionDialog"));
    EXPECT_THAT(game.Sent("alliance_sharing_addRequest"), IsEmpty());
}
