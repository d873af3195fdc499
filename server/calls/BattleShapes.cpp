#include "server/calls/BattleShapes.h"

#include <algorithm>

#include "server/calls/Shapes.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

Json SideJson(Turn& turn, const Player& player)
{
    Json side = Object({{"id", player.id},
                        {"type", "user"},
                        {"villageCaption", player.caption},
                        {"pvpScore", player.pvpScore},
                        {"leagueTypeId", LeagueOf(turn.game.data, player.pvpScore)},
                        {"level", LevelOf(turn.game.data, player.experience)}});
    if (Json tag = AllianceTag(turn, player); !tag.IsNull())
        Add(side, "alliance", std::move(tag));
    return side;
}

Json ComputerSide(const std::string& id)
{
    return Object({{"id", id},
                   {"type", "npc"},
                   {"villageCaption", "Robbers"},
                   {"pvpScore", 0},
                   {"leagueTypeId", 1},
                   {"level", 1}});
}

bool PayBattle(Turn& turn)
{
    const int castle = CastleLevel(turn.player);
    for (const Json& step : Items(turn.game.data.Rule("battleCostByCastle")))
        if (Int(step, "level") == castle)
            return Pay(turn.player, ReadAmounts(Get(step, "rewardCost")));
    return true;
}

Json StartError(const char* code)
{
    return Object({{"errorCode", code}});
}

Battle* FindBattle(World& world, const std::string& id)
{
    const auto battle =
        std::find_if(world.battles.begin(), world.battles.end(), [&](const Battle& b) { return b.id == id; });
    return battle == world.battles.end() ? nullptr : &*battle;
}

Json StartBattle(Turn& turn, Battle battle, const char* targetName)
{
    constexpr size_t c_keptBattles = 200;
    World& world = turn.game.world;
    battle.id = world.NewId();
    battle.attackerId = battle.attackerId.empty() ? turn.player.id : battle.attackerId;
    battle.startTime = turn.now;
    const Player* attacker = world.Find(battle.attackerId);
    const Player* defender = world.Find(battle.defenderId);
    Json answer = Object({{"battleId", battle.id},
                          {"type", battle.type},
                          {"attacker", attacker ? SideJson(turn, *attacker) : ComputerSide(battle.attackerId)},
                          {"defender", defender ? SideJson(turn, *defender) : ComputerSide(battle.target)},
                          {"config", battle.config},
                          {"commands", ""},
                          {targetName, battle.target}});
    world.battles.push_back(std::move(battle));
    if (world.battles.size() > c_keptBattles)
        world.battles.erase(world.battles.begin());
    return answer;
}

std::vector<Building> Camp(const GameData& data, int strength)
{
    constexpr int c_turretClass = 7;
    std::vector<Building> camp;
    const auto add = [&](int typeId, int x, int y) {
        const BuildingType* type = data.Building(typeId);
        if (!type || type->levels.empty())
            return;
        Building building;
        building.id = static_cast<int>(camp.size()) + 1;
        building.typeId = typeId;
        building.level = std::clamp(strength / 2 + 1, 1, static_cast<int>(type->levels.size()));
        building.x = x;
        building.y = y;
        camp.push_back(building);
    };
    add(BuildingKind::c_castle, 28, 28);
    add(4, 34, 27);
    add(5, 22, 29);
    constexpr Cell c_towerPlaces[] = {{26, 24}, {34, 34}, {24, 34}, {36, 23}, {29, 36}, {20, 25}, {38, 30}, {30, 20}};
    std::vector<int> towers;
    for (const auto& [id, type] : data.buildings)
        if (type.buildingClass == c_turretClass)
            towers.push_back(id);
    for (int i = 0; i < std::min(strength, static_cast<int>(std::size(c_towerPlaces))) && !towers.empty(); ++i)
        add(towers[static_cast<size_t>(i) % towers.size()], c_towerPlaces[i].x, c_towerPlaces[i].y);
    return camp;
}

} // namespace server
