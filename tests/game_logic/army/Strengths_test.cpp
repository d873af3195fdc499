#include "game_logic/army/BoostManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "tests/game_logic/army/Sample.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
void Bare(server::Turn& turn)
{
    turn.player.artefacts.clear();
    turn.player.diamonds.clear();
    turn.player.tasks.clear();
    turn.player.unitLevels = {{c_fighter, 5}}; // 23 damage, 95 hit points
    turn.player.armies = {};
    turn.player.armies[0].units.items = {{.id = c_fighter, .wanted = 2, .ready = 2},
                                         {.id = c_archer, .wanted = 1, .ready = 1}};
}

void Strong(server::Turn& turn)
{
    Bare(turn);
    // Blows: twice 1 % by perk and 5 % by artefact. Health: 6 % by relic. Towers: damage 3 % by perk, health 10 % by
    // relic. One task is done, but not farmed.
    for (const int task : {1, 3, 11})
        turn.player.tasks[task] = {.progress = 1000, .farmed = 1};
    turn.player.tasks[2].progress = 1000;
    turn.player.artefacts = {{1, 1}, {101, 2}, {103, 2}};
    // Fighters: health 10 %, blows 20 %. Archers: fire arrows. Towers: damage 16 %.
    turn.player.diamonds = {{1, 2}, {2, 5}, {3, 1}, {4, 4}};
}

std::vector<std::pair<int, float>> ValuesOf(const BoostManager::BoostList& list)
{
    std::vector<std::pair<int, float>> values;
    for (const ActiveBoostInfo& boost : *list)
        values.emplace_back(boost.id, boost.value);
    return values;
}

struct Power
{
    double health = 0;
    double damage = 0;
    friend bool operator==(const Power&, const Power&) = default;
};

/// Of the first line of a battle's configuration that begins so, and of its weapon in the line below.
Power PowerOf(const std::string& config, const std::string& start)
{
    std::istringstream lines(config.substr(std::min(config.find("\n" + start + " ") + 1, config.size())));
    const auto next = [&] {
        std::string line, word;
        std::getline(lines, line);
        std::istringstream words(line);
        std::vector<double> numbers;
        for (words >> word; words >> word;)
            numbers.push_back(std::stod(word));
        return numbers;
    };
    const std::vector<double> thing = next(), weapon = next();
    const size_t health = start.starts_with("building") ? 7 : 4;
    if (thing.size() <= health || weapon.size() != 7)
        return {};
    return {thing[health], weapon[1] + weapon[6] / 1000};
}
} // namespace

TEST(Strengths, EachTargetNamesTheBoostsThatActOnIt)
{
    Driver game("grown", Strong);
    BoostManager& boosts = Boosts();
    const BuildingManager& village = Buildings();
    const auto ask = [&] {
        return std::array{boosts.RequestUnitBoosts(c_fighter), boosts.RequestUnitBoosts(c_archer),
                          boosts.RequestBuildingBoosts(village.GetBuildingServerId(c_tower)),
                          boosts.RequestBuildingBoosts(village.GetBuildingServerId(c_wall)),
                          boosts.RequestSpellBoosts(c_lightning)};
    };
    ask();
    game.Settle();
    const auto [fighter, archer, tower, wall, spell] = ask();
    using Value = std::pair<int, float>;
    EXPECT_THAT(ValuesOf(fighter), ElementsAre(Value(8, 1.05f), Value(35, 1.06f), Value(101, 1.02f)));
    EXPECT_THAT(ValuesOf(tower), ElementsAre(Value(36, 1.1f), Value(103, 1.03f)));
    EXPECT_EQ(tower->at(0).type, ActiveBoostInfo::Type::Health);
    EXPECT_EQ(tower->at(1).type, ActiveBoostInfo::Type::Attack);
    EXPECT_THAT(ValuesOf(archer), ElementsAre(Value(8, 1.05f)));
    EXPECT_TRUE(wall->empty() && spell->empty());

    constexpr int eagleFeather = 2;
    game.Give({{c_resourceRuneArtefact, 300}});
    ASSERT_TRUE(Artefacts().CreateArtefact(eagleFeather));
    game.Settle();
    ask();
    game.Settle();
    EXPECT_THAT(ValuesOf(boosts.RequestUnitBoosts(c_archer)), ElementsAre(Value(8, 1.05f), Value(10, 1.05f)));
}

