/*
 * Raids a player who stayed away, without playing a battle. LetNeighbourRaid runs at a request and
 * reads nextRaid: once that time and any shield are past, it picks a rival village, lets Fight
 * work out a result from the PowerOf both sides, and hands it to SettleUnplayedRaid. Each call
 * then moves nextRaid to at least c_absence ahead, so a player who keeps calling is not raided,
 * and one who stops is due after eight hours.
 */
#include "server/rules/AbsenceRaid.h"

#include <algorithm>
#include <cmath>

#include "server/calls/BattleShapes.h"
#include "server/rules/BattleText.h"
#include "server/rules/Rivals.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Strengths.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

constexpr int64_t c_absence = 8 * 3600;
constexpr int64_t c_pause = 24 * 3600; // between two raids
constexpr int c_firstCastle = 3;

// The raiders' villages: each day another one, of another grade.
constexpr int c_lowestGrade = 3;
// The grade is c_lowestGrade + day % c_grades, so it runs from 3 to 9 and starts over each week.
constexpr int c_grades = 7;
constexpr int c_tries = 16; // to find one outside the player's alliance

// Percent of the village.
constexpr double c_razedByEqual = 45;
constexpr double c_mostRazed = 75;
constexpr int c_razedForStar = 50;

/// What it does to attackers in a second; of a trap, all in all.
double DamageOf(const GameData& data, const Building& building, const BuildingType& type, const BuildingLevel& level)
{
    constexpr double c_crowd = 4; // whom a mortar's shot reaches
    constexpr double c_once = 0.25;
    double charge = 1;
    for (const int boost : building.boosts)
        charge *= Number(data.Entry("boost", boost), "modifierValue", 1);
    // A trap goes off once, so its damage is cut to a quarter, its stun time added, and both grow
    // with its boosts: 100 damage, 2 of stun and a boost of 1.5 make (25 + 2) * 1.5 = 40.5.
    if (IsTrap(type))
        return (level.damage * c_once + level.stunTime) * charge;
    return level.damage * (level.splash > 0 ? c_crowd : 1);
}

BattleReport Fight(const GameData& data, const Player& raider, const Player& owner, int64_t now)
{
    // At least 1, since a village without towers or hitpoints has power 0 and would be divided by.
    const double power = std::max(PowerOf(data, owner, now), 1.0);
    BattleReport report;
    // Equal villages give 45 percent, which is no victory: the raider needs about 1.11 times the
    // owner's power to reach 50, and from about 1.67 times on the result stays at 75.
    report.progress = static_cast<int>(std::min(c_razedByEqual * PowerOf(data, raider, now) / power, c_mostRazed));
    report.victory = report.progress >= c_razedForStar;
    report.stars = report.victory;
    report.score = report.victory ? c_scoreWon / 3 : -c_scoreWon / 3;
    if (report.victory)
        report.got = Times(LootOf(owner), report.progress / 100.0);
    return report;
}

/// What a castle's new level allows has to be built first.
bool HasNewCastle(const Player& player, int64_t time)
{
    return std::ranges::any_of(player.buildings, [&](const Building& building) {
        return building.typeId == BuildingKind::c_castle && building.completeConstructionTime + c_absence > time;
    });
}

} // namespace

double PowerOf(const GameData& data, const Player& player, int64_t now)
{
    const Strengths strengths(data, player, now);
    double damage = 0, hitpoints = 0;
    for (const Building& building : player.buildings)
    {
        const BuildingType* type = data.Building(building.typeId);
        // Buildings still under construction and types missing from the game data count for
        // nothing.
        const BuildingLevel* level = type && building.completed ? type->Level(building.level) : nullptr;
        if (!level || !(CountsInBattle(*type) || IsTrap(*type) || building.typeId == BuildingKind::c_wall))
            continue;
        damage += DamageOf(data, building, *type, *level) * strengths.Factor(*type, Stat::Attack);
        hitpoints += level->hitpoints * strengths.Factor(*type, Stat::Health);
    }
    // The root of the product makes power grow evenly: twice the damage and twice the hitpoints
    // are twice the power. If either is 0, so is the power.
    return std::sqrt(damage * hitpoints);
}

void LetNeighbourRaid(Turn& turn)
{
    Player& player = turn.player;
    const int castle = CastleLevel(player);
    // The raid is dated to the moment when it fell due and the shield had ended, not to the
    // return. The castle check and the fight use that time too.
    const int64_t time = std::max(player.nextRaid, player.protectedUntil);
    if (player.nextRaid != 0 && time <= turn.now && castle >= c_firstCastle && !HasNewCastle(player, time) &&
        !RaidOn(turn.game.world, player, turn.now))
    {
        const auto day = static_cast<int>(time / c_pause);
        const Player* raider = nullptr;
        // Goes on while the rival is a clan mate. After 16 tries the last one is taken as it is,
        // so raider is never null below.
        for (int i = 0; i < c_tries && (!raider || AreClanMates(player, *raider)); ++i)
            raider = &RivalOf(turn.game.world, turn.game.data, player, castle, c_lowestGrade + day % c_grades, day + i,
                              turn.now);
        SettleUnplayedRaid(turn, raider->id, time, Fight(turn.game.data, *raider, player, time));
        player.nextRaid = turn.now + c_pause;
    }
    // Never later than that: the clock may have been ahead, and corrected.
    player.nextRaid = std::clamp(player.nextRaid, turn.now + c_absence, turn.now + c_pause);
}

} // namespace server
