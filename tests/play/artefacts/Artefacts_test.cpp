#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/treasures/ArtefactFilterDataSource.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "dialogs/vorlaith/widgets/ItemTable.h"
#include "engine/files/Store.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/Holdings.h"

namespace
{
ON_BOTH_SCREENS(ArtefactPage);

constexpr int c_runes = 199;
constexpr int c_whetstone = 1, c_grindstone = 11;

Driver::Change Owning(std::set<int> artefacts, int64_t runes)
{
    return [=](server::Turn& turn) {
        turn.player.artefacts.clear();
        for (const int id : artefacts)
            turn.player.artefacts[id] = 1;
        turn.player.resources = {{c_rubies, 50}, {c_runes, runes}};
    };
}

void OpenPage(Driver& game)
{
    RelicsMainDialog::ShowDialog("relics", false);
    game.Tap("RelicsMainDialog", "T_ARTIFACTS");
    game.See("ArtefactFilterTab");
}

TEST_P(ArtefactPage, FiltersSortsAndMakesOne)
{
    Driver game({.player = "grown", .prepare = Owning({c_whetstone}, 2000), .screen = GetParam()});
    OpenPage(game);
    game.See("ArtefactFilterTab", "1/25");
    game.Picture("all");

    game.Tap("m_artefactMenuItemSelected");
    game.Wait(0.5s);
    game.Picture("menu");
    game.Tap("m_artefactMenuItemAttack", "m_button_OnMenu");
    game.See("ArtefactFilterTab", "1/3");
    game.SeeNo("ArtefactFilterTab", "T_ARTEFACT_CATEGORY_TITLE_18");
    game.Tap("m_checkItem10", "m_button_OnButton");
    game.SeeNo("ArtefactFilterTab", "2 600");
    game.Picture("filtered");

    game.Tap("ArtefactFilterItem", "1 500");
    game.See("ArtefactCreateDialog", "Iron cog");
    game.Picture("create");
    game.DoubleTap("ArtefactCreateDialog", "m_button_OnBuy");
    game.SeeNo("ArtefactCreateDialog");
    game.Wait(0.5s);
    game.Picture("flying");
    game.Wait(1.5s);
    game.See("ArtefactFilterTab", "2/3");
    EXPECT_EQ(game.Sent("artefactCreate").size(), 1u);
    EXPECT_EQ(game.Record().artefacts[c_grindstone], 1);

    game.Tap("ArtefactFilterItem", "m_nodeForIcon");
    game.See("ArtefactInfoDialog", "Iron cog");
    game.Picture("info");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(ArtefactPage, SellsTheRunesThatAreLeft)
{
    std::set<int> all;
    for (int id = 1; id <= 4; ++id)
        all.insert(id);
    for (int id = 11; id <= 31; ++id)
        all.insert(id);
    Driver game({.player = "grown", .prepare = Owning(all, 255), .screen = GetParam()});
    OpenPage(game);
    EXPECT_FALSE(game.Sees("m_checkItemActive"));
    game.Picture("all owned");
    game.Tap("ArtefactFilterTab", "m_button_OnSell");
    game.Picture("sale");
    game.DoubleTap("ArtefactRunesSaleDialog", "m_button_OnSell");
    game.SeeNo("RelicsMainDialog");
    EXPECT_EQ(Held(c_rubies), 50 + 26);
    EXPECT_EQ(Held(c_runes), 0);
    EXPECT_EQ(game.Sent("convertRunesToStarmoney").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArtefactChoice, OutlastsTheGameAndSaysWhenNothingFits)
{
    const TemporaryFolder device;
    {
        Driver game({.player = "grown", .prepare = Owning({}, 0), .device = device.path()});
        OpenPage(game);
        game.Tap("m_artefactMenuItemSelected");
        EXPECT_FALSE(game.Sees("m_artefactMenuItemEco")) << "no artefact is of that kind";
        game.Picture("categories");
        game.Tap("m_artefactMenuItemSand", "m_button_OnMenu");
        game.Tap("m_checkItemActive", "m_button_OnButton");
        game.See("T_ARTEFACTS_NONE_FOUND");
        game.Wait(0.3s);
        game.Picture("nothing");
        game.Tap("m_checkItem5", "m_button_OnButton");
        game.Tap("m_checkItem17", "m_button_OnButton"); // too soon: it is refused
        EXPECT_FALSE(game.Sees("m_checkItem17", "m_spriteCheck"));
    }
    const ArtefactTabSavedFilters filters;
    EXPECT_EQ(filters.GetCategory(), ArtefactFilterCategory::Sand);
    EXPECT_TRUE(filters.IsChecked(ArtefactTabSavedFilters::Percent5));
    EXPECT_FALSE(filters.IsChecked(ArtefactTabSavedFilters::Percent17));
}

TEST(ArtefactRefusal, TakesTheArtefactBack)
{
    Driver game("grown", Owning({}, 300));
    OpenPage(game);
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_runes] = 299; });
    ASSERT_TRUE(Artefacts().CreateArtefact(c_whetstone));
    game.Settle();
    EXPECT_FALSE(Artefacts().HasArtefact(c_whetstone));
    EXPECT_EQ(Held(c_runes), 299);
    game.See("ArtefactFilterTab", "0/25");
}

/// Hundreds of artefacts of nine kinds, as a later season may bring.
std::string ManyArtefacts()
{
    std::string kinds, levels;
    constexpr int boosts[] = {301, 302, 303, 2011, 2012, 2015, 2020, 2023, 2026};
    for (int id = 1; id <= 600; ++id)
    {
        const std::string comma = id > 1 ? "," : "", number = std::to_string(id);
        kinds += comma + R"({"id": )" + number + "}";
        levels += comma + R"({"artefactId": )" + number + R"(, "level": 1, "boosts": [)" +
                  std::to_string(boosts[id % 9]) + R"(], "researchCost": {"resource": [{"id": 199, "amount": )" +
                  number + "}]}}";
    }
    return R"({"artefact": [)" + kinds + R"(], "artefactLevel": [)" + levels +
           R"(], "rule": {"paidRelicChests": {"chestForSale": []}}})";
}

TEST(ManyArtefacts, ScrollWithoutAStutter)
{
    Driver game("grown", Owning({}, 0));
    Artefacts().OnGotLibData(JsonHelper::FromString(ManyArtefacts()));
    AllowComplaints(); // they have no pictures
    ASSERT_TRUE(RelicsMainDialog::ShowDialog("artefacts", false));
    game.See("ArtefactFilterTab", "0/600");
    game.Wait(0.5s);
    auto& table = dynamic_cast<ItemTable&>(game.See("m_tableViewArtefacts"));
    const size_t rows = table.cellPositions().size();
    EXPECT_GT(rows, 120u);
    EXPECT_LT(table.shownCells().size(), 8u) << "only what is in sight is made";

    const auto sections = [&] { return game.Text("m_categoryTitleLine"); };
    table.setContentOffset({0, table.minOffset().y + 3000});
    const std::string first = sections();
    table.setContentOffset({0, -10});
    EXPECT_NE(sections(), first);
}
} // namespace
