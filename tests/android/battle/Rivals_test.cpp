// Whoever looks for an opponent finds one worth fighting. The battles are fought without a picture.

#include "engine/files/Files.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"
#include "tests/android/battle/Arena.h"

#include <set>

namespace
{
using namespace arena;

/// The soldiers one by one, each eight seconds after the last, and straight at the towers.
std::string Trickle(const Sight& sight)
{
    const std::vector<Cell> sides = sight.Sides();
    const Cell side = *std::ranges::min_element(sides, {}, [&](Cell cell) {
        const Cell tower = sight.TowersFrom(cell).front();
        return std::hypot(tower.x - cell.x, tower.y - cell.y);
    });
    std::vector<Command> commands;
    for (const Sight::Troop& troop : sight.troops)
        for (int i = 0; i < troop.count && troop.kind == "unit"; ++i)
            commands.push_back({int(commands.size()) * 160, 3, troop.type, side, troop.army});
    return Write(commands);
}

/// What the army costs that goes into the battle.
int64_t CostOf(server::Turn& turn)
{
    int64_t cost = 0;
    for (const server::ArmyItem& item : turn.player.armies[0].units.items)
        for (const auto& [resource, amount] : turn.game.data.Unit(item.id)->levels.front().hireCost)
            cost += amount * item.ready;
    return cost;
}

struct Attacker
{
    const char* name;
    int castle = 0;   // when it isn't the prepared player's own,
    int fighters = 0; // and this his army
};

constexpr Attacker c_attackers[] = {{"beginner"}, {"beginner", 2, 10}, {"beginner", 2, 20}, {"grown"}, {"largest"}};

void Equip(server::Turn& turn, const Attacker& attacker)
{
    if (attacker.castle == 0)
        return;
    std::ranges::find(turn.player.buildings, server::BuildingKind::c_castle, &server::Building::typeId)->level =
        attacker.castle;
    turn.player.armies[0].units.items[0].ready = attacker.fighters;
}
} // namespace

TEST(Rivals, TenSearchesGiveTenVillagesThatAreWorthAGoodAttack)
{
    const Arena arena;
    server::GameServer host({.content = engine::files::packagePath()});
    for (const Attacker& attacker : c_attackers)
    {
        const std::string playerId = host.AddPlayer(attacker.name).userId;
        host.WithPlayer(playerId, [&](server::Turn& turn) { Equip(turn, attacker); });
        std::set<std::string> names, layouts;
        for (int search = 1; search <= 10; ++search)
        {
            SCOPED_TRACE(attacker.name + (" with " + std::to_string(attacker.fighters)) + ", search " +
                         std::to_string(search));
            std::string config;
            int64_t cost = 0;
            host.WithPlayer(playerId, [&](server::Turn& turn) {
                const server::Json found = server::AllCalls().calls.at("battle_startPvp")(turn);
                config = server::Text(found, "config");
                names.insert(server::Text(server::Get(found, "defender"), "villageCaption"));
                cost = CostOf(turn);
            });
            const Sight sight(config);
            ASSERT_FALSE(sight.towers.empty());
            layouts.insert(config.substr(0, config.find("\nunit ")));
            EXPECT_GT(sight.loot, cost);

            const std::vector<Cell> sides = sight.Sides();
            EXPECT_TRUE(std::ranges::any_of(sides, [&](Cell side) {
                return arena.Fight(config, Storm(sight, side)) > 0;
            })) << "the whole army, from the best side";
            EXPECT_EQ(arena.Fight(config, Trickle(sight)), 0) << "one after another";
        }
        EXPECT_EQ(names.size(), 10u) << attacker.name;
        EXPECT_EQ(layouts.size(), 10u) << attacker.name;
    }
}
