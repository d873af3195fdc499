#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Boosts.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"

namespace server
{

namespace
{

Json GetResearchQueue(Turn& turn)
{
    return Object({{"researchQueue", StateMember(turn, "researchQueue")}});
}

/// One research a building; the level's cost, or a consumable in its place.
Json Start(Turn& turn, Research research, const Amounts& cost, int64_t seconds)
{
    Player& player = turn.player;
    const bool busy = std::any_of(player.researches.begin(), player.researches.end(),
                                  [&](const Research& running) { return running.buildingId == research.buildingId; });
    const int consumable = static_cast<int>(Int(turn.args, "useConsumable"));
    const Amounts price = BoostedCost(turn.game.data, player, cost, "researchCost", turn.now);
    if (busy || !(consumable ? PayByItem(turn, consumable, research.unitId ? Pays::UnitLevel : Pays::SpellLevel)
                             : Pay(player, price)))
        return Refused(turn);
    research.startTime = turn.now;
    research.endTime =
        turn.now + (consumable ? 0 : BoostedTime(turn.game.data, player, seconds, "armyResearchTime", turn.now));
    player.researches.push_back(research);
    Settle(turn);
    return Json(true);
}

Research Asked(Turn& turn)
{
    Research research;
    research.buildingId = static_cast<int>(Int(turn.args, "buildingId"));
    research.unitId = static_cast<int>(Int(turn.args, "unitId"));
    research.spellId = static_cast<int>(Int(turn.args, "spellId"));
    research.level = static_cast<int>(Int(turn.args, "level"));
    return research;
}

Json StartResearch(Turn& turn)
{
    const Research research = Asked(turn);
    const UnitType* type = turn.game.data.Unit(research.unitId);
    const UnitLevel* level = type ? type->Level(research.level) : nullptr;
    if (!level || research.level != UnitLevelOf(turn.game.data, turn.player, research.unitId) + 1)
        return Refused(turn);
    return Start(turn, research, level->researchCost, level->researchTime);
}

Json StartSpellResearch(Turn& turn)
{
    const Research research = Asked(turn);
    const SpellType* type = turn.game.data.Spell(research.spellId);
    const SpellLevel* level = type ? type->Level(research.level) : nullptr;
    if (!level || research.level != SpellLevelOf(turn.game.data, turn.player, research.spellId) + 1)
        return Refused(turn);
    return Start(turn, research, level->researchCost, level->researchTime);
}

Json AccelerateResearch(Turn& turn)
{
    std::vector<Research>& running = turn.player.researches;
    const auto research = std::find_if(running.begin(), running.end(),
                                       [&](const Research& r) { return r.buildingId == Int(turn.args, "buildingId"); });
    if (research == running.end() || !PayPremium(turn.player, TimePrice(turn.game.data, research->endTime - turn.now)))
        return Refused(turn);
    research->endTime = turn.now;
    Settle(turn);
    return Json(true);
}

Json BoostBuy(Turn& turn)
{
    const int boostId = static_cast<int>(Int(turn.args, "boostId"));
    const Json& boost = turn.game.data.Entry("boost", boostId);
    if (!boost.IsObject() || !Pay(turn.player, ReadAmounts(Get(boost, "cost"))))
        return Refused(turn);
    AddBoost(turn, boostId, static_cast<int>(Int(turn.args, "buildingId")));
    return Json(true);
}

/// The village's boosts act on costs and times only; none acts on a single target.
template <const char* const& Target>
Json BoostsFor(Turn& turn)
{
    return Object({{Target, Get(turn.args, Target)}, {"boosts", Object()}});
}

constexpr const char* c_unit = "unitTypeId";
constexpr const char* c_spell = "spellId";
constexpr const char* c_building = "buildingId";

} // namespace

void AddResearchCalls(CallTable& table)
{
    table.calls.insert({
        {"getResearchQueue", GetResearchQueue},
        {"startResearch", StartResearch},
        {"spell_upgrade_start", StartSpellResearch},
        {"accelerateResearch", AccelerateResearch},
        {"boostBuy", BoostBuy},
        {"boostBuyForBuilding", BoostBuy},
        {"boost_getBoostsForUnit", BoostsFor<c_unit>},
        {"boost_getBoostsForSpell", BoostsFor<c_spell>},
        {"boost_getBoostsForBuilding", BoostsFor<c_building>},
    });
}

} // namespace server
