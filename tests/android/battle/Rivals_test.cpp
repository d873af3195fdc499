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

/// The first villages that he finds are easier than all that follow.
void SkipTheFirst(server::Player& player)
{
    player.opponents.assign(12, "easy");
}

void Equip(server::Turn& turn, const Attacker& attacker)
{
    SkipTheFirst(turn.player);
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

namespace
{
struct Mix
{
    const char* name;
    double fighters, archers, guards, owls; // parts of the camps' room
    int fromCastle = 2;
    bool hasHelp = false;
};

struct Camps
{
    int castle;
    int room;
    int level; // of the soldiers, as far as that castle teaches them
};

// What players have on their way through the game.
constexpr Mix c_mixes[] = {
    {"fighters", 1, 0, 0, 0},
    {"half archers", 0.5, 0.5, 0, 0},
    {"archers", 0, 1, 0, 0},
    {"archers with a hero and spells", 0, 1, 0, 0, 2, true},
    {"guards and archers", 0, 0.5, 0.5, 0},
    {"owls", 0, 0, 0, 1, 4},
    {"owls with a hero and spells", 0, 0, 0, 1, 4, true},
};
constexpr Camps c_camps[] = {{2, 30, 2}, {3, 30 + 20, 2}, {3, 40 + 40, 2}, {4, 50 + 50, 4}, {5, 50 + 50 + 20, 4}};

void Recruit(server::Turn& turn, const Camps& camps, const Mix& mix)
{
    server::Player& player = turn.player;
    const int castle = camps.castle;
    std::ranges::find(player.buildings, server::BuildingKind::c_castle, &server::Building::typeId)->level = castle;
    player.resources[server::Resource::c_gold] = 1000; // for the search
    player.armies = {};
    const auto add = [&](int type, double part, int level) {
        const int count = int(part * camps.room) / turn.game.data.Unit(type)->slots;
        player.armies[0].units.items.push_back({.id = type, .wanted = count, .ready = count});
        player.unitLevels[type] = level;
    };
    add(1, mix.fighters, camps.level);
    add(2, mix.archers, camps.level);
    add(3, mix.owls, std::max(castle - 2, 1));
    add(4, mix.guards, std::min(castle - 1, camps.level));
    if (!mix.hasHelp)
        return;
    constexpr int c_knight = 11;
    player.heroes = {{.id = c_knight, .level = 2 * castle}};
    for (int spell = 1; spell <= castle - 2; ++spell) // each that the castle brings
        player.armies[0].spells.items.push_back({.id = spell, .wanted = 1, .ready = 1});
}
} // namespace

TEST(Rivals, NoArmyFindsThemAllTooStrongOrAllTooWeak)
{
    const Arena arena;
    server::GameServer host({.content = engine::files::packagePath()});
    for (const Camps& camps : c_camps)
        for (const Mix& mix : c_mixes)
        {
            if (camps.castle < mix.fromCastle)
                continue;
            const std::string playerId = host.AddPlayer("beginner").userId;
            host.WithPlayer(playerId, [](server::Turn& turn) { SkipTheFirst(turn.player); });
            int won = 0, lost = 0;
            bool isOneHard = false;
            while (won + lost < 12 && !(won >= 10 && isOneHard))
            {
                std::string config;
                host.WithPlayer(playerId, [&](server::Turn& turn) {
                    Recruit(turn, camps, mix);
                    config = server::Text(server::AllCalls().calls.at("battle_startPvp")(turn), "config");
                });
                const Sight sight(config);
                int stars = 0;
                for (const Cell side : sight.Sides())
                    if (stars == 0 || (stars < 3 && !isOneHard))
                        stars = std::max(stars, arena.Fight(config, Storm(sight, side)));
                ++(stars > 0 ? won : lost);
                isOneHard |= stars < 3;
            }
            const std::string army = std::string(mix.name) + " from camps for " + std::to_string(camps.room) +
                                     ", castle " + std::to_string(camps.castle);
            EXPECT_GE(won, 10) << army << ", from the best side";
            EXPECT_TRUE(isOneHard) << army << " win all stars everywhere";
        }
}
