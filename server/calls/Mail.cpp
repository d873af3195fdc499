/*
 * Lists, marks, removes and collects the player's notices. The calls find them by id, or by
 * battleId in RemoveBattleLog; marking and removing pass over ids that match nothing, while
 * FarmNotice refuses when it finds no notice. FarmNotice stands behind two call names, so both
 * follow the same rules.
 */
#include "server/calls/Calls.h"

#include <algorithm>
#include <set>

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Mail.h"
#include "server/rules/Rewards.h"

namespace server
{

namespace
{

Json GetNotices(Turn& turn)
{
    PostNews(turn);
    return Object({{"notices", StateMember(turn, "notices")}});
}

std::set<std::string> NamedIds(const Turn& turn)
{
    std::set<std::string> ids;
    for (const Json& id : Items(turn.args, "ids"))
        ids.insert(AsText(id));
    return ids;
}

Json MarkAsReadNotices(Turn& turn)
{
    const std::set<std::string> ids = NamedIds(turn);
    // A notice that is read stays read, whether or not it is named this time.
    for (Notice& notice : turn.player.notices)
        notice.isRead = notice.isRead || ids.contains(notice.id);
    return Json(true);
}

Json RemoveNotices(Turn& turn)
{
    const std::set<std::string> ids = NamedIds(turn);
    std::erase_if(turn.player.notices, [&](const Notice& notice) { return ids.contains(notice.id); });
    return Json(true);
}

Json RemoveBattleLog(Turn& turn)
{
    // One test serves both lists, so a battle leaves the notices and the crusade log together.
    const auto isMeant = [&](const Notice& notice) {
        return Text(notice.details, "battleId") == Text(turn.args, "battleId");
    };
    std::erase_if(turn.player.notices, isMeant);
    std::erase_if(turn.player.crusadeLog, isMeant);
    return Json(true);
}

/// Gives what the notice brings, once: the notice is gone after it.
Json FarmNotice(Turn& turn)
{
    const std::string id = Text(turn.args, "id");
    std::vector<Notice>& notices = turn.player.notices;
    const auto notice = std::find_if(notices.begin(), notices.end(), [&](const Notice& n) { return n.id == id; });
    if (notice == notices.end() || notice->type == "pvpLeagueSeasonEnd" || // its medals came with it
        Int(Get(notice->details, "body"), "farmStart") > turn.now)
        return Refused(turn);
    // Has to be read before the erase below, after which the iterator no longer points to this
    // notice.
    const Reward reward = ReadReward(turn, Get(Get(notice->details, "body"), "reward"));
    Grant(turn, reward);
    notices.erase(notice);
    return Object({{"id", id}, {"reward", ToReward(reward)}});
}

} // namespace

void AddMailCalls(CallTable& table)
{
    table.calls.insert({
        {"getNotices", GetNotices},
        {"markAsReadNotices", MarkAsReadNotices},
        {"removeNotices", RemoveNotices},
        {"removeBattleLog", RemoveBattleLog},
        {"farmExpiringReward", FarmNotice},
        {"noticeFarmReward", FarmNotice},
    });
}

} // namespace server
