#include "server/rules/events/TopEvent.h"

#include <algorithm>
#include <utility>

#include "server/data/FlatTable.h"
#include "server/rules/Mail.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

using enum TopEventField;

constexpr int64_t c_day = 24 * 3600;
constexpr int64_t c_offerDays = 3;

// Of an event's record.
constexpr int c_gifts = 2;
constexpr int c_giftLevels = 3;
constexpr int c_bands = 4;
constexpr int c_levels = 5;

struct GiftEntry
{
    int64_t amount;
    int32_t id;
    int8_t type;
};
constexpr int8_t c_unitGift = 1;
constexpr int8_t c_artefactGift = 2;
constexpr int8_t c_spellGift = 3;
constexpr int c_permitGroup = 10; // of resources that let the player place an ornament

/// One of such an artefact or ornament is enough.
bool HasIt(const Turn& turn, const GiftEntry& gift)
{
    const Player& player = turn.player;
    if (gift.type == c_artefactGift)
        return player.artefacts.contains(gift.id);
    const Json& resource = turn.game.data.Entry("resource", gift.id);
    return gift.type != c_unitGift && gift.type != c_spellGift && Int(resource, "group") == c_permitGroup &&
           (player.resources.contains(gift.id) ||
            std::ranges::find(player.buildings, Int(resource, "usage"), &Building::typeId) != player.buildings.end());
}

/// The one in which the player takes part.
int64_t EventId(const Turn& turn)
{
    return Int(EventOfType(turn.game.data, "topEvent", turn.player.topEvent.eventStart), "id");
}

FlatTable EventRecord(const Turn& turn)
{
    FlatTable found(nullptr);
    FlatTable(turn.game.data.topEvent).ForEachTable(static_cast<int>(Events), [&](const FlatTable& event) {
        if (event.Value<int16_t>(0) == EventId(turn))
            found = event;
    });
    return found;
}

/// What the building costs: nothing but the event gives it.
Amounts Permit(const Turn& turn)
{
    const BuildingLevel* step = turn.game.data.BuildingStep(TopEventRule(turn, EventBuilding), 1);
    return step && !step->costs.empty() ? step->costs.front() : Amounts();
}

void PostPrize(Turn& turn, Player& player, int64_t place)
{
    FlatTable prize(nullptr);
    EventRecord(turn).ForEachTable(c_bands, [&](const FlatTable& band) {
        if (!prize && place <= band.Value<int16_t>(0))
            prize = band.Table(1);
    });
    if (prize)
        Post(turn, player, "topEventReward",
             Object({{"promoEventId", EventId(turn)},
                     {"reasonIdent", "topEvent"},
                     {"data", Object({{"place", place}})},
                     {"reward", ToReward(ReadReward(turn, prize))}}));
}

/// The first of its players to come by closes the tournament for all.
void EndEvent(Turn& turn)
{
    int64_t place = 0;
    for (const Player* rival : TopEventRanking(turn))
    {
        Player& player = turn.game.world.players.at(rival->id);
        player.topEvent.lastStart = player.topEvent.eventStart;
        player.topEvent.lastLevel = std::exchange(player.topEvent.level, 0);
        PostPrize(turn, player, ++place);
    }
    const int typeId = TopEventRule(turn, EventBuilding);
    std::erase_if(turn.player.buildings, [&](const Building& building) { return building.typeId == typeId; });
    for (const auto& [resource, amount] : Permit(turn))
        turn.player.resources.erase(resource);
    const TopEvent& ended = turn.player.topEvent;
    turn.player.topEvent = {
        .firstRewardTaken = ended.firstRewardTaken, .lastStart = ended.lastStart, .lastLevel = ended.lastLevel};
}

} // namespace

int TopEventRule(const Turn& turn, TopEventField field)
{
    const FlatTable table(turn.game.data.topEvent);
    const int number = static_cast<int>(field);
    return field == GiftCost ? table.Value<int32_t>(number) : table.Value<int16_t>(number);
}

