/*
 * Serves the "bastion" event: the next battle, the gates opened for runes, the sale of runes and
 * the star rankings. Calls that work with the player's own citadel record run RenewCitadel first,
 * so they see the record of the current event. OpenGate takes the price of all gates at once, then
 * draws and grants gift after gift, and answers with the same state that State gives plus the sum
 * of the rewards. The running rankings are built from the stars of the alliances' members, those
 * of past events from stored tables.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/BattleShapes.h"
#include "server/calls/Changes.h"
#include "server/rules/Leagues.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Citadel.h"
#include "server/rules/events/Events.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

Json NextBattleInfo(Turn& turn)
{
    RenewCitadel(turn);
    // A copy, since the corrections below are for the answer alone and must not change the
    // player's record.
    Citadel citadel = turn.player.citadel;
    if (const Battle* left = FindUnfoughtCitadelBattle(turn)) // whatever battle he begins next gives it back
    {
        --citadel.nextBattle;
        // An unfought battle is shown as still ahead. With nextBattle 4 and no free battles left,
        // one that was free gives nextBattle 3 and one free battle. A bought one adds nothing to
        // the count, but the answer still says at least 1.
        citadel.freeBattles = std::max(citadel.freeBattles + (left->price == 0), 1); // a bought one is paid already
    }
    return Object({{"cooldownStart", citadel.cooldownStart},
                   {"freeBattlesAvailable", citadel.freeBattles},
                   {"result", Int(CitadelBattle(turn.game.data, citadel.nextBattle), "id")}});
}

bool MayOpenGates(const Turn& turn)
{
    const Json& terms = Get(Get(EventOfType(turn.game.data, "bastion"), "data"), "requirements");
    return CastleLevel(turn.player) >= Int(Get(Get(terms, "user"), "townHallLevel"), "value");
}

/// Runes are on sale in the last days of the event, for those who can use them.
Json Billings(Turn& turn)
{
    const GameData& data = turn.game.data;
    const Json& sale = data.Rule("citadelRuneSale");
    // The sale ends with the event and starts its duration earlier: an end at 1000 and a duration
    // of 200 give 800 to 1000. A player whose castle is too low gets the same times with an empty
    // list.
    const int64_t end = CurrentEventInterval(turn.now).end;
    Json lots = Array();
    if (MayOpenGates(turn))
        for (const Json& id : Items(sale, "billings"))
            Append(lots, Copy(data.Entry("billing", AsInt(id))));
    return Object({{"result", Object({{"availableBillingFrom", end - Int(sale, "duration")},
                                      {"availableBillingTo", end},
                                      {"billings", std::move(lots)}})}});
}

/// One of the event's gifts, chests aside, that the player can still use. A higher castle gets more units and spells.
Reward DrawGift(Turn& turn, const Json& event)
{
    // A gift counts as usable if there is room for all the amounts in it. One without such amounts
    // passes as well, since all_of holds for an empty list.
    const auto hasRoom = [&](const auto& part) { return Room(turn, part.first) > 0; };
    std::vector<const Json*> gifts;
    for (const Json& chance : Items(event, "gateRewardChances"))
        if (const Json& gift = Get(chance, "reward");
            !Has(gift, "relicChest") && std::ranges::all_of(ReadAmounts(gift), hasRoom))
            gifts.push_back(&gift);
    // If nothing fits, the gate gives an empty gift. OpenGate still counts it, and its price is
    // already paid.
    if (gifts.empty())
        return {};
    // The gifts left over are equally likely. One that is listed twice counts twice.
    Reward gift =
        ReadReward(turn, *gifts[std::uniform_int_distribution<size_t>(0, gifts.size() - 1)(turn.game.random)]);

    // The highest multiplier among the steps reached wins, whatever their order. With steps 5 for
    // 2 and 8 for 3, a castle of level 7 doubles the gift. Below the first step it stays as it is.
    int64_t multiplier = 1;
    for (const Json& step : Items(event, "multiplierByTownHallLevel"))
        if (Int(step, "townHallLevel") <= CastleLevel(turn.player))
            multiplier = std::max(multiplier, Int(step, "multiplier"));
    // The pointers let the loop change the gift itself. Ids listed under "multiplierIgnore" for
    // their kind keep their amount, and resources aren't multiplied at all.
    for (const auto& [kind, part] : {std::pair("unit", &gift.units), std::pair("spell", &gift.spells)})
    {
        const Items ignored(Get(event, "multiplierIgnore"), kind);
        for (auto& item : *part)
            if (std::none_of(ignored.begin(), ignored.end(), [&](const Json& id) { return AsInt(id) == item.first; }))
                item.second *= multiplier;
    }
    return gift;
}

/// What the event keeps in a chest; without one, runes.
Reward MainReward(Turn& turn, const Json& event)
{
    // The first chest found in the order of the event's list is opened, and the search ends there.
    for (const Json& chance : Items(event, "gateRewardChances"))
        for (const Json& chestId : Items(Get(chance, "reward"), "relicChest"))
            return OpenChest(turn, static_cast<int>(AsInt(chestId)));
    return {.resources = {{Resource::c_runes, RunesForArtefact(turn.game.data)}}};
}

Json State(Turn& turn)
{
    RenewCitadel(turn);
    return Object({{"mainRewardGivenType", turn.player.citadel.mainRewardGiven},
                   {"relicRewardAvailable", !MissingArtefacts(turn).empty()}});
}

/// Each gate costs runes and gives something small; the tenth gives the main reward, once.
Json OpenGate(Turn& turn)
{
    constexpr int c_mainRewardGate = 10;
    RenewCitadel(turn);
    // A negative count becomes 0 and is refused below, a larger one is cut to 10.
    const int64_t count = std::clamp<int64_t>(Int(turn.args, "count"), 0, 10);
    const Json& event = Get(EventOfType(turn.game.data, "bastion"), "data");
    Citadel& citadel = turn.player.citadel;
    const Amounts price = ReadAmounts(Get(event, "gateOpenCost"));
    // Pay stands last because it takes the runes: three gates at 50 cost 150 together, or none is
    // opened. An empty price is refused too, or the gates would be free when the event lists no
    // cost.
    if (count == 0 || price.empty() || !Pay(turn.player, Times(price, static_cast<double>(count))))
    {
        // A refusal has the same shape as a success, with the current state and an empty reward.
        Json answer = State(turn);
        Add(answer, "reward", Object());
        return Refused(turn, std::move(answer));
    }

    Reward reward;
    for (int64_t i = 0; i < count; ++i)
    {
        Reward gift = DrawGift(turn, event);
        // The count goes on from earlier calls. With 8 gates open and 5 more asked for, the second
        // of them is the tenth and gets the main reward on top of its gift.
        if (++citadel.gatesOpened == c_mainRewardGate)
        {
            const Reward main = MainReward(turn, event);
            gift.Add(main);
            citadel.mainRewardGiven = main.artefacts.empty() ? "alter" : "relicChest";
        }
        Grant(turn, gift); // the next draw looks at what he has
        reward.Add(gift);
    }
    Count(turn, "gatesOpen", 0, count);
    Json answer = State(turn);
    Add(answer, "reward", ToReward(reward));
    return answer;
}

// Answers two questions by the limit: a positive one asks for a page of the ranking, otherwise the
// player's own standing is told. The loop passes the whole ranking in both cases, since his
// alliance may stand anywhere in it.
Json Tournament(Turn& turn)
{
    const auto ranking = CitadelRanking(turn.game.world);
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
        // Places count from 1, so an offset of 10 with a limit of 5 gives the places 11 to 15.
        if (place > offset && place <= offset + limit)
            Append(top, CitadelRow(*alliance, place, stars));
    }
    if (limit > 0)
        return Object({{"myPlace", myPlace}, {"top", std::move(top)}});
    // The stars are read with at(), which throws for a missing id, so this relies on the alliance
    // listing the player among its members.
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    return Object({{"myPlace", myPlace},
                   {"allianceStars", allianceStars},
                   {"myStars", alliance ? alliance->members.at(turn.player.id).citadelStars : 0},
                   {"maxPlace", ranking.size()}});
}

Json TournamentResult(Turn& turn)
{
    const auto top = turn.game.world.citadelTops.find(Text(turn.args, "tourneyId"));
    if (top == turn.game.world.citadelTops.end())
        return Object();
    // The place is that of the alliance named in the call, not of the player's own. It stays 0 if
    // the alliance isn't in the stored table.
    int64_t myPlace = 0;
    for (const Json& row : Items(top->second))
        if (Text(row, "allianceId") == Text(turn.args, "allianceId"))
            myPlace = Int(row, "place");
    return Object({{"myPlace", myPlace}, {"top", top->second}});
}

// The summary is the sum of the members' stars. Without an alliance it is 0 and the list is empty.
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
        {"citadel_billings", Billings},
        {"citadel_openGate", OpenGate},
        {"citadel_state", State},
        {"citadel_tournament", Tournament},
        {"citadel_tournamentResult", TournamentResult},
        {"citadel_allianceTop", AllianceTop},
    });
}

} // namespace server