TEST(Strengths, EachSideBringsItsOwnIntoABattle)
{
    Driver game("grown", Bare);
    RawPlayer rival = game.AddPlayer("grown");
    const auto battle = [&](const Driver::Change& attacker, const Driver::Change& defender) {
        game.server.WithPlayer(rival.id, attacker);
        game.OnServer([&](server::Turn& turn) {
            defender(turn);
            for (auto& [id, player] : turn.game.world.players)
                player.protectedUntil = &player == &turn.player ? 0 : turn.now + 3600;
            turn.player.allianceId.clear();
            server::Player& searcher = turn.game.world.players.at(rival.id);
            searcher.opponents.clear();
            searcher.searches = 0; // or the third would find a weak village
        });
        return server::Text(rival.Call("battle_startPvp"), "config");
    };
    const std::string plain = battle(Bare, Bare);
    const Power tower = PowerOf(plain, "building 10");
    EXPECT_THAT(plain, HasSubstr("\nboost 0 0 0 0\n"));

    const std::string attack = battle(Strong, Bare);
    EXPECT_EQ(PowerOf(attack, "unit 1"), (Power{std::round(95 * 1.16), 29.21}));
    EXPECT_EQ(PowerOf(attack, "unit 2"), (Power{20, 17.85})) << "with the archers' skill";
    EXPECT_EQ(PowerOf(attack, "building 10"), tower);
    EXPECT_THAT(attack, HasSubstr("\nboost 13 0 0 0\n"));

    const std::string defence = battle(Bare, Strong);
    EXPECT_EQ(PowerOf(defence, "building 10").health, std::round(tower.health * 1.1));
    EXPECT_DOUBLE_EQ(PowerOf(defence, "building 10").damage, tower.damage * 1.19);
    EXPECT_EQ(PowerOf(defence, "unit 1"), PowerOf(plain, "unit 1"));
    EXPECT_THAT(defence, HasSubstr("\nboost 0 0 13 0\n"));

    const auto firstTask = [](server::Turn& turn) {
        Bare(turn);
        turn.player.tasks[1] = {.progress = 1000, .farmed = 1};
    };
    EXPECT_DOUBLE_EQ(PowerOf(battle(firstTask, Bare), "unit 1").damage, 23.23) << "a bonus of 1 %";

    // At the citadel the soldiers are lent, the heroes are his own.
    server::Json started;
    const auto citadel = [&](const Driver::Change& attacker) {
        game.server.WithPlayer(rival.id, attacker);
        started = rival.Call("battle_startBastion", R"({"fairId":1,"forStarmoney":true})");
        return server::Text(started, "config");
    };
    const std::string lent = citadel(Bare), own = citadel(Strong);
    EXPECT_EQ(PowerOf(own, "unit 1"), PowerOf(lent, "unit 1"));
    EXPECT_GT(PowerOf(lent, "hero 11").damage, 0);
    EXPECT_DOUBLE_EQ(PowerOf(own, "hero 11").damage, PowerOf(attack, "hero 11").damage);
    EXPECT_GT(PowerOf(own, "hero 11").damage, PowerOf(lent, "hero 11").damage);

    // So a boost for some battles counts down only when a hero was there.
    constexpr int strongArmy = 8;
    const auto boosted = [](server::Turn& turn) {
        turn.player.boosts = {{.id = 1, .typeId = strongArmy, .availableAmount = 2}};
        turn.player.heroes = {{.id = 11, .level = 3}};
    };
    for (const auto& [used, left] : {std::pair("unit 1 1 1 0", 2), {"hero 11 3 1 0", 1}})
    {
        citadel(boosted);
        const std::string log = "log 1\nend 9 0 0 10 0\nused " + std::string(used) + "\n";
        rival.Call("battle_finish", server::ToText(server::Object(
                                        {{"battleId", server::Text(started, "battleId")}, {"commands", log}})));
        EXPECT_EQ(game.Record(rival.id).boosts.at(0).availableAmount, left) << used;
    }
}