Building* TopEventBuilding(Turn& turn)
{
    const auto found = std::ranges::find(turn.player.buildings, TopEventRule(turn, EventBuilding), &Building::typeId);
    return found != turn.player.buildings.end() ? &*found : nullptr;
}

int TournamentLevel(const Turn& turn, const Player& rival)
{
    const TopEvent &own = turn.player.topEvent, &other = rival.topEvent;
    if (own.eventStart != 0)
        return other.eventStart == own.eventStart ? other.level : 0;
    return other.lastStart == own.lastStart ? other.lastLevel : 0;
}

std::vector<const Player*> TopEventRanking(const Turn& turn)
{
    const int least = std::max(TopEventRule(turn, TournamentMinLevel), 1);
    const auto level = [&turn](const Player* player) { return TournamentLevel(turn, *player); };
    std::vector<const Player*> rivals;
    for (const auto& [id, player] : turn.game.world.players)
        if (level(&player) >= least)
            rivals.push_back(&player);
    std::ranges::stable_sort(rivals, std::greater(), level);
    return rivals;
}

Reward DrawTopEventGift(Turn& turn)
{
    const FlatTable event = EventRecord(turn);
    const int level = turn.player.topEvent.level;
    std::vector<GiftEntry> gifts;
    event.Table(c_gifts).ForEach<GiftEntry>(0, [&](const GiftEntry& gift) { gifts.push_back(gift); });
    event.ForEachTable(c_levels, [&](const FlatTable& step) {
        size_t i = 0;
        if (step.Value<int16_t>(0) <= level)
            step.ForEach<uint32_t>(3, [&](uint32_t amount) { gifts.at(i++).amount = amount; });
    });
    size_t open = 0; // they stand in the order of their levels
    event.ForEach<uint16_t>(c_giftLevels, [&](int needed) { open += needed <= level; });
    gifts.resize(open);
    std::erase_if(gifts, [&](const GiftEntry& gift) { return HasIt(turn, gift); });

    Reward reward;
    if (!gifts.empty())
    {
        constexpr unsigned c_luckyDraw = 10; // every tenth
        const bool isLucky = Held(turn.player, TopEventRule(turn, TopEventField::BonusResource)) > 0 &&
                             turn.game.random() % c_luckyDraw == 0;
        const GiftEntry& gift = isLucky ? gifts.back() : gifts.at(turn.game.random() % gifts.size());
        (gift.type == c_unitGift       ? reward.units
         : gift.type == c_artefactGift ? reward.artefacts
         : gift.type == c_spellGift    ? reward.spells
                                       : reward.resources)[gift.id] = gift.amount;
    }
    return reward;
}

void DeliverToTopEvent(Turn& turn, const Json& lot)
{
    TopEvent& event = turn.player.topEvent;
    const Json& reward = Get(lot, "additionalReward");
    if (Building* building = TopEventBuilding(turn); building && Has(reward, "eventBuildingUpgrade"))
    {
        event.offersUpgrade = false;
        building->level = event.level += static_cast<int>(Int(reward, "eventBuildingUpgrade"));
    }
    if (ReadAmounts(reward).contains(TopEventRule(turn, EventResource)))
        event.offersUntil = 0;
}

void TurnTopEvent(Turn& turn)
{
    if (turn.game.data.topEvent.empty())
        return;
    TopEvent& event = turn.player.topEvent;
    const Interval season = CurrentEventInterval(turn.now);
    const int64_t running = IsRunning(season, turn.now) ? season.start : 0;
    if (event.eventStart != running && event.eventStart != 0)
        EndEvent(turn);
    event.eventStart = running;
    if (!running)
        return;

    if (CastleLevel(turn.player) >= TopEventRule(turn, MinCastleLevel) && !std::exchange(event.invited, true))
        Give(turn.player, Permit(turn));
    if (event.level == 0 && TopEventBuilding(turn))
    {
        event.level = 1;
        event.deathTime = season.end;
        event.availableTimestamp = turn.now + c_day;
        event.offersUntil = std::min(turn.now + c_offerDays * c_day, season.end);
    }
}

} // namespace server
