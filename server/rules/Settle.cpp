/*
 * Brings a player's record up to the moment of a turn by working off stored end times, since
 * nothing runs between calls. Settle drives it all and hands the turn to one step after another:
 * first jobs that have ended, then things that have expired, then leagues, events and the change
 * of day. The steps share the player's record and compare it with the same turn.now. SettleOther
 * sends a second player down the same path.
 */
#include "server/rules/Settle.h"

#include <algorithm>

#include "schemas/dailyQuest_generated.h"
#include "server/calls/BattleShapes.h"
#include "server/rules/Alliances.h"
#include "server/rules/Leagues.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"
#include "server/rules/events/Crusade.h"
#include "server/rules/events/Events.h"
#include "server/rules/events/Tasks.h"
#include "server/rules/events/TopEvent.h"

namespace server
{

namespace
{

constexpr int64_t c_day = 24 * 3600;

// Applies and removes in two passes with the same condition, so that each ended research counts
// once and no reference into the list is used after the erasure.
void SettleResearches(Turn& turn)
{
    std::vector<Research>& researches = turn.player.researches;
    for (const Research& research : researches)
        if (research.endTime <= turn.now)
            FinishResearch(turn, research);
    std::erase_if(researches, [&](const Research& research) { return research.endTime <= turn.now; });
}

void SettleArmory(Turn& turn)
{
    CraftingQueue& armory = turn.player.armory;
    // Each charge starts where the one before it ended, not at the present, so a long absence
    // loses no time. With 60 seconds a charge, a first end at 100 and the present at 230, charges
    // are done at 100, 160 and 220, and the next is due at 280.
    while (!armory.queue.empty() && armory.iterationEndTime <= turn.now)
    {
        Amount& head = armory.queue.front();
        StoreCharge(turn, head.id);
        if (--head.amount <= 0)
            armory.queue.erase(armory.queue.begin());
        // Less than a second counts as one, so that the end time moves on with every charge.
        if (!armory.queue.empty())
            armory.iterationEndTime += std::max<int64_t>(ChargeTime(turn.game.data, armory.queue.front().id), 1);
    }
}

// Trains up to a given moment instead of the present, so that Settle can do it in two parts.
void SettleTraining(Turn& turn, int64_t until)
{
    Training training(turn.game.data, turn.player, until);
    training.Settle();
    CountTrained(turn, training);
}

/// Presents that were opened make room for those of the next feast.
void ClearPresents(Turn& turn)
{
    // The run found may still lie ahead; then nothing is cleared until it has begun.
    const int64_t feast = RunOf(EventOfType(turn.game.data, "giftBuilding"), turn.now).start;
    std::erase_if(turn.player.buildings, [&](const Building& building) {
        const BuildingType* type = turn.game.data.Building(building.typeId);
        return type && type->IsPresent() && building.volume > 0 && building.stateTimestamp < feast && feast <= turn.now;
    });
}

// Fights and shop keep their own day marks, so each part is reset once, at the first settling on a
// new day. Progress in the daily fights outlasts the day until it reaches its maximum.
void TurnDay(Turn& turn)
{
    Player& player = turn.player;
    const int64_t today = DayStart(turn.now);
    if (player.pvpDay != today)
    {
        player.pvpDay = today;
        player.dailyPvp.winStreak = 0;
        player.dailyPvp.farmed = false;
        if (player.dailyPvp.progress >= turn.game.data.dailyQuest->maxProgress()) // the round is over
            player.dailyPvp.progress = 0;
    }
    if (player.shopDay != today)
    {
        player.shopDay = today;
        player.shopPurchases.clear();
        player.accelerations = 0;
    }
}

} // namespace

// Cuts off the part of a day: 200000 gives 172800.
int64_t DayStart(int64_t time)
{
    return time - time % c_day;
}

// The first second of the next day, no longer part of this one: 200000 gives 259200.
int64_t DayEnd(int64_t time)
{
    return DayStart(time) + c_day;
}

int64_t ChargeTime(const GameData& data, int chargeId)
{
    return Int(Charge(data, chargeId), "createTime");
}

const Json& Charge(const GameData& data, int chargeId)
{
    // Static, so that the reference returned for an unknown charge stays valid.
    static const Json none;
    for (const Json& charge : Items(data.library, "boostTrapCharge"))
        if (Int(charge, "boostId") == chargeId)
            return charge;
    return none;
}

// The first completed trap of the right type without a charge takes it; a trap holds one at a
// time.
void StoreCharge(Turn& turn, int chargeId)
{
    const int64_t trapType = Int(Charge(turn.game.data, chargeId), "buildingId");
    for (Building& building : turn.player.buildings)
        if (building.typeId == trapType && building.completed && building.boosts.empty())
        {
            building.boosts = {chargeId};
            return;
        }
    ++turn.player.charges[chargeId];
}

// Sets the level that the research names instead of adding one. Only units count towards the
// tasks, not spells.
void FinishResearch(Turn& turn, const Research& research)
{
    if (research.unitId)
        turn.player.unitLevels[research.unitId] = research.level;
    else
        turn.player.spellLevels[research.spellId] = research.level;
    if (research.unitId)
        CountHighest(turn, "upgradeUnit", research.unitId, research.level);
}

void Settle(Turn& turn)
{
    Player& player = turn.player;
    if (!Training(turn.game.data, player, turn.now).MayRefillByItself())
        player.autoReplenish = false; // older records have it from the start, unasked
    SettleVillage(turn.game.data, player, turn.now);
    SettleAttack(turn);
    SettleResearches(turn);
    SettleArmory(turn);
    SettleTraining(turn, DayStart(turn.now)); // a unit counts for the tasks of the day on which it was ready
    TurnBattlePass(turn);
    SettleTraining(turn, turn.now);
    // A boost stays while it either runs or has an amount left.
    std::erase_if(player.boosts,
                  [&](const Boost& boost) { return boost.endTimestamp <= turn.now && boost.availableAmount <= 0; });
    std::erase_if(player.consumables, [&](const Consumable& item) { return item.expire <= turn.now; });
    std::erase_if(player.effects, [&](const Effect& effect) { return effect.endTimestamp <= turn.now; });
    // An end of 0 means that the notice never expires; consumables and effects know no such
    // exception.
    std::erase_if(player.notices, [&](const Notice& notice) {
        return notice.expireTimestamp > 0 && notice.expireTimestamp <= turn.now;
    });
    SettleLeagues(turn);
    SettleCrusade(turn);
    TurnDay(turn);
    ClearPresents(turn);
    TurnTopEvent(turn);
    if (turn.game.matesAct)
        LetMatesAct(turn);
}

void SettleOther(Turn& turn, Player& other)
{
    if (other.unplayed)
        return;
    // Shares this turn's moment, so both players are settled to the same time.
    Turn his{turn.game, other, turn.args, turn.now};
    Settle(his);
}

} // namespace server
