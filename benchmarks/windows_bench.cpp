// What a player waits for when he opens one of the windows of every day, in frames of the large village. Each window is
// the first that its game opens, so no other has loaded a picture or drawn a letter for it.

#include "Bench.h"
#include "FreshProcess.h"
#include "LargeVillage.h"
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"
#include "dialogs/vorlaith/army/ArmyBoostConfirm.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "dialogs/vorlaith/research/ResearchDialog.h"
#include "dialogs/vorlaith/sales/ChestsDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleRewardCartDialog.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "dialogs/vorlaith/shop/BuyResourceDialog.h"
#include "dialogs/vorlaith/shop/Clovers.h"
#include "dialogs/vorlaith/shop/CompleteBuilderDialog.h"
#include "dialogs/vorlaith/shop/EventNeedResources.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/SpecialOfferDialog.h"
#include "dialogs/vorlaith/shop/SpendDialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/shop/ThanksDialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/BuildingManager.h"
#include "server/rules/Stock.h"
#include "tests/support/driver/Screen.h"

namespace
{
constexpr int c_archer = 2;
constexpr int c_lightning = 1;
constexpr int c_bomb = 21;
constexpr int c_bombCharge = 203;
constexpr size_t c_games = 5; // for the slowest window, against noise
constexpr int c_reopenings = 3;

struct Window
{
    const char* name;
    const char* content;                      // what must be in sight for the window to count as shown
    std::function<void(Driver&)> open;        // what the tap does
    std::function<void(Driver&)> before = {}; // each time, and not measured
    // False leaves the castle a level to gain, which its upgrade window needs.
    bool isCastleAtTop = true;
};

/// He has everything; a step back leaves him something to upgrade, to research and to collect.
void LeaveSomethingToDo(server::Turn& turn, bool isCastleAtTop)
{
    for (server::Building& building : turn.player.buildings)
    {
        const bool isCastle = building.typeId == BuildingTypes::c_castle;
        // Buildings at level 1 stay as they are, and so does the forge. The castle goes down a
        // level only if the window asks for that; a wall at level 10 becomes 9 in either case.
        if (building.level > 1 && building.typeId != BuildingTypes::c_forge && !(isCastle && isCastleAtTop))
            --building.level;
    }
    // A quarter of the gold and food remains, so that storehouses have room.
    for (const int resource : {c_resourceGold, c_resourceFood})
        turn.player.resources[resource] /= 4;
    --turn.player.unitLevels[c_archer];
    turn.player.offers["clover 3"].earnTime = turn.now;
    // The window of the reward cart is recognized by this amount.
    turn.player.cart = server::AmountsJson({{c_resourceGold, 250'000}, {c_resourceFood, 250'000}});
}

const GameBuilding* First(int typeId)
{
    // Goes from the type to the id of a building and from there to the building. Callers use the
    // result without a check, so the village must have one of that type.
    return FindHomeBuilding(Buildings().GetBuildingServerId(typeId));
}

template <class Function, class... Args>
auto Call(Function show, Args... arguments)
{
    // The arguments are copied into the function, since it runs long after the table of windows
    // was built. A function pointer carries no default arguments, so each use has to name them
    // all.
    return [=](Driver&) { show(arguments...); };
}

auto ShopAt(ShopTab tab)
{
    return Call(Shop2Dialog::ShowShopDialog, "bench", tab, -1);
}

auto Upgrade(int typeId)
{
    // The building is looked up when the window opens. While the table is being built there is no
    // village to search yet.
    return [=](Driver&) { UpgradeDialog::ShowUpgradeDialog(First(typeId), DialogAction::None); };
}

auto Info(int typeId)
{
    return [=](Driver&) { InfoGameObjectDialog::ShowBuildingInfo(First(typeId), true); };
}

void ShowShortfall(Driver&)
{
    BuyResourceDialog::ShowDialog([] {}, {{c_resourceGold, 5000}},
                                  WantedContentPacker::Create(WantedActionType::ResearchUnit, 1, 1));
}

void ShowSpending(Driver&)
{
    // This question has no ready call to show it, so it's put together here and pushed by hand:
    // text, background, one button with a price.
    SpendDialog* question = SpendDialog::Create(tr("T_TITLE_FINISH_BUILDING"), tr("T_CONFIRM_FINISH_BUILDING"));
    question->ShowBackground(true);
    question->AddButton({{c_resourceStarMoney, 25}}, [] {});
    Dialogs().PushDialog(question);
}

void PressHammer(Driver& game)
{
    // If the selector is still in sight from an earlier opening, the hammer is tapped first.
    if (game.Sees("BuildingUpgradeSelector"))
        game.stage.tap(game.See("m_buttonHammer"));
    // Only presses and holds. Letting go is the measured part, so the entry in the table does no
    // more than lift the finger.
    game.stage.down(screen::BoxOf(game.See("m_buttonHammer")).center());
    game.Step();
}

void BusyABuilder(Driver& game)
{
    // Runs before each opening, but the upgrade is ordered only once: from then on the game has
    // sent it.
    if (game.Sent("upgradeBuilding").empty())
        Shop().UpgradeItem(First(BuildingTypes::c_barracks)->GetServerId());
    game.Settle();
}

// Nothing here runs yet: the entries only keep functions, which Open calls within a game. An entry
// without a third function needs no preparation; castle_upgrade passes an empty one to get at the
// flag behind it.
const Window c_windows[] = {
    {"shop", "T_SHOP_CATALOG_ITEM_3", ShopAt(ShopTab::Main)},
    {"resources", "M_GOLD_FILL_1", ShopAt(ShopTab::Resources)},
    {"economy", "T_BUILDING_2", ShopAt(ShopTab::Economy)},
    {"decor", "T_BUILDING_62", ShopAt(ShopTab::Decor)},
    {"army_buildings", "T_BUILDING_6", ShopAt(ShopTab::Army)},
    {"defence", "T_BUILDING_10", ShopAt(ShopTab::Defence)},
    {"shields", "T_SHIELD_SHOP_1DAY", ShopAt(ShopTab::Shields)},
    {"pearls", "T_PEARL_CHEST_TITLE_1", [](Driver&) { Shop2Dialog::ShowPerlShopDialog("bench"); }},
    {"rubies", "99.99", Call(StarmoneyShop2::ShowDialog, false)},
    {"thanks", "550", Call(ThanksDialog::ShowDialog, "ruby_2", 550)},
    {"wait_for_rubies", "Get help", Call(WaitRubiesDialog::ShowDialog)},
    {"bonus", "+30%", Call(BonusDialog::ShowDialog)},
    {"special_offers", "Try Puzzle Harbour", Call(SpecialOfferDialog::Show)},
    {"sale", "T_RUBIES_SALE", Call(SaleDialog::ShowDialog)}, // its prices wait for the entrance
    {"bundle", "5 guards", Call(SaleBundleDialog::ShowBundleDialog, 2, "bench")},
    {"big_bundle", "2 000 rubies", Call(SaleBundleDialog::ShowBigBundleDialog, "harvest", "bench")},
    {"reward_cart", "250 000", Call(SaleBundleRewardCartDialog::ShowDialog)},
    {"chests", "T_BOX_CLOSE", Call(ChestsDialog::ShowDialog, CloverKind::NewbieBilling, ChestsDialog::Mode::Standing)},
    {"shortfall", "T_BUY_RESOURCES_HEADER", ShowShortfall},
    {"event_shortfall", "5 000", Call(EventNeedResources::Show, CostPair{c_resourceGold, 5000})},
    {"spending", "T_CONFIRM_FINISH_BUILDING", ShowSpending},
    {"busy_builders", "T_BUILDER_WILL_BE_FREE",
     Call(
         CompleteBuilderDialog::Show, [] {}, [] {}, BuildingTypes::c_wall),
     BusyABuilder},
    {"builders_list", "T_BUILDING_2", [](Driver& game) { game.stage.up(); }, PressHammer},
    {"castle_upgrade", "T_UPGRADE_UNLOCKS", Upgrade(BuildingTypes::c_castle), {}, false},
    {"wall_upgrade", "T_UPGRADE_AMOUNT_ONE", Upgrade(BuildingTypes::c_wall)},
    {"castle_info", "T_CAPACITY_PROGRESS_1", Info(BuildingTypes::c_castle)},
    {"trap_info", "T_RANGE_PROGRESS", Info(c_bomb)},
    {"charge_info", "A charge for your Bomb.", Call(InfoGameObjectDialog::ShowTrapChargeInfo, c_bombCharge)},
    {"unit_info", "T_HEALTH_PROGRESS",
     [](Driver&) { InfoGameObjectDialog::ShowUnitInfo(c_archer, 1, false, true, false); }},
    {"spell_info", "T_ATTACK_POWER_PROGRESS",
     [](Driver&) { InfoGameObjectDialog::ShowSpellInfo(c_lightning, 1, false, true, false); }},
    {"forge", "T_MAX_LEVEL", [](Driver&) { ForgeDialog::ShowDialog(First(BuildingTypes::c_forge)); }},
    {"research", "T_HEALTH_PROGRESS",
     [](Driver&) { ResearchDialog::ShowDialog(First(BuildingTypes::c_forge), c_archer, ResearchType::Unit); }},
    {"army", "T_ARMY_UNITS", Call(ArmyControlDialog::Show, "bench")},
    {"extra_units", "T_CLAN_UNITS", Call(ArmyAdditionalUnitsDialog::Show)},
    {"army_boost", "Train faster", Call(ArmyBoostConfirm::Show)},
};

double CostOf(const std::function<void()>& work)
{
    // The thread's own CPU time leaves out waiting and the work of other threads.
    const double start = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
    work();
    return CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - start;
}

/// This thread's CPU seconds from the tap to the end of the frame that follows, which must show the content.
double Open(LargeVillage& village, const Window& window)
{
    Driver& game = village.game;
    // Outside the measurement, which begins with the tap itself.
    if (window.before)
        window.before(game);
    // Opening and the next frame count together, as work that a dialog puts off until it is drawn
    // would escape otherwise.
    const double used = CostOf([&] {
        window.open(game);
        village.Frame();
    });
    // A window that needs more than one frame to show its content fails here, and so can't pass
    // for a quick one.
    if (!game.Sees(window.content))
        game.Fail(std::string("The first frame of ") + window.name + " lacks " + window.content);

    // The time is already taken. The frame after closing lets the village settle without the
    // dialog, so that the next opening starts from the same state.
    Dialogs().CloseAllDialogs();
    village.Frame();
    return used;
}

/// In frames of the village.
struct Figures
{
    double first = 0;
    // Starts far above any real figure, so that the first reopening replaces it.
    double again = 1e30;
};

Figures Measure(const Window& window)
{
    LargeVillage village([&](server::Turn& turn) { LeaveSomethingToDo(turn, window.isCastleAtTop); });
    // Content that is in sight without the window would make the check in Open pass for nothing.
    if (village.game.Sees(window.content))
        village.game.Fail(std::string("The village itself shows ") + window.content);
    // The unit for both figures, taken before any window opens. An opening of 0.04 s with frames
    // of 0.005 s counts as 8.
    const double frame = CostOfFrame([&] { village.Frame(); }, 15, 4); // he looks at it for a second
    // Sets only the first figure; the other keeps its large starting value. This must be the first
    // opening in the process, as later ones find things loaded.
    Figures figures{Open(village, window) / frame};
    // The least of three reopenings counts, while the first opening can't be repeated in this
    // process; for that, Series plays more games.
    for (int i = 0; i < c_reopenings; ++i)
        figures.again = std::min(figures.again, Open(village, window) / frame);
    std::fprintf(stderr, "window %s: %.1f frames of %.2f ms, %.1f when opened again\n", window.name, figures.first,
                 frame * 1000, figures.again);
    return figures;
}

/// The figures of one window in several games.
struct Series
{
    const Window* window;
    std::vector<Figures> games = {};

