#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Events.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

constexpr int64_t c_day = 24 * 3600;
constexpr double c_firstChance = 0.5;
constexpr double c_enlargement = 0.25;

// Fields of the event's design table that are read here.
enum Field
{
    EventBuilding = 0,
    EventResource = 1,
    BonusResource = 3,
    ElixirResource = 4,
    GiftCost = 9,
};

int Rule(Turn& turn, Field field)
{
    const FlatTable table(turn.game.data.topEvent);
    return field == GiftCost ? table.Value<int32_t>(field) : table.Value<int16_t>(field);
}

Building* EventBuildingOf(Turn& turn)
{
    for (Building& building : turn.player.buildings)
        if (building.typeId == Rule(turn, EventBuilding))
            return &building;
    return nullptr;
}

/// The player places the building; from then on the event has a level and an end.
void Renew(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    const Interval interval = CurrentEventInterval(turn.now);
    if (event.eventStart != interval.start)
    {
        event = TopEvent();
        event.eventStart = interval.start;
    }
    if (event.level == 0 && EventBuildingOf(turn) && IsRunning(interval, turn.now))
    {
        event.level = 1;
        event.deathTime = interval.end;
        event.availableTimestamp = turn.now + c_day;
    }
}

Amounts UpgradeCost(Turn& turn)
{
    return {{Rule(turn, ElixirResource), 10 * std::max(turn.player.topEvent.level, 1)}};
}

Json Info(Turn& turn)
{
    if (turn.game.data.topEvent.empty())
        return Object({{"result", Object()}});
    Renew(turn);
    const TopEvent& event = turn.player.topEvent;
    const double chance = std::min(c_firstChance + event.extraChance, 1.0);
    return Object({{"result", Object({{"heroId", 0},
                                      {"level", std::max(event.level, 1)},
                                      {"deathTime", event.deathTime},
                                      {"availableTimestamp", event.availableTimestamp},
                                      {"upgradeCost", AmountsJson(UpgradeCost(turn))},
                                      {"billings", Array()},
                                      {"chanceElement",
                                       Object({{"upgradeCost", AmountsJson(UpgradeCost(turn))}, {"chance", chance}})},
                                      {"firstEventAvailable", !event.firstRewardTaken},
                                      {"lifeExtended", false}})}});
}

Json Upgrade(Turn& turn)
{
    Renew(turn);
    TopEvent& event = turn.player.topEvent;
    Building* building = EventBuildingOf(turn);
    if (!building || event.level == 0 || !Pay(turn.player, UpgradeCost(turn)))
        return Refused(turn, Info(turn));
    if (std::uniform_real_distribution<double>(0, 1)(turn.game.random) < c_firstChance + event.extraChance)
    {
        ++event.level;
        building->level = event.level;
    }
    event.extraChance = 0;
    return Info(turn);
}

Json EnlargeChance(Turn& turn)
{
    Renew(turn);
    if (!Pay(turn.player, UpgradeCost(turn)))
        return Refused(turn, Info(turn));
    turn.player.topEvent.extraChance += c_enlargement;
    return Info(turn);
}

/// The daily gift, or some for premium currency.
Json Farm(Turn& turn)
{
    Renew(turn);
    TopEvent& event = turn.player.topEvent;
    const int64_t paid = std::clamp<int64_t>(Int(turn.args, "paid"), 0, 100);
    const bool due = paid == 0 && event.level > 0 && event.availableTimestamp <= turn.now;
    Reward reward;
    if (due || (paid > 0 && PayPremium(turn.player, paid * Rule(turn, GiftCost))))
        reward.resources[Rule(turn, BonusResource)] = std::max<int64_t>(paid, 1) * 10 * std::max(event.level, 1);
    if (due)
        event.availableTimestamp = turn.now + c_day;
    Grant(turn, reward);
    Json answer = Info(turn);
    Add(answer, "reward", ToReward(reward));
    return reward.IsEmpty() ? Refused(turn, std::move(answer)) : std::move(answer);
}

Json FirstReward(Turn& turn)
{
    Reward reward;
    if (!std::exchange(turn.player.topEvent.firstRewardTaken, true))
        reward.resources[Rule(turn, ElixirResource)] = 50;
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

Json Clear(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    if (event.deathTime > turn.now)
        return Object({{"delay", event.deathTime - turn.now}});
    std::erase_if(turn.player.buildings,
                  [&](const Building& building) { return building.typeId == Rule(turn, EventBuilding); });
    event.level = 0;
    event.deathTime = 0;
    return Object({{"delay", 0}});
}

/// Everyone whose event building stands, best level first; each place once.
Json Tourney(Turn& turn)
{
    std::vector<const Player*> rivals;
    for (const auto& [id, player] : turn.game.world.players)
        if (player.topEvent.level > 0)
            rivals.push_back(&player);
    std::stable_sort(rivals.begin(), rivals.end(),
                     [](const Player* a, const Player* b) { return a->topEvent.level > b->topEvent.level; });
    const int64_t offset = Int(turn.args, "offset");
    Json rows = Array();
    int myPlace = 0;
    for (size_t i = 0; i < rivals.size(); ++i)
    {
        const int place = static_cast<int>(i) + 1;
        if (rivals[i] == &turn.player)
            myPlace = place;
        if (place <= offset || place > offset + Int(turn.args, "limit", 100))
            continue;
        Json row = TopRow(turn, *rivals[i], place);
        Set(row, "value", ToJson(rivals[i]->topEvent.level));
        Append(rows, std::move(row));
    }
    return Object({{"result", std::move(rows)}, {"myPlace", myPlace}, {"maxPlace", rivals.size()}});
}

constexpr int c_giftsADay = 3;

Json VillageObjects(Turn& turn)
{
    const bool farmed = turn.player.topEvent.objectsDay == DayStart(turn.now);
    return Object({{"currentAmount", farmed || turn.player.topEvent.level == 0 ? 0 : c_giftsADay}});
}

Json FarmVillageObjects(Turn& turn)
{
    TopEvent& event = turn.player.topEvent;
    if (event.level == 0 || event.objectsDay == DayStart(turn.now))
        return Refused(turn);
    event.objectsDay = DayStart(turn.now);
    Give(turn.player, {{Rule(turn, EventResource), c_giftsADay}});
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
