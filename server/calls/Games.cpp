/*
 * Answers calls for spells, the dailyPvp quest, the roulette and a gift building. The handlers
 * read their arguments from the turn, change the player in place and return JSON. Both roulette
 * calls first renew the free spins; a spin then goes through payment, draw, jackpot plays and
 * grants, in that order. Where something has to be paid, the payment is the last condition, so a
 * refused call costs nothing.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"
#include "server/rules/events/Roulette.h"

namespace server
{

namespace
{

constexpr int c_giftBuildingClass = 25;

Json SpellList(Turn& turn)
{
    Json list = Array();
    for (const auto& [id, type] : turn.game.data.spells)
    {
        const auto held = turn.player.spells.find(id);
        Append(list, Object({{"id", id},
                             {"level", SpellLevelOf(turn.game.data, turn.player, id)},
                             {"amount", held == turn.player.spells.end() ? 0 : held->second},
                             {"paidAmount", 0}}));
    }
    return Object({{"spell", std::move(list)}});
}

/// The older way to raise a spell: at once.
Json SpellUpgrade(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "spellId"));
    const int level = SpellLevelOf(turn.game.data, turn.player, id) + 1;
    const SpellType* type = turn.game.data.Spell(id);
    // Pay stands last because it takes the price as it checks it: an unknown spell or a missing
    // level must fail before that. A spell at level 3 asks for Level(4) and its cost.
    if (!type || !type->Level(level) || !Pay(turn.player, type->Level(level)->researchCost))
        return Refused(turn, Object({{"result", false}}));
    turn.player.spellLevels[id] = level;
    return Object({{"result", true}});
}

Json DailyPvpState(Turn& turn)
{
    Json state = ToJson(turn.player.dailyPvp);
    Add(state, "dailyQuestNextTs", ToJson(DayEnd(turn.now)));
    return state;
}

/// Once a day, after enough wins in a row: a chest, and more on certain days of the round.
Json DailyPvpFarm(Turn& turn)
{
    DailyPvp& quest = turn.player.dailyPvp;
    // The table is read by field index: 0 is the chest, 1 the additional reward, 4 the needed win
    // streak, 5 the list of steps; within a step, 0 is the progress and 1 the reward.
    const FlatTable rules(turn.game.data.dailyQuest);
    if (quest.farmed || quest.winStreak < rules.Value<int32_t>(4))
        return Refused(turn, Object({{"reward", Object()}}));
    ++quest.progress;
    quest.farmed = true;
    Reward reward = OpenChest(turn, rules.Value<int32_t>(0));
    rules.ForEachTable(5, [&](const FlatTable& step) {
        if (step.Value<int32_t>(0) == quest.progress)
            reward.Add(ReadReward(turn, step.Table(1)));
    });
    if (turn.player.topEvent.level > 0)
        reward.Add(ReadReward(turn, rules.Table(1)));
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

Json RouletteState(Turn& turn)
{
    const Roulette& roulette = turn.player.roulette;
    return Object({{"nextFreeSpinTimestamp", roulette.nextFreeSpin},
                   {"usedFreeSpinCount", roulette.usedFreeSpins},
                   {"jackpotProximity", JackpotProximity(turn.game.world)},
                   {"jackpot", turn.game.world.jackpot},
                   {"winner", turn.game.world.jackpotWinner}});
}

void RenewFreeSpins(Turn& turn)
{
    Roulette& roulette = turn.player.roulette;
    if (roulette.nextFreeSpin > turn.now)
        return;
    const Json& event = RouletteRules(turn.game.data);
    // The wait runs from this call, not from the old timestamp, so periods missed while away don't
    // add up. A cooldown below 3600 is raised to 3600.
    roulette.nextFreeSpin = turn.now + std::max<int64_t>(Int(event, "freeSpinCooldown"), 3600);
    roulette.usedFreeSpins = 0;
}

Json RouletteInfo(Turn& turn)
{
    RenewFreeSpins(turn);
    return Object({{"info", RouletteState(turn)}});
}

/// With a ticket, which is good for one, with rubies, or with free spins.
bool PayForSpins(Turn& turn, int64_t count)
{
    const Json& event = RouletteRules(turn.game.data);
    // An item id other than 0 settles the matter here: if the item can't pay, neither rubies nor
    // free spins are tried. The count is tested first so that no item is used up on a call for
    // several spins.
    if (const int item = static_cast<int>(Int(turn.args, "useConsumable")))
        return count == 1 && PayByItem(turn, item, Pays::RouletteSpin);
    if (Bool(turn.args, "isPayed"))
        return Has(event, "paidSpinCost") &&
               Pay(turn.player, Times(ReadAmounts(Get(event, "paidSpinCost")), static_cast<double>(count)));
    int& used = turn.player.roulette.usedFreeSpins;
    // Free spins are all or nothing: with 3 allowed and 2 used, a call for 2 makes 4 and is
    // refused, and the count stays at 2.
    if (used + count > Int(event, "freeSpinCount", 1))
        return false;
    used += static_cast<int>(count);
    return true;
}

Json RouletteSpin(Turn& turn)
{
    RenewFreeSpins(turn);
    // Brings 0 or a negative number to 1, and 500 to 100; a negative count would otherwise give
    // free spins back in PayForSpins.
    const int64_t count = std::clamp<int64_t>(Int(turn.args, "count"), 1, 100);
    if (!IsRouletteOpen(turn) || !PayForSpins(turn, count))
        return Refused(turn, Object({{"reward", Object()}, {"jackpot", Object()}, {"info", RouletteState(turn)}}));

    const Reward reward = DrawSpins(turn, count);
    Reward jackpot;
    // The jackpot is played for once per spin, and several wins in one call add up.
    for (int64_t i = 0; i < count; ++i)
        if (const int64_t pot = PlayForJackpot(turn))
            jackpot.resources[Resource::c_premium] += pot;
    Grant(turn, reward);
    Grant(turn, jackpot);
    turn.game.push("", "event.roulette.jackpotSpam", Object({{"jackpot", turn.game.world.jackpot}}));
    return Object({{"reward", ToReward(reward)}, {"jackpot", ToReward(jackpot)}, {"info", RouletteState(turn)}});
}

/// Pays only once, and not before the event of its building is over.
Json FarmGiftBuilding(Turn& turn)
{
    Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    const BuildingType* type = building ? turn.game.data.Building(building->typeId) : nullptr;
    // volume serves as the paid mark of this building: 0 until the reward is given, 1 after it.
    // The test of type comes first, so an unknown building is never read through a null pointer.
    const bool due = type && type->buildingClass == c_giftBuildingClass && building->volume == 0 &&
                     CurrentEventInterval(building->completeConstructionTime).end <= turn.now;
    if (!due)
        return Refused(turn, Object({{"reward", Object()}}));
    building->volume = 1;
    const Reward reward{.resources = {{Resource::c_premium, 10}, {Resource::c_runes, 50}}};
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

} // namespace

void AddGameCalls(CallTable& table)
{
    table.calls.insert({
        {"spellList", SpellList},
        {"spellUpgrade", SpellUpgrade},
        {"dailyPvp_state", DailyPvpState},
        {"dailyPvp_farm", DailyPvpFarm},
        {"event_roulette_info", RouletteInfo},
        {"event_roulette_spin", RouletteSpin},
        {"farmGiftBuilding", FarmGiftBuilding},
    });
}

} // namespace server
