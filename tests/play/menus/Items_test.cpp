#include "consumables/ConsumablesManager.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/gamelib/LibLocator.h"
#include "tests/play/menus/Menus.h"

#include "schemas/consumables_generated.h"

using namespace home_screen;
using Lib::Consumable::Effect;
using testing::IsEmpty;

namespace
{
void GiveItems(Driver& game, std::initializer_list<Effect> effects)
{
    game.OnServer([&](server::Turn& turn) {
        turn.player.consumables.clear();
        for (const Effect effect : effects)
        {
            for (const auto* type : *Lib::Loc::Get<Lib::Consumables>()->GetAllTypes())
            {
                if (type->effect() == effect)
                    turn.player.consumables.push_back(
                        {int(turn.player.consumables.size()) + 1, type->id(), turn.now + 999'999});
            }
        }
    });
    Consumables().RequestConsumablesList();
    game.Settle();
}

TEST(Menu, OffersTheItemThatSuitsTheMoment)
{
    Driver game("beginner", LayOut);
    GiveItems(game, {Effect::SkipAnything, Effect::SkipBuilding, Effect::FreeBuilding});
    Shop().UpgradeItem(c_theMine);
    game.TapBuilding(c_mine);
    game.Picture("site");
    game.Tap("T_SKIP_UPGRADE");
    game.Picture("question");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    game.TapBuilding(c_mine);
    game.See("T_FREE_UPGRADE");
    EXPECT_EQ(Buttons(), (Lines{"T_INFORMATION", "T_UPGRADE", "T_FREE_UPGRADE"}));
    EXPECT_FALSE(Consumables().HaveConsumable(Effect::SkipBuilding));
    EXPECT_TRUE(Consumables().HaveConsumable(Effect::SkipAnything));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Menu, FinishesForRubiesWhatTheServerHasRefusedForAnItem)
{
    Driver game("beginner", LayOut);
    GiveItems(game, {Effect::SkipBuilding});
    Shop().UpgradeItem(c_theMine);
    game.OnServer([](server::Turn& turn) { turn.player.consumables.clear(); });
    for (const auto& [button, level] : {std::pair{"T_SKIP_UPGRADE", 1}, {"T_BOOST", 2}})
    {
        game.TapBuilding(c_mine);
        game.Tap(button);
        game.Tap("SpendDialog", "m_button");
        game.Settle();
        EXPECT_EQ(OnMap(c_mine).GetLevel(), level);
    }
}

TEST(Menu, WithItemsStillFitsTheNarrowScreen)
{
    const auto prepare = [](server::Turn& turn) {
        FirstOf(turn.player, c_mine).volume = 5;
        FirstOf(turn.player, c_mine).level = FirstOf(turn.player, c_arsenal).level = 1;
    };
    Driver game({.player = "largest", .prepare = prepare, .screen = Driver::c_narrow});
    GiveItems(game, {Effect::FreeBuilding, Effect::MinesBoost});
    const std::pair<int, Lines> rows[] = {
        {c_mine, {"T_INFORMATION", "T_UPGRADE", "T_FREE_UPGRADE", "T_BOOST_PRODUCTION"}},
        {c_arsenal, {"T_UPGRADE", "T_FREE_UPGRADE", "T_MENU_MANAGE_CHARGES", "T_MENU_CREATE_CHARGES"}},
    };
    for (const auto& [type, buttons] : rows)
    {
        Layer().SelectBuilding(nullptr);
        game.TapBuilding(type);
        game.Step(3);
        const Heard refreshes(Sl::Get<GuiSignals>()->m_refreshPopupMenu);
        game.Picture(std::to_string(type));
        EXPECT_EQ(Buttons(), buttons);
        EXPECT_EQ(refreshes.count, 0) << "a hidden button doesn't have it refreshed over and over";
    }
}

TEST(Menu, BoostsTheMinesOnceAtATime)
{
    Driver game("beginner", LayOut);
    GiveItems(game, {Effect::MinesBoost, Effect::MinesBoost});
    game.Skip(60s);
    game.TapBuilding(c_mine);
    game.Tap("T_BOOST_PRODUCTION");
    game.Picture("question");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    game.TapBuilding(c_mine);
    game.Tap("T_BOOSTED");
    game.See("T_FARM_BOOSTED_ALREADY");
    game.Picture("boosted");
    const server::Player record = game.Record();
    ASSERT_EQ(record.consumables.size(), 1u);
    const auto shines = [](int id) { return Layer().GetObjectView(id)->childCount() > 1; };
    EXPECT_TRUE(shines(c_theMine));
    EXPECT_FALSE(shines(c_theStore));

    game.Skip(Driver::Seconds(gc()->GetTimeLeft(record.effects.at(0).endTimestamp)));
    game.Until([&] { return !shines(c_theMine); }, 3s);
    game.Tap("T_BOOST_PRODUCTION");
    game.See("SpendDialog");
}

TEST(Menu, FillsTheRoomThatTheStoresHaveWhenTheItemIsSpent)
{
    Driver game("beginner", LayOut);
    GiveItems(game, {Effect::FillGold, Effect::FillGold});
    game.TapBuilding(c_store);
    game.Tap("T_FILL_STORAGE");
    game.Picture("question");
    game.Give({{1, 500}});
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    EXPECT_EQ(Held(1), Buildings().GetMaxResource(1));
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.TapBuilding(c_store);
    game.Tap("T_FILL_STORAGE");
    game.See("T_STORAGE_FULL_ALREADY");
    game.Picture("full");
    game.Give({{1, -100}});
    game.Tap("T_FILL_STORAGE");
    game.See("SpendDialog", "100");
}
} // namespace
