// What the HUD of a battle shows, and what fingers on it do.

#include "Fight.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/battle/BattleGuiDeployItemsPane.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "dialogs/vorlaith/battle/BattleGuiParticipants.h"
#include "dialogs/vorlaith/battle/WaitForBattleDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/ChangeSceneManager.h"

using namespace fight;
using engine::Vec2;

namespace
{
// Plays battles through their HUD and checks what it shows against the battle, the player's stores
// and the server's record. Small helpers write the lines of a staged battle and read the deploy
// tiles back as short texts such as "archer 2x", with a star on the chosen one. Some tests stage a
// battle of their own, while others go through a real search for an opponent, a mission or a
// replay. After a tap they wait or step before they look, since the HUD follows the battle with a
// delay. Several end at home, where the books have to balance.
std::string Units(int type, int count, int army, const std::string& kind = "unit")
{
    return kind + " " + std::to_string(type) + " 1 " + std::to_string(count) + " " + std::to_string(army) +
           " 45 300 0 3\nattack 1 40 500 0\n";
}

// Spells(1, 0, 1, 30) gives "spell 1 0 1 30 2 10 300": the first spell, none in stock, in army 1,
// for 30 rubies. A price of 0 means that it isn't for sale. Army 0 stands for what is outside the
// armies.
std::string Spells(int type, int count, int army, int price)
{
    return "spell " + std::to_string(type) + " " + std::to_string(count) + " " + std::to_string(army) + " " +
           std::to_string(price) + " 2 10 300\n";
}

/// "fighter 5x": of those in sight below a node of the pane; the chosen one is starred.
std::vector<std::string> Tiles(Driver& game, const char* holder)
{
    // The pane is looked up anew on each call, so the texts are those of the tiles that are there
    // now, in the order in which the nodes are found.
    std::vector<std::string> tiles;
    auto* pane = &game.See<BattleGuiDeployItemsPane>();
    for (DeployItemRSX* tile : AllOf<DeployItemRSX>(pane->GetElement(holder)))
        tiles.push_back(tile->GetInfo()->icon + " " + screen::TextOf(*tile->GetElement("m_labelAmount")) +
                        (tile->GetElement("m_spriteSelect")->isVisible() ? "*" : ""));
    return tiles;
}

// The row holds the units of the chosen army and the column its spells. The list that scrolls
// holds what belongs to no army: heroes, allies and the rest.
constexpr const char* c_row = "m_nodeForArmyUnitsDeployItems";
constexpr const char* c_column = "m_nodeForArmySpellsDeployItems";
constexpr const char* c_list = "m_tableViewOtherDeloys";

// The index counts the tiles in sight from 0, and at() throws when there is none, which ends the
// test. The place is that of the tile's anchor, and it goes stale once the tiles move.
Vec2 PlaceOfTile(Driver& game, const char* holder, size_t index)
{
    const auto tiles = AllOf<DeployItemRSX>(game.See<BattleGuiDeployItemsPane>().GetElement(holder));
    return tiles.at(index)->toWorldFromAnchor({});
}

/// All that the sample game has, in and outside the armies.
std::string Everything()
{
    std::string config = Units(11, 1, 0, "hero") + Units(12, 1, 0, "hero") + Units(c_archer, 3, 0, "clan");
    for (int army = 0; army <= 1; ++army)
    {
        // The counts are 120, 60, 40 and 30 for the units and 2, 1 and 0 for the spells, so the
        // third spell is there but used up from the start.
        for (int type = 1; type <= 4; ++type)
            config += Units(type, 120 / type, army);
        for (int type = 1; type <= 3; ++type)
            config += Spells(type, 3 - type, army, 25);
    }
    return config;
}
} // namespace

