#include "server/rules/Rivals.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <tuple>

#include "server/Secrets.h"
#include "server/players/VillagePlan.h"
#include "server/rules/Means.h"
#include "server/rules/OldVillages.h"
#include "server/rules/Stock.h"
#include "server/rules/Strengths.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

constexpr int c_fighter = 1;
constexpr int c_firstId = 1'000'000; // ids of players stay far below
constexpr int c_villages = 16;       // of each grade
constexpr int c_builtGrades = 10;    // in tenths of the defences that a castle allows
constexpr int c_grades = 14;         // the last ones have all of them, and treasures besides
constexpr size_t c_remembered = 15;  // fewer than there are villages of a grade

// How much of an attacker's power a village has, and what makes that power, as battles have shown.
constexpr double c_defenceShare = 1.25;
constexpr double c_firstShare = 0.7;    // of the first village that a player finds,
constexpr double c_shareStep = 0.05;    // and this much more of each that follows
constexpr double c_weakPart = 0.4;      // of that, each third village
constexpr double c_leastPart = 1 / 3.0; // of the camps counts as filled: few soldiers find no weaker villages
constexpr double c_spellPower = 110;
constexpr double c_fromAfar = 2;   // an attack over walls, against one that they hold up
constexpr double c_inTheAir = 2.5; // the same of those who fly
constexpr double c_crowd = 0.4;    // of those on the ground feel a shot with splash

constexpr const char* c_beginnings[] = {"Amber", "Ash",  "Bear", "Birch", "Black", "Clay",  "Copper", "Dale",
                                        "Deer",  "Elm",  "Fern", "Frost", "Gold",  "Green", "Hazel",  "Heron",
                                        "Iron",  "Lark", "Lynx", "Marsh", "Moss",  "North", "Oak",    "Otter",
                                        "Red",   "Rook", "Salt", "Stone", "Swan",  "Thorn", "Willow", "Wind"};
constexpr const char* c_endings[] = {"bridge", "brook", "cliff", "cross", "field", "ford",  "gate", "haven", "hill",
                                     "holm",   "mere",  "mill",  "moor",  "port",  "ridge", "rock", "side",  "stead",
                                     "ton",    "vale",  "water", "well",  "wick",  "wood",  "yard"};

struct Kind
{
    int castle = 1;
    int grade = 1;

    double Defended() const { return std::min(grade, c_builtGrades) / double(c_builtGrades); }
    int Treasures() const { return std::max(grade - c_builtGrades, 0); }
    friend bool operator==(const Kind&, const Kind&) = default;
};

/// A village's number among all. Each kind has equally many: `which` counts them round and round.
int NumberOf(const Kind& kind, int which)
{
    return ((kind.castle - 1) * c_grades + kind.grade) * c_villages + which % c_villages;
}

/// Gives a village artefacts and diamonds, with which its owner improves his defences once he has them all.
void AddTreasures(const GameData& data, Player& rival, int level)
{
    for (const Json& step : Items(data.library, "artefactLevel"))
        if (Int(step, "level", 1) <= 3 * level)
            rival.artefacts[static_cast<int>(Int(step, "artefactId"))] = static_cast<int>(Int(step, "level", 1));
    for (int id = 1; const DiamondType* diamond = data.Diamond(id); ++id)
        rival.diamonds[id] = std::min(level, static_cast<int>(diamond->levels.size()));
}

/// What an army brings into a battle.
struct Force
{
    /// Those who fight side by side.
    struct Troop
    {
        double count = 0;
        double attack = 0;
        double hitpoints = 0;

        /// Twice as many of the same are worth twice as much.
        double Power() const { return std::sqrt(attack * hitpoints); }
    };

    Troop walking; // whom a mortar reaches
    Troop flying;
    double spells = 0;

    void Add(const GameData& data, const Strengths& strengths, int typeId, int level, double count)
    {
        const UnitType* type = data.Unit(typeId);
        const UnitLevel* step = type ? type->Level(level) : nullptr;
        if (!step)
            return;
        Troop& troop = type->flies ? flying : walking;
        const double freedom = type->flies ? c_inTheAir : type->range > 1 ? c_fromAfar : 1;
        troop.count += count;
        troop.attack += count * step->attack * strengths.Factor(*type, Stat::Attack) * type->speed * freedom;
        troop.hitpoints += count * step->hitpoints * strengths.Factor(*type, Stat::Health);
    }

