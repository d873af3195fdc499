#include "consumables/ConsumableUse.h"
#include "consumables/ConsumablesManager.h"
#include "consumables/ConsumablesStorageDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/army/ArmyManager.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/Holdings.h"

using namespace home_screen;
using testing::IsEmpty;

namespace
{
ON_BOTH_SCREENS(Consumables);

constexpr int c_day = 86400;

/// One item of each type, each older than the one before.
void GiveItems(server::Turn& turn)
{
    turn.player.consumables.clear();
    for (int typeId = 1; typeId <= 14; ++typeId)
        turn.player.consumables.push_back({typeId, typeId, turn.now + 7 * c_day - typeId * c_day / 3});
}

void OpenStorage(Driver& game)
{
    Layer().SelectBuilding(nullptr);
    game.TapBuilding(c_castle);
    game.Tap("T_CONSUMABLES_STORAGE");
    game.See("ConsumablesStorageDialog");
}

void OpenItem(Driver& game, int id)
{
    OpenStorage(game);
    game.Wait(0.5s);
    const auto& table = dynamic_cast<engine::TableView&>(game.See("ConsumablesStorageDialog", "m_tableView"));
    for (const auto& [index, cell] : table.shownCells())
    {
        for (auto* place : dynamic_cast<ConsumablesStorageRow&>(*cell->children().front()).GetItems())
        {
            if (place->GetConsumableId() == id)
                game.stage.tap(screen::BoxOf(*place).center());
        }
    }
    game.See("ConsumableInfoDialog");
}

TEST(ConsumablesStorage, TheGaugeOfAnItemWithoutALifetimeStaysAtItsStart)
{
    Driver game("grown", GiveItems);
    OpenStorage(game);
    auto& place = *screen::FirstOf<ConsumablesStorageItem>(&game.See("ConsumablesStorageDialog"));
    const auto& gauge = *screen::FirstOf<RSX::StateNode>(&place);
    ASSERT_GT(gauge.GetState(), 0);
    place.cleanup(); // as the table does before it uses a row again
    place.SetConsumable({.id = 1, .typeId = 999, .expire = gc()->GetTime(0)});
    game.Wait(1s);
    EXPECT_EQ(gauge.GetState(), 0);
}

TEST_P(Consumables, AreUsedAndSold)
{
    Driver game({.player = "grown", .prepare = GiveItems, .screen = GetParam()});
    OpenStorage(game);
    game.Picture("storage");
    game.Back();

    OpenItem(game, 1);
    game.Picture("info");
    game.Tap("m_button_OnUse");
    game.See("SpendDialog");
    game.Back();
    game.Tap("m_button_OnUse");
    game.Picture("question");
    game.Tap("SpendDialog", "m_button");
    game.SeeNo("ConsumablesStorageDialog");
    EXPECT_EQ(Consumable::GetRoomFor(1), 0);

    const int64_t rubies = Held(0);
    OpenItem(game, 13);
    EXPECT_FALSE(game.Sees("m_button_OnUse"));
    game.Picture("only-sell");
    game.Tap("m_button_OnSell");
    game.See("ConsumableSellDialog", "90");
    game.Picture("sell");
    game.Tap("ConsumableSellDialog", "m_button_OnSell");
    game.SeeNo("ConsumablesStorageDialog");
    EXPECT_EQ(Held(0), rubies + 90);

    for (const int boost : {4, 5})
    {
        OpenItem(game, boost);
        game.Tap("m_button_OnUse");
        game.Tap("SpendDialog", "m_button");
        game.SeeNo("ConsumablesStorageDialog");
    }
    EXPECT_GT(Armies().GetBoostTimeLeft(), 0);
    EXPECT_EQ(game.Record().effects.size(), 1u);
    EXPECT_EQ(game.Record().consumables.size(), 10u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(AnItem, IsRefusedForFullStoresAndTakesItsQuestionAlongWhenItSpoils)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.consumables = {{1, 1, turn.now + 600}}; });
    game.Give({{1, Consumable::GetRoomFor(1)}});
    OpenItem(game, 1);
    game.Tap("m_button_OnUse");
    game.See("T_STORAGE_FULL_ALREADY");
    game.Picture("full");
    EXPECT_FALSE(game.Sees("SpendDialog"));

    game.Give({{1, -5}});
    game.Tap("m_button_OnUse");
    game.See("SpendDialog");
    game.Skip(601s);
    game.SeeNo("SpendDialog");
    EXPECT_FALSE(game.Sees("ConsumableInfoDialog"));
    EXPECT_THAT(game.Sent("consumables_use"), IsEmpty());
    game.See("T_CONSUMABLES_STORAGE_EMPTY");
    game.Picture("empty");
    game.Tap("T_CONSUMABLES_EMPTY_BUTTON");
    game.Wait(2s);
    game.Picture("shop");
    game.Tap("Builder's chest", "m_button_OnInfo");
    game.See("TopEventGiftsCarousel", "T_CONSUMABLE_6");
    game.Picture("contents");
    game.Back();
    game.SeeNo("TopEventGiftsCarousel");
    game.Tap("Shop2PagePearl", "Builder's chest");
    game.Picture("question");
    game.Tap("SpendDialog", "m_button");
    game.See("PearlShopRewardDialog");
    game.Back();
    game.Wait(2s);
    game.Picture("bought");
    game.Tap("T_COLLECT");
    game.See("Builder's chest", "T_PURCHASED");
    game.Wait(1s);
    game.Picture("sold-out");
    ASSERT_EQ(game.Record().consumables.size(), 1u);
    EXPECT_EQ(game.Record().consumables.front().typeId, 6);
}

TEST(Tickets, LeadToTheWheel)
{
    Driver game("grown", GiveItems);
    OpenItem(game, 14);
    game.Tap("m_button_OnUse");
    game.See("RouletteDialog", "m_mineConsumablesAmount");
    EXPECT_FALSE(game.Sees("ConsumableInfoDialog"));
    EXPECT_EQ(game.Record().consumables.size(), 14u) << "only a spin spends it";
}
} // namespace
