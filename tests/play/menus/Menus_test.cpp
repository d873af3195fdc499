#include "tests/play/menus/Menus.h"

#include "dialogs/vorlaith/menus/IGuiMenu.h"
#include "game_logic/controller/GuiSignals.h"

using namespace home_screen;
using testing::IsEmpty;

namespace
{
ON_BOTH_SCREENS(Menus);

TEST_P(Menus, EveryKindOfBuildingHasItsOwn)
{
    const auto prepare = [](server::Turn& turn) {
        turn.player.consumables.clear();
        turn.player.charges.clear();
        FirstOf(turn.player, c_trap).boosts.clear();
        FirstOf(turn.player, c_mine).volume = 5;
        Add(turn, c_present);
        Add(turn, c_lantern).completeConstructionTime = turn.now - 600'000;
    };
    Driver game({.player = "grown", .prepare = prepare, .screen = GetParam()});
    const std::pair<int, Lines> kinds[] = {
        {c_castle, {"T_UPGRADE", "T_CONSUMABLES_STORAGE"}},
        {c_mine, {"T_UPGRADE", "T_COLLECT"}},
        {c_store, {"T_UPGRADE"}},
        {c_barracks, {"T_UPGRADE", "T_ARMIES_BTN"}},
        {c_spellTower, {"T_UPGRADE", "T_ARMIES_BTN"}},
        {c_camp, {"T_UPGRADE", "T_EXTRA_ARMY_BTN", "T_ARMIES_BTN"}},
        {c_hut, {}},
        {c_laboratory, {"T_UPGRADE", "T_RESEARCH"}},
        {c_tower, {"T_UPGRADE"}},
        {c_wall, {"T_UPGRADE", "T_SELECT_ROW"}},
        {c_clanHall, {"T_UPGRADE", "T_MY_CLAN_ARMY", "T_ALLIANCES"}},
        {c_tavern, {"T_UPGRADE", "T_HEROES"}},
        {c_trap, {"T_UPGRADE", "T_MENU_RECHARGE_TRAP", "T_MENU_SHOW_TRAPS_OVERLAY"}},
        {c_jeweler, {"T_DIAMONDS_MENU"}},
        {c_arsenal, {"T_UPGRADE", "T_MENU_MANAGE_CHARGES", "T_MENU_CREATE_CHARGES", "T_MENU_SHOW_TRAPS_OVERLAY"}},
        {c_present, {"T_COLLECT"}},
        {c_lantern, {}},
    };
    for (auto [type, buttons] : kinds)
    {
        if (buttons.size() < 4 || GetParam() == Driver::c_wide) // else it gives way
            buttons.insert(buttons.begin(), "T_INFORMATION");
        Layer().SelectBuilding(nullptr);
        game.TapBuilding(type, type == c_wall ? 6 : 0); // the first are behind the castle's bubble
        game.Picture(std::to_string(type));
        EXPECT_EQ(Buttons(), buttons) << type;
    }
}

TEST_P(Menus, FinishAConstructionForRubies)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    Shop().UpgradeItem(c_theMine);
    const int64_t rubies = Held(0);
    game.TapBuilding(c_mine);
    game.Tap("T_BOOST");
    game.See("SpendDialog");
    game.Picture("question");
    game.Back();
    game.SeeNo("SpendDialog");
    EXPECT_EQ(Held(0), rubies);

    game.TapBuilding(c_mine);
    game.Tap("T_BOOST");
    game.Tap("SpendDialog", "m_button");
    game.SeeNo("OverlayProgress");
    const auto sparkles = [](int id) { return Layer().GetObjectView(id)->childByName("AccelerateAnimationAspect"); };
    game.Until([&] { return sparkles(c_theMine); }, 1s);
    EXPECT_FALSE(sparkles(c_theStore));
    EXPECT_EQ(OnMap(c_mine).GetLevel(), 2);
    EXPECT_EQ(Held(0), rubies - ShopController::TimeToStarmoney(115));
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // The question goes when the work ends by itself.
    Shop().UpgradeItem(c_theMine);
    game.TapBuilding(c_mine);
    game.Tap("T_BOOST");
    game.See("SpendDialog");
    game.Skip(901s);
    game.SeeNo("SpendDialog");
}

TEST(Menu, HasItsOwnButtonsAsSoonAsItsBuildingIsFinished)
{
    const std::pair<int, const char*> kinds[] = {{c_arsenal, "T_MENU_CREATE_CHARGES"}, {c_barracks, "T_ARMIES_BTN"}};
    Driver game("grown", [&](server::Turn& turn) {
        turn.player.resources[1] = turn.player.resources[2] = 1'000'000;
        int64_t end = turn.now;
        for (const auto& [type, button] : kinds)
        {
            server::Building& site = FirstOf(turn.player, type);
            site.completed = false;
            site.processingType = "build";
            site.startTime = turn.now;
            site.completeTime = end += 600;
        }
    });
    for (const auto& [type, button] : kinds)
    {
        game.TapBuilding(type);
        game.See("T_BOOST");
        EXPECT_FALSE(game.Sees(button));
        game.Skip(600s);
        game.See(button);
        game.Picture(std::to_string(type));
    }

    game.OnServer([](server::Turn& turn) { turn.player.resources.clear(); });
    ASSERT_TRUE(Shop().UpgradeItem(OnMap(c_laboratory).GetServerId(), true));
    game.Settle();
    EXPECT_TRUE(OnMap(c_laboratory).GetBuildingInfo().IsCompleted()) << "the server has refused it";
    game.See("T_RESEARCH");
}

