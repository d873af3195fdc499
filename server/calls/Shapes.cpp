#include "server/calls/Shapes.h"

#include <algorithm>

#include "server/calls/BattleShapes.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

int64_t AllianceScore(Turn& turn, const Alliance& alliance)
{
    int64_t score = 0;
    for (const auto& [userId, member] : alliance.members)
        if (const Player* player = turn.game.world.Find(userId))
            score += player->pvpScore;
    return score;
}

} // namespace

Json MemberJson(Turn& turn, const Player& player)
{
    Json json = Object({{"id", player.id},
                        {"villageCaption", player.caption},
                        {"pvpScore", player.pvpScore},
                        {"oldPvpScore", player.pvpScore},
                        {"leagueTypeId", LeagueOf(turn.game.data, player.pvpScore)},
                        {"lastLoginTime", player.lastLogin}});
    const Alliance* alliance = turn.game.world.AllianceOf(player);
    const auto member =
        alliance ? alliance->members.find(player.id) : std::map<std::string, AllianceMember>::const_iterator();
    if (!alliance || member == alliance->members.end())
        return json;
    Add(json, "allianceRole", ToJson(member->second.role));
    Add(json, "helpAmountTotal", ToJson(member->second.helpTotal));
    Add(json, "helpAmountWeekly", ToJson(member->second.helpWeekly));
    Add(json, "shareDonatedAmountWeekly", ToJson(member->second.helpWeekly));
    Add(json, "shareReceivedAmountWeekly", ToJson(member->second.receivedWeekly));
    Add(json, "pvpStarsWeekly", ToJson(member->second.starsWeekly));
    return json;
}

Json AllianceJson(Turn& turn, const Alliance& alliance)
{
    Json members = Array();
    int donated = 0;
    for (const auto& [userId, member] : alliance.members)
    {
        donated += member.helpWeekly;
        if (const Player* player = turn.game.world.Find(userId))
            Append(members, MemberJson(turn, *player));
    }
    return Object({{"id", alliance.id},
                   {"title", alliance.title},
                   {"description", InLanguageOf(turn.player, alliance.description)},
                   {"icon", alliance.icon},
                   {"isOpen", static_cast<int>(alliance.isOpen)}, // true would read as closed
                   {"pvpScore", AllianceScore(turn, alliance)},
                   {"minPvpScore", alliance.minPvpScore},
                   {"membersCount", alliance.members.size()},
                   {"weeklyStars", 0}, // the members' own stars are added by the game
                   {"weeklyDonated", donated},
                   {"members", std::move(members)}});
}

Json AllianceTag(Turn& turn, const Player& player)
{
    const Alliance* alliance = turn.game.world.AllianceOf(player);
    return alliance ? Object({{"id", alliance->id}, {"title", alliance->title}, {"icon", alliance->icon}}) : Json();
}

Json TopRow(Turn& turn, const Player& player, int place)
{
    Json row = Object({{"userId", player.id},
                       {"villageCaption", player.caption},
                       {"place", place},
                       {"value", player.pvpScore},
                       {"pvpScore", player.pvpScore},
                       {"level", LevelOf(turn.game.data, player.experience)}});
    if (Json tag = AllianceTag(turn, player); !tag.IsNull())
        Add(row, "alliance", std::move(tag));
    return row;
}

bool IsOpen(const Player& player, const Json& mission)
{
    const Items parents(mission, "parents");
    return std::all_of(parents.begin(), parents.end(), [&](const Json& parent) {
        const auto done = player.missions.find(AsText(parent));
        return done != player.missions.end() && done->second.stars > 0;
    });
}

Json MissionsJson(Turn& turn)
{
    Json list = Array();
    for (const Json& mission : Items(turn.game.data.library, "mission"))
    {
        const auto done = turn.player.missions.find(Text(mission, "id"));
        if (done == turn.player.missions.end() && !IsOpen(turn.player, mission))
            continue; // the last record tells the game how far the player has come
        const Mission state = done == turn.player.missions.end() ? Mission() : done->second;
        Json record = ToJson(state);
        Add(record, "id", ToJson(Text(mission, "id")));
        Add(record, "status", ToJson(state.stars > 0 ? 2 : 1));
        Add(record, "reward", AmountsJson(state.stars > 0 ? Amounts() : ReadAmounts(Get(mission, "reward"))));
        Append(list, std::move(record));
    }
    return list;
}

Json NoticeJson(const Notice& notice)
{
    Json json = Copy(notice.details);
    Add(json, "id", ToJson(notice.id));
    Add(json, "type", ToJson(notice.type));
    Add(json, "ts", ToJson(notice.ts));
    Add(json, "expireTimestamp", ToJson(notice.expireTimestamp));
    if (!notice.fromUserId.empty())
        Add(json, "fromUserId", ToJson(notice.fromUserId));
    Add(json, "isRead", ToJson(static_cast<int>(notice.isRead)));
    return json;
}

Json NoticesJson(Turn& turn)
{
    Json list = Array(turn.player.notices, NoticeJson);
    for (Json& notice : list.GetArray())
    {
        const auto battle = notice.FindMember("battleInfo");
        if (battle == notice.MemberEnd())
            continue;
        if (const Json& enemy = Get(battle->value, "defender"); Text(enemy, "type") == "npc")
            // Its name was kept in the language of that day.
            Set(battle->value, "defender", ComputerSide(turn, Text(enemy, "id")));
        if (const auto attacker = battle->value.FindMember("attacker"); attacker != battle->value.MemberEnd())
        {
            const Player* player = turn.game.world.Find(Text(attacker->value, "id"));
            Set(attacker->value, "underProtection", Json(player && player->protectedUntil > turn.now));
        }
    }
    return list;
}

int LeagueOf(const GameData& data, int64_t pvpScore)
{
    int league = 0;
    int64_t best = -1;
    for (const Json& step : Items(Get(data.Rule("userPvpLeague"), "league")))
        if (const int64_t score = Int(step, "score"); score <= pvpScore && score > best)
        {
            best = score;
            league = static_cast<int>(Int(step, "typeId", 1));
        }
    return league;
}

int LegendaryLeague(const GameData& data)
{
    for (const Json& league : Items(Get(data.Rule("userPvpLeague"), "league")))
        if (Bool(league, "legendary"))
            return static_cast<int>(Int(league, "typeId"));
    return -1;
}

std::string Shortened(std::string text, int64_t letters)
{
    constexpr size_t c_longestLetter = 4; // bytes
    // Bytes that begin no letter aren't counted below.
    text.resize(std::min(text.size(), static_cast<size_t>(letters) * c_longestLetter));
    for (size_t at = 0; at < text.size(); ++at)
        if (const bool beginsLetter = (text[at] & 0xC0) != 0x80; beginsLetter && letters-- <= 0)
            text.resize(at);
    return text;
}

std::string Escaped(std::string_view text)
{
    std::string escaped;
    for (const char c : text)
    {
        switch (c)
        {
        case '<':
            escaped += "&lt;";
            break;
        case '>':
            escaped += "&gt;";
            break;
        case '&':
            escaped += "&amp;";
            break;
        case '"':
            escaped += "&quot;";
            break;
        case '\'':
            escaped += "&apos;";
            break;
        default:
            escaped += c;
        }
    }
    return escaped;
}

} // namespace server
