/*
 * Moves the pieces of a player's two armies from wanted to queued to ready and runs the clocks in
 * between. Requests pay for pieces or take them out, change an item's counts and let Arrange
 * decide which lists run; Settle turns clocks that have run out into ready pieces. A list with
 * activeEnd above 0 is training activeId, one with 0 waits or is empty. Settle has to come before
 * a request, because until then a piece whose time is up still counts as queued.
 */
#include "server/rules/Training.h"

#include <algorithm>
#include <cmath>

#include "server/rules/Boosts.h"
#include "server/rules/Means.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

bool IsTraining(const Army& army)
{
    return army.units.activeEnd > 0 || army.spells.activeEnd > 0;
}

bool HasQueue(const Army& army)
{
    const auto queued = [](const ArmyItem& item) { return item.queued > 0; };
    return std::any_of(army.units.items.begin(), army.units.items.end(), queued) ||
           std::any_of(army.spells.items.begin(), army.spells.items.end(), queued);
}

// The pointer leads into the list and must not be used once an item is added or dropped.
ArmyItem* Find(ArmyList& list, int id)
{
    const auto found =
        std::find_if(list.items.begin(), list.items.end(), [&](const ArmyItem& item) { return item.id == id; });
    return found == list.items.end() ? nullptr : &*found;
}

void DropEmpty(ArmyList& list)
{
    std::erase_if(list.items, [](const ArmyItem& item) { return item.wanted <= 0; });
}

// The player's own level wins, then the design data's first level, raised to at least 1, then 1.
int LevelOr(const std::map<int, int>& levels, const std::map<int, int>& first, int id)
{
    if (const auto level = levels.find(id); level != levels.end())
        return level->second;
    const auto start = first.find(id);
    return start == first.end() ? 1 : std::max(start->second, 1);
}

} // namespace

int UnitLevelOf(const GameData& data, const Player& player, int unit)
{
    return LevelOr(player.unitLevels, data.firstUnitLevels, unit);
}

int SpellLevelOf(const GameData& data, const Player& player, int spell)
{
    return LevelOr(player.spellLevels, data.firstSpellLevels, spell);
}

void Training::Settle()
{
    for (Army& army : m_player.armies)
    {
        if (!IsTraining(army))
            continue;
        int64_t lastEnd = 0;
        FinishDue(army.units, false, lastEnd);
        FinishDue(army.spells, true, lastEnd);
        // Units and spells run side by side, so the army is done when both lists have stopped.
        // With ends at 5000 and 9000, lastEnd is 9000 and the other army starts there.
        if (IsTraining(army))
            return;

        // The other army takes over at the moment when this one was done.
        Army& other = &army == &m_player.armies[0] ? m_player.armies[1] : m_player.armies[0];
        StartNext(other.units, false, lastEnd, 0);
        StartNext(other.spells, true, lastEnd, 0);
        FinishDue(other.units, false, lastEnd);
        FinishDue(other.spells, true, lastEnd);
        return;
    }
}

void Training::FinishDue(ArmyList& list, bool spell, int64_t& lastEnd)
{
    // The next piece starts at the end of the one before, not at m_now, so a late call gives the
    // same times as many early ones. With pieces of 10000 ms, an end at 20000 and m_now at 45000,
    // three are finished and the fourth ends at 50000.
    while (list.activeEnd > 0 && list.activeEnd <= m_now)
    {
        lastEnd = std::max(lastEnd, list.activeEnd);
        if (ArmyItem* item = Find(list, list.activeId); item && item->queued > 0)
        {
            --item->queued;
            ++item->ready;
            if (!spell)
                ++m_trained[item->id];
        }
        StartNext(list, spell, list.activeEnd, list.activeId);
    }
}

/// Start 0 only says who is next: the list waits.
void Training::StartNext(ArmyList& list, bool spell, int64_t start, int preferred)
{
    ArmyItem* next = Find(list, preferred);
    if (!next || next->queued <= 0)
    {
        const auto queued =
            std::find_if(list.items.begin(), list.items.end(), [](const ArmyItem& item) { return item.queued > 0; });
        next = queued == list.items.end() ? nullptr : &*queued;
    }
    list.activeId = next ? next->id : 0;
    list.activeEnd = next && start > 0 ? start + BoostedDuration(SecondsOf(next->id, spell) * 1000, start) : 0;
}

