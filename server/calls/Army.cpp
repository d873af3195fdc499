#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

Json AmountList(const ArmyList& list, int ArmyItem::*amount)
{
    Json items = Array();
    for (const ArmyItem& item : list.items)
        if (item.*amount > 0)
            Append(items, Object({{"id", item.id}, {"amount", item.*amount}}));
    return items;
}

/// The queue begins with what is in training.
Json QueueList(const ArmyList& list)
{
    Json items = Array();
    for (const bool active : {true, false})
        for (const ArmyItem& item : list.items)
            if (item.queued > 0 && (item.id == list.activeId) == active)
                Append(items, Object({{"id", item.id}, {"amount", item.queued}}));
    return items;
}

Json ArmyJson(const Army& army, int id, bool autoReplenish)
{
    Json queue = Object({{"units", QueueList(army.units)}, {"spells", QueueList(army.spells)}});
    if (army.units.activeEnd > 0)
        Add(queue, "tsUnitEnd", ToJson(army.units.activeEnd / 1000));
    if (army.spells.activeEnd > 0)
        Add(queue, "tsSpellEnd", ToJson(army.spells.activeEnd / 1000));
    return Object({{"armyId", id},
                   {"preset", Object({{"units", AmountList(army.units, &ArmyItem::wanted)},
                                      {"spells", AmountList(army.spells, &ArmyItem::wanted)}})},
                   {"ready", Object({{"units", AmountList(army.units, &ArmyItem::ready)},
                                     {"spells", AmountList(army.spells, &ArmyItem::ready)}})},
                   {"queue", std::move(queue)},
                   {"autoReplenish", autoReplenish}});
}

Json GetCake(Turn& turn)
{
    const Player& player = turn.player;
    const bool refills = Training(turn.game.data, turn.player, turn.now).RefillsByItself();
    return Object(
        {{"army1", ArmyJson(player.armies[0], 1, refills)}, {"army2", ArmyJson(player.armies[1], 2, refills)}});
}

using ArmyChange = bool (Training::*)(Army& army, bool spell, int id, int amount);

/// Changes the army by each thing that the call names.
template <ArmyChange Change>
Json ChangeArmy(Turn& turn)
{
    constexpr int64_t c_largestOrder = 1000;
    Training training(turn.game.data, turn.player, turn.now);
    Army& army = training.ArmyOf(Int(turn.args, "armyId"));
    bool whole = true;
    for (const bool spell : {true, false})
        for (const Json& item : Items(turn.args, spell ? "spells" : "units"))
            whole &= (training.*Change)(army, spell, static_cast<int>(Int(item, "typeId")),
                                        static_cast<int>(std::clamp<int64_t>(Int(item, "amount"), 0, c_largestOrder)));
    MarkUnsure(turn, {"resource"}); // the game has booked it by its own clock
    return whole ? Json(true) : Refused(turn);
}

Json ReplenishArmy(Turn& turn)
{
    Training training(turn.game.data, turn.player, turn.now);
    Army& army = training.ArmyOf(Int(turn.args, "armyId"));
    if (!training.Replenish(army, Bool(turn.args, "autoReplenish")))
        return Refused(turn);
    MarkUnsure(turn, {"resource"});
    Count(turn, "replenish", 0, 1);
    return Json(true);
}

Json SetAutoreplenish(Turn& turn)
{
    turn.player.autoReplenish = Bool(turn.args, "value");
    return Json(true);
}

Json AccelerateArmyQueue(Turn& turn)
{
    Training training(turn.game.data, turn.player, turn.now);
    Army& army = training.ArmyOf(Int(turn.args, "armyId"));
    if (!PayPremium(turn.player, training.AcceleratePrice(army)))
        return Refused(turn);
    training.FinishQueue(army);
    CountTrained(turn, training);
    MarkUnsure(turn, {"starmoney"});
    return Json(true);
}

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

} // namespace

void AddArmyCalls(CallTable& table)
{
    table.calls.insert({
        {"getCake", GetCake},
        {"enqueueArmyItem", ChangeArmy<&Training::Enqueue>},
        {"removeArmyItems", ChangeArmy<&Training::Remove>},
        {"removeFromArmyPreset", ChangeArmy<&Training::Forget>},
        {"replenishArmy", ReplenishArmy},
        {"setAutoreplenish", SetAutoreplenish},
        {"accelerateArmyQueue", AccelerateArmyQueue},
        {"spellList", SpellList},
    });
}

} // namespace server
