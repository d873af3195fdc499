/*
 * Answers questions about the event from the FlatBuffers table behind Rules(), without changing
 * any state. While that table is absent the plain getters return fixed fallbacks, and the lookups
 * end in null, an empty list or a number that says "nothing". Lookups by event go through
 * GetEvent, and from there to the event's levels or reward bands. The hero and gift methods first
 * take the event from GetPromoInfo, and most measure it against m_info.level, the player's own
 * level in the event.
 */
#include "top_event/TopEventManager.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/player/PromoEvents.h"

#include "schemas/topEvent_generated.h"

using namespace Lib::TopEvent;

int TopEventManager::GetEventBuildingId() const
{
    return Rules() ? Rules()->eventBuildingTypeId() : 0;
}

int TopEventManager::GetEventResourceId() const
{
    return Rules() ? Rules()->eventResourceId() : -1;
}

int TopEventManager::GetBonusResourceId() const
{
    return Rules() ? Rules()->bonusResourceId() : -1;
}

int TopEventManager::GetElixirResourceId() const
{
    return Rules() ? Rules()->elixirResourceId() : -1;
}

int TopEventManager::GetMultiGiftCount() const
{
    return Rules() ? Rules()->multiGiftCount() : 1;
}

int TopEventManager::GetGiftCost() const
{
    return Rules() ? Rules()->giftCost() : 0;
}

int64_t TopEventManager::GetContestStartShift() const
{
    return Rules() ? Rules()->contestStartShift() : 0;
}

bool TopEventManager::PromoWindowStop() const
{
    // The stop level itself still lets the window through: with a stop level of 5, level 5 gives
    // false and level 6 gives true. Without rules the window counts as stopped.
    return !Rules() || Rules()->promoWindowStopLevel() < m_info.level;
}

int TopEventManager::GetVisibleBuildingLevel(int level) const
{
    const auto* steps = Rules() ? Rules()->visibleLevelSteps() : nullptr;
    // The steps have to ascend for this count. With steps 1, 5 and 10, level 7 has passed two of
    // them and gives 2. A level below the first step would give 0, which is raised to 1.
    return std::max(int(Lib::CountLeading(steps, [level](int step) { return step <= level; })), 1);
}

const EventData* TopEventManager::GetEvent(int eventId) const
{
    const auto* events = Rules() ? Rules()->events() : nullptr;
    // The search relies on the events being sorted by id.
    const EventData* event = Lib::FindSorted(events, eventId, &EventData::id);
    // An unknown id is an error only if there are events to search. Without rules, or with an
    // empty list, the caller just gets null.
    QX_ASSERT(event || Lib::Each(events).empty(), "TopEvent %i not found", eventId);
    return event;
}

const LevelData* TopEventManager::GetLevel(int eventId, int level) const
{
    const EventData* event = GetEvent(eventId);
    // Entries above the asked level don't count as reached. Callers have to expect null, at least
    // for an unknown event.
    const auto isReached = [level](const LevelData* data) { return data->level() <= level; };
    return event ? Lib::FindNearest(event->levels(), isReached) : nullptr;
}

// Joins three lists by position: the event's gifts, their amounts at the player's level, and the
// level each gift requires, which becomes the second half of the pair.
std::vector<std::pair<Gift, int>> TopEventManager::GetGifts() const
{
    const EventScheduleInfo* run = GetPromoInfo(true);
    const EventData* event = run ? GetEvent(run->eventId) : nullptr;
    const LevelData* present = event ? GetLevel(run->eventId, m_info.level) : nullptr;
    const auto* amounts = present ? present->giftAmounts() : nullptr;
    const auto* levels = event ? event->giftRequiredLevels() : nullptr;
    std::vector<std::pair<Gift, int>> gifts;
    for (const Gift& gift : utils::gift::GiftsFromFlat(event ? event->gifts() : nullptr))
    {
        // Each pass adds one gift or ends the loop, so the size so far is also the position of the
        // current gift.
        const auto index = flatbuffers::uoffset_t(gifts.size());
        // The shortest list decides: four gifts with three amounts and four levels give three
        // pairs. If the event or the player's level has no entry, the result is empty.
        if (!amounts || !levels || index >= std::min(amounts->size(), levels->size()))
            break;
        // The amount is written into the new pair's copy, as the gift from the table carries one
        // that doesn't depend on the level.
        gifts.emplace_back(gift, levels->Get(index)).first.amount = amounts->Get(index);
    }
    return gifts;
}

const ContestReward* TopEventManager::GetContestReward(int eventId, int place) const
{
    const EventData* event = GetEvent(eventId);
    // A band is known by its last place only, so the bands have to be in order. With last places
    // 1, 3 and 10, place 2 passes over the first band and gets the one that ends at 3.
    const auto isAbove = [place](const ContestReward* band) { return band->lastPlace() < place; };
    return event ? Lib::FindFirstAfter(event->contestRewards(), isAbove) : nullptr;
}

const Lib::FlatList<LevelData>* TopEventManager::GetLevels(const EventScheduleInfo* run) const
{
    const EventData* event = run ? GetEvent(run->eventId) : nullptr;
    return event ? event->levels() : nullptr;
}

bool TopEventManager::CheckHero(int heroId) const
{
    return Rules() && Lib::ContainsSorted(Rules()->heroIds(), heroId);
}

int TopEventManager::GetUnlockedHeroLevel(int heroId) const
{
    const EventScheduleInfo* run = GetPromoInfo(true);
    // The hero only has to belong to the event. The level that follows is one number for all of
    // its heroes.
    const LevelData* level = run && CheckHero(heroId) ? GetLevel(run->eventId, m_info.level) : nullptr;
    return level ? level->heroLevel() : 0;
}

int TopEventManager::GetUnlockBuildingLevelForHero(int heroId, int heroLevel) const
{
    // A hero level of 0 or less would match the very first entry, as nothing there is below it.
    if (!CheckHero(heroId) || heroLevel <= 0)
        return -1;
    // Needs hero levels that don't fall as the building grows. If building levels 1 to 5 give hero
    // levels 0, 0, 1, 1, 2, hero level 1 is found at building level 3 and hero level 2 at 5.
    const auto isBelow = [heroLevel](const LevelData* data) { return data->heroLevel() < heroLevel; };
    const LevelData* level = Lib::FindFirstAfter(GetLevels(GetPromoInfo(false)), isBelow);
    return level ? level->level() : -1;
}

const LevelData* TopEventManager::GetNextHeroUnlockLevel() const
{
    // Passes over what the player has already reached and levels that give no hero. At level 3,
    // with the first positive hero level at 5, the answer is the entry for 5.
    const auto isNoNews = [this](const LevelData* data) {
        return data->level() <= m_info.level || data->heroLevel() <= 0;
    };
    return Lib::FindFirstAfter(GetLevels(GetPromoInfo(true)), isNoNews);
}