/// After a change: whoever may train and does not, starts now.
void Training::Arrange(int64_t start)
{
    // The second army keeps training while it has a queue; otherwise the first goes ahead if it
    // has one.
    Army& first = m_player.armies[0];
    Army& second = m_player.armies[1];
    // An army whose last queued piece was just taken away still has its end.
    Army& trains = HasQueue(first) && !(IsTraining(second) && HasQueue(second)) ? first : second;
    for (Army* army : {&first, &second})
    {
        for (ArmyList* list : {&army->units, &army->spells})
        {
            // A running clock is left alone, since a restart would lose the time already spent. A
            // list whose active piece is gone gets a new one, which runs in the army that trains
            // and waits in the other.
            const ArmyItem* active = Find(*list, list->activeId);
            const bool running = list->activeEnd > 0 && active && active->queued > 0;
            if (!running)
                StartNext(*list, list == &army->spells, army == &trains ? start : 0, 0);
        }
    }
}

/// The end of the boost that shortens training, 0 without one, and its factor.
std::pair<int64_t, float> Training::RunningBoost() const
{
    const Json& boost = ArmyBoost(m_data);
    int64_t end = 0;
    for (const Boost& running : m_player.boosts)
        if (running.typeId == Int(boost, "id"))
            end = running.endTimestamp * 1000;
    return {end, static_cast<float>(Number(boost, "modifierValue", 1))};
}

// The boost has to be among the player's boosts already, as RunningBoost looks there. The time
// left is taken as unboosted work, so call this once per boost: at factor 0.5, 8000 ms left become
// 4000, and a second call would make them 2000.
void Training::OnBoostStarted()
{
    for (Army& army : m_player.armies)
        for (ArmyList* list : {&army.units, &army.spells})
            if (list->activeEnd > m_now)
                list->activeEnd = m_now + BoostedDuration(list->activeEnd - m_now, m_now);
}

int64_t Training::BoostedDuration(int64_t duration, int64_t start) const
{
    const auto [boostEnd, factor] = RunningBoost();
    if (start < 1 || boostEnd <= start || factor <= 0)
        return duration;
    // When the boost ends before the piece does, it gets rest / factor of the work done and the
    // remainder takes its plain time. For 10000 ms, factor 0.5 and 3000 ms of boost, work is 6000
    // and the result 10000 + 3000 - 6000 = 7000. With 6000 ms of boost, work would be 12000, more
    // than there is, so the whole piece is boosted and takes 5000.
    const int64_t rest = boostEnd - start;
    if (rest < duration)
        if (const auto work = static_cast<int64_t>(static_cast<float>(rest) / factor); work < duration)
            return duration + rest - work;
    // Float and rounding up are part of the result: another type could move the end by a
    // millisecond.
    return static_cast<int64_t>(std::ceil(factor * static_cast<float>(duration)));
}

int64_t Training::SecondsOf(int id, bool spell) const
{
    if (spell)
    {
        const SpellType* type = m_data.Spell(id);
        const SpellLevel* level = type ? type->Level(SpellLevelOf(m_data, m_player, id)) : nullptr;
        return level ? level->craftingTime : 0;
    }
    const UnitType* type = m_data.Unit(id);
    if (!type || type->hireTimes.empty())
        return 0;
    size_t makers = 0;
    for (const Building& building : m_player.buildings)
    {
        const BuildingType* maker = m_data.Building(building.typeId);
        for (int level = 1; maker && level <= building.level; ++level)
            if (const BuildingLevel* step = maker->Level(level))
                makers += static_cast<size_t>(std::count(step->trainableUnits.begin(), step->trainableUnits.end(), id));
    }
    // The times go by the number of makers, and the last one serves for more. With {30, 20, 15},
    // two makers give 20, five give 15, and none counts as one and gives 30.
    return type->hireTimes[std::min(std::max<size_t>(makers, 1), type->hireTimes.size()) - 1];
}