TEST(BattleHud, TheArmyIsChosenUntilTheFightBegins)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + Units(c_archer, 2, 1) + Units(c_fighter, 3, 1) +
                                                      Spells(c_lightning, 1, 1, 0) + Spells(c_fire, 2, 1, 0) +
                                                      Units(4, 2, 2) + Spells(c_frost, 1, 2, 0));
    const BattleGuiLayer& hud = game.See<BattleGuiLayer>();
    // The battle's manager, the HUD's own choice, the label and the tiles have to agree on the
    // army. In a newly shown army the first unit is chosen, and fighters come before archers
    // although the battle's lines name the archers first.
    const auto expectArmy = [&](int army) {
        game.Wait(1s);
        EXPECT_EQ(field.Layer().GetBattleManager().GetSelectedArmy(), army);
        EXPECT_EQ(hud.GetDeployArmy(), army);
        game.See("m_labelSwitchArmy", "T_ARMY_TAB_" + std::to_string(army));
        using List = std::vector<std::string>;
        EXPECT_EQ(Tiles(game, c_row), (army == 1 ? List{"fighter 3x*", "archer 2x"} : List{"guard 2x*"}));
        EXPECT_EQ(Tiles(game, c_column), (army == 1 ? List{"Lightning 1x", "Fire 2x"} : List{"Frost 1x"}));
    };
    expectArmy(2); // two guards take more room than five others
    game.Tap("m_button_OnSwitchArmy");
    expectArmy(1);
    game.Picture("first-army");
    // Both places are read while the first army is shown and kept on purpose. The second army has
    // only one tile in its row, so the archer's place is empty when it is tapped there.
    const Vec2 archer = PlaceOfTile(game, c_row, 1), fire = PlaceOfTile(game, c_column, 1);
    game.Tap("m_button_OnSwitchArmy");
    expectArmy(2);
    game.stage.tap(archer);
    EXPECT_EQ(hud.GetDeployId(), 4) << "a tile that has gone takes no tap";
    // This time the battle changes the army rather than the button, and the HUD has to follow.
    field.Battle().SelectArmy(1);
    expectArmy(1);
    EXPECT_EQ(Armies().GetLastBattleArmy(), 1);

    // A touch that is cancelled between down and up must not choose the tile; the fighter stays
    // chosen until a whole tap follows.
    game.stage.down(fire);
    game.Step();
    engine::TouchDispatcher::instance().dispatch(false); // cancels it
    game.stage.up();
    EXPECT_EQ(hud.GetDeployId(), c_fighter);
    game.stage.tap(fire);
    EXPECT_EQ(hud.GetDeployMode(), DeployMode::ArmySpell);
    game.stage.tap({600, 50});
    EXPECT_FALSE(field.Battle().IsStarted()) << "the bar keeps taps from the map";

    field.Choose(DeployMode::ArmyUnit, c_archer);
    // Three taps for two archers: the third sends nobody, because using up the last one leaves
    // nothing chosen. Fighters remain, but they aren't chosen in their place.
    field.Tap({26, 31}, 3);
    EXPECT_THAT(Tiles(game, c_row), ElementsAre("fighter 3x", "archer 0x"));
    EXPECT_EQ(hud.GetDeployMode(), DeployMode::None);
    game.See("m_labelInBattleAmount", "2");
    // The fight has begun, so the button no longer changes the army and its arrows are gone.
    game.stage.tap(screen::BoxOf(game.See("m_button_OnSwitchArmy")).center());
    EXPECT_FALSE(game.Sees("m_spriteArmyArrows"));
    game.See("m_labelSwitchArmy", "T_ARMY_TAB_1");
    game.Picture("used-up");
}