TEST(Menu, OffersToFinishAgainAfterARefusal)
{
    Driver game("beginner", LayOut);
    Shop().UpgradeItem(c_theMine);
    game.Settle();
    game.OnServer([](server::Turn& turn) { turn.player.resources[0] = 0; });
    game.TapBuilding(c_mine);
    game.Tap("T_BOOST");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    EXPECT_EQ(OnMap(c_mine).GetLevel(), 1);

    game.Give({{0, 100}});
    game.TapBuilding(c_mine);
    game.Tap("T_BOOST");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    EXPECT_EQ(OnMap(c_mine).GetLevel(), 2);
}

TEST(Menu, TwoFingersClearARegionOnce)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.buildings.push_back({.id = 20, .typeId = c_grove, .level = 1, .x = 20, .y = 40});
    });
    const int64_t rubies = Held(0);
    game.TapBuilding(c_grove);
    game.Tap("T_CLEAR_REGION_FREE");
    game.Wait(1s);
    game.stage.down(screen::BoxOf(game.See("CleanDialog", "m_buttonClean")).center(), 0);
    game.stage.down(screen::BoxOf(game.See("CleanDialog", "m_buttonCleanInstant")).center(), 1);
    game.stage.up(0);
    game.stage.up(1);
    game.See("OverlayProgress");
    EXPECT_EQ(Held(0), rubies);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Menus, TurnARowOfWalls)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    game.TapBuilding(c_wall, 2);
    game.Tap("T_SELECT_ROW");
    game.Picture("row");
    EXPECT_EQ(Buttons(), (Lines{"T_SELECT_ROW2", "T_ROTATE"}));
    Sl::Get<GuiSignals>()->m_refreshPopupMenu.Call();
    game.Tap("T_ROTATE");
    game.Picture("turned");
    game.TapCell({38, 36});
    EXPECT_EQ(CellOf(game, c_firstWall).x, 30);
}

TEST_P(Menus, ClearARegion)
{
    const auto prepare = [](server::Turn& turn) {
        LayOut(turn);
        turn.player.resources[0] = 500;
        for (const int x : {20, 36})
            turn.player.buildings.push_back({.id = x, .typeId = c_grove, .level = 1, .x = x, .y = 40});
    };
    Driver game({.prepare = prepare, .screen = GetParam()});
    game.TapBuilding(c_thicket);
    game.Step(3);
    EXPECT_THAT(Buttons(), IsEmpty()) << "the castle is too low";

    game.TapBuilding(c_grove);
    game.Picture("menu");
    game.Tap("T_CLEAR_REGION_FREE");
    game.Picture("window");
    game.Tap("CleanDialog", "m_buttonClean");
    game.See("OverlayProgress");
    EXPECT_EQ(Held(2), 0);

    game.TapBuilding(c_grove);
    game.Picture("clearing");
    EXPECT_EQ(Buttons(), Lines{"T_INSTANT"});
    game.Tap("T_INSTANT");
    game.Picture("question");
    game.Tap("SpendDialog", "m_button");
    game.Until([] { return !gc()->GetHomeMap()->GetBuildingByServerId(20); });
    game.SeeNo("GuiMenuButton");
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // The other one goes while its window is open.
    game.TapBuilding(c_grove);
    game.Tap("T_CLEAR_REGION_FREE");
    game.See("CleanDialog");
    const int64_t rubies = Held(0);
    ChangeOnServer(game, [](auto& buildings) { buildings.pop_back(); });
    game.Tap("CleanDialog", "m_buttonCleanInstant");
    game.SeeNo("CleanDialog");
    EXPECT_EQ(Held(0), rubies);
}

TEST(Menu, ShowsTheChargesOfAllTraps)
{
    Driver game("grown");
    game.TapBuilding(c_arsenal);
    game.Tap("T_MENU_SHOW_TRAPS_OVERLAY");
    LookAt(game, c_trap);
    game.Picture("traps");
    game.See("BubbleEmpty");
    game.Tap("BubbleCharged201");
    game.See("T_BUILDING_21");
}

TEST_P(Menus, RuinsHaveNoneUntilTheyAreMended)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    ChangeOnServer(game, [](auto& buildings) { buildings[c_theTower - 1].hitpoints = 0; });
    game.TapBuilding(c_tower);
    game.Picture("ruins");
    EXPECT_THAT(Buttons(), IsEmpty());
    game.Until([] { return OnMap(c_tower).GetState() == ObjectState::Normal; });
    game.TapBuilding(c_tower);
    game.Picture("mended");
    EXPECT_EQ(Buttons(), (Lines{"T_INFORMATION", "T_UPGRADE"}));
}

TEST(Menu, OutlastsItsBuildingAndARecovery)
{
    Driver game("beginner", LayOut);
    const GameBuilding tower(OnMap(c_tower));
    const auto menu = GuiLayerMenus::CreatePtr(tower, gc()->GetHomeMap());
    server::Building kept;
    ChangeOnServer(game, [&](auto& buildings) { kept = buildings[3], buildings.erase(buildings.begin() + 3); });
    menu->Refresh();
    EXPECT_THAT(menu->GetMenuItems(), IsEmpty());
    ChangeOnServer(game, [&](auto& buildings) { buildings.push_back(kept); });
    menu->Refresh();
    EXPECT_EQ(menu->GetMenuItems().size(), 3u);

    Shop().UpgradeItem(c_theMine);
    for (const bool full : {false, true})
    {
        Layer().SelectBuilding(nullptr);
        game.TapBuilding(c_mine);
        game.See("T_BOOST");
        gc()->Recover(full);
        game.Step(3);
        game.ComeHome();
        game.See("OverlayProgress");
    }
    EXPECT_THAT(Buttons(), IsEmpty());
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
} // namespace