// Goes by the level that the player has now, so Remove gives back today's price and not the one
// once paid.
Amounts Training::CostOf(int id, bool spell) const
{
    if (spell)
    {
        const SpellType* type = m_data.Spell(id);
        const SpellLevel* level = type ? type->Level(SpellLevelOf(m_data, m_player, id)) : nullptr;
        return level ? level->cost : Amounts();
    }
    const UnitType* type = m_data.Unit(id);
    const UnitLevel* level = type ? type->Level(UnitLevelOf(m_data, m_player, id)) : nullptr;
    return level ? level->hireCost : Amounts();
}

/// How many more pieces of a type fit into a list; none of a type that no building makes.
int Training::RoomFor(const ArmyList& list, bool spell, int id) const
{
    const Means means = MeansOf(m_data, m_player);
    if (!(spell ? means.spells : means.units).contains(id))
        return 0;
    const auto sizeOf = [&](int type) {
        return spell ? (m_data.Spell(type) ? m_data.Spell(type)->capacity : 0)
                     : (m_data.Unit(type) ? m_data.Unit(type)->slots : 0);
    };
    // Room is counted by what is wanted, so missing pieces keep their place. With 40 slots and six
    // wanted pieces of size 5, 10 are left, which is room for two of size 4.
    int room = spell ? means.spellSlots : means.unitSlots;
    int64_t otherTypes = 0;
    for (const ArmyItem& item : list.items)
    {
        room -= item.wanted * sizeOf(item.id);
        otherTypes += item.id != id;
    }
    // The limit is on the other types, so more of a type that is already in the list fits even
    // when its places are taken.
    const Json& limits = Get(m_data.Rule("multipleArmies"), "presetLimits");
    const bool hasPlace = otherTypes < static_cast<int64_t>(Number(limits, spell ? "spells" : "units", spell ? 3 : 6));
    return hasPlace ? room / std::max(sizeOf(id), 1) : 0;
}

bool Training::Enqueue(Army& army, bool spell, int id, int asked)
{
    ArmyList& list = spell ? army.spells : army.units;
    const int most = std::min(asked, RoomFor(list, spell, id));
    const Amounts cost = CostOf(id, spell);
    // Paying piece by piece buys as many as the means allow: asked for 10, with room for 7 and
    // money for 4, it queues 4 and returns false.
    int amount = 0;
    while (amount < most && Pay(m_player, cost))
        ++amount;
    if (amount == 0)
        return false;
    ArmyItem* item = Find(list, id);
    if (!item)
        item = &list.items.emplace_back(ArmyItem{id, 0, 0, 0});
    item->wanted += amount;
    item->queued += amount;
    Arrange(m_now);
    return amount == asked;
}

bool Training::Remove(Army& army, bool spell, int id, int amount)
{
    ArmyList& list = spell ? army.spells : army.units;
    ArmyItem* item = Find(list, id);
    if (!item || amount <= 0)
        return false;
    const Amounts cost = CostOf(id, spell);
    const int queued = std::min(amount, item->queued);
    const int ready = std::min(amount - queued, item->ready);
    // The share is cut to a whole amount per piece before it is multiplied. At price 99 and share
    // 0.8 a ready piece gives 79, so two queued and three ready ones give 198 + 237 = 435.
    const auto share = static_cast<float>(Number(m_data.Rule("multipleArmies"), "returnResources", 0.8));
    for (const auto& [resource, price] : cost)
        Give(m_player, {{resource, price * queued + static_cast<int64_t>(share * static_cast<float>(price)) * ready}});
    item->queued -= queued;
    item->ready -= ready;
    // The preset shrinks too, or the removed pieces would count as missing and a refill would buy
    // them again.
    item->wanted -= queued + ready;
    DropEmpty(list);
    Arrange(m_now);
    return queued + ready == amount;
}

bool Training::Forget(Army& army, bool spell, int id, int amount)
{
    ArmyList& list = spell ? army.spells : army.units;
    ArmyItem* item = Find(list, id);
    if (!item || amount <= 0)
        return false;
    // Missing pieces are neither queued nor ready, so nothing is given back and the clocks need no
    // Arrange.
    const int forgotten = std::min(amount, item->Missing());
    item->wanted -= forgotten;
    DropEmpty(list);
    return forgotten == amount;
}

