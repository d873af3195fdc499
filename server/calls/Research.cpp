/*
 * Raises units and spells, mostly through timed research, and sells and reports boosts.
 * StartResearch and StartSpellResearch fill in what is to be raised and hand over to Start, which
 * checks the step, takes the payment, queues it in player.researches and calls Settle.
 * AccelerateResearch pays to move the end to now and settles again, while SpellUpgrade goes past
 * the queue and writes the level itself. The boost queries for units, spells and buildings share
 * one form of answer, built by BoostsAnswer.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Boosts.h"
#include "server/rules/Means.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Strengths.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

Json GetResearchQueue(Turn& turn)
{
    return Object({{"researchQueue", StateMember(turn, "researchQueue")}});
}

/// Starts the step to the next level, one a building. A consumable may pay in place of the level's cost.
template <class Type>
Json Start(Turn& turn, Research research, const Type* type, int levelNow)
{
    Player& player = turn.player;
    research.buildingId = static_cast<int>(Int(turn.args, "buildingId"));
    research.level = static_cast<int>(Int(turn.args, "level"));
    const auto* step = type ? type->Level(research.level) : nullptr;
    // AccelerateResearch finds a research by its building alone, so two at the same building could
    // not be told apart.
    const bool busy = std::any_of(player.researches.begin(), player.researches.end(),
                                  [&](const Research& running) { return running.buildingId == research.buildingId; });
    Means means = MeansOf(turn.game.data, player);
    // A unitId of 0 stands for a spell, here and at the payment below, so a research names one or
    // the other.
    const int allowed = research.unitId ? means.unitLevels[research.unitId] : means.spellLevels[research.spellId];
    // Just the next level is accepted: from 3 that is 4, and only if allowed is at least 4. A
    // repeated call for a level already gained fails here.
    if (!step || research.level != levelNow + 1 || research.level > allowed || busy ||
        !FindBuilding(player, research.buildingId))
        return Refused(turn);

    const int consumable = static_cast<int>(Int(turn.args, "useConsumable"));
    // Comes after the other checks, since either way of paying takes something. A consumable that
    // can't pay doesn't fall back on the level's cost.
    const bool paid =
        consumable ? PayByItem(turn, consumable, research.unitId ? Pays::UnitLevel : Pays::SpellLevel)
                   : Pay(player, BoostedCost(turn.game.data, player, step->researchCost, "researchCost", turn.now));
    if (!paid)
        return Refused(turn);
    // A consumable adds no time, so endTime stays at now and the step is already due when Settle
    // runs. Otherwise the boosted time is added: started at 1000 with a time of 600, it ends at
    // 1600.
    research.startTime = research.endTime = turn.now;
    if (!consumable)
        research.endTime += BoostedTime(turn.game.data, player, step->researchTime, "armyResearchTime", turn.now);
    player.researches.push_back(research);
    Settle(turn);
    return Json(true);
}

Json StartResearch(Turn& turn)
{
    Research research;
    research.unitId = static_cast<int>(Int(turn.args, "unitId"));
    const GameData& data = turn.game.data;
    const UnitType* type = data.Unit(research.unitId);
    // A hero is passed on as null, just like an unknown unit, and Start refuses both: heroes rise
    // by the stones held, not by research.
    return Start(turn, research, type && !type->isHero ? type : nullptr,
                 UnitLevelOf(data, turn.player, research.unitId));
}

Json StartSpellResearch(Turn& turn)
{
    Research research;
    // unitId is left alone, because Start would take a set one for a unit.
    research.spellId = static_cast<int>(Int(turn.args, "spellId"));
    const GameData& data = turn.game.data;
    return Start(turn, research, data.Spell(research.spellId), SpellLevelOf(data, turn.player, research.spellId));
}

/// The older way to raise a spell: at once.
Json SpellUpgrade(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "spellId"));
    const int level = SpellLevelOf(turn.game.data, turn.player, id) + 1;
    const SpellType* type = turn.game.data.Spell(id);
    // Pay is reached only when the spell and its next level exist and MeansOf allows that level;
    // no building is asked for.
    if (!type || !type->Level(level) || level > MeansOf(turn.game.data, turn.player).spellLevels[id] ||
        !Pay(turn.player, type->Level(level)->researchCost))
        return Refused(turn, Object({{"result", false}}));
    turn.player.spellLevels[id] = level;
    return Object({{"result", true}});
}

Json AccelerateResearch(Turn& turn)
{
    std::vector<Research>& running = turn.player.researches;
    const auto research = std::find_if(running.begin(), running.end(),
                                       [&](const Research& r) { return r.buildingId == Int(turn.args, "buildingId"); });
    if (research == running.end() || !PayPremium(turn.player, TimePrice(turn.game.data, research->endTime - turn.now)))
        return Refused(turn);
    // The research is ended by moving its endTime, so Settle can treat it like one that has run
    // its course.
    research->endTime = turn.now;
    Settle(turn);
    MarkUnsure(turn, {"starmoney"}); // the game's clock may have made another price of it
    return Json(true);
}

Json BoostBuy(Turn& turn)
{
    const int boostId = static_cast<int>(Int(turn.args, "boostId"));
    const Json& boost = turn.game.data.Entry("boost", boostId);
    if (!Has(boost, "cost") || !Pay(turn.player, ReadAmounts(Get(boost, "cost")))) // those of perks aren't for sale
        return Refused(turn);
    // All others act on the whole village: bought for several buildings, they would add up.
    const bool isOfBuilding = ScopeOf(turn.game.data, boost) == "resourceProduction";
    // Building 0 stands for the whole village, whatever buildingId was sent.
    AddBoost(turn, boostId, isOfBuilding ? static_cast<int>(Int(turn.args, "buildingId")) : 0);
    return Json(true);
}

Json BoostsAnswer(Turn& turn, const char* target, const HeldBoosts& boosts)
{
    Json list = Object();
    // A gain of 0.25 goes out as 1.25: the answer carries a factor, not the increase.
    for (const auto& [id, boost] : boosts)
        Add(list, std::to_string(id), Object({{"flags", boost.kinds}, {"value", 1 + boost.gain}}));
    return Object({{target, Get(turn.args, target)}, {"boosts", std::move(list)}});
}

/// None for a type that the library doesn't know.
template <class Type>
HeldBoosts BoostsOn(Turn& turn, const Type* type)
{
    return type ? Strengths(turn.game.data, turn.player, turn.now).On(*type) : HeldBoosts();
}

Json BoostsForUnit(Turn& turn)
{
    const UnitType* unit = turn.game.data.Unit(static_cast<int>(Int(turn.args, "unitTypeId")));
    return BoostsAnswer(turn, "unitTypeId", BoostsOn(turn, unit));
}

Json BoostsForSpell(Turn& turn)
{
    const SpellType* spell = turn.game.data.Spell(static_cast<int>(Int(turn.args, "spellId")));
    return BoostsAnswer(turn, "spellId", BoostsOn(turn, spell));
}

/// Answers which boosts a building has in battle and, for a store, which it gets from buildings around it.
Json BoostsForBuilding(Turn& turn)
{
    const GameData& data = turn.game.data;
    const Building* building = FindBuilding(turn.player, static_cast<int>(Int(turn.args, "buildingId")));
    // For an unknown building both lookups are skipped, and the answer is an empty list instead of
    // a refusal.
    HeldBoosts boosts = BoostsOn(turn, building ? data.Building(building->typeId) : nullptr);
    // A level that lists no capacity gets nothing from the loops, which is how other buildings are
    // told from stores. A gain from the area replaces one already held under the same id.
    if (const BuildingLevel* level = building ? data.BuildingStep(building->typeId, building->level) : nullptr)
        for (const auto& [resource, capacity] : level->capacity)
            for (const auto& [id, gain] : AreaBoosts(data, turn.player, *building, resource))
                boosts[id].gain = gain;
    return BoostsAnswer(turn, "buildingId", boosts);
}

} // namespace

void AddResearchCalls(CallTable& table)
{
    table.calls.insert({
        {"getResearchQueue", GetResearchQueue},
        {"startResearch", StartResearch},
        {"spell_upgrade_start", StartSpellResearch},
        {"spellUpgrade", SpellUpgrade},
        {"accelerateResearch", AccelerateResearch},
        {"boostBuy", BoostBuy},
        {"boostBuyForBuilding", BoostBuy},
        {"boost_getBoostsForUnit", BoostsForUnit},
        {"boost_getBoostsForSpell", BoostsForSpell},
        {"boost_getBoostsForBuilding", BoostsForBuilding},
    });
}

} // namespace server
