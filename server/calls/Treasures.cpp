/*
 * Answers the calls about artefacts and relics, runes, chests and diamonds. Handlers that sell
 * something test their conditions first and pay last, then change the player. A reward from an
 * opened chest passes through ConvertShards before it is granted, and the same reward is sent to
 * the client. Diamonds work differently: their levels cost nothing outright but reserve part of a
 * resource, which TiedUp counts anew from the levels each time.
 */
#include "server/calls/Calls.h"

#include <algorithm>
#include <cmath>

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

Json ArtefactGetList(Turn& turn)
{
    return Object({{"artefact", StateMember(turn, "artefact")}});
}

Json ArtefactCreate(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "artefactId"));
    const Json& step = turn.game.data.ArtefactLevel(id, 1);
    // A first level with a "shardCost" is left to RelicCombineShards. An artefact already owned is
    // refused, which also keeps its level from falling back to 1.
    if (!step.IsObject() || Has(step, "shardCost") || turn.player.artefacts.contains(id) ||
        !Pay(turn.player, ReadAmounts(Get(step, "researchCost"))))
        return Refused(turn);
    turn.player.artefacts[id] = 1;
    return Object({{"result", Object({{"typeId", id}, {"level", 1}})}});
}

Json RelicCombineShards(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "relicId"));
    const auto owned = turn.player.artefacts.find(id);
    // Level 0 stands for a relic not owned yet, so the same steps create a relic and upgrade it.
    const int level = owned == turn.player.artefacts.end() ? 0 : owned->second;
    const Json& step = turn.game.data.ArtefactLevel(id, level + 1);
    // If level 1 asks for 10 shards and level 2 for 30, a player who had just enough for the first
    // needs 20 more for the second.
    const int shards = static_cast<int>(Int(turn.game.data.Entry("artefact", id), "shardResourceId"));
    // Shards stay with the player: a level takes so many in all, those of the levels before included.
    if (!Has(step, "shardCost") || Held(turn.player, shards) < Int(step, "shardCost") ||
        !Pay(turn.player, ReadAmounts(Get(step, "researchCost"))))
        return Refused(turn);
    turn.player.artefacts[id] = level + 1;
    // Here level is still the old one: 0 counts as a creation, anything else as an upgrade.
    Count(turn, level ? "relicUpgrade" : "relicCreate", id, 1);
    return Object({{"relic", Object({{"typeId", id}, {"level", level + 1}})}});
}

Json ConvertRunesToStarmoney(Turn& turn)
{
    const auto rate = static_cast<float>(Number(turn.game.data.Rule("runesToStarmoneyConversion"), "starmoneyCost"));
    // The whole stock of runes is converted; the client can't choose a part of it.
    const int64_t runes = Held(turn.player, Resource::c_runes);
    // The rate is a divisor below, so it must be positive.
    if (rate <= 0 || !Pay(turn.player, {{Resource::c_runes, runes}}))
        return Refused(turn);
    // The rate is how many runes make one starmoney, and a started one counts in full: 105 runes
    // at a rate of 10 give 11.
    Give(turn.player, {{Resource::c_premium, static_cast<int64_t>(std::ceil(static_cast<float>(runes) / rate))}});
    return Json(true);
}

Json OpenPaidChest(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "chestId"));
    const int64_t price = ChestPrice(turn.game.data, id);
    // A chest without a positive price isn't for sale, and so can't be opened for nothing.
    if (price <= 0 || !PayPremium(turn.player, price))
        return Refused(turn, Object({{"result", Object()}}));
    Reward reward = OpenChest(turn, id);
    // Has to come before Grant, so that the player receives the same reward as the answer shows.
    ConvertShards(turn, reward);
    Grant(turn, reward);
    return Object({{"result", ToReward(reward)}});
}

Json FarmWonChest(Turn& turn)
{
    std::vector<Notice>& notices = turn.player.notices;
    const std::string id = Text(turn.args, "awardedChestId");
    // The id may be that of the notice or that of the chest record in its body. The type is tested
    // as well, so another kind of notice isn't taken for a chest.
    const auto notice = std::find_if(notices.begin(), notices.end(), [&](const Notice& n) {
        return n.type == "allianceDailyQuestReward" && (n.id == id || Text(Get(n.details, "body"), "id") == id);
    });
    Reward reward;
    if (notice != notices.end())
    {
        reward = OpenChest(turn, static_cast<int>(Int(Get(notice->details, "body"), "chestId")));
        ConvertShards(turn, reward);
        Grant(turn, reward);
        // Goes last, as the chest's id is read from the notice. With the notice gone, a repeated
        // call finds nothing and answers with an empty reward.
        notices.erase(notice);
    }
    return Object({{"reward", ToReward(reward)}});
}