    double Power() const { return walking.Power() + flying.Power() + spells * c_spellPower; }
};

/// The soldiers who are ready, by type; more of the same when they fill too little of the camps.
std::map<int, double> SoldiersOf(const GameData& data, const Player& player, const Army& army)
{
    std::map<int, double> soldiers(player.units.begin(), player.units.end());
    for (const ArmyItem& item : army.units.items)
        soldiers[item.id] += item.ready;
    double filled = 0;
    for (const auto& [id, count] : soldiers)
        if (const UnitType* type = data.Unit(id))
            filled += count * type->slots;
    const double least = MeansOf(data, player).unitSlots * c_leastPart;
    if (filled <= 0)
        return {{c_fighter, least}};
    for (auto& [id, count] : soldiers)
        count *= std::max(least / filled, 1.0);
    return soldiers;
}

/// What the player could bring into a battle now: the better army, and all that goes with either.
Force BestForce(const GameData& data, const Player& player, int64_t now)
{
    const Strengths strengths(data, player, now);
    Force both;
    for (const Hero& hero : player.heroes)
        if (hero.availableTimestamp <= now)
            both.Add(data, strengths, hero.id, hero.level, 1);
    for (const HelpUnit& help : player.helpUnits)
        both.Add(data, strengths, help.typeId, help.level, help.amount);
    Force best;
    for (const Army& army : player.armies)
    {
        Force force = both;
        for (const auto& [unit, count] : SoldiersOf(data, player, army))
            force.Add(data, strengths, unit, UnitLevelOf(data, player, unit), count);
        for (const ArmyItem& item : army.spells.items)
            force.spells += item.ready;
        if (force.Power() > best.Power())
            best = force;
    }
    return best;
}

/// What the towers of a village do to an attacker in the time that it takes him to tear it down.
double DefencePower(const GameData& data, const Kind& kind, const Force& attacker)
{
    Player owner;
    AddTreasures(data, owner, kind.Treasures());
    const Strengths strengths(data, owner, 0);
    const BuildingLevel& castle = *data.BuildingStep(BuildingKind::c_castle, kind.castle);
    double damage = 0, hitpoints = 0;
    for (const auto& [typeId, allowed] : castle.allows)
    {
        const BuildingType* type = data.Building(typeId);
        if (!type || typeId == BuildingKind::c_wall)
            continue;
        const bool shoots = IsTurret(*type);
        const Allowance built = shoots                             ? Defences(*type, allowed, kind.Defended())
                                : typeId == BuildingKind::c_castle ? Allowance{1, kind.castle}
                                                                   : allowed;
        if (const BuildingLevel* step = type->Level(built.maxLevel))
        {
            const double hit = (step->splash > 0 ? attacker.walking.count * c_crowd : 1) / type->loadingTime;
            damage += shoots ? built.count * step->damage * strengths.Factor(*type, Stat::Attack) * hit : 0;
            hitpoints += built.count * step->hitpoints * strengths.Factor(*type, Stat::Health);
        }
    }
    return std::sqrt(damage * hitpoints);
}

/// The strongest kind of village within this power, with a castle of this level or a lower one.
Kind ChooseUpTo(const GameData& data, const Force& attacker, double power, int castle)
{
    for (Kind kind{castle, c_grades}; kind.castle > 0; --kind.castle)
        for (kind.grade = c_grades; kind.grade > 0; --kind.grade)
            if (DefencePower(data, kind, attacker) <= power)
                return kind;
    return {};
}

/// A player's first ones are easier. Whoever is too strong for all of his own castle's level may meet one of the next.
Kind ChooseKind(const GameData& data, const Player& player, int64_t now, bool isWeak)
{
    const Force force = BestForce(data, player, now);
    const double share = std::min(c_firstShare + c_shareStep * double(player.opponents.size()), c_defenceShare);
    const double power = force.Power() * share * (isWeak ? c_weakPart : 1);
    const int castle = CastleLevel(player);
    const Kind own = ChooseUpTo(data, force, power, castle);
    if (own.castle < castle || own.grade < c_grades || !data.BuildingStep(BuildingKind::c_castle, castle + 1))
        return own;
    const Kind next = ChooseUpTo(data, force, power, castle + 1);
    return DefencePower(data, next, force) > DefencePower(data, own, force) ? next : own;
}

