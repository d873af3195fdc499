/*
 * Lists, uses and sells the items that a player keeps for later. Using one looks up the type of
 * the item, applies that type's effect and takes the item away last, so a refusal leaves it with
 * the player. Selling works the other way round: the item is taken first, and its type then tells
 * the price. Effects that end a job set its end to now and let Settle complete it.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Boosts.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

// The values are compared with the effect numbers in the game data, so the order matters: they run
// from 0 for FillGold to 8 for SkipAnything, and an entry put in between would shift those after
// it.
enum EffectKind
{
    FillGold,
    FillFood,
    FillSand,
    ArmyBoostEffect,
    MinesBoost,
    SkipBuilding,
    SkipUnitUpgrade,
    SkipSpellUpgrade,
    SkipAnything,
};

Json ConsumablesList(Turn& turn)
{
    return ToJson(turn.player.consumables);
}

Json ConsumablesEffects(Turn& turn)
{
    return ToJson(turn.player.effects);
}

void Fill(Turn& turn, int resource)
{
    const int64_t capacity = Capacity(turn.game.data, turn.player, resource);
    // The highest possible number stands for a resource without a limit, and filling up to that
    // would make no sense. For the others the larger amount stays: 1200 held with room for 1000
    // remains 1200.
    if (capacity < std::numeric_limits<int64_t>::max())
        turn.player.resources[resource] = std::max(turn.player.resources[resource], capacity);
}

void BoostMines(Turn& turn, int typeId, const ConsumableType& type)
{
    turn.player.effects.push_back({typeId, static_cast<int>(Int(turn.args, "targetId")), turn.now + type.duration});
    for (Building& building : turn.player.buildings)
    {
        // What was produced so far is booked first, at the old speed, and the time is moved to
        // now. With the new speed set before that, the boost would also count for the time already
        // past.
        building.volume = VolumeNow(turn.game.data, building, turn.now);
        building.stateTimestamp = turn.now;
        building.speedMultiplier = type.factor;
        building.speedUntil = turn.now + type.duration;
    }
}

/// Ends one job of that kind in the building that is meant: its construction, or the research in it. False without one.
bool FinishTarget(Turn& turn, int kind = SkipAnything)
{
    const int target = static_cast<int>(Int(turn.args, "targetId"));
    const auto serves = [kind](int job) { return kind == job || kind == SkipAnything; };
    Building* building = FindBuilding(turn.player, target);
    const auto research = std::ranges::find(turn.player.researches, target, &Research::buildingId);
    // Construction comes before research if the building has both. An item for one kind passes
    // over the other jobs, so a spell upgrade isn't ended by an item for units.
    if (building && !building->completed && serves(SkipBuilding))
        building->completeTime = turn.now;
    else if (research != turn.player.researches.end() && serves(research->unitId ? SkipUnitUpgrade : SkipSpellUpgrade))
        research->endTime = turn.now;
    else
        return false;
    // Has to follow the change of the end time, because Settle then finds the job due and
    // completes it within this call.
    Settle(turn);
    return true;
}

/// The effects beyond these pay for something and travel with its own call. An item that would do nothing is kept.
Json ConsumablesUse(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "id"));
    const auto item = std::ranges::find(turn.player.consumables, id, &Consumable::id);
    const int typeId = item != turn.player.consumables.end() ? item->typeId : 0;
    const ConsumableType* type = turn.game.data.Consumable(typeId);
    if (!type)
        return Refused(turn);
    switch (type->effect)
    {
    case FillGold:
        Fill(turn, Resource::c_gold);
        break;
    case FillFood:
        Fill(turn, Resource::c_food);
        break;
    case FillSand:
        Fill(turn, Resource::c_sand);
        break;
    case ArmyBoostEffect:
        AddBoost(turn, static_cast<int>(Int(ArmyBoost(turn.game.data), "id")), 0);
        break;
    case MinesBoost:
        BoostMines(turn, typeId, *type);
        break;
    case SkipBuilding:
    case SkipUnitUpgrade:
    case SkipSpellUpgrade:
    case SkipAnything:
        // Without a fitting job the call ends here, before the item is taken.
        if (!FinishTarget(turn, type->effect))
            return Refused(turn);
        break;
    default:
        return Refused(turn);
    }
    // Reached after an effect was applied, since the refusals above return earlier.
    TakeConsumable(turn.player, id);
    return Json(true);
}

Json ConsumablesSell(Turn& turn)
{
    // Taking the item yields the type that sets its price, so one item can't be paid for twice.
    const ConsumableType* type =
        turn.game.data.Consumable(TakeConsumable(turn.player, static_cast<int>(Int(turn.args, "id"))));
    if (!type)
        return Refused(turn);
    Give(turn.player, {{Resource::c_premium, type->sellPrice}});
    return Json(true);
}

} // namespace

void AddConsumableCalls(CallTable& table)
{
    table.calls.insert({
        {"consumables_list", ConsumablesList},
        {"consumables_effects", ConsumablesEffects},
        {"consumables_use", ConsumablesUse},
        {"consumables_sell", ConsumablesSell},
    });
}

} // namespace server