Json ChestGetAll(Turn& turn)
{
    return Object({{"chest", Array(Items(turn.game.data.library, "chest"), [&](const Json& chest) {
                        const int id = static_cast<int>(Int(chest, "id"));
                        // A chest never farmed gets a zero entry here, which means that it is
                        // available at once.
                        return Object({{"id", id},
                                       {"availableTimestamp", turn.player.chestsAvailable[id]},
                                       {"nextCooldown", Int(chest, "rechargeTime")}});
                    })}});
}

Json ChestFarm(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "chestId"));
    const Json& chest = turn.game.data.Entry("chest", id);
    // The chest is tested first, so an unknown id from the client adds no entry to
    // chestsAvailable.
    if (chest.IsObject() && turn.player.chestsAvailable[id] <= turn.now)
    {
        Give(turn.player, ReadAmounts(Get(chest, "reward")));
        // The wait starts at the moment of farming, however long the chest had been ready.
        turn.player.chestsAvailable[id] = turn.now + Int(chest, "rechargeTime");
    }
    // The answer is the premium stock after the call, whether or not the chest was ready.
    return Object({{"starmoney", Held(turn.player, Resource::c_premium)}});
}

Json DiamondGetAll(Turn& turn)
{
    Json list = Array();
    for (const auto& [id, level] : turn.player.diamonds)
        Append(list, Object({{"id", id}, {"level", level}}));
    return list;
}

/// Levels tie up a resource without spending it.
int64_t TiedUp(Turn& turn, int resource)
{
    int64_t tied = 0;
    // A diamond at level 2 whose levels cost 5, 10 and 20 ties up 15. The inner loop also stops at
    // the end of the type's table, so a higher stored level can't read past it.
    for (const auto& [id, level] : turn.player.diamonds)
        if (const DiamondType* type = turn.game.data.Diamond(id); type && type->upgradeResource == resource)
            for (int i = 0; i < level && i < static_cast<int>(type->levels.size()); ++i)
                tied += type->levels[static_cast<size_t>(i)].cost;
    return tied;
}

Json DiamondLevelUp(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "diamondId"));
    const DiamondType* type = turn.game.data.Diamond(id);
    // Adds an entry at level 0 if the player lacks this diamond, which is taken out again below
    // unless the level rises.
    int& level = turn.player.diamonds[id];
    // The type and the level are tested first, as the next level's cost is read from the table.
    // With 40 held and 15 tied up, 25 are free, enough for a cost of 20. The unlocking resource
    // need only be held; nothing is paid.
    const bool possible = type && level < static_cast<int>(type->levels.size()) &&
                          Held(turn.player, type->upgradeResource) - TiedUp(turn, type->upgradeResource) >=
                              type->levels[static_cast<size_t>(level)].cost &&
                          Held(turn.player, type->unlockResource) >= type->unlockAmount;
    if (possible)
        ++level;
    // A refused call thus leaves no entry behind.
    if (level == 0)
        turn.player.diamonds.erase(id);
    return possible ? Json(true) : Refused(turn);
}

Json DiamondReset(Turn& turn)
{
    if (!Pay(turn.player, ReadAmounts(Get(turn.game.data.Rule("diamonds"), "resetCost"))))
        return Refused(turn);
    const bool isBuilding = Bool(turn.args, "isBuilding");
    // Dropping the levels is all that a reset needs: their resource was never spent, so it is free
    // again as soon as TiedUp no longer counts them. Diamonds of an unknown type stay.
    std::erase_if(turn.player.diamonds, [&](const auto& owned) {
        const DiamondType* type = turn.game.data.Diamond(owned.first);
        return type && type->IsFor(!isBuilding, Int(turn.args, "targetId"));
    });
    return Json(true);
}

} // namespace

// Stands outside the unnamed namespace so that other source files can use it.
Json ArtefactsJson(const Player& player)
{
    Json list = Array();
    for (const auto& [id, level] : player.artefacts)
        Append(list, Object({{"typeId", id}, {"level", level}}));
    return list;
}

void AddTreasureCalls(CallTable& table)
{
    table.calls.insert({
        {"artefactGetList", ArtefactGetList},
        {"artefactCreate", ArtefactCreate},
        {"artifact_relic_combineShards", RelicCombineShards},
        {"convertRunesToStarmoney", ConvertRunesToStarmoney},
        {"artifact_relic_openPaidChest", OpenPaidChest},
        {"alliance_dailyQuest_farmWonChest", FarmWonChest},
        {"chestGetAll", ChestGetAll},
        {"chestFarm", ChestFarm},
        {"diamond_getAll", DiamondGetAll},
        {"diamond_levelUp", DiamondLevelUp},
        {"diamond_reset", DiamondReset},
    });
}

} // namespace server
