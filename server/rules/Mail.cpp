#include "server/rules/Mail.h"

#include <algorithm>

#include "server/calls/Shapes.h"

namespace server
{

namespace
{

/// Letters with gifts that don't say how long they last.
constexpr std::string_view c_lasting[] = {"noticeRewardExtended", "promoReward", "topEventReward",
                                          "fairTournamentResult", "battlePassBank"};
constexpr int64_t c_year = 365 * 24 * 3600;

} // namespace

std::string Post(Turn& turn, Player& player, const std::string& type, Json body)
{
    if (player.unplayed)
        return {};
    Notice& notice = player.notices.emplace_back();
    notice.id = turn.game.world.NewId();
    notice.type = type;
    notice.ts = turn.now;
    notice.expireTimestamp = turn.now + (std::ranges::count(c_lasting, type) > 0 ? c_year : c_noticeLife);
    notice.details = Object({{"body", std::move(body)}});
    turn.game.push(player.id, "user.notice.new", NoticeJson(notice));
    return notice.id;
}

void PostNews(Turn& turn)
{
    const Json& news = Get(turn.game.data.library, "globalNews");
    if (!news.IsObject())
        return;
    for (const auto& item : news.GetObject())
    {
        const std::string ident = Text(item.value, "ident");
        if (std::ranges::count(turn.player.newsPosted, ident) > 0)
            continue;
        turn.player.newsPosted.push_back(ident);
        // The game shows news only after their start, by a clock that may lag.
        Post(turn, turn.player, "globalNews",
             Object({{"ident", ident}, {"timestampStart", turn.now - 60}, {"timestampEnd", turn.now + c_noticeLife}}));
    }
}

} // namespace server
