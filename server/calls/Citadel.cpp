#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Citadel.h"
#include "server/rules/Events.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/Tasks.h"

namespace server
{

namespace
{

Json NextBattleInfo(Turn& turn)
{
    RenewCitadel(turn);
    const Citadel& citadel = turn.player.citadel;
    const Items battles(turn.game.data.library, "fairPool");
    const auto count = battles.end() - battles.begin();
    return Object({{"cooldownStart", citadel.cooldownStart},
                   {"freeBattlesAvailable", citadel.freeBattles},
                   {"result", count ? Int(battles.begin()[citadel.nextBattle % count], "id") : 0}});
}

Json State(Turn& turn)
{
    return Object({{"mainRewardGivenType", turn.player.citadel.mainRewardGiven}, {"relicRewardAvailable", true}});
}

/// Each gate costs runes and gives something small; the tenth gives the main reward, once.
Json OpenGate(Turn& turn)
{
    constexpr int c_mainRewardGate = 10;
    const int64_t count = std::clamp<int64_t>(Int(turn.args, "count"), 0, 10);
    const Json& event = Get(EventOfType(turn.game.data, "bastion"), "data");
    Citadel& citadel = turn.player.citadel;
    const Amounts price = ReadAmounts(Get(event, "gateOpenCost"));
    if (count == 0 || price.empty() || !Pay(turn.player, Times(price, static_cast<double>(count))))
    {
        Json answer = State(turn);
        Add(answer, "reward", Object());
        return Refused(turn, std::move(answer));
    }

    Reward reward;
    for (int64_t i = 0; i < count; ++i)
    {
        constexpr int c_gifts[] = {Resource::c_gold, Resource::c_food, Resource::c_sand, Resource::c_runes};
        const int gift = c_gifts[std::uniform_int_distribution<size_t>(0, std::size(c_gifts) - 1)(turn.game.random)];
        reward.resources[gift] += gift == Resource::c_runes ? 20 : 500;
        if (++citadel.gatesOpened == c_mainRewardGate)
        {
            reward.resources[Resource::c_runes] += Int(event, "artefactRunesCount", 1400);
            citadel.mainRewardGiven = "resource";
        }
    }
    Grant(turn, reward);
    Count(turn, "gatesOpen", 0, count);
    Json answer = State(turn);
    Add(answer, "reward", ToReward(reward));
    return answer;
}

/// Alliances by the stars that their members won in the citadel.
std::vector<std::pair<int, const Alliance*>> Ranking(const World& world)
{
    std::vector<std::pair<int, const Alliance*>> ranking;
    for (const auto& [id, alliance] : world.alliances)
    {
        int stars = 0;
        for (const auto& [userId, member] : alliance.members)
            stars += member.citadelStars;
        ranking.emplace_back(stars, &alliance);
    }
    std::stable_sort(ranking.begin(), ranking.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
    return ranking;
}

Json Tournament(Turn& turn)
{
    const auto ranking = Ranking(turn.game.world);
    const std::string& mine = turn.player.allianceId;
    const int64_t offset = Int(turn.args, "offset");
    const int64_t limit = Int(turn.args, "limit");
    Json top = Array();
    int myPlace = 0;
    int allianceStars = 0;
    for (size_t i = 0; i < ranking.size(); ++i)
    {
        const auto& [stars, alliance] = ranking[i];
        const auto place = static_cast<int64_t>(i) + 1;
        if (alliance->id == mine)
        {
            myPlace = static_cast<int>(place);
            allianceStars = stars;
        }
        if (place > offset && place <= offset + limit)
            Append(top, Object({{"allianceId", alliance->id},
                                {"title", alliance->title},
                                {"place", place},
                                {"icon", alliance->icon},
                                {"value", stars}}));
    }
    if (limit > 0)
        return Object({{"myPlace", myPlace}, {"top", std::move(top)}});
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    return Object({{"myPlace", myPlace},
                   {"allianceStars", allianceStars},
                   {"myStars", alliance ? alliance->members.at(turn.player.id).citadelStars : 0},
                   {"maxPlace", ranking.size()}});
}

Json TournamentResult(Turn& turn)
{
    const Json args = Object({{"limit", 100}});
    Turn all{turn.game, turn.player, args, turn.now};
    return Tournament(all);
}

Json AllianceTop(Turn& turn)
{
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    int summary = 0;
    Json top = Array();
    if (alliance)
        for (const auto& [userId, member] : alliance->members)
        {
            summary += member.citadelStars;
            Append(top, Object({{"userId", userId}, {"stars", member.citadelStars}}));
        }
    return Object({{"summary", summary}, {"top", std::move(top)}});
}

} // namespace

void AddCitadelCalls(CallTable& table)
{
    table.calls.insert({
        {"fairNextBattleInfo", NextBattleInfo},
        {"citadel_billings",
         [](Turn&) {
             return Object({{"result", Object()}});
         }},
        {"citadel_openGate", OpenGate},
        {"citadel_state", State},
        {"citadel_tournament", Tournament},
        {"citadel_tournamentResult", TournamentResult},
        {"citadel_allianceTop", AllianceTop},
    });
}

} // namespace server
