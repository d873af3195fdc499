#include "server/calls/Calls.h"

#include <algorithm>
#include <cmath>

#include "schemas/dailyQuest_generated.h"
#include "server/calls/BattleShapes.h"
#include "server/calls/Changes.h"
#include "server/rules/Alliances.h"
#include "server/rules/BattleReport.h"
#include "server/rules/BattleText.h"
#include "server/rules/Leagues.h"
#include "server/rules/Means.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"
#include "server/rules/events/Citadel.h"
#include "server/rules/events/Raids.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

constexpr int64_t c_hour = 3600;

Json Replay(Turn& turn)
{
    const Battle* battle = FindBattle(turn.game.world, Text(turn.args, "battleId"));
    if (!battle || !battle->finished || battle->commands.empty())
        return StartError("BATTLE_NOT_FOUND");
    const Player* attacker = turn.game.world.Find(battle->attackerId);
    const Player* defender = turn.game.world.Find(battle->defenderId);
    return Object({{"battleId", battle->id},
                   {"type", battle->type},
                   {"attacker", attacker ? SideJson(turn, *attacker) : ComputerSide(turn, battle->attackerId)},
                   {"defender", defender ? SideJson(turn, *defender) : ComputerSide(turn, battle->target)},
                   {"config", battle->config},
                   {"commands", battle->commands},
                   {"defenderId", battle->target}});
}

/// The battle that a call means, while the player fights it; null for those of others.
Battle* RunningBattle(Turn& turn)
{
    Battle* battle = FindBattle(turn.game.world, Text(turn.args, "battleId"));
    return battle && !battle->finished && battle->FighterId() == turn.player.id ? battle : nullptr;
}

/// A revenge is had once it has begun, however it goes on.
void MarkAvenged(Player& player, const Battle& battle)
{
    if (Notice* report = FindDefenceReport(player, battle.avenges))
        Set(report->details, "avenged", Json(1));
}

Json AddCommands(Turn& turn)
{
    const std::string commands = Text(turn.args, "commands");
    if (Battle* battle = RunningBattle(turn); battle && battle->commands.size() + commands.size() <= c_longestBattleLog)
    {
        const bool hadBegun = battle->HasBegun();
        battle->commands += commands;
        if (battle->IsRaid() && battle->HasBegun() && !hadBegun)
        {
            battle->startTime = turn.now;
            MarkAvenged(turn.player, *battle);
            AnnounceRaid(turn, *battle);
        }
    }
    return Object({{"success", true}, {"__index", Get(turn.args, "__index")}});
}

Json ListJson(const Amounts& amounts)
{
    return Array(amounts, [](const auto& part) { return Object({{"id", part.first}, {"amount", part.second}}); });
}

/// "share" and "details" of a report.
void AddReport(Json& json, const Battle& battle, const BattleReport& report, int64_t defenderScore)
{
    Json units = Array(), armyUnits = Array(), spells = Array(), armySpells = Array(), heroes = Array();
    bool helped = false;
    for (const BattleReport::Used& used : report.used)
    {
        if (used.kind == "hero")
            Append(heroes, ToJson(used.type));
        else if (used.kind == "spell")
            Append(used.army ? armySpells : spells, Object({{"typeId", used.type}, {"amountSpent", used.amount}}));
        else if (used.kind == "unit")
            Append(used.army ? armyUnits : units,
                   Object({{"typeId", used.type}, {"level", used.level}, {"amountSpawned", used.amount}}));
        else
            helped = true;
    }
    const bool crusade = battle.type == "crusade";
    const auto packs = [&](const Json& list) {
        return crusade ? Array(Items(list),
                               [](const Json& item) {
                                   return Object({{"typeId", item.IsObject() ? Get(item, "typeId") : item}});
                               })
                       : Array();
    };
    Add(json, "share",
        Object({{"majorVer", battle.commands.empty() ? 0 : c_majorRules}, // nothing to replay
                {"minorVer", c_minorRules},
                {"stars", report.stars},
                {"progress", report.progress},
                {"attackerScore", report.score},
                {"defenderScore", defenderScore}}));
    Add(json, "details",
        Object({{"attackerResources", ListJson(report.got)},
                {"attackerSpentResources", ListJson(report.spent)},
                {"unitsPacks", packs(units)},
                {"spellsPacks", packs(spells)},
                {"heroesPacks", packs(heroes)},
                {"usedUnits", std::move(units)},
                {"usedArmyUnits", std::move(armyUnits)},
                {"spells", std::move(spells)},
                {"usedArmySpells", std::move(armySpells)},
                {"usedHeroes", std::move(heroes)},
                {"clanFlagDeployed", helped},
                {"victory", report.victory}}));
}

