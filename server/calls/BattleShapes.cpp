/*
 * Makes, stores, finds and drops battles for the calls that start them, and tells the owner of a
 * raided village. StartBattle ties this together: it fills in the battle, makes the answer, drops
 * what the player left unfinished and then stores the new battle. The shared state is the world's
 * list of battles, which KeepBattle extends at its end, so the oldest come first. Pointers into
 * that list hold only until a battle is added or removed.
 */
#include "server/calls/BattleShapes.h"

#include <algorithm>

#include "server/calls/Shapes.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Citadel.h"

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

Json ComputerSide(const Turn& turn, const std::string& id)
{
    return Object({{"id", id},
                   {"type", "npc"},
                   {"villageCaption", InLanguageOf(turn.player, "Robbers")},
                   {"pvpScore", 0},
                   {"leagueTypeId", 1},
                   {"level", 1}});
}

// The level must match exactly: a castle level without a step of its own costs nothing, and no
// lower step stands in for it.
Amounts BattlePrice(const Turn& turn)
{
    const int castle = CastleLevel(turn.player);
    for (const Json& step : Items(turn.game.data.Rule("battleCostByCastle")))
        if (Int(step, "level") == castle)
            return ReadAmounts(Get(step, "rewardCost"));
    return {};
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

void KeepBattle(World& world, Battle battle)
{
    // Copied before the move below, because the test in KeepLatest still needs it afterwards.
    const std::string fighter = battle.FighterId();
    world.battles.push_back(std::move(battle));
    // With the 201st battle of this fighter, his oldest one goes. Battles of others don't count.
    KeepLatest(world.battles, [&](const Battle& one) { return one.FighterId() == fighter; });
}

Notice* FindDefenceReport(Player& player, const std::string& battleId)
{
    const auto report = std::ranges::find_if(player.notices, [&](const Notice& notice) {
        return notice.type == "battle_log_defense" && Text(notice.details, "battleId") == battleId;
    });
    return report == player.notices.end() ? nullptr : &*report;
}

std::optional<Raid> RaidOn(World& world, const Player& defender, int64_t now)
{
    // An attacker set on the defender himself is tested first, so he counts even while a shield
    // would hide the battles below.
    if (const Player* attacker = world.Find(defender.attackerId))
        return Raid{attacker, defender.attackEnd};
    if (defender.protectedUntil > now) // whoever still fights there takes nothing from him
        return {};
    // With a start at 1000, a battle counts from 1000 to 1179 and no longer at 1180.
    for (const Battle& battle : world.battles)
        if (battle.defenderId == defender.id && battle.IsRaid() && battle.HasBegun() && !battle.finished)
            if (const Player* attacker = world.Find(battle.attackerId);
                attacker && battle.startTime <= now && battle.startTime + c_battleSeconds > now)
                return Raid{attacker, battle.startTime + c_battleSeconds};
    return {};
}

Json RaidJson(Turn& turn, const Raid& raid)
{
    return Object({{"attacker", SideJson(turn, *raid.attacker)}, {"elapsedTime", raid.end - turn.now}});
}

void AnnounceRaid(Turn& turn, const Battle& battle)
{
    const Player* defender = turn.game.world.Find(battle.defenderId);
    if (!defender || defender->unplayed)
        return;
    // RaidOn decides what is told, not the battle passed in: it must already be in the list and
    // have begun, and a shielded defender hears nothing of it.
    if (const std::optional<Raid> raid = RaidOn(turn.game.world, *defender, turn.now))
        turn.game.push(defender->id, "battle.start", RaidJson(turn, *raid));
}

void AnnounceRaidEnd(Turn& turn, const Battle& battle)
{
    if (const Player* defender = turn.game.world.Find(battle.defenderId); defender && !defender->unplayed)
        turn.game.push(defender->id, "battle.end", Object());
}

const Battle* FindUnfoughtCitadelBattle(const Turn& turn)
{
    const auto left = std::ranges::find_if(turn.game.world.battles, [&](const Battle& battle) {
        return battle.type == "bastion" && battle.attackerId == turn.player.id && !battle.finished &&
               !battle.HasBegun();
    });
    return left == turn.game.world.battles.end() ? nullptr : &*left;
}

void DropLeftBattles(Turn& turn)
{
    // This comes before the erasing, since the pointer leads into the same list and the price is
    // read through it.
    if (const Battle* left = FindUnfoughtCitadelBattle(turn))
        ReturnCitadelBattle(turn, left->price);
    // At sea only a commit counts, and who tries an island again starts before he ends.
    std::erase_if(turn.game.world.battles, [&](const Battle& left) {
        // Finished battles stay in the list, where FindBattle can still reach them until
        // KeepLatest drops them.
        if (left.finished || left.type == "crusade" || left.FighterId() != turn.player.id)
            return false;
        if (left.IsRaid() && left.HasBegun())
            AnnounceRaidEnd(turn, left);
        return true;
    });
}

Json StartBattle(Turn& turn, Battle battle, const char* targetName)
{
    World& world = turn.game.world;
    battle.id = world.NewId();
    // An empty attacker means the player whose turn it is. DefenseConfig sets "0" instead, as
    // there the computer attacks him.
    battle.attackerId = battle.attackerId.empty() ? turn.player.id : battle.attackerId;
    battle.startTime = turn.now;
    const Player* attacker = world.Find(battle.attackerId);
    const Player* defender = world.Find(battle.defenderId);
    // The answer copies what it needs now, because the battle is moved away below. A side whose id
    // belongs to no player is shown as the computer's.
    Json answer = Object({{"battleId", battle.id},
                          {"type", battle.type},
                          {"attacker", attacker ? SideJson(turn, *attacker) : ComputerSide(turn, battle.attackerId)},
                          {"defender", defender ? SideJson(turn, *defender) : ComputerSide(turn, battle.target)},
                          {"config", battle.config},
                          {"commands", ""},
                          {targetName, battle.target}});
    // Must come before KeepBattle: the new battle is unfinished too, and would be dropped along
    // with the player's old ones.
    DropLeftBattles(turn);
    KeepBattle(world, std::move(battle));
    return answer;
}

Amounts LootOf(const Player& defender)
{
    Amounts loot;
    // Whole numbers only: 14 gives 2, and less than 5 gives no entry at all instead of a zero.
    for (const int resource : {Resource::c_gold, Resource::c_food, Resource::c_sand})
        if (const int64_t held = Held(defender, resource); held >= 5)
            loot[resource] = held / 5;
    return loot;
}

std::vector<Building> Camp(const GameData& data, const Json& plan)
{
    constexpr int c_middle = 31;
    std::vector<std::string> rows;
    FromJson(Get(plan, "plan"), rows);
    size_t width = 0;
    for (const std::string& row : rows)
        width = std::max(width, row.size());
    // The longest row sets the width, and shorter rows begin at the same left edge. Seven columns
    // start at 31 - 3 = 28 and end at 34, eight start at 27 and also end at 34.
    const Cell corner{c_middle - static_cast<int>(width) / 2, c_middle - static_cast<int>(rows.size()) / 2};

    std::vector<Building> camp;
    for (size_t y = 0; y < rows.size(); ++y)
        for (size_t x = 0; x < rows[y].size(); ++x)
        {
            const std::string_view letter(&rows[y][x], 1);
            const BuildingType* type = data.Building(static_cast<int>(Int(data.Rule("campLetters"), letter)));
            // Such a letter leaves its cell empty. The test for levels also protects the clamp
            // below, whose upper bound must not be less than 1.
            if (!type || type->levels.empty())
                continue;
            // A plan's level may exceed what a type has: 12 becomes 8 for a type with eight
            // levels, and 0 becomes 1.
            const int level =
                std::clamp(static_cast<int>(Int(plan, "level")), 1, static_cast<int>(type->levels.size()));
            const Cell cell{corner.x + static_cast<int>(x), corner.y + static_cast<int>(y)};
            // Ids count the buildings placed, from 1 and without gaps for empty cells.
            camp.push_back(FinishedBuilding(data, static_cast<int>(camp.size()) + 1, type->id, level, cell, 0));
        }
    return camp;
}

} // namespace server