bool IsTurnOfWeak(const Player& player)
{
    return player.searches % 3 == 2;
}

void Found(const GameData& data, Player& rival, const Kind& kind, int number, int64_t now)
{
    constexpr int64_t c_day = 24 * 3600;
    rival.authKey = RandomText(32); // nobody plays it, so nobody may sign for it
    rival.password = RandomText(16);
    rival.unplayed = true;
    const size_t name = static_cast<size_t>(number) * 31;
    rival.caption = c_beginnings[name % std::size(c_beginnings)];
    rival.caption += c_endings[name / std::size(c_beginnings) % std::size(c_endings)];
    rival.registered = now - 30 * kind.castle * c_day;
    const Items levels(data.library, "level");
    if (const auto count = levels.end() - levels.begin())
        rival.experience =
            Int(levels.begin()[(count - 1) * (kind.castle * c_grades + kind.grade) / (6 * c_grades)], "experience");
    rival.buildings = PlanRival(data, kind.castle, kind.Defended(), number, rival.registered);
    if (kind.Treasures() > 0)
        AddTreasures(data, rival, kind.Treasures());
}

} // namespace

bool FindsWeakRival(const GameData& data, const Player& player, int64_t now)
{
    return IsTurnOfWeak(player) && ChooseKind(data, player, now, true) != ChooseKind(data, player, now, false);
}

bool AreClanMates(const Player& player, const Player& other)
{
    return !player.allianceId.empty() && player.allianceId == other.allianceId;
}

void RememberOpponent(Player& player, const std::string& opponentId)
{
    ++player.searches;
    std::erase(player.opponents, opponentId);
    player.opponents.push_back(opponentId);
    if (player.opponents.size() > c_remembered)
        player.opponents.erase(player.opponents.begin());
}

Player& RivalOf(World& world, const GameData& data, const Player& player, int castle, int grade, int which, int64_t now)
{
    const Kind kind{castle, grade};
    const int number = NumberOf(kind, which);
    const std::string id = std::to_string(c_firstId + number);
    Player& rival = world.players[id];
    if (rival.id.empty())
    {
        ForgetOldVillages(world, now);
        Found(data, rival, kind, number, now);
    }
    rival.id = id;
    rival.protectedUntil = 0;
    rival.lastLogin = now;
    rival.pvpScore = std::max<int64_t>(player.pvpScore - 50 + 7 * (number % c_villages), 0);
    for (const int resource : {Resource::c_gold, Resource::c_food, Resource::c_sand})
        if (const int64_t room = Capacity(data, rival, resource); room < std::numeric_limits<int64_t>::max())
            rival.resources[resource] = room * (2 + grade) / (2 + c_grades); // no store, nothing to hold
    return rival;
}

Player* FindRival(World& world, const GameData& data, const Player& player, int64_t now)
{
    const BuildingLevel* castle = data.BuildingStep(BuildingKind::c_castle, CastleLevel(player));
    if (!castle || castle->allows.empty())
        return nullptr;
    const Kind kind = ChooseKind(data, player, now, IsTurnOfWeak(player));
    const int start = static_cast<int>(player.attackIndex + player.opponents.size()) % c_villages;
    std::vector<int> order(c_villages);
    std::iota(order.begin(), order.end(), start);
    // Clan mates come last, before them those who were offered lately. Of the rest, those without a clan can join one.
    const auto found = std::ranges::min_element(order, {}, [&](int which) {
        const std::string id = std::to_string(c_firstId + NumberOf(kind, which));
        const Player* village = world.Find(id);
        const auto offered = std::ranges::find(player.opponents, id);
        return std::tuple(village && AreClanMates(player, *village),
                          offered == player.opponents.end() ? 0 : offered - player.opponents.begin() + 1,
                          village && !village->allianceId.empty());
    });
    return &RivalOf(world, data, player, kind.castle, kind.grade, *found, now);
}

} // namespace server
