/*
 * Checks that single-use items do the same in the game and on its server. Each test puts items or
 * canned answers on the server, uses them through the consumables manager or the feature that
 * accepts them, and compares both sides. The game books a use at once, so several tests look at
 * what happens when an answer is late or says no. Items are used by id, which GetConsumable finds
 * for an effect.
 */
#include "consumables/Consumable.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/BuildingManager.h"
#include "server/rules/Rewards.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Books.h"

#include "schemas/consumables_generated.h"

#include <gmock/gmock.h>

namespace
{
using enum Lib::Consumable::Effect;

Driver::Change Holding(std::vector<Lib::Consumable::Effect> effects)
{
    // Captures a copy, as the change runs later, when the Driver sets up its player. The server's
    // type ids start one above the effects: FillGold is type 1.
    return [effects](server::Turn& turn) {
        for (const auto effect : effects)
            server::AddConsumable(turn, int(effect) + 1);
    };
}

TEST(Consumables, AreSpentOnBothSides)
{
    Driver game("grown", Holding({FillGold, MinesBoost, FreeFortuneWheel, FreeUnitUpgrade, FreeAnything}));
    // The item made for the purpose goes before the one for anything. No item for spells is held,
    // so there the general one steps in.
    EXPECT_EQ(Consumable::GetConsumableTypeForResearch(ResearchType::Unit), FreeUnitUpgrade);
    EXPECT_EQ(Consumable::GetConsumableTypeForResearch(ResearchType::Spell), FreeAnything);
    // An item that pays for research doesn't finish it; that takes one of the Skip kind.
    EXPECT_FALSE(Consumable::HaveConsumableToFinishResearch(ResearchType::Unit));

    const int64_t gold = Held(c_resourceGold);
    const int fill = Consumables().GetConsumable(FillGold);
    EXPECT_TRUE(Consumables().UseConsumable(fill, 0, false));
    // The id was looked up before the first use, so this is the same item again and the game must
    // know that it is gone.
    EXPECT_FALSE(Consumables().UseConsumable(fill, 0, false));
    EXPECT_SAME_RESOURCES(game);
    EXPECT_GT(Held(c_resourceGold), gold);

    Roulette().CheckAndSpin(1, rpc::RouletteManager::SpinType::ConsumableSpin);
    SignalLog effects(Consumables().GetActiveEffectUpdateConnectable());
    Consumables().UseConsumable(Consumables().GetConsumable(MinesBoost), 0);
    EXPECT_TRUE(Consumables().IsConsumableEffectActive(MinesBoost));
    // Of five items the gold, the spin and the boost are used, which leaves FreeUnitUpgrade and
    // FreeAnything.
    EXPECT_EQ(game.Record().consumables.size(), 2u);
    EXPECT_EQ(Consumables().GetAllConsumables().size(), 2u);

    game.Skip(4h + 2s);
    EXPECT_FALSE(Consumables().GetActiveEffects(MinesBoost));
    // The effect is reported twice, once when it begins and once when it has run out.
    EXPECT_EQ(effects.Take(), (std::vector{MinesBoost, MinesBoost}));
    SignalLog gone(Consumables().GetUpdateConnectable());
    // Both leftover items expire in these two weeks. That gives a single signal, with -1 where an
    // effect would stand.
    game.Skip(14 * 24h);
    EXPECT_EQ(gone.Take(), std::vector{-1});
    EXPECT_FALSE(Consumables().HaveConsumable(None));
}

TEST(Consumables, AnOlderListBringsNothingBack)
{
    Driver game("grown", Holding({MinesBoost}));
    Consumables().RequestConsumablesList();
    Consumables().RequestActiveEffects();
    // This frame sends the questions, so their answers describe the time before the boost was
    // used. When they arrive they must neither return the item nor end its effect, whichever of
    // the next frames that is.
    game.Step(); // the questions have left
    Consumables().UseConsumable(Consumables().GetConsumable(MinesBoost), 0);
    for (int frame = 0; frame < 5; ++frame, game.Step())
    {
        EXPECT_TRUE(Consumables().IsConsumableEffectActive(MinesBoost)) << frame;
        EXPECT_FALSE(Consumables().HaveConsumable(MinesBoost)) << frame;
    }
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

TEST(Consumables, ARefusedSaleIsTakenBack)
{
    // Two items, one for each round: the first sale is accepted, the second is of an item that
    // only the game still has.
    Driver game("grown", Holding({FillFood, FillFood}));
    const int64_t premium = Held(0);
    for (const bool isHeld : {true, false})
    {
        if (!isHeld)
            game.OnServer([](server::Turn& turn) { turn.player.consumables.clear(); });
        Consumables().SellConsumable(Consumables().GetConsumable(FillFood));
        // The game books the 30 itself, beside the request. The first 30 stand and the second are
        // taken back with the refusal, so both rounds end at premium + 30.
        Resources().AddStarMoney(30);
        game.Settle();
        EXPECT_EQ(Held(0), premium + 30) << isHeld;
    }
}

TEST(Consumables, DamagedListsAreReadAsFarAsTheyGo)
{
    Driver game;
    ExpectComplaint("unknown consumable type(99)");
    // Of these entries, the number, the one without an id, the unknown type 99 and the one that
    // expired at 5 fall away. Ids 2 and 4 remain.
    game.server.SetAnswer("consumables_list", R"([3,{"typeId":1},{"id":1,"typeId":99,"expire":9000000000},
        {"id":2,"typeId":1,"expire":9000000000},{"id":3,"typeId":1,"expire":5},{"id":4,"typeId":1,"expire":8000000000}])");
    game.server.SetAnswer("consumables_effects", R"([{},{"typeId":99}])");
    Consumables().RequestConsumablesList();
    Consumables().RequestActiveEffects();
    game.Settle();
    EXPECT_EQ(Consumables().GetConsumableAmount(FillGold), 2);
    // Of two alike, the one that expires sooner is used first: 8,000,000,000 comes before
    // 9,000,000,000.
    EXPECT_EQ(Consumables().GetConsumable(FillGold), 4);
    EXPECT_FALSE(Consumables().UseConsumable(1, 0));
    EXPECT_FALSE(Consumables().UseConsumable(3, 0));
}

TEST(Consumables, PayForAndEndOnlyTheWorkThatTheyAreMadeFor)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.resources[c_gold] = 200'000;
        // The change that Holding returns is applied at once, so that it can be joined with the
        // others.
        Holding({FreeUnitUpgrade, FreeSpellUpgrade, SkipUnitUpgrade, SkipSpellUpgrade})(turn);
    });
    ResearchManager& research = *Sl::Get<ResearchManager>();
    const int laboratory = Buildings().GetBuildingServerId(c_laboratory);
    const int tower = Buildings().GetBuildingServerId(c_spellTower);
    research.StartUnitResearch(laboratory, c_fighter, 2, Consumables().GetConsumable(FreeUnitUpgrade));
    research.StartSpellResearch(tower, c_lightning, 2, Consumables().GetConsumable(FreeSpellUpgrade));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
    // The gold is untouched, so the items have paid for both kinds of research in full.
    EXPECT_EQ(Held(c_gold), 200'000);
    EXPECT_EQ(Units().GetLevel(c_fighter), 2);
    EXPECT_EQ(Spells().GetSpellLevel(c_lightning), 2);

    research.StartUnitResearch(laboratory, c_archer, 2, 0);
    // The laboratory is busy with a unit, so the item for spells is refused and the research goes
    // on.
    Consumables().UseConsumable(Consumables().GetConsumable(SkipSpellUpgrade), laboratory);
    game.Settle();
    EXPECT_GT(research.GetTimeLeft(laboratory), 0);
    EXPECT_TRUE(Consumables().HaveConsumable(SkipSpellUpgrade)) << "a refused item comes back";
    Consumables().UseConsumable(Consumables().GetConsumable(SkipUnitUpgrade), laboratory);
    // Two Free items and SkipUnitUpgrade are spent; the refused SkipSpellUpgrade is the one left.
    EXPECT_EQ(game.Record().consumables.size(), 1u);
    EXPECT_EQ(Units().GetLevel(c_archer), 2);
    EXPECT_FALSE(research.GetResearchInfo(laboratory));
}

TEST(Consumables, BoostTheTrainingOnceAtATime)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        Holding({ArmyBoost, ArmyBoost})(turn);
    });
    ArmyManager& armies = Armies();
    const int64_t premium = Held(c_premium);
    for (int i = 0; i < 3; ++i)
        armies.Enqueue(1, c_guard, false, false);
    EXPECT_EQ(armies.BuyBoost(Consumables().GetConsumable(ArmyBoost)), ArmyManager::Status::Ok);
    // A boost is already running, so the second item must be kept rather than wasted.
    EXPECT_EQ(armies.BuyBoost(Consumables().GetConsumable(ArmyBoost)), ArmyManager::Status::NothingToDo);
    game.Skip(200s); // unboosted, one would be ready
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
    // All three guards are ready in a time in which, without the boost, only the first would be.
    EXPECT_EQ(game.Record().armies[0].units.items.at(0).ready, 3);
    EXPECT_EQ(game.Record().consumables.size(), 1u);
    EXPECT_EQ(Held(c_premium), premium);
}
} // namespace