Notice ReportNotice(Turn& turn, const Battle& battle, const BattleReport& report, const char* type,
                    int64_t defenderScore)
{
    const Player* attacker = turn.game.world.Find(battle.attackerId);
    const Player* defender = turn.game.world.Find(battle.defenderId);
    Json attackerJson = attacker ? SideJson(turn, *attacker) : ComputerSide(turn, battle.attackerId);
    Add(attackerJson, "online", Json(false));
    Json information = Object({{"battleStartTimestamp", battle.startTime},
                               {"attacker", std::move(attackerJson)},
                               {"defender", defender ? SideJson(turn, *defender) : ComputerSide(turn, battle.target)}});
    AddReport(information, battle, report, defenderScore);
    Notice notice;
    notice.id = turn.game.world.NewId();
    notice.type = type;
    notice.ts = turn.now;
    notice.expireTimestamp = turn.now + 7 * 24 * c_hour;
    notice.details = Object(
        {{"battleId", battle.id}, {"battleType", battle.type}, {"avenged", 0}, {"battleInfo", std::move(information)}});
    return notice;
}

/// Each login tells all reports: without an end, raiders could make it too long.
void KeepReport(std::vector<Notice>& reports, Notice report)
{
    const std::string type = report.type;
    reports.push_back(std::move(report));
    KeepLatest(reports, [&](const Notice& one) { return one.type == type; });
}

/// What was used leaves the armies, injured heroes need their time.
void TakeUsed(Turn& turn, const Battle& battle, const BattleReport& report)
{
    Player& player = turn.player;
    std::map<int, int> units[3];
    std::map<int, int> spells[3];
    for (const BattleReport::Used& used : report.used)
    {
        const int army = used.army;
        if (used.kind == "hero")
        {
            for (Hero& hero : player.heroes)
                if (const UnitType* type = turn.game.data.Unit(hero.id); hero.id == used.type && type)
                    hero.availableTimestamp = turn.now + type->recoverTime;
        }
        else if (used.kind == "clan")
        {
            for (HelpUnit& help : player.helpUnits)
                if (help.typeId == used.type && help.level == used.level)
                    help.amount -= used.amount;
            std::erase_if(player.helpUnits, [](const HelpUnit& help) { return help.amount <= 0; });
        }
        else
            (used.kind == "spell" ? spells : units)[army][used.type] += used.amount - used.bought;
    }
    const bool areLent = battle.type == "bastion"; // all but the heroes
    const bool isOwn = std::ranges::any_of(
        report.used, [&](const BattleReport::Used& used) { return !areLent || used.kind == "hero"; });
    for (Boost& boost : player.boosts)
        if (boost.availableAmount > 0 && isOwn && ActsInBattle(turn.game.data, boost, turn.now))
            --boost.availableAmount;
    if (areLent)
        return;
    const auto take = [](std::map<int, int>& held, const std::map<int, int>& used) {
        for (const auto& [id, amount] : used)
            held[id] = std::max(held[id] - amount, 0);
        std::erase_if(held, [](const auto& item) { return item.second <= 0; });
    };
    take(player.units, units[0]);
    take(player.spells, spells[0]);
    Training training(turn.game.data, player, turn.now);
    for (const int army : {1, 2})
        if ((!units[army].empty() || !spells[army].empty()) &&
            training.Spend(training.ArmyOf(army), units[army], spells[army]))
            Count(turn, "replenish", 0, 1);
}

/// Whether a report names the building by its place.
bool IsAmong(const std::vector<Cell>& cells, const Building& building)
{
    return std::ranges::any_of(cells, [&](const Cell& cell) { return cell.x == building.x && cell.y == building.y; });
}

/// Leaves ruins, and graves between them.
void Ravage(const GameData& data, Player& defender, const BattleReport& report)
{
    for (Building& building : defender.buildings)
        if (IsAmong(report.razed, building))
            building.hitpoints = 0;
    defender.remains.clear();
    for (const Cell& cell : {Cell{20, 31}, {38, 25}, {33, 38}})
        defender.remains.push_back(FreeCellNear(data, defender.buildings, cell));
}

/// Attacks won with all stars, one after the other. What they have earned no later attack takes away.
void CountForDailyQuest(Turn& turn, int stars)
{
    const int goal = turn.game.data.dailyQuest->winStreakGoal();
    int& streak = turn.player.dailyPvp.winStreak;
    if (goal == 0 || streak < goal)
        streak = stars == 3 ? streak + 1 : 0;
}

/// Each attack takes time off the attacker's shield, more with every one in a row.
void ReduceShield(Turn& turn)
{
    std::vector<int64_t> steps;
    FromJson(Get(turn.game.data.Rule("battleAttackProtection"), "subtract"), steps);
    std::erase_if(steps, [](int64_t step) { return step < 1; });
    std::sort(steps.begin(), steps.end());
    if (steps.empty() || turn.player.protectedUntil <= turn.now)
        return;
    const size_t index = std::min(static_cast<size_t>(turn.player.attackIndex), steps.size() - 1);
    turn.player.protectedUntil = std::max(turn.player.protectedUntil - steps[index], turn.now);
}

