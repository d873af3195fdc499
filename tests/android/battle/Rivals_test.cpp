// Whoever looks for an opponent finds one worth fighting. The battles are fought without a picture.

#include "engine/files/Files.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"
#include "server/rules/Means.h"
#include "server/rules/Rivals.h"
#include "tests/android/battle/Arena.h"

#include <set>

namespace
{
using namespace arena;

/// The soldiers one by one, each eight seconds after the last, and straight at the towers.
std::string Trickle(const Sight& sight)
{
    // The side whose first listed tower is nearest, so that the soldiers have the shortest way to
    // it. front() needs a tower to be there, which the caller asserts before it gets here.
    const std::vector<Cell> sides = sight.Sides();
    const Cell side = *std::ranges::min_element(sides, {}, [&](Cell cell) {
        const Cell tower = sight.TowersFrom(cell).front();
        return std::hypot(tower.x - cell.x, tower.y - cell.y);
    });
    std::vector<Command> commands;
    // The count runs on over all kinds of soldiers, so the next kind joins the end of the queue
    // and doesn't start again at zero: the first soldier comes at 0, the second at 160, the third
    // at 320. Troops that aren't units stay out.
    for (const Sight::Troop& troop : sight.troops)
        for (int i = 0; i < troop.count && troop.kind == "unit"; ++i)
            commands.push_back({int(commands.size()) * 160, 3, troop.type, side, troop.army});
    return Write(commands);
}

/// What the army costs that goes into the battle.
int64_t CostOf(server::Turn& turn)
{
    int64_t cost = 0;
    // Always the price of the first level, whatever level the player has taught them, with all
    // resources added into one number. Ten ready soldiers at 25 each make 250; those wanted but
    // not ready cost nothing.
    for (const server::ArmyItem& item : turn.player.armies[0].units.items)
        for (const auto& [resource, amount] : turn.game.data.Unit(item.id)->levels.front().hireCost)
            cost += amount * item.ready;
    return cost;
}

// The army counts only together with a castle: Equip returns early when the castle is 0 and leaves
// the prepared player as he is.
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
    // The prepared player must own a castle, for the result of the search is used without a check.
    // In the same way his first army must already have a first entry, whose number of ready
    // soldiers is then overwritten.
    std::ranges::find(turn.player.buildings, server::BuildingKind::c_castle, &server::Building::typeId)->level =
        attacker.castle;
    turn.player.armies[0].units.items[0].ready = attacker.fighters;
}
} // namespace

