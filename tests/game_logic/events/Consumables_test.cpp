#include "consumables/Consumable.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "server/rules/Rewards.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"

#include "schemas/consumables_generated.h"

namespace
{
using enum Lib::Consumable::Effect;

ConsumablesManager& Items()
{
    return *Sl::Get<ConsumablesManager>();
}

Driver::Change Holding(std::vector<Lib::Consumable::Effect> effects)
{
    return [effects](server::Turn& turn) {
        for (const auto effect : effects)
            server::AddConsumable(turn, int(effect) + 1);
    };
}

TEST(Consumables, AreSpentOnBothSides)
{
    Driver game("grown", Holding({FillGold, MinesBoost, FreeFortuneWheel, FreeUnitUpgrade, FreeAnything}));
    EXPECT_EQ(Consumable::GetConsumableTypeForResearch(ResearchType::Unit), FreeUnitUpgrade);
    EXPECT_EQ(Consumable::GetConsumableTypeForResearch(ResearchType::Spell), FreeAnything);
    EXPECT_FALSE(Consumable::HaveConsumableToFinishResearch(ResearchType::Unit));

    const int64_t gold = Held(c_resourceGold);
    const int fill = Items().GetConsumable(FillGold);
    EXPECT_TRUE(Items().UseConsumable(fill, 0, false));
    EXPECT_FALSE(Items().UseConsumable(fill, 0, false));
    EXPECT_SAME_RESOURCES(game);
    EXPECT_GT(Held(c_resourceGold), gold);

    Sl::Get<rpc::RouletteManager>()->CheckAndSpin(1, rpc::RouletteManager::SpinType::ConsumableSpin);
    SignalLog effects(Items().GetActiveEffectUpdateConnectable());
    Items().UseConsumable(Items().GetConsumable(MinesBoost), 0);
    EXPECT_TRUE(Items().IsConsumableEffectActive(MinesBoost));
    EXPECT_EQ(game.Record().consumables.size(), 2u);
    EXPECT_EQ(Items().GetAllConsumables().size(), 2u);

    game.Skip(4h + 2s);
    EXPECT_FALSE(Items().GetActiveEffects(MinesBoost));
    EXPECT_EQ(effects.Take(), (std::vector{MinesBoost, MinesBoost}));
    SignalLog gone(Items().GetUpdateConnectable());
    game.Skip(14 * 24h);
    EXPECT_EQ(gone.Take(), std::vector{-1});
    EXPECT_FALSE(Items().HaveConsumable(None));
}

TEST(Consumables, ARefusedSaleIsTakenBack)
{
    Driver game("grown", Holding({FillFood, FillFood}));
    const int64_t premium = Held(0);
    for (const bool isHeld : {true, false})
    {
        if (!isHeld)
            game.OnServer([](server::Turn& turn) { turn.player.consumables.clear(); });
        Items().SellConsumable(Items().GetConsumable(FillFood));
        Sl::Get<ResourceManager>()->AddStarMoney(30);
        game.Settle();
        EXPECT_EQ(Held(0), premium + 30) << isHeld;
    }
}

TEST(Consumables, DamagedListsAreReadAsFarAsTheyGo)
{
    Driver game;
    ExpectComplaint("unknown consumable type(99)");
    game.server.SetAnswer("consumables_list", R"([3,{"typeId":1},{"id":1,"typeId":99,"expire":9000000000},
        {"id":2,"typeId":1,"expire":9000000000},{"id":3,"typeId":1,"expire":5},{"id":4,"typeId":1,"expire":8000000000}])");
    game.server.SetAnswer("consumables_effects", R"([{},{"typeId":99}])");
    Items().RequestConsumablesList();
    Items().RequestActiveEffects();
    game.Settle();
    EXPECT_EQ(Items().GetConsumableAmount(FillGold), 2);
    EXPECT_EQ(Items().GetConsumable(FillGold), 4);
    EXPECT_FALSE(Items().UseConsumable(1, 0));
    EXPECT_FALSE(Items().UseConsumable(3, 0));
}
} // namespace
