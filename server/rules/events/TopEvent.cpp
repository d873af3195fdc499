/*
 * Takes a player through a timed tournament around one event building. TurnTopEvent compares the
 * stored eventStart with the start of the running season; a difference ends the old tournament,
 * and the new one begins for him once the building stands. That start is also the key by which the
 * event's data and the rivals are found, so it must stay in place until EndEvent is done with
 * them.
 */
#include "server/rules/events/TopEvent.h"

#include <algorithm>
#include <utility>

#include "schemas/topEvent_generated.h"
#include "server/rules/Mail.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

constexpr int64_t c_day = 24 * 3600;
constexpr int64_t c_offerDays = 3;

/// Who has an artefact, or all that he can use of a resource, gets something else.
bool HasIt(const Turn& turn, const Lib::RewardEntry& gift)
{
    using enum Lib::RewardType;
    if (gift.type() == Artefact)
        return turn.player.artefacts.contains(gift.id());
    return gift.type() != Unit && gift.type() != Spell && Room(turn, gift.id()) <= 0;
}

/// The one in which the player takes part.
int64_t EventId(const Turn& turn)
{
    return Int(EventOfType(turn.game.data, "topEvent", turn.player.topEvent.eventStart), "id");
}

const Lib::TopEvent::EventData& EventRecord(const Turn& turn)
{
    const auto& events = OrEmpty(turn.game.data.topEvent->events());
    const auto found = std::ranges::find(events, EventId(turn), [](const auto* event) { return event->id(); });
    return OrEmpty(found != events.end() ? *found : nullptr);
}

/// What the building costs: nothing but the event gives it.
Amounts Permit(const Turn& turn)
{
    const BuildingLevel* step = turn.game.data.BuildingStep(turn.game.data.topEvent->eventBuildingTypeId(), 1);
    return step && !step->costs.empty() ? step->costs.front() : Amounts();
}

void PostPrize(Turn& turn, Player& player, int64_t place)
{
    const auto& bands = OrEmpty(EventRecord(turn).contestRewards());
    // The first band whose last place isn't passed is taken, so they must stand in rising order.
    // With last places 1, 3 and 10, place 2 falls in the second band, and place 11 gets no mail.
    const auto band = std::ranges::find_if(bands, [&](const auto* each) { return place <= each->lastPlace(); });
    // The reward is read for the one who gets it, not for the player whose call ends the event.
    Turn his{turn.game, player, turn.args, turn.now};
    if (band != bands.end())
        Post(turn, player, "topEventReward",
             Object({{"promoEventId", EventId(turn)},
                     {"reasonIdent", "topEvent"},
                     {"data", Object({{"place", place}})},
                     {"reward", ToReward(ReadReward(his, band->rewards()))}}));
}

/// The first of its players to come by closes the tournament for all.
void EndEvent(Turn& turn)
{
    int64_t place = 0;
    // The ranking is drawn up once, before any level is cleared. Clearing them also keeps a prize
    // from coming twice: when the next player ends the same event, those ranked here are at level
    // 0 and no longer count.
    for (const Player* rival : TopEventRanking(turn))
    {
        Player& player = turn.game.world.players.at(rival->id);
        player.topEvent.lastStart = player.topEvent.eventStart;
        player.topEvent.lastLevel = std::exchange(player.topEvent.level, 0);
        PostPrize(turn, player, ++place);
    }
    const int typeId = turn.game.data.topEvent->eventBuildingTypeId();
    // Only the caller's own building and permit go here; a rival keeps his until his own turn ends
    // the event.
    std::erase_if(turn.player.buildings, [&](const Building& building) { return building.typeId == typeId; });
    for (const auto& [resource, amount] : Permit(turn))
        turn.player.resources.erase(resource);
    const TopEvent& ended = turn.player.topEvent;
    // Fields not named fall back to their defaults, so invited is false again and the next event
    // gives a new permit.
    turn.player.topEvent = {
        .firstRewardTaken = ended.firstRewardTaken, .lastStart = ended.lastStart, .lastLevel = ended.lastLevel};
}

/// Its heroes stay as long as the building. What they were hired with is still there for the next one.
void DismissHeroes(Turn& turn)
{
    const auto& ids = OrEmpty(turn.game.data.topEvent->heroIds());
    std::erase_if(turn.player.heroes, [&](const Hero& hero) { return std::ranges::count(ids, hero.id) > 0; });
}

} // namespace

