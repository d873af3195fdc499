/*
 * Counts the free citadel battles a player has, which return one per cooldown up to a maximum, and
 * prices the wait for the next. The count isn't kept by a timer but worked out on demand from
 * `cooldownStart`, which therefore has to move together with `freeBattles`. Giving a battle back
 * renews the count first; the price does not, and relies on the start as last left.
 */
#include "server/rules/events/Citadel.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "server/Calendar.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

int64_t Cooldown(const GameData& data)
{
    // At least one second, because the renewal divides by it.
    return std::max<int64_t>(Int(data.Rule("freeCitadelBattle"), "cooldown", 10800), 1);
}

} // namespace

int MostCitadelBattles(const GameData& data)
{
    return static_cast<int>(Int(data.Rule("freeCitadelBattle"), "maxFreeBattles", 3));
}

const Json& CitadelBattle(const GameData& data, int place)
{
    static const Json none;
    const Items battles(data.library, "fairPool");
    const auto count = battles.end() - battles.begin();
    // Among 7 battles place 9 is the one at index 2. The place must not be negative, or the index
    // would be too.
    return count > 0 ? battles.begin()[place % count] : none;
}

void RenewCitadel(Turn& turn)
{
    Citadel& citadel = turn.player.citadel;
    const int most = MostCitadelBattles(turn.game.data);
    const int64_t start = CurrentEventInterval(turn.now).start;
    if (std::exchange(citadel.eventStart, start) != start)
    {
        citadel.gatesOpened = 0;
        citadel.mainRewardGiven.clear();
    }
    citadel.cooldownStart = std::min(citadel.cooldownStart, turn.now); // the clock may have been ahead, and corrected
    if (citadel.cooldownStart < start)                                 // each event starts with one battle
    {
        citadel.cooldownStart = start;
        citadel.freeBattles = 1;
    }
    // With a cooldown of 10800, no battles and 25000 seconds gone, 2 come back and the start moves
    // on by 21600, so the other 3400 seconds still count. At the maximum the start becomes now,
    // and no time is saved up.
    const int64_t back = (turn.now - citadel.cooldownStart) / Cooldown(turn.game.data);
    citadel.freeBattles = static_cast<int>(std::min<int64_t>(citadel.freeBattles + back, most));
    citadel.cooldownStart =
        citadel.freeBattles == most ? turn.now : citadel.cooldownStart + back * Cooldown(turn.game.data);
}

void ReturnCitadelBattle(Turn& turn, int64_t price)
{
    RenewCitadel(turn);
    Citadel& citadel = turn.player.citadel;
    --citadel.nextBattle;
    if (price > 0)
        Give(turn.player, {{Resource::c_premium, price}});
    else if (citadel.freeBattles < MostCitadelBattles(turn.game.data))
        ++citadel.freeBattles;
}

int64_t CitadelPrice(Turn& turn)
{
    const Json& rule = turn.game.data.Rule("citadelBattleInstantCost");
    const double minutesForStep = Number(rule, "intervalDuration");
    if (minutesForStep <= 0)
        return 0;
    const int64_t seconds = turn.player.citadel.cooldownStart + Cooldown(turn.game.data) - turn.now;
    // Started minutes and steps count in full: 5950 seconds are 100 minutes, which is 4 steps of
    // 30.
    const double minutes = std::ceil(static_cast<double>(std::max<int64_t>(seconds, 0)) / 60);
    return static_cast<int64_t>(std::ceil(minutes / minutesForStep)) * Int(Get(rule, "intervalCost"), "starmoney");
}

} // namespace server