TEST(BattleHud, SpellsAreBoughtWhileTheRubiesLast)
{
    // With 70 rubies and a price of 30, two of the three tries succeed: 70 - 30 - 30 leaves 10,
    // and the third buys nothing.
    Driver game({.prepare = [](server::Turn& turn) { turn.player.resources[0] = 70; }, .java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + Units(c_fighter, 1, 1) +
                                                      Spells(c_lightning, 0, 1, 30) + Spells(c_fire, 0, 1, 0));
    const BattleGuiLayer& hud = game.See<BattleGuiLayer>();
    game.stage.tap(PlaceOfTile(game, c_column, 1));
    EXPECT_EQ(hud.GetDeployMode(), DeployMode::ArmyUnit) << "none left, and not for sale";

    field.Choose(DeployMode::ArmySpell, c_lightning);
    // Choosing a spell that is used up but for sale opens the offer and leaves nothing ready to
    // cast. Once one is bought, the tile is chosen with its star.
    EXPECT_EQ(hud.GetDeployMode(), DeployMode::None);
    game.See("m_button_OnBuySpell", "30");
    game.Picture("offer");
    for (int tries = 0; tries < 3; ++tries)
    {
        game.Tap("m_button_OnBuySpell");
        game.Wait(0.5s);
    }
    game.Picture("too-dear");
    EXPECT_THAT(Tiles(game, c_column), ElementsAre("Lightning 2x*", "Fire 0x"));
    EXPECT_EQ(field.Layer().GetBattleManager().GetBattleStarmoney(), 10);

    // Unlike a unit, a spell may be sent onto the castle. Casting takes one from the stock and
    // closes the offer.
    field.Tap({30, 30});
    game.SeeNo("m_button_OnBuySpell");
    EXPECT_THAT(Tiles(game, c_column), ElementsAre("Lightning 1x*", "Fire 0x"));
}

TEST(BattleHud, ASpellsPriceIsHitWhereverItIsDrawn)
{
    Driver game({.player = "largest", .java = true});
    Battlefield field =
        Battlefield::Staged(game, c_loneCastle + Units(c_fighter, 1, 1) + Spells(c_lightning, 0, 1, 30));
    field.Choose(DeployMode::ArmySpell, c_lightning);
    game.Wait(0.5s);
    const auto& buy = dynamic_cast<engine::ControlButton&>(game.See("m_button_OnBuySpell"));
    const engine::Rect drawn = screen::BoxOf(*buy.currentTitle());
    // Half the title's size less 4 on each axis: a title of 60 by 24 gives 26 and 8. Added to the
    // centre with either sign, this reaches points just inside the four corners.
    const Vec2 edge = Vec2(drawn.size()) / 2 - Vec2(4, 4);
    int bought = 0;
    for (const Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)})
    {
        // Each of the four taps has to buy exactly one, which takes 4 * 30 = 120 rubies in all.
        game.stage.tap(drawn.center() + Vec2(corner.x * edge.x, corner.y * edge.y));
        game.Wait(0.5s);
        // On the ground the tap would cast the one just bought.
        EXPECT_THAT(Tiles(game, c_column), ElementsAre("Lightning " + std::to_string(++bought) + "x*"));
    }
}

TEST(BattleHud, AnOpenOfferGoesGreyWhenTheBattleWithdrawsIt)
{
    Driver game({.player = "largest", .java = true});
    // The event sets the price of spell 1 to 0 while its offer is open. That must take effect
    // between the first second after the purchase and the third.
    Battlefield field = Battlefield::Staged(game, c_loneCastle + Units(c_fighter, 1, 1) +
                                                      Spells(c_lightning, 0, 1, 30) + "event 40 SpellPrice 1 0\n");
    field.Choose(DeployMode::ArmySpell, c_lightning);
    // The button is held by reference across the change, so it is the open offer itself that is
    // checked and not a new one. Whether it zooms when touched tells if it still sells.
    const auto& buy = dynamic_cast<engine::ControlButton&>(game.See("m_button_OnBuySpell"));
    game.Tap("m_button_OnBuySpell");
    game.Wait(1s);
    EXPECT_TRUE(buy.zoomsOnTouchDown());
    game.Wait(2s);
    EXPECT_FALSE(buy.zoomsOnTouchDown());
    game.Tap("m_button_OnBuySpell");
    game.Wait(0.5s);
    EXPECT_THAT(Tiles(game, c_column), ElementsAre("Lightning 1x*"));
}