/// Nobody loses more trophies than he has. Answers the change.
int64_t ChangeScore(Player& player, int64_t change)
{
    change = std::max(change, -player.pvpScore);
    player.pvpScore += change;
    return change;
}

/// The part that the defender's buildings held. The prizes for stars are nobody's loss.
Amounts LootFromStores(const Battle& battle, const Amounts& got)
{
    Amounts loot;
    for (const auto& [resource, stored] : OfferedFor(battle.config, 0))
        if (const auto won = got.find(resource); won != got.end())
            loot[resource] = std::min(won->second, stored);
    return loot;
}

/// The middle of the village holds out longest. The part is in percent.
std::vector<Cell> Outermost(const GameData& data, const Player& player, size_t part,
                            bool (*isMeant)(const BuildingType&))
{
    std::vector<Cell> cells;
    for (const Building& building : player.buildings)
        if (const BuildingType* type = data.Building(building.typeId); type && isMeant(*type))
            cells.push_back({building.x, building.y});
    std::ranges::stable_sort(cells, std::greater(),
                             [](const Cell& cell) { return std::hypot(cell.x - 30, cell.y - 30); });
    cells.resize(cells.size() * part / 100);
    return cells;
}

/// Full camps, with equal room for each kind.
std::vector<BattleReport::Used> SoldiersOf(const GameData& data, const Player& raider)
{
    const Means means = MeansOf(data, raider);
    std::vector<BattleReport::Used> soldiers;
    for (const int id : means.units)
        if (const UnitType* type = data.Unit(id))
            soldiers.push_back({"unit", id, UnitLevelOf(data, raider, id),
                                means.unitSlots / static_cast<int>(means.units.size()) / std::max(type->slots, 1)});
    return soldiers;
}

int64_t Sum(const Amounts& amounts)
{
    int64_t sum = 0;
    for (const auto& [resource, amount] : amounts)
        sum += amount;
    return sum;
}

/// What a raid leaves of the village. The report says what its owner loses, and what the other side wins otherwise.
void SettleDefence(Turn& turn, Player& defender, const Battle& battle, const BattleReport& report, int64_t time)
{
    PayWhatIsThere(defender, report.got);
    bool hasLost = Sum(report.got) > 0;
    for (Building& building : defender.buildings)
        if (IsAmong(report.sprungTraps, building)) // each goes off once
        {
            hasLost |= !building.boosts.empty();
            building.boosts.clear();
            TakeCharge(turn.game.data, defender, building);
        }
    if (const int stars = std::max(report.stars, int(hasLost)); stars > 0) // or he could be robbed again at once
    {
        defender.protectedUntil = std::max(defender.protectedUntil, time + stars * 4 * c_hour);
        defender.attackIndex = 0;
    }
    if (report.stars > 0)
        Ravage(turn.game.data, defender, report);
    else
        ++defender.defencesWon;
    const int64_t change = ChangeScore(defender, -report.score);
    if (defender.unplayed)
        defender.lastLogin = turn.now; // for as long as the attacker has his report
    else
        KeepReport(defender.notices, ReportNotice(turn, battle, report, "battle_log_defense", change));
}

void SettleAgainstPlayer(Turn& turn, Battle& battle, BattleReport& report)
{
    Player& attacker = turn.player;
    MarkAvenged(attacker, battle); // the result may be the first that is heard of it
    Player* defender = turn.game.world.Find(battle.defenderId);
    report.score = ChangeScore(attacker, report.score);
    ReduceShield(turn);
    ++attacker.attackIndex;
    if (battle.type == "pvp")
        CountForDailyQuest(turn, report.stars);
    AddQuestStars(turn, report.stars);
    attacker.attacksWon += report.stars > 0;
    if (!defender || defender->protectedUntil > turn.now) // another raid was faster, and has brought a shield
        return;
    BattleReport loss = report;
    loss.got = LootFromStores(battle, report.got);
    SettleDefence(turn, *defender, battle, loss, turn.now);
}

void SettleMission(Turn& turn, const Battle& battle, const BattleReport& report)
{
    Mission& mission = turn.player.missions[battle.target];
    mission.stars = std::max(mission.stars, report.stars);
    mission.attackDate = turn.now;
    // Each part of a percent counts as a whole one, or small thefts would never end.
    const int64_t left = 100 - mission.completeProgress;
    if (const int64_t offered = Sum(OfferedFor(battle.config, 0)); offered > 0)
        mission.completeProgress +=
            static_cast<int>((left * Sum(LootFromStores(battle, report.got)) + offered - 1) / offered);
}