bool Training::Replenish(Army& army, bool automatic)
{
    if (!QueueMissing(army))
        return false;
    // The comparison gives the index of the other army: 1 for the first, 0 for the second. It goes
    // by address, so army must be the player's own and not a copy. Without automatic the setting
    // is switched off.
    m_player.autoReplenish = automatic && QueueMissing(m_player.armies[&army == &m_player.armies[0]]);
    return true;
}

bool Training::QueueMissing(Army& army)
{
    // Units and spells are summed and paid for in one go before anything is queued, so it is the
    // whole lot or nothing.
    Amounts cost;
    for (const bool spell : {false, true})
        for (const ArmyItem& item : (spell ? army.spells : army.units).items)
            for (const auto& [resource, amount] : Times(CostOf(item.id, spell), item.Missing()))
                cost[resource] += amount;
    if (!Pay(m_player, cost))
        return false;
    for (ArmyList* list : {&army.units, &army.spells})
        for (ArmyItem& item : list->items)
            item.queued += item.Missing();
    Arrange(m_now);
    return true;
}

bool Training::MayRefillByItself() const
{
    constexpr int c_castle = 2; // as the game's "autoReplenishRequirement"
    return CastleLevel(m_player) >= c_castle;
}

bool Training::RefillsByItself() const
{
    return m_player.autoReplenish && MayRefillByItself();
}

bool Training::Spend(Army& army, const std::map<int, int>& units, const std::map<int, int>& spells)
{
    // The wanted count stays, which turns used pieces into missing ones. Amounts above what is
    // ready are cut, and ids that the army lacks are skipped.
    for (const bool spell : {false, true})
        for (const auto& [id, amount] : spell ? spells : units)
            if (ArmyItem* item = Find(spell ? army.spells : army.units, id))
                item->ready -= std::clamp(amount, 0, item->ready);
    const auto misses = [](const ArmyItem& item) { return item.Missing() > 0; };
    const auto incomplete = std::ranges::find_if(m_player.armies, [&](const Army& one) {
        return std::ranges::any_of(one.units.items, misses) || std::ranges::any_of(one.spells.items, misses);
    });
    return incomplete != std::end(m_player.armies) && RefillsByItself() && Replenish(*incomplete, true);
}

int64_t Training::QueueSeconds(const ArmyList& list, bool spell) const
{
    // The piece in training is left out of the sum and added below by its time left.
    int64_t seconds = 0;
    for (const ArmyItem& item : list.items)
        seconds += (item.queued - (item.id == list.activeId && list.activeEnd > 0 ? 1 : 0)) * SecondsOf(item.id, spell);
    if (list.activeEnd <= m_now)
        return seconds;

    // The price is that of the work left, however fast the boost would do it.
    const auto [boostEnd, factor] = RunningBoost();
    // This is BoostedDuration backwards: with 7000 ms left, 3000 of them boosted at factor 0.5,
    // work is 6000 and the piece counts 7000 - 3000 + 6000 = 10000 ms, or 10 seconds.
    const int64_t boosted = factor > 0 ? std::max<int64_t>(std::min(list.activeEnd, boostEnd) - m_now, 0) : 0;
    const int64_t work = boosted ? static_cast<int64_t>(static_cast<float>(boosted) / factor) : 0;
    return seconds + (list.activeEnd - m_now - boosted + work) / 1000;
}

int Training::AcceleratePrice(const Army& army) const
{
    return TimePrice(m_data, QueueSeconds(army.units, false) + QueueSeconds(army.spells, true));
}

void Training::FinishQueue(Army& army)
{
    // Has to come before the loop below, which sets the queued counts to 0.
    for (const ArmyItem& item : army.units.items)
        m_trained[item.id] += item.queued;
    for (ArmyList* list : {&army.units, &army.spells})
        for (ArmyItem& item : list->items)
            item.ready += std::exchange(item.queued, 0);
    // This army has no queue left, so its clocks stop and the other one starts now if it has
    // something queued.
    Arrange(m_now);
}

} // namespace server
