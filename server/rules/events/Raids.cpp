/*
 * Works out what raids bring through events: a prize per star, and gems turned into premium
 * currency.
 */
#include "server/rules/events/Raids.h"

#include "server/rules/Rewards.h"
#include "server/rules/events/Events.h"

namespace server
{

Amounts RaidPrize(Turn& turn)
{
    Reward prize;
    // All running events add up, not just the first of a kind.
    for (const Json& event : Items(turn.game.data.library, "promoEvent"))
        if (const Json& star = Get(Get(event, "data"), "raidStar");
            star.IsObject() && IsRunning(RunOf(event, turn.now), turn.now))
            prize.Add(ReadReward(turn, star));
    ConvertStones(turn, prize);
    return prize.resources;
}

Amounts ChangeGems(const GameData& data, Amounts loot)
{
    const Json& event = Get(EventOfType(data, "patrickGem"), "data");
    // `extract` takes the gems out of the loot, so 3 gems beside 5 rubies leave 8 rubies and no
    // gems.
    if (const auto gems = loot.extract(static_cast<int>(Int(Get(event, "patrick"), "pseudoStarmoneyId", -1))))
        loot[Resource::c_premium] += gems.mapped();
    return loot;
}

} // namespace server
