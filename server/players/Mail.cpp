#include "server/players/Prepared.h"

#include "server/rules/Mail.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

/// Gifts wait in the mail of those who have played for a while.
void SendGifts(Turn& turn, Growth growth)
{
    if (growth == Growth::Beginner)
        return;
    Post(turn, turn.player, "giftFromSupport",
         Object(
             {{"locale", "T_SUPPORT_GIFT"}, {"ticketId", 1042}, {"reward", AmountsJson({{Resource::c_premium, 25}})}}));
    Post(turn, turn.player, "noticeRewardExtended",
         Object({{"needFarm", true}, {"reward", AmountsJson({{Resource::c_premium, 10}})}}));
    if (growth != Growth::Largest)
        return;
    constexpr int c_harvest = 41;
    constexpr int c_birthday = 42;
    for (const auto& [promotion, wait] : {std::pair(c_harvest, 0), std::pair(c_birthday, 3600)})
        Post(turn, turn.player, "promoReward",
             Object({{"promoId", promotion},
                     {"farmStart", turn.now + wait},
                     {"reward", AmountsJson({{Resource::c_premium, 50}, {Resource::c_food, 5000}})}}));
}

const Preparation c_mail("mail", SendGifts);

} // namespace

} // namespace server
