#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "tests/support/Holdings.h"

namespace
{
constexpr int c_lightning = 1, c_fire = 2;

TEST(Spells, FollowTheServer)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.spellLevels = {{c_lightning, 1}};
        turn.player.spells = {{c_fire, 2}};
    });
    auto& spells = Spells();
    EXPECT_EQ(spells.GetSpellData().at(c_fire).amount, 2);
    const ResourceMap cost = spells.GetResearchCost(c_lightning);
    ASSERT_EQ(cost.size(), 1u);
    const auto [resource, price] = *cost.begin();
    EXPECT_GT(spells.GetResearchTime(c_lightning), 0);

    game.OnServer([&, id = resource, amount = price](server::Turn& turn) { turn.player.resources[id] = amount; });
    for (const char* attempt : {"paid", "refused"})
    {
        spells.Upgrade(c_lightning, 0);
        EXPECT_SAME_RESOURCES(game);
        EXPECT_EQ(spells.GetSpellLevel(c_lightning), 2) << attempt;
        EXPECT_EQ(Held(resource), 0) << attempt;
    }

    const int top = spells.GetMaxLevel(c_lightning);
    game.OnServer([&](server::Turn& turn) {
        turn.player.spellLevels[c_lightning] = top;
        turn.player.unitLevels[1] = 3;
    });
    game.Give({});
    EXPECT_EQ(Units().GetLevel(1), 3);
    ExpectComplaint("No research cost for spell 1");
    EXPECT_TRUE(spells.GetResearchCost(c_lightning).empty());
    EXPECT_EQ(spells.GetResearchTime(c_lightning), 0);
    EXPECT_GT(spells.GetCraftingTime(c_lightning), 0);

    ExpectComplaint("Wrong spell id 9 level 0");
    game.server.SetAnswer("spellList", R"({"spell":[{"id":1,"level":1},{"id":1,"level":2,"amount":"4"},{"id":9}]})");
    spells.GetAvailableSpells();
    game.Settle();
    spells.AddSpell(c_lightning, 1, true);
    spells.AddSpell(c_fire, 3, true);
    EXPECT_EQ(spells.GetSpellData().at(c_lightning).amount, 5);
    EXPECT_EQ(spells.GetSpellData().at(c_fire).level, 1);
}
} // namespace
