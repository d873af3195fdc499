/*
 * Runs the battle pass's bank over the course of an event. PutIntoPassBank adds a share of each
 * loot to passBank, and TurnBattlePass mails that content and clears the pass's state once
 * passStart differs from the current interval. The turn has to come before new loot is banked, or
 * that loot would be mailed with the old event's.
 */
#include "server/rules/BattlePass.h"

#include <algorithm>

#include "server/Calendar.h"
#include "server/data/FlatTable.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

enum Field
{
    BankResource = 3,
    CleanResources = 6,
    BankLevels = 8,
};

// One record of the BankLevels table, so the order and width of the fields are its layout; the
// last one fills it up to 40 bytes.
struct BankLevel
{
    int32_t castle;
    int32_t level;
    int64_t mostGold;
    int64_t mostFood;
    int64_t mostSand;
    float share;
    int32_t unused;
};

} // namespace

void PutIntoPassBank(Turn& turn, const Amounts& loot)
{
    const FlatTable pass(turn.game.data.battlePass);
    // The bank's level is the amount that the player holds of a certain resource. A row applies
    // only if both this and the castle's level match exactly; without one nothing is banked.
    const int64_t held = Held(turn.player, pass.Value<int32_t>(BankResource));
    const int castle = CastleLevel(turn.player);
    pass.ForEach<BankLevel>(BankLevels, [&](const BankLevel& level) {
        if (level.castle != castle || level.level != held)
            return;
        for (const auto& [resource, most] : {std::pair(Resource::c_gold, level.mostGold),
                                             {Resource::c_food, level.mostFood},
                                             {Resource::c_sand, level.mostSand}})
            if (const auto won = loot.find(resource); won != loot.end() && most > 0)
            {
                int64_t& kept = turn.player.passBank[resource];
                // Fractions are dropped, and the cap applies to the sum: with a share of 0.25,
                // 5000 won add 1250, but 9000 kept under a cap of 10000 become 10000.
                kept = std::min(kept + static_cast<int64_t>(static_cast<float>(won->second) * level.share), most);
            }
    });
}

void TurnBattlePass(Turn& turn)
{
    Player& player = turn.player;
    const int64_t start = CurrentEventInterval(turn.now).start;
    // Within the same event nothing happens, so repeated calls do no harm.
    if (player.passStart == start)
        return;
    // An empty bank sends no mail. The notice has to be made before the bank is cleared below.
    if (!player.passBank.empty())
    {
        Notice notice;
        notice.id = turn.game.world.NewId();
        notice.type = "battlePassBank";
        notice.ts = turn.now;
        notice.expireTimestamp = turn.now + 7 * 24 * 3600;
        notice.details = Object({{"body", Object({{"reward", AmountsJson(player.passBank)}})}});
        player.notices.push_back(std::move(notice));
    }
    player.passStart = start;
    player.passBank.clear();
    player.passRewards.clear();
    player.battlePassPoints = 0;
    FlatTable(turn.game.data.battlePass).ForEach<int32_t>(CleanResources, [&](int resource) {
        player.resources.erase(resource);
    });
}

} // namespace server