TEST(BattleHud, WhatIsOutsideTheArmiesScrolls)
{
    Driver game({.player = "largest", .java = true, .screen = Driver::c_narrow});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + Everything());
    const BattleGuiLayer& hud = game.See<BattleGuiLayer>();
    game.Picture("start");
    EXPECT_EQ(Tiles(game, c_list).front(), "Lightning 2x");
    EXPECT_FALSE(game.Sees("m_spriteArrowLeft"));
    game.See("m_spriteArrowRight");

    // What lies in the list belongs to army 0, so a chosen tile would show as another army than 1.
    game.Drag(c_list, {-150, 0});
    EXPECT_EQ(hud.GetDeployArmy(), 1) << "a drag chooses nothing";
    // The fourth tile of the row is tapped 38 beside its anchor, where tiles of the list now lie
    // beneath it. They must not get the tap.
    game.stage.tap(PlaceOfTile(game, c_row, 3) + Vec2(38, 0));
    EXPECT_EQ(hud.GetDeployMode(), DeployMode::ArmyUnit) << "nor does a tile that has slid beneath the row";
    for (int drags = 0; drags < 3; ++drags)
        game.Drag(c_list, {-200, 0});
    game.Wait(1s);
    game.See("m_spriteArrowLeft");
    EXPECT_FALSE(game.Sees("m_spriteArrowRight"));

    field.Choose(DeployMode::Hero, 12);
    field.Tap({26, 31});
    field.Choose(DeployMode::ClanUnits);
    // One tap sends all three allies together, so with the hero four are in battle. The other hero
    // still waits, which is why one of the two tiles says 1x and the other 0x.
    field.Tap({26, 33});
    EXPECT_THAT(Tiles(game, c_list), testing::IsSupersetOf({"UnitClanIcon 0x", "knight 1x", "ranger 0x"}));
    game.See("m_labelInBattleAmount", "4"); // the hero and three allies
    game.Picture("end");

    // The army has a single fire spell. Its count is still 1 after the finger has aimed, moved to
    // the corner and lifted, so it was put back and not cast.
    field.Choose(DeployMode::ArmySpell, c_fire);
    field.Rest({30, 30}, 1.2s);
    game.stage.shot("aim");
    game.stage.move({60, 60});
    game.Step(2);
    game.stage.shot("put-back");
    field.Lift();
    EXPECT_EQ(Tiles(game, c_column).at(1), "Fire 1x*");
}

TEST(BattleHud, LootFliesToItsCounterAndStarsAppear)
{
    Driver game({.player = "largest", .java = true});
    // The battle is only staged here and started by hand below, because a ready Battlefield would
    // come after the opening scenes that are to be watched.
    Battlefield::Stage(game, "battle 1\ntype pvp\ntime 180000\nscore 21 14\nboost 10 25 0 0\n"
                             "building 3 1 29 29 3 3 3 400 1\nstore 1 10000 500\n"
                             "building 1 1 40 40 4 4 0 1000000 1\nstore 2 8000 500\n" +
                                 Units(c_fighter, 2, 1));
    Scenes().StartMission("1", false);
    game.Until([&] { return game.Sees("BattleGuiLayer") && game.Sees("WaitForBattleDialog"); });
    game.Back(); // means nothing below the cover
    game.See("BattleBoostProgress");
    auto& pane = game.See<BattleGuiParticipants>();
    // The counter is read before the bonus comes in. It starts at 8 000, and 25% more makes the 10
    // 000 that the store holds.
    const std::string base = game.Text("m_coinsHisLabel");
    const Vec2 iconPlace = game.See("m_spriteHisCoinsIcon").position();
    game.Wait(1s);
    game.stage.shot("boosts");
    game.Until([&] { return game.Sees("+25%"); }, 10s);
    game.Wait(0.7s);
    game.stage.shot("bonus");
    Battlefield field(game); // once the comparison has gone
    EXPECT_EQ(base, "8 000");
    // The icon moves during the bonus, if at all, and has to be back where it was.
    EXPECT_NEAR(game.See("m_spriteHisCoinsIcon").position().distance(iconPlace), 0, 0.1);
    EXPECT_EQ(game.Text("m_coinsHisLabel"), "10 000");
    EXPECT_EQ(game.Text("m_currentPvpMine") + "/" + game.Text("m_currentPvpHis"), "-14/14") << "as it stands";
    EXPECT_FALSE(game.Sees("m_sandMineNode"));

    // A flying coin is added to the pane as its last child, so a growing count tells that one has
    // started.
    const size_t parts = pane.childCount();
    field.Tap({27, 30}, 2);
    game.Until([&] { return pane.childCount() > parts; }, 10s);
    // The reference keeps the coin alive after it has left the pane, so that the place where it
    // ended can still be read. Having no parent means that it has arrived.
    const engine::RefPtr<engine::Node> coin = pane.children().back();
    EXPECT_LT(coin->position().distance(game.PlaceOf({30, 30})), 120);
    game.See("T_BUTTON_SURRENDER");
    game.Wait(0.5s);
    game.stage.shot("flight");
    game.Until([&] { return !coin->parent(); }, 1s);
    EXPECT_LT(coin->position().distance(screen::BoxOf(game.See("m_spriteMyCoinsIcon")).center()), 1);

    // One of the two buildings has fallen, which makes 50% and one star. Of the 21 points at stake
    // the star brings a third, 7. The castle stands, so its 8 000 food stays with the defender.
    game.Until([&] { return game.Sees("m_nodeStar1"); }, 20s);
    EXPECT_FALSE(game.Sees("m_nodeStar2"));
    EXPECT_EQ(game.Text("m_damageLabel"), "50%");
    EXPECT_EQ(game.Text("m_currentPvpMine"), "7");
    EXPECT_EQ(game.Text("m_coinsMineLabel") + "/" + game.Text("m_coinsHisLabel"), "10 000/0");
    EXPECT_EQ(game.Text("m_foodMineLabel") + "/" + game.Text("m_foodHisLabel"), "0/8 000");
    game.See("m_stopControl", "T_END_BATTLE");
    game.Wait(1s);
    game.Picture("one-star");
}

