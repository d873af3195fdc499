#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "tests/support/driver/Driver.h"

#include <set>

namespace
{
constexpr int c_newName = 372; // a resource that pays for one
constexpr int c_betterBlades = 3;

/// No more than the castle allows, inside the border, and nothing on top of another.
void ExpectLawfulVillage(server::Turn& turn)
{
    const server::GameData& data = turn.game.data;
    const auto& allows = data.BuildingStep(server::BuildingKind::c_castle, CastleLevel(turn.player))->allows;
    const int64_t border = server::AsInt(data.Rule("mapBorderSize"));
    std::set<std::pair<int, int>> taken;
    for (const server::Building& building : turn.player.buildings)
    {
        SCOPED_TRACE("type " + std::to_string(building.typeId));
        const server::BuildingType& type = *data.Building(building.typeId);
        if (!type.editable)
            continue;
        EXPECT_LE(building.level, allows.at(type.id).maxLevel);
        EXPECT_LE(CountOf(turn.player, type.id), allows.at(type.id).count);
        EXPECT_GE(std::min(building.x, building.y), border);
        EXPECT_LE(std::max(building.x + type.width, building.y + type.height), 62 - border);
        for (int cell = 0; cell < type.width * type.height; ++cell)
            EXPECT_TRUE(taken.emplace(building.x + cell % type.width, building.y + cell / type.width).second);
    }
    for (const auto& [resource, amount] : turn.player.resources)
        EXPECT_LE(amount, Capacity(data, turn.player, resource)) << resource;
}
} // namespace

TEST(PreparedPlayers, ComeHomeToLawfulVillagesThatGrowFromOneToTheNext)
{
    size_t buildings = 0;
    for (const std::string name : {"new", "beginner", "grown", "largest"})
    {
        SCOPED_TRACE(name);
        Driver game(name.c_str());
        EXPECT_EQ(gc()->GetGameInfo().GetId(), game.PlayerId());
        game.OnServer(ExpectLawfulVillage);
        game.Picture(name);

        const server::Player player = game.Record();
        const bool isGrown = name == "grown" || name == "largest";
        EXPECT_GT(player.buildings.size(), buildings);
        buildings = player.buildings.size();
        EXPECT_EQ(player.armies[0].units.items.empty(), name == "new");
        EXPECT_EQ(player.resources.contains(c_newName), name == "new") << "the first name is free";
        EXPECT_GE(player.tasks.at(c_betterBlades).progress, 1) << "soldiers begin at the first level";
        EXPECT_EQ(!player.heroes.empty(), isGrown);
        EXPECT_EQ(!player.allianceId.empty(), isGrown);
    }
}