Building* TopEventBuilding(Turn& turn)
{
    const int typeId = turn.game.data.topEvent->eventBuildingTypeId();
    const auto found = std::ranges::find(turn.player.buildings, typeId, &Building::typeId);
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
    // At least 1, since TournamentLevel gives 0 to those who aren't in it.
    const int least = std::max<int>(turn.game.data.topEvent->tournamentMinLevel(), 1);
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
    using enum Lib::RewardType;
    const auto& event = EventRecord(turn);
    const int level = turn.player.topEvent.level;
    std::vector<Lib::RewardEntry> gifts;
    for (const auto* gift : OrEmpty(OrEmpty(event.gifts()).entries()))
        gifts.push_back(*gift);
    // Amounts go by index, so they are set before any gift is removed. A later step overwrites an
    // earlier one: at level 4, steps for levels 1 and 3 both apply, and the amounts of the one
    // listed last stay.
    for (const auto* step : OrEmpty(event.levels()))
    {
        size_t i = 0;
        if (step->level() <= level)
            for (const uint32_t amount : OrEmpty(step->giftAmounts()))
                gifts.at(i++).mutate_amount(amount);
    }
    // They stand in the order of their levels.
    const auto open =
        std::ranges::count_if(OrEmpty(event.giftRequiredLevels()), [&](int least) { return least <= level; });
    // With required levels 1, 3 and 5, level 4 keeps the first two gifts.
    gifts.resize(static_cast<size_t>(open));
    std::erase_if(gifts, [&](const auto& gift) { return HasIt(turn, gift); });

    Reward reward;
    if (!gifts.empty())
    {
        constexpr unsigned c_luckyDraw = 10; // every tenth
        // With luck the last gift left is taken, otherwise each has the same chance. Of five
        // gifts, the last comes up in about 28 of 100 draws while the resource is held, and in 20
        // without it.
        const bool isLucky =
            Held(turn.player, turn.game.data.topEvent->bonusResourceId()) > 0 && turn.game.random() % c_luckyDraw == 0;
        const Lib::RewardEntry& gift = isLucky ? gifts.back() : gifts.at(turn.game.random() % gifts.size());
        (gift.type() == Unit       ? reward.units
         : gift.type() == Artefact ? reward.artefacts
         : gift.type() == Spell    ? reward.spells
                                   : reward.resources)[gift.id()] = gift.amount();
    }
    return reward;
}

bool DeliverToTopEvent(Turn& turn, const Json& lot)
{
    TopEvent& event = turn.player.topEvent;
    const Json& reward = Get(lot, "additionalReward");
    if (ReadAmounts(reward).contains(turn.game.data.topEvent->eventResourceId()))
        event.offersUntil = 0;
    if (!Has(reward, "eventBuildingUpgrade"))
        return true;
    Building* building = TopEventBuilding(turn);
    if (!building)
        return false;
    event.offersUpgrade = false;
    // Both levels must move together: the ranking and the gifts go by the event's level, not by
    // the building's.
    building->level = event.level += static_cast<int>(Int(reward, "eventBuildingUpgrade"));
    return true;
}

void TurnTopEvent(Turn& turn)
{
    if (!turn.game.data.topEvent)
        return;
    TopEvent& event = turn.player.topEvent;
    const Interval season = CurrentEventInterval(turn.now);
    const int64_t running = IsRunning(season, turn.now) ? season.start : 0;
    if (event.eventStart != running && event.eventStart != 0)
        EndEvent(turn);
    event.eventStart = running;
    if (!TopEventBuilding(turn))
        DismissHeroes(turn);
    if (!running)
        return;

    // While the castle is too low, the exchange isn't reached and invited stays false, so the
    // permit still comes once the castle has grown.
    if (CastleLevel(turn.player) >= turn.game.data.topEvent->minCastleLevel() && !std::exchange(event.invited, true))
        Give(turn.player, Permit(turn));
    // Level 0 with a building means that it was just placed. EndEvent has to run before this,
    // since a rival's call may have set the level to 0 while the old building still stands.
    if (event.level == 0 && TopEventBuilding(turn))
    {
        event.level = 1;
        event.deathTime = season.end;
        event.availableTimestamp = turn.now + c_day;
        event.offersUntil = std::min(turn.now + c_offerDays * c_day, season.end);
    }
}

} // namespace server