TEST(BattleHud, AMissionCountsItsRubiesAndABadLineShows)
{
    const auto prepare = [](server::Turn& turn) {
        // The first three missions are entered as played before the fourth is opened.
        turn.player.missions = {{"1", {3, 100, turn.now}}, {"2", {3, 100, turn.now}}, {"3", {3, 100, turn.now}}};
    };
    Driver game({.player = "largest", .prepare = prepare, .java = true});
    Battlefield field = Battlefield::Mission(game, "4");
    const auto rubies = [&] { return game.Text("m_labelMyRune") + "/" + game.Text("m_labelHisRune"); };
    EXPECT_EQ(rubies(), "0/10");
    EXPECT_FALSE(game.Sees("T_CONNECTION_BAD"));

    // Only the call that reports commands goes unanswered; the others work as before. The battle
    // has to go on in spite of it, and the line is reported as bad.
    game.server.FailNext(server::Fault::Silence, 1000, "battle_addCommands");
    field.Tap(field.OpenCell({5, 31}));
    game.Until([&] { return game.Sees("T_CONNECTION_BAD"); }, 30s);
    game.stage.shot("bad-line");
    EXPECT_TRUE(field.Battle().IsActive());

    field.Storm();
    field.FightToTheEnd();
    EXPECT_EQ(rubies(), "10/0");
    game.See("FinishBattleDialog", "m_button");
    game.Picture("rubies");
    field.GoHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(BattleHud, KeepsClearOfTheScreensCutOuts)
{
    Driver game({.player = "largest", .java = true, .screen = {2340, 1080}});
    utils::screen::GetOffset() = {90, 1080, 0, 40, 1080, 0, 30, 40, 1}; // this process plays nothing else
    // The castle has 50 where the lone one has 1000000, so that it falls quickly and the result
    // comes up.
    Battlefield field = Battlefield::Staged(game, "battle 1\ntype pvp\ntime 180000\nbuilding 1 1 29 29 4 4 0 50 1\n"
                                                  "store 1 500 500\n" +
                                                      Everything());
    game.Wait(1s);
    game.Picture("hud");
    // The cut-out takes 90 on the left and 40 on the right, so what is shown has to lie between 90
    // and 2300.
    for (const char* name : {"m_nameLabelMine", "m_spriteMyCoinsIcon", "m_button_OnSwitchArmy"})
        EXPECT_GE(screen::BoxOf(game.See(name)).minX(), 90) << name;
    EXPECT_GE(PlaceOfTile(game, c_column, 0).x, 90 + 46);
    for (const char* name : {"m_spriteHisCoinsIcon", "m_nodeStarsCounts", "m_nextNode"})
        EXPECT_LE(screen::BoxOf(game.See(name)).maxX(), 2340 - 40) << name;

    field.Tap({27, 30}, 3);
    field.FightToTheEnd();
    game.See("FinishBattleDialog", "m_button");
    game.Picture("result");
    // The tap falls at 60, within the strip of 90 that the HUD leaves free, and still closes the
    // result.
    game.stage.tap({60, 500});
    game.ComeHome();
}

TEST(BattleHud, AnOpponentIsSkippedAndTheNextLeftInPeace)
{
    Driver game({.player = "grown", .java = true});
    const server::Player before = game.Record();
    const Battlefield first = Battlefield::Pvp(game);
    const int cost = std::stoi(game.Text("m_nextCost"));
    game.Picture("scouting");

    // One refusal names an error and the other says nothing at all. Either way the waiting window
    // has to go, so that the next search can be started.
    for (const char* refusal : {R"({"errorCode":"BATTLE_USER_ONLINE"})", "{}"})
    {
        game.server.SetAnswer("battle_startPvp", refusal);
        game.Tap("T_NEXT_TARGET");
        game.Settle();
        game.SeeNo("WaitForBattleDialog");
    }
    game.server.SetAnswer("battle_startPvp", "");

    game.Tap("T_NEXT_TARGET");
    game.See("WaitForBattleDialog");
    // The window may close before the first battle is marked as finished, or after it, so either
    // ends the wait.
    game.Until([&] { return first.Battle().IsFinished() || !game.Sees("WaitForBattleDialog"); }, 10s);
    const Battlefield second(game);
    EXPECT_NE(second.Battle().GetInfo().battleId, first.Battle().GetInfo().battleId);
    EXPECT_FALSE(game.Sees("FinishBattleDialog"));

    game.Tap("T_END_BATTLE"); // nothing has happened yet: no question, no result
    game.ComeHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
    // The server has carried out the searches, too, whose answers say otherwise.
    EXPECT_EQ(game.Record().resources.at(1), before.resources.at(1) - 4 * cost);
    EXPECT_EQ(game.Record().pvpScore, before.pvpScore);
}

TEST(BattleHud, NobodyIsFoughtWhileAnotherOpponentIsSearched)
{
    Driver game({.player = "grown", .java = true});
    const Battlefield first = Battlefield::Pvp(game);
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("T_NEXT_TARGET");
    game.See("WaitForBattleDialog");
    // The back key must not close the window, and the first battle must not begin behind it during
    // the long wait, as one left alone otherwise does. The search goes on until the line is
    // healed.
    game.Back(); // what is searched is paid for
    game.Wait(31s);
    EXPECT_TRUE(game.Sees("WaitForBattleDialog"));
    EXPECT_FALSE(first.Battle().IsStarted());

    game.server.Heal();
    game.SeeNo("WaitForBattleDialog");
    const Battlefield second(game);
    EXPECT_NE(second.Battle().GetInfo().battleId, first.Battle().GetInfo().battleId);
}

TEST(BattleHud, TheBackKeyAsksBeforeWhatWasPaidIsGone)
{
    Driver game({.player = "grown", .java = true});
    const Battlefield field = Battlefield::Pvp(game);
    game.Back();
    game.See("T_TITLE_LEAVE_BATTLE");
    game.Picture("question");
    game.Tap("T_CANCEL_EDIT");
    game.Back();
    game.See("T_TITLE_LEAVE_BATTLE");
    // The question is left open until the battle begins by itself. The answer was meant for
    // leaving in peace, so it isn't taken as a surrender: a second question with another title has
    // to follow.
    game.Until([&] { return field.Battle().IsStarted(); }, 40s);
    game.Tap("T_YES");
    game.See("T_TITLE_SURRENDER"); // it has begun meanwhile
    game.Tap("T_YES");
    game.See("FinishBattleDialog", "T_OK");
    game.Back();
    game.ComeHome();

    Battlefield::Pvp(game);
    // Before the battle has begun, one answer is enough and leads home without a result.
    game.Back();
    game.Tap("T_YES");
    game.ComeHome();
    Battlefield::Pvp(game);
    game.Tap("m_stopControl"); // which asks nothing
    game.ComeHome();
}

TEST(BattleHud, ABattleThatComesDuringATransitionWaitsForItsEnd)
{
    Driver game({.player = "grown", .java = true});
    // The answer to the search comes in while the transition is still running. The battle has to
    // be kept until the transition ends, neither shown at once nor lost.
    ASSERT_TRUE(Scenes().StartBattle(true));
    Scenes().StartTransition();
    game.Settle();
    EXPECT_TRUE(game.IsHome());
    Scenes().EndTransition();
    const Battlefield field(game);
    game.Tap("T_END_BATTLE");
    game.ComeHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(BattleHud, AReplayIsOnlyWatched)
{
    Driver game({.player = "grown", .java = true, .screen = Driver::c_narrow});
    Battlefield field = Battlefield::Pvp(game);
    // Read again after the way home: the id finds the replay, and the defender's caption is
    // compared with its label.
    const BattleInfo& info = field.Battle().GetInfo();
    field.Storm();
    field.FightToTheEnd();
    field.GoHome();

    ASSERT_TRUE(Scenes().StartReplay(info.battleId));
    const Battlefield replay(game);
    // Damage above 0% shows that the replay really plays the fight and doesn't just stand at its
    // start.
    game.Until([&] { return game.Text("m_damageLabel") != "0%"; });
    game.Picture("replay");
    game.See("T_BATTLE_MODE_REPLAY");
    EXPECT_EQ(game.Text("m_nameLabelMine"), game.Record().caption);
    EXPECT_EQ(game.Text("m_nameLabelHis"), info.defender.villageCaption);
    EXPECT_FALSE(game.Sees("BattleGuiDeployItemsPane") || game.Sees("T_NEXT_TARGET"));
    game.Tap("T_END_REPLAY"); // no question, no result
    game.ComeHome();
}

TEST(BattleHud, TheWaitingWindowGoesWhenThereIsNoBattle)
{
    Driver game;
    ASSERT_TRUE(WaitForBattleDialog::ShowDialog());
    // Only one such window can be open, so a second call is refused.
    EXPECT_FALSE(WaitForBattleDialog::ShowDialog());
    game.Wait(3s);
    game.See("WaitForBattleDialog", "T_BATTLE_START");
    game.Picture("waiting");
    gc()->GetCantStartBattle().Call();
    game.SeeNo("WaitForBattleDialog");

    ASSERT_TRUE(WaitForBattleDialog::ShowDialog());
    // The signal comes before the window can act on it and must not be lost. The window is still
    // there after 0.9 s and gone by 1.5 s.
    gc()->GetCantStartBattle().Call(); // before it is on stage
    game.Wait(0.9s);
    EXPECT_TRUE(Dialogs().GetCurrentDialog()) << "it opens fully first";
    game.Wait(0.6s);
    EXPECT_FALSE(Dialogs().GetCurrentDialog());
}

TEST(BattleHud, AnAttackOnTheVillageShowsAtHome)
{
    // Each screen gets a game of its own, so nothing of the first attack is left for the second.
    for (const engine::Size& screen : {Driver::c_wide, Driver::c_narrow})
    {
        Driver game({.player = "grown", .screen = screen});
        game.server.Attack(game.PlayerId(), 130);
        game.Settle();
        game.See("OnlineAssaultInfoNode", game.Record(game.Record().attackerId).caption);
        game.Wait(1s);
        game.Picture("assault");
        // The attack lasts 130 s, and the label is met at 125 s, which reads 2 min 5 s. Skipping
        // 126 s goes just past the end.
        game.See("m_labelTimeLeft", "2 min 5 s");
        game.Skip(126s);
        game.SeeNo("OnlineAssaultInfoNode");
    }
}