void SettleBattle(Turn& turn, Battle& battle, BattleReport report)
{
    Player& player = turn.player;
    Pay(player, report.spent);
    Give(player, ChangeGems(turn.game.data, report.got));
    if (battle.type == "pvp" && report.stars > 0)
        Give(player, LeagueBonus(turn, report.progress));
    PutIntoPassBank(turn, report.got);
    TakeUsed(turn, battle, report); // the loot may pay for those who take their places
    player.experience += 10 * report.stars;

    if (battle.type == "mission")
        SettleMission(turn, battle, report);
    else if (Alliance* alliance = turn.game.world.AllianceOf(player); alliance && battle.type == "bastion")
        alliance->members[player.id].citadelStars += report.stars;
    else if (battle.type == "pvp" || battle.type == "revenge")
        SettleAgainstPlayer(turn, battle, report);
    if (battle.type != "mission")
        KeepReport(player.notices, ReportNotice(turn, battle, report, "battle_log_attack", 0));
}

/// Books what the last lines of the whole log say.
Json SettleLog(Turn& turn, Battle& battle)
{
    const std::optional<BattleReport> report = ReadBattleReport(battle.config, battle.commands);
    if (!report || !CanPay(turn.player, report->spent))
    {
        battle.commands.clear(); // nothing to replay or commit either
        return Refused(turn);
    }
    if (battle.type == "crusade")
        KeepReport(turn.player.crusadeLog, ReportNotice(turn, battle, *report, "battle_log_crusade", 0));
    else if (battle.type != "defence")
        SettleBattle(turn, battle, *report);
    turn.game.keep(); // the game forgets a result that is answered for
    return Json(true);
}

/// Counts once, for whoever started the battle.
Json Finish(Turn& turn)
{
    Battle* battle = RunningBattle(turn);
    if (!battle)
    {
        // Who didn't hear the answer tells it again.
        const Battle* known = FindBattle(turn.game.world, Text(turn.args, "battleId"));
        const bool isRepeated = known && known->finished && known->FighterId() == turn.player.id;
        return isRepeated ? Json(false) : Refused(turn);
    }
    if (std::string log = Text(turn.args, "commands"); !log.empty())
        battle->commands = std::move(log);
    battle->finished = true;
    if (battle->commands.empty()) // the player has looked, and left
    {
        if (battle->type == "bastion")
            ReturnCitadelBattle(turn, battle->price);
        return Json(true);
    }
    Json answer = SettleLog(turn, *battle);
    if (battle->IsRaid())
        AnnounceRaidEnd(turn, *battle);
    return answer;
}

Json ActiveDefence(Turn& turn)
{
    const std::optional<Raid> raid = RaidOn(turn.game.world, turn.player, turn.now);
    return raid ? RaidJson(turn, *raid) : Json();
}

} // namespace

void StartAttack(Turn& turn, const Player& attacker, int64_t seconds)
{
    turn.player.attackerId = attacker.id;
    turn.player.attackEnd = turn.now + seconds;
    turn.game.push(turn.player.id, "battle.start", ActiveDefence(turn));
}

void SettleAttack(Turn& turn)
{
    Player& player = turn.player;
    if (player.attackerId.empty() || player.attackEnd > turn.now)
        return;
    const std::string attackerId = std::exchange(player.attackerId, {});
    BattleReport report;
    report.victory = true;
    report.stars = 1;
    report.progress = 55;
    report.score = c_scoreWon / 3;
    for (const int resource : {Resource::c_gold, Resource::c_food})
        report.got[resource] = Held(player, resource) / 10;
    SettleUnplayedRaid(turn, attackerId, player.attackEnd, std::move(report));
}

void SettleUnplayedRaid(Turn& turn, const std::string& attackerId, int64_t time, BattleReport report)
{
    Player& player = turn.player;
    Battle battle; // without commands there is nothing to replay
    battle.id = turn.game.world.NewId();
    battle.type = "pvp";
    battle.attackerId = attackerId;
    battle.defenderId = player.id;
    battle.startTime = time;
    const auto part = static_cast<size_t>(report.progress);
    report.razed = Outermost(turn.game.data, player, part, CountsInBattle);
    report.sprungTraps = Outermost(turn.game.data, player, part, IsTrap);
    if (const Player* raider = turn.game.world.Find(attackerId))
        report.used = SoldiersOf(turn.game.data, *raider);
    SettleDefence(turn, player, battle, report, time);
    AnnounceRaidEnd(turn, battle);
}

void AddBattleEndCalls(CallTable& table)
{
    table.calls.insert({
        {"battle_replay", Replay},
        {"battle_addCommands", AddCommands},
        {"battle_finish", Finish},
        {"battle_getActiveDefence", ActiveDefence},
        {"battle_version", [](Turn&) { return ToJson(c_majorRules); }},
    });
}

} // namespace server