    void Play()
    {
        // Adds one game, with a first opening and its reopenings. Measure must not run in this
        // process, or later windows would profit from what it loaded.
        games.push_back(InFreshProcess([this] { return Measure(*window); }));
    }

    double Median(double Figures::*figure) const
    {
        // Sorts a copy, so the games stay in the order played. The pointer to a member chooses the
        // figure.
        std::vector<Figures> sorted = games;
        std::ranges::sort(sorted, {}, figure);
        // Needs at least one game. With an even number it takes the upper of the two in the
        // middle: of 6 and 9 it gives 9, so one good game doesn't clear a slow window.
        return sorted[sorted.size() / 2].*figure;
    }
};

/// Each window gets one game, and whichever seems the slowest gets more.
double Slowest(double Figures::*figure)
{
    // Static, so the first game of each window is played once and serves both figures. Games added
    // for one figure stay for the other.
    static std::vector<Series> all = [] {
        const char* wanted = std::getenv("QZK_WINDOW");
        std::vector<Series> each;
        for (const Window& window : c_windows)
            if (!wanted || window.name == std::string_view(wanted))
                each.emplace_back(Series{&window}).Play();
        // A name that matches no window ends here; the search for the largest below needs at least
        // one series.
        if (each.empty())
            throw std::runtime_error("There is no such window");
        return each;
    }();
    for (;;)
    {
        // The leader may change with each game. A window at 9 that then gets 6 still stands at 9;
        // after a third game with 6.5 it stands at 6.5, and one at 7 takes its place and is played
        // next.
        Series& slowest = *std::ranges::max_element(all, {}, [&](const Series& each) { return each.Median(figure); });
        // Ends when the leader has its five games. Every other turn adds a game to a window with
        // fewer, so the loop can't go on for ever.
        if (slowest.games.size() >= c_games)
            return slowest.Median(figure);
        slowest.Play();
    }
}
} // namespace

/// The error stream tells of each window; QZK_WINDOW=shop measures that one alone.
int main(int argc, char** argv)
{
    return BenchMain(argc, argv,
                     {{"window_slowest", "x_frame", [] { return Slowest(&Figures::first); }, 8},
                      {"window_reopened", "x_frame", [] { return Slowest(&Figures::again); }}});
}
