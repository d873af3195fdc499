/*
 * Answers the client's calls about the top event: its building is levelled by chance, the chance
 * can be bought up, gifts are farmed and a ranking is shown. The handlers share
 * turn.player.topEvent, and those that level, enlarge or farm reply with what Info builds, so the
 * client gets the full state after a change. EnlargeChance builds up an extra chance that the next
 * Upgrade uses and clears. Where something costs, payment is the last condition tested, so a
 * refusal for another reason takes nothing.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "schemas/topEvent_generated.h"
#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/events/Events.h"
#include "server/rules/events/TopEvent.h"

namespace server
{

namespace
{

constexpr int64_t c_day = 24 * 3600;
constexpr double c_firstChance = 0.5;
// Added by each paid enlargement: two of them lift the first chance of 0.5 to 1.0.
constexpr double c_enlargement = 0.25;
// Upgrade also compares with this to decide whether the upgrade offer opens.
constexpr int c_greatestLeap = 10; // levels

// The chance of the next upgrade, as a fraction capped at 1.
double Chance(const Turn& turn)
{
    return std::min(c_firstChance + turn.player.topEvent.extraChance, 1.0);
}

Amounts UpgradeCost(Turn& turn)
{
    // The price rises by 2 a level: 10 at level 1, 18 at level 5. Info may quote it at level 0,
    // which is priced like level 1.
    return {{turn.game.data.topEvent->eventResourceId(), 8 + 2 * std::max(turn.player.topEvent.level, 1)}};
}

/// Nothing once success is certain.
Amounts ChanceCost(Turn& turn)
{
    return Chance(turn) < 1 ? Amounts{{turn.game.data.topEvent->elixirResourceId(), 20}} : Amounts();
}

/// Every fifth success is a leap, every tenth a great one.
int LevelsOf(int success)
{
    // Ten is tested first because its multiples are multiples of five too: success 5 gives 5
    // levels, 10 gives 10, 11 gives 1 and 15 gives 5.
    return success % 10 == 0 ? c_greatestLeap : success % 5 == 0 ? 5 : 1;
}

Json Info(Turn& turn)
{
    // Without a top event in the game data the answer is an empty result; everything below relies
    // on that data.
    if (!turn.game.data.topEvent)
        return Object({{"result", Object()}});
    TurnTopEvent(turn); // the building may be new
    const TopEvent& event = turn.player.topEvent;
    const Json& rule = turn.game.data.Rule("topEventBuilding");
    // Turns a billing id from the rule into a copy of the entry it names, so the client gets the
    // offers themselves.
    const auto lot = [&](const Json& id) { return Copy(turn.game.data.Entry("billing", AsInt(id))); };
    return Object(
        {{"result",
          Object({{"heroId", Int(rule, "hero")},
                  {"level", std::max(event.level, 1)},
                  {"deathTime", event.deathTime},
                  {"availableTimestamp", event.availableTimestamp},
                  {"upgradeCost", AmountsJson(UpgradeCost(turn))},
                  {"availableBillingFrom", event.eventStart},
                  {"availableBillingTo", event.offersUntil},
                  {"billings", Array(Items(rule, "billings"), lot)},
                  {"upSale", Object({{"billings", event.offersUpgrade ? Copy(Get(rule, "upSale")) : Array()}})},
                  {"chanceElement", Object({{"upgradeCost", AmountsJson(ChanceCost(turn))}, {"chance", Chance(turn)}})},
                  {"firstEventAvailable", !event.firstRewardTaken},
                  {"lifeExtended", false}})}});
}

Json Upgrade(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    Building* building = TopEventBuilding(turn);
    if (!building || event.level == 0 || !Pay(turn.player, UpgradeCost(turn)))
        return Refused(turn);
    // The draw is below 1, so a chance of 1 can't fail.
    const bool succeeds = std::uniform_real_distribution<double>(0, 1)(turn.game.random) < Chance(turn);
    // The count goes up before LevelsOf sees it, so the fifth success itself earns the leap. A
    // failure leaves the count as it was.
    const int levels = succeeds ? LevelsOf(++event.successes) : 0;
    // The level is kept in both the building and the event, and the two must stay equal.
    building->level = event.level += levels;
    // Set afresh at each attempt, so the offer lasts only until the next one.
    event.offersUpgrade = levels == c_greatestLeap;
    // The bought chance is used up whether the attempt succeeded or not.
    event.extraChance = 0;
    return Info(turn);
}

Json EnlargeChance(Turn& turn)
{
    // Certainty has to be refused here, as ChanceCost is empty from then on and would ask for
    // nothing.
    if (turn.player.topEvent.level == 0 || Chance(turn) >= 1 || !Pay(turn.player, ChanceCost(turn)))
        return Refused(turn);
    turn.player.topEvent.extraChance += c_enlargement;
    return Info(turn);
}

/// The daily gift, or some for premium currency.
Json Farm(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    // The count comes from the client: a negative one becomes 0, which asks for the daily gift,
    // and 100 bounds the loop below.
    const int64_t paid = std::clamp<int64_t>(Int(turn.args, "paid"), 0, 100);
    const bool due = paid == 0 && event.level > 0 && event.availableTimestamp <= turn.now;
    Reward reward;
    if (due || (paid > 0 && event.level > 0 && PayPremium(turn.player, paid * turn.game.data.topEvent->giftCost())))
        for (int64_t i = 0; i < std::max<int64_t>(paid, 1); ++i)
        {
            const Reward gift = DrawTopEventGift(turn);
            Grant(turn, gift); // or the next draw could bring it again
            reward.Add(gift);
        }
    // Only the daily gift restarts the wait. It runs from now and not from when the gift fell due,
    // so missed days don't add up.
    if (due)
        event.availableTimestamp = turn.now + c_day;
    Json answer = Info(turn);
    Add(answer, "reward", ToReward(reward));
    return reward.IsEmpty() ? Refused(turn, std::move(answer)) : std::move(answer);
}

Json FirstReward(Turn& turn)
{
    Reward reward;
    // The exchange reads and sets the flag in one step: a second call grants an empty reward and
    // still gets a normal answer.
    if (!std::exchange(turn.player.topEvent.firstRewardTaken, true))
        reward.resources[turn.game.data.topEvent->elixirResourceId()] = 50;
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

/// The building goes by itself when its time is up.
Json Clear(Turn& turn)
{
    // Nothing is removed here. The answer is the time left until deathTime, or 0 once that has
    // passed.
    return Object({{"delay", std::max<int64_t>(turn.player.topEvent.deathTime - turn.now, 0)}});
}

Json Tourney(Turn& turn)
{
    const std::vector<const Player*> rivals = TopEventRanking(turn);
    const int64_t offset = Int(turn.args, "offset");
    Json rows = Array();
    // Stays 0 when the ranking doesn't hold the player.
    int myPlace = 0;
    for (size_t i = 0; i < rivals.size(); ++i)
    {
        const int place = static_cast<int>(i) + 1;
        // Looked up before the page is cut, so the player's own place is told even when it lies on
        // another page.
        if (rivals[i] == &turn.player)
            myPlace = place;
        // Places count from 1: offset 20 with limit 10 shows places 21 to 30.
        if (place <= offset || place > offset + Int(turn.args, "limit", 100))
            continue;
        Json row = TopRow(turn, *rivals[i], place);
        Set(row, "value", ToJson(TournamentLevel(turn, *rivals[i])));
        Append(rows, std::move(row));
    }
    return Object({{"result", std::move(rows)}, {"myPlace", myPlace}, {"maxPlace", rivals.size()}});
}

constexpr int c_giftsADay = 3;
constexpr int c_tokensInGift = 3;

Json VillageObjects(Turn& turn)
{
    // objectsDay holds the start of the day of the last farming, so a new day frees the objects
    // with no reset.
    const bool farmed = turn.player.topEvent.objectsDay == DayStart(turn.now);
    return Object({{"currentAmount", farmed || turn.player.topEvent.level == 0 ? 0 : c_giftsADay}});
}

Json FarmVillageObjects(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    if (event.level == 0 || event.objectsDay == DayStart(turn.now))
        return Refused(turn);
    event.objectsDay = DayStart(turn.now);
    // All of the day's gifts are paid at once: 3 gifts of 3 make 9.
    Give(turn.player, {{turn.game.data.topEvent->eventResourceId(), c_giftsADay * c_tokensInGift}});
    return Json(true);
}

} // namespace

void AddTopEventCalls(CallTable& table)
{
    table.calls.insert({
        {"topEventGet", Info},
        {"topEventUpgrade", Upgrade},
        {"topEventUpgradeChance", EnlargeChance},
        {"topEventFarm", Farm},
        {"topEventEarnFirstReward", FirstReward},
        {"topEventClear", Clear},
        {"topEventTourney", Tourney},
        {"getEventVillageObjects", VillageObjects},
        {"farmEventVillageObjects", FarmVillageObjects},
    });
}

} // namespace server
