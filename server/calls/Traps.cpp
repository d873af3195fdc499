/*
 * Answers the calls about trap charges: listing, destroying, crafting, cancelling and speeding up.
 * Finished charges are counted by id in player.charges, while those still to be made wait in
 * armory.queue. Only the front of the queue is being worked on, and iterationEndTime tells when
 * its current piece is done, so whatever changes the front must set that time too. Stored and
 * queued charges take up the same slots.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Prices.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

Json GetTrapCharges(Turn& turn)
{
    return Object({{"charges", turn.player.charges}});
}

Json DestroyTrapCharge(Turn& turn)
{
    const auto charge = turn.player.charges.find(static_cast<int>(Int(turn.args, "boostId")));
    if (charge == turn.player.charges.end())
        return Refused(turn);
    // Cut to what is stored: asking for 8 of 5 destroys 5, and a negative amount destroys none.
    charge->second -= static_cast<int>(std::clamp<int64_t>(Int(turn.args, "amount"), 0, charge->second));
    // An id with nothing left is dropped, so no empty entry stays in the list sent to the client.
    if (charge->second == 0)
        turn.player.charges.erase(charge);
    return Json(true);
}

Json GetArmoryQueue(Turn& turn)
{
    // The client gets a list that holds the one queue, or nothing when no charge is in the making.
    Json queues = Array();
    if (!turn.player.armory.queue.empty())
        Append(queues, ToJson(turn.player.armory));
    return Object({{"armoryQueue", std::move(queues)}});
}

/// A cost may differ by castle level: the greatest level that the castle reaches counts, "default" below all of them.
Amounts ChargeCost(Turn& turn, int chargeId)
{
    const Json& cost = Get(Charge(turn.game.data, chargeId), "cost");
    const Json& byLevel = Get(cost, "TownHallLevel");
    // Without a table by castle level, the cost is itself the list of amounts.
    if (!byLevel.IsObject())
        return ReadAmounts(cost);
    const Json* best = &Get(byLevel, "default");
    int64_t bestLevel = 0;
    // With steps for levels 5 and 8, a castle of level 7 pays the step for 5, and one of level 4
    // pays the default. The order of the steps doesn't matter.
    for (const auto& step : byLevel.GetObject())
        if (const int64_t level = AsInt(step.name); level > bestLevel && level <= CastleLevel(turn.player))
        {
            best = &step.value;
            bestLevel = level;
        }
    return ReadAmounts(*best);
}

bool HasRoomFor(Turn& turn, int chargeId, int64_t amount)
{
    // At least 1, because the room left is divided by it below.
    const auto size = [&](int id) { return std::max<int64_t>(Int(Charge(turn.game.data, id), "capacity"), 1); };
    // With 20 slots, 3 stored charges of size 2 and 4 queued ones of size 1, 10 slots are free, so
    // 3 more charges of size 3 fit.
    int64_t free = ChargeSlots(turn.game.data, turn.player);
    for (const auto& [id, stored] : turn.player.charges)
        free -= stored * size(id);
    for (const Amount& queued : turn.player.armory.queue)
        free -= queued.amount * size(queued.id);
    // Dividing the room, not multiplying the amount, keeps a huge amount from the client from
    // overflowing.
    return amount <= free / size(chargeId);
}

Json CraftTrapCharge(Turn& turn)
{
    CraftingQueue& armory = turn.player.armory;
    const int id = static_cast<int>(Int(turn.args, "boostId"));
    const int64_t amount = Int(turn.args, "amount");
    // Pay comes last, so an unknown charge, a bad amount or a lack of room costs nothing.
    if (amount <= 0 || !Charge(turn.game.data, id).IsObject() || !HasRoomFor(turn, id, amount) ||
        !Pay(turn.player, Times(ChargeCost(turn, id), static_cast<double>(amount))))
        return Refused(turn);
    // Only an idle armory starts its clock. This must come before the new entry is added, as the
    // queue is no longer empty after that.
    if (armory.queue.empty())
        armory.iterationEndTime = turn.now + ChargeTime(turn.game.data, id);
    // More of a queued charge joins its entry, so an id stands in the queue once, which cancelling
    // by id relies on.
    const auto queued =
        std::find_if(armory.queue.begin(), armory.queue.end(), [&](const Amount& item) { return item.id == id; });
    if (queued == armory.queue.end())
        armory.queue.push_back({id, amount});
    else
        queued->amount += amount;
    return Json(true);
}

Json CancelTrapCharge(Turn& turn)
{
    CraftingQueue& armory = turn.player.armory;
    const int id = static_cast<int>(Int(turn.args, "boostId"));
    const auto queued =
        std::find_if(armory.queue.begin(), armory.queue.end(), [&](const Amount& item) { return item.id == id; });
    if (queued == armory.queue.end())
        return Refused(turn);
    // No more than the queued amount can be cancelled and paid back; a negative amount counts as
    // 0.
    const int64_t amount = std::clamp<int64_t>(Int(turn.args, "amount"), 0, queued->amount);
    Give(turn.player, Times(ChargeCost(turn, id), static_cast<double>(amount)));
    queued->amount -= amount;
    if (queued->amount > 0)
        return Json(true);
    // Must be known before the erase, which makes the iterator invalid.
    const bool wasHead = queued == armory.queue.begin();
    armory.queue.erase(queued);
    // The next charge starts a full piece from now. Removing an entry further back leaves the
    // running clock alone.
    if (wasHead && !armory.queue.empty())
        armory.iterationEndTime = turn.now + ChargeTime(turn.game.data, armory.queue.front().id);
    return Json(true);
}

Json AccelerateTrapCharge(Turn& turn)
{
    CraftingQueue& armory = turn.player.armory;
    int64_t seconds = armory.queue.empty() ? 0 : armory.iterationEndTime - turn.now;
    // The front's current piece is already counted by its remaining time, so one is taken off: 3
    // pieces of 60 seconds with 20 left make 20 + 2 * 60 = 140.
    for (const Amount& item : armory.queue)
        seconds += (item.amount - (&item == &armory.queue.front())) * ChargeTime(turn.game.data, item.id);
    if (!PayPremium(turn.player, TimePrice(turn.game.data, seconds)))
        return Refused(turn);
    // The queue is emptied before the first charge is stored, so no charge is both queued and
    // stored while StoreCharge runs.
    for (const Amount& item : std::exchange(armory.queue, {}))
        for (int64_t i = 0; i < item.amount; ++i)
            StoreCharge(turn, item.id);
    return Json(true);
}

} // namespace

void AddTrapCalls(CallTable& table)
{
    table.calls.insert({
        {"boost_getTrapCharges", GetTrapCharges},
        {"boost_destroyTrapCharge", DestroyTrapCharge},
        {"boost_getArmoryQueue", GetArmoryQueue},
        {"boost_craftTrapCharge", CraftTrapCharge},
        {"boost_cancelTrapCharge", CancelTrapCharge},
        {"boost_accelerateTrapCharge", AccelerateTrapCharge},
    });
}

} // namespace server