// Each attacker is a fresh player who searches fifteen times in a row. The weak finds are checked
// for their score alone; the others must pay, fall to a storm and hold against single soldiers.
TEST(Rivals, TenSearchesGiveTenVillagesThatAreWorthAGoodAttack)
{
    const Arena arena;
    server::GameServer host({.content = engine::files::packagePath()});
    for (const Attacker& attacker : c_attackers)
    {
        const std::string playerId = host.AddPlayer(attacker.name).userId;
        host.WithPlayer(playerId, [&](server::Turn& turn) { Equip(turn, attacker); });
        // Sets drop duplicates, so a size equal to the number of strong finds proves that no
        // village came twice, neither by name nor by layout.
        std::set<std::string> names, layouts;
        size_t strong = 0;
        for (int search = 1; search <= 15; ++search)
        {
            // The inner brackets make a std::string first; two plain character pointers can't be
            // added.
            SCOPED_TRACE(attacker.name + (" with " + std::to_string(attacker.fighters)) + ", search " +
                         std::to_string(search));
            std::string config;
            int64_t cost = 0;
            bool isWeak = false;
            host.WithPlayer(playerId, [&](server::Turn& turn) {
                // Asked before the call, so that the forecast comes from the same state of the
                // player that the search then starts from.
                isWeak = server::FindsWeakRival(turn.game.data, turn.player, turn.now);
                const server::Json found = server::AllCalls().calls.at("battle_startPvp")(turn);
                config = server::Text(found, "config");
                if (!isWeak)
                    names.insert(server::Text(server::Get(found, "defender"), "villageCaption"));
                cost = CostOf(turn);
            });
            // The line break in front and the space behind make the match exact: a score of 100 or
            // 110 isn't taken for 10. The check goes both ways, so a strong village with this
            // score fails too.
            EXPECT_EQ(config.find("\nscore 10 ") != std::string::npos, isWeak) << "half the trophies";
            if (isWeak)
                continue;
            ++strong;
            const Sight sight(config);
            // Ends the test here rather than in Trickle, which takes the first tower without
            // asking.
            ASSERT_FALSE(sight.towers.empty());
            // Only the part before the first unit is compared, so the same village with another
            // army would still count as a repetition. Without a unit line the whole text is taken.
            layouts.insert(config.substr(0, config.find("\nunit ")));
            EXPECT_GT(sight.loot, cost);

            const std::vector<Cell> sides = sight.Sides();
            // Stops at the first side that brings a star, which saves the remaining battles.
            EXPECT_TRUE(std::ranges::any_of(sides, [&](Cell side) {
                return arena.Fight(config, Storm(sight, side)) > 0;
            })) << "the whole army, from the best side";
            EXPECT_EQ(arena.Fight(config, Trickle(sight)), 0) << "one after another";
        }
        // The strongest player finds no weaker ones, and each brings all its trophies.
        EXPECT_EQ(strong, attacker.name == std::string("largest") ? 15u : 10u) << attacker.name;
        // Names were gathered for the strong finds only, hence the comparison with their number
        // and not with fifteen.
        EXPECT_EQ(names.size(), strong) << attacker.name;
        EXPECT_EQ(layouts.size(), strong) << attacker.name;
    }
}

namespace
{
// The parts of each mix add up to 1. A mix is passed over for castles below fromCastle, and
// hasHelp adds a hero and spells to the soldiers.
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
    std::vector<int> levels; // of each
    int level;               // of the soldiers, as far as that castle teaches them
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
// Not constexpr like the mixes, because each entry holds a vector. The number of levels is the
// number of camps: the last entry has three, two of level 4 and one of level 1.
const Camps c_camps[] = {{2, {2}, 2}, {3, {2, 1}, 2}, {3, {3, 3}, 2}, {4, {4, 4}, 4}, {5, {4, 4, 1}, 4}};

/// How much of the camps is filled.
enum class Filled
{
    All,
    Half,
    TenPlaces,
};

// Sets castle, camps and army anew, so it can be called before each search whatever the last one
// left behind.
void Recruit(server::Turn& turn, const Camps& camps, const Mix& mix, Filled filled)
{
    constexpr int c_camp = 7, c_knight = 11;
    server::Player& player = turn.player;
    const int castle = camps.castle;
    std::ranges::find(player.buildings, server::BuildingKind::c_castle, &server::Building::typeId)->level = castle;
    std::erase_if(player.buildings, [](const server::Building& building) { return building.typeId == c_camp; });
    for (const int level : camps.levels)
        player.buildings.push_back({.typeId = c_camp, .level = level});
    // Castle and camps must be in place by now, since the room is worked out from the player as he
    // stands.
    const int room = server::MeansOf(turn.game.data, player).unitSlots;
    // Half is rounded down, 45 places giving 22. Ten places are ten whatever the room.
    const int places = filled == Filled::All ? room : filled == Filled::Half ? room / 2 : 10;

    player.resources[server::Resource::c_gold] = 1000; // for the search
    player.armies = {};
    const auto add = [&](int type, double part, int level) {
        // Rounded down twice, so places may stay empty: half of 45 places is 22, and soldiers who
        // take 5 each make 4. A part of 0 still adds an entry, with nobody ready.
        const int count = int(part * places) / turn.game.data.Unit(type)->slots;
        player.armies[0].units.items.push_back({.id = type, .wanted = count, .ready = count});
        player.unitLevels[type] = level;
    };
    add(1, mix.fighters, camps.level);
    add(2, mix.archers, camps.level);
    // Owls lag two levels behind the castle but never fall below 1: castle 2 gives 1, castle 5
    // gives 3. Guards lag one behind and don't pass the other soldiers: castle 4 gives 3, castle 5
    // gives 4.
    add(3, mix.owls, std::max(castle - 2, 1));
    add(4, mix.guards, std::min(castle - 1, camps.level));
    if (!mix.hasHelp)
        return;
    player.heroes = {{.id = c_knight, .level = 2 * castle}};
    // Castle 2 brings no spell, castle 3 the first, castle 5 the first three.
    for (int spell = 1; spell <= castle - 2; ++spell) // each that the castle brings
        player.armies[0].spells.items.push_back({.id = spell, .wanted = 1, .ready = 1});
}

struct Offer
{
    std::string config;
    bool isWeak = false;
};

/// What that army finds in twelve searches.
std::vector<Offer> Search(server::GameServer& host, const Camps& camps, const Mix& mix, Filled filled)
{
    std::vector<Offer> offers(12);
    const std::string playerId = host.AddPlayer("beginner").userId;
    host.WithPlayer(playerId, [](server::Turn& turn) { SkipTheFirst(turn.player); });
    // The army is recruited again for each search, so all twelve start with full ranks and the
    // same gold, while the player himself stays the same.
    for (Offer& offer : offers)
        host.WithPlayer(playerId, [&](server::Turn& turn) {
            Recruit(turn, camps, mix, filled);
            offer.isWeak = server::FindsWeakRival(turn.game.data, turn.player, turn.now);
            offer.config = server::Text(server::AllCalls().calls.at("battle_startPvp")(turn), "config");
        });
    return offers;
}

int64_t LootOf(const std::vector<Offer>& offers)
{
    int64_t loot = 0;
    for (const Offer& offer : offers)
        loot += Sight(offer.config).loot;
    return loot;
}

/// From the best side, or the first that brings as many as are asked for.
int Stars(const Arena& arena, const std::string& config, int enough)
{
    const Sight sight(config);
    int stars = 0;
    // The result is the best only as far as it was looked for: with one star enough, a side that
    // brings two ends the search even if another would bring three.
    for (const Cell side : sight.Sides())
        if (stars < enough)
            stars = std::max(stars, arena.Fight(config, Storm(sight, side)));
    return stars;
}
} // namespace

