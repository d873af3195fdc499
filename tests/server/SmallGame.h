#pragma once

#include <string>

#include "schemas/buildings_generated.h"
#include "server/calls/Calls.h"
#include "server/rules/Settle.h"
#include "server/rules/Village.h"

using Lib::Buildings::Class;

/// The server's calls without the network, on a handful of design data and a clock that the test moves.
class SmallGame
{
public:
    SmallGame()
    {
        using server::Amounts;
        using server::BuildingLevel;
        const auto step = [](int64_t gold, int64_t time) {
            BuildingLevel level;
            level.costs = {Amounts{{1, gold}}};
            level.buildTime = time;
            level.hitpoints = 500;
            return level;
        };
        const auto building = [&](int id, Class buildingClass, std::vector<BuildingLevel> levels) {
            game.data.buildings[id] = {id, 3, 3, buildingClass, 0, std::move(levels)};
        };

        BuildingLevel castle = step(0, 0);
        castle.capacity = {{1, 5000}, {2, 5000}};
        castle.builders = 2;
        building(1, Class::Townhall, {castle, castle});
        BuildingLevel mine = step(100, 60);
        mine.production = server::Production{1, 600, 3600};
        BuildingLevel bigMine = step(200, 120);
        bigMine.production = server::Production{1, 1200, 3600};
        building(2, Class::Farm, {mine, bigMine});
        BuildingLevel barracks = step(150, 0);
        barracks.trainableUnits = {1, 2};
        barracks.producibleSpells = {1};
        barracks.unitSlots = 100;
        barracks.spellSlots = 10;
        barracks.unitUnlocks = {{1, 2}, {2, 2}};
        building(6, Class::Barracks, {barracks});
        building(11, Class::Wall, {step(10, 0)});

        const auto unit = [&](int id, std::vector<int64_t> times) {
            server::UnitType type;
            type.id = id;
            type.hireTimes = std::move(times);
            type.levels = {{10, 100, 0, {{2, 10}}, {}, {}}, {12, 120, 300, {{2, 12}}, {{1, 50}}, {}}};
            game.data.units[id] = type;
        };
        unit(1, {20, 10});
        unit(2, {30});
        server::SpellType spell;
        spell.id = 1;
        spell.levels = {{{{2, 30}}, {}, 100, 2, 0, 45}};
        game.data.spells[1] = spell;
        game.data.library = server::Parse(R"({"rule":{"timeCostBaseFactor":1,"timeCostPowFactor":2,
            "resourcesAmountCoefficient":[100,1000,10000],"resourcesCrystalCoefficient":[1,5,20],"campLetters":{"C":1}},
            "camp":[{"id":1,"loot":{"resource":[{"id":1,"amount":400}]},"plan":["C"]}],
            "mission":[{"id":"1","camp":1,"battleTime":90,"reward":{"resource":[{"id":1,"amount":300}]}},{"id":"2","parents":["1"]}]})");

        game.now = [this] { return now; };
        game.push = [this](const std::string& userId, std::string_view type, const server::Json&) {
            pushes += userId + ":" + std::string(type) + " ";
            return true;
        };
        AddPlayer("1");
    }

    server::Player& AddPlayer(const std::string& id)
    {
        server::Player& player = game.world.players[id];
        player.id = id;
        player.caption = "Village " + id;
        player.resources = {{0, 100}, {1, 1000}, {2, 1000}};
        player.buildings = server::FirstVillage(game.data, now);
        return player;
    }

    /// A batch of one call, as the player with this id.
    server::Json Call(const std::string& name, const std::string& args = "{}", const std::string& id = "1")
    {
        const server::Json parsed = server::Parse(args);
        server::Turn turn{game, game.world.players.at(id), parsed, now};
        server::Settle(turn);
        return server::AllCalls().calls.at(name)(turn);
    }

    std::string Text(const std::string& name, const std::string& args = "{}", const std::string& id = "1")
    {
        return server::ToText(Call(name, args, id));
    }

    server::Player& Me() { return game.world.players.at("1"); }

    /// What a restart does: everything goes through the file's form.
    void Restart()
    {
        const server::Json file = server::ToJson(game.world);
        game.world = server::World();
        server::FromJson(file, game.world);
    }

    server::Game game;
    int64_t now = 1'800'000'000;
    std::string pushes;
};