TEST(Rivals, CampsPayAndNoArmyFindsThemAllTooStrongOrAllTooWeak)
{
    const Arena arena;
    server::GameServer host({.content = engine::files::packagePath()});
    for (const Camps& camps : c_camps)
        for (const Mix& mix : c_mixes)
        {
            if (camps.castle < mix.fromCastle)
                continue;
            SCOPED_TRACE(std::string(mix.name) + " from " + std::to_string(camps.levels.size()) +
                         " camps, the first of level " + std::to_string(camps.levels[0]) + ", castle " +
                         std::to_string(camps.castle));
            const std::vector<Offer> offers = Search(host, camps, mix, Filled::All);
            int won = 0, razed = 0;
            bool isOneHard = false;
            for (const Offer& offer : offers)
            {
                // Three stars are sought until one strong village has withstood every side. After
                // that a single star settles a strong one, which saves battles; razed may
                // therefore be less than what the army could do.
                const int stars = Stars(arena, offer.config, offer.isWeak || !isOneHard ? 3 : 1);
                won += stars > 0;
                razed += stars == 3;
                isOneHard |= stars < 3;
            }
            EXPECT_GE(won, 10);
            EXPECT_GE(razed, 3);
            EXPECT_TRUE(isOneHard) << "all stars everywhere";
            EXPECT_GT(LootOf(offers), LootOf(Search(host, camps, mix, Filled::Half)));

            // The ten places are tried only for the bigger castles and without hero or spells,
            // which would win battles that the few soldiers couldn't.
            if (camps.castle < 4 || mix.hasHelp)
                continue;
            int wonByTen = 0;
            for (const Offer& offer : Search(host, camps, mix, Filled::TenPlaces))
                wonByTen += Stars(arena, offer.config, 1) > 0;
            EXPECT_LE(wonByTen, 4) << "with ten places filled";
        }
}
