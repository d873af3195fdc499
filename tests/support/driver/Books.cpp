/*
 * Reduces the player as the game knows him and as the server keeps him to two flat maps from text
 * keys to numbers, and lists the keys whose numbers disagree. OfGame reads the game's managers and
 * OfServer a copy of the server's record; both write through the same Book methods, so that equal
 * things get equal keys. Imbalances drives it: it sends what is held back, plays until no job is
 * on the verge of ending, copies the server's record and only then reads the game, with no frame
 * in between.
 */
#include "Books.h"

#include "Driver.h"

#include "consumables/ConsumablesManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/HomeMapController.h"

#include <algorithm>

namespace
{
/// Numbers by what they count; what is missing is 0, and what is noted twice adds up.
class Book
{
public:
    // The key is the three parts with blanks between, so level 3 of building 7 is "building 7
    // level" = 3. Both sides must spell thing and figure alike, or one fact shows up as two
    // differences.
    void Note(const std::string& thing, int64_t id, const std::string& figure, int64_t number)
    {
        // A zero leaves no entry, so a side that lists a thing with 0 agrees with one that doesn't
        // list it.
        if (number != 0)
            m_entries[thing + " " + std::to_string(id) + " " + figure] += number;
    }

    // Callers pass 0 as busyUntil for a finished building, so an old completion time on one side
    // can't count as a difference.
    void Building(int id, int typeId, int level, int x, int y, int64_t busyUntil)
    {
        Note("building", id, "type", typeId);
        Note("building", id, "level", level);
        Note("building", id, "x", x);
        Note("building", id, "y", y);
        Note("building", id, "busy until", busyUntil);
    }

    void ArmyItem(int army, bool isSpell, int id, int ready, int queued, int missing)
    {
        const std::string thing = "army " + std::to_string(army) + (isSpell ? " spell" : " unit");
        // The sum stays the same when an item passes from queued to ready: 4 ready and 2 queued
        // here, 5 and 1 there, are 6 on both sides.
        Note(thing, id, "count", ready + queued);
        // Imbalances knows this figure by the ending " ready" and allows it to be off by one;
        // under another name it would lose that margin.
        Note(thing, id, "ready", ready);
        Note(thing, id, "missing", missing);
    }

    // The key holds the building and not the subject, so another subject in the same building is
    // one wrong number under "of" instead of two unmatched entries.
    void Research(int buildingId, int id, int level, int64_t endTime)
    {
        Note("research in", buildingId, "of", id);
        Note("research in", buildingId, "level", level);
        Note("research in", buildingId, "end", endTime);
    }

    /// Both sides name a hero's fields alike.
    template <class AnyHero>
    void Hero(const AnyHero& hero)
    {
        Note("hero", hero.id, "level", hero.level);
        // Time left is cut off at 0, so two different moments in the past both mean a healthy hero
        // and leave no entry.
        Note("hero", hero.id, "injured for", std::max<int64_t>(gc()->GetTimeLeft(hero.availableTimestamp), 0));
        for (const auto& [skill, level] : hero.abilities)
            Note("hero", hero.id, "skill " + std::to_string(skill), level);
    }

    /// Wherever it is: it may just be moving from the armory to a trap or into store.
    void Charge(int id, int64_t amount) { Note("charge", id, "amount", amount); }

    void Consumable(int id, int typeId, int64_t expire)
    {
        // An item in its last second counts as gone on both sides, so it doesn't matter which of
        // them has dropped it already.
        if (gc()->GetTimeLeft(expire) > 1)
            Note("consumable", id, "type", typeId);
    }

    // Empties the book, so it is the last thing to call on one.
    std::map<std::string, int64_t> Take() { return std::move(m_entries); }

private:
    // Sorted by key, which keeps the lines about one thing together in the result.
    std::map<std::string, int64_t> m_entries;
};

void NoteTreasures(Book& book, const server::Player& player)
{
    for (const auto& [id, level] : player.artefacts)
        book.Note("artefact", id, "level", level);
    for (const auto& [id, level] : player.diamonds)
        book.Note("diamond", id, "level", level);
    for (const auto& [id, amount] : player.charges)
        book.Charge(id, amount);
    for (const server::Amount& crafted : player.armory.queue)
        book.Charge(crafted.id, crafted.amount);
    // Each id among a trap's boosts stands for one charge: 3 in store, 2 in the queue and 1 in a
    // trap make 6.
    for (const server::Building& trap : player.buildings)
        for (const int id : trap.boosts)
            book.Charge(id, 1);
    for (const server::Consumable& item : player.consumables)
        book.Consumable(item.id, item.typeId, item.expire);
}

Book OfServer(const server::Player& player)
{
    Book book;
    for (const auto& [id, amount] : player.resources)
        book.Note("resource", id, "amount", amount);
    for (const server::Building& b : player.buildings)
        book.Building(b.id, b.typeId, b.level, b.x, b.y, b.completed ? 0 : b.completeTime);
    for (const auto& [id, count] : player.units)
        book.Note("unit", id, "outside the armies", count);
    for (const int number : {1, 2})
        for (const bool isSpell : {false, true})
        {
            // Armies are numbered from 1 but stored from 0, so army 2 is armies[1].
            const server::Army& army = player.armies[size_t(number - 1)];
            for (const server::ArmyItem& item : (isSpell ? army.spells : army.units).items)
                book.ArmyItem(number, isSpell, item.id, item.ready, item.queued, item.Missing());
        }
    // The game has one id where the server has two fields; the sum equals the one that is set as
    // long as the other is 0.
    for (const server::Research& research : player.researches)
        book.Research(research.buildingId, research.unitId + research.spellId, research.level, research.endTime);
    for (const auto& [id, level] : player.unitLevels)
        book.Note("unit", id, "level", level);
    for (const server::Hero& hero : player.heroes)
        book.Hero(hero);
    NoteTreasures(book, player);
    return book;
}

void NoteTreasures(Book& book)
{
    // This list gives bare ids, so level 1 is noted for each; relics bring their own level below.
    for (const int id : Artefacts().GetArtefacts())
        book.Note("artefact", id, "level", 1);
    for (const auto& [id, relic] : Artefacts().GetRelics())
        book.Note("artefact", id, "level", relic.level);
    const DiamondManager& diamonds = Diamonds();
    for (const bool isUnit : {false, true})
        for (const auto& [target, ids] : diamonds.GetDiamondsInfo(isUnit))
            for (const auto& [effect, id] : ids)
                book.Note("diamond", id, "level", diamonds.GetDiamondLevel(id));
    const TrapManager& traps = Traps();
    for (const auto& [id, amount] : traps.GetCharges())
        book.Charge(id, amount);
    for (const int id : traps.GetQueue())
        book.Charge(id, traps.GetInQueueAmount(id));
    // A trap without a charge has no id above 0; the comparison then gives 0, which Note drops.
    for (const auto& [trap, id] : traps.GetChargedTraps())
        book.Charge(id, id > 0);
    for (const auto& [id, item] : Consumables().GetAllConsumables())
        book.Consumable(id, item.typeId, item.expire);
}

// The server's record serves only as the list of units whose levels are asked for; all numbers
// come from the game.
Book OfGame(const server::Player& player)
{
    Book book;
    for (const auto& [id, amount] : gc()->GetGameInfo().GetResources())
        book.Note("resource", id, "amount", amount);
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
    {
        const BuildingInfo& record = building->GetBuildingInfo();
        // Ids from c_landmarkId to c_crusadePortId, both included, are left out here. OfServer has
        // no such filter, so one of them in the server's list would be reported.
        if (id < HomeMapController::c_landmarkId || id > HomeMapController::c_crusadePortId)
            book.Building(id, record.GetTypeId(), record.GetLevel(), int(building->GetIsoPos().x),
                          int(building->GetIsoPos().y), record.IsCompleted() ? 0 : record.GetCompleteTime());
    }
    for (const auto& [id, count] : gc()->GetGameInfo().GetUnits())
        book.Note("unit", id, "outside the armies", count);
    for (const int number : {1, 2})
        for (const bool isSpell : {false, true})
        {
            const ArmyTypeInfo& list = Armies().GetArmy(number).GetTypeInfo(isSpell);
            for (const int id : list.GetOrder())
                book.ArmyItem(number, isSpell, id, list.Get(id).ready, list.Get(id).Queued(), list.Get(id).missing);
        }
    for (const auto& [buildingId, research] : Sl::Get<ResearchManager>()->GetAllResearch())
        book.Research(buildingId, research.id, research.level, research.endTime);
    for (const auto& [id, level] : player.unitLevels)
        book.Note("unit", id, "level", Units().GetLevel(id));
    for (const auto& [id, hero] : Heroes().GetHeroes())
        book.Hero(hero);
    NoteTreasures(book);
    return book;
}

/// Whether an item is due, or about to be: the game counts one at each tick of its clock, the server all at once.
bool IsTrainingBehind(Driver& game)
{
    const ArmyManager& armies = Armies();
    const Army& army = armies.GetArmy(armies.GetActiveArmyId());
    const auto isDue = [&](const ArmyTypeInfo& list) {
        // endTs is in milliseconds and the server's clock in seconds. At second 100 an item that
        // ends at 103000 is due, being below 104000; an endTs of 0 means that nothing is in work.
        return list.active.endTs > 0 && list.active.endTs < (game.server.Now() + 4) * 1000;
    };
    return isDue(army.units) || isDue(army.spells);
}

/// The game's timer may fire up to a second after the server's clock has ended a job.
bool IsJobEnding()
{
    return std::ranges::any_of(gc()->GetHomeMap()->GetBuildings(), [](const auto& entry) {
        const BuildingInfo& record = entry.second->GetBuildingInfo();
        // The window reaches a second to either side of the end. A building that stays unfinished
        // for longer isn't waited for, and is left to the comparison.
        return !record.IsCompleted() && std::abs(gc()->GetTimeLeft(record.GetCompleteTime())) <= 1;
    });
}

/// Empty when nothing was refused.
std::string TakeRefusals(Driver& game)
{
    int count = 0;
    std::string last;
    game.OnServer([&](server::Turn& turn) {
        // Reading sets the count back to 0, so a refusal is reported by one look only.
        count = std::exchange(turn.player.refusals, 0);
        last = turn.player.lastRefused;
    });
    if (count == 0)
        return {};
    const std::vector<server::ReceivedCall> calls = game.server.Calls();
    // Searches from the newest call backwards, and is content when the arguments merely begin with
    // the refused text. If none fits, the message goes without a name.
    const auto call = std::find_if(calls.rbegin(), calls.rend(), [&](auto& one) { return one.args.starts_with(last); });
    return "the server has refused " + std::to_string(count) +
           " calls, the last: " + (call != calls.rend() ? call->name : "") + " " + last;
}
} // namespace

std::vector<std::string> Imbalances(Driver& game)
{
    // Both must go out before the wait, so that the server has booked them by the time its record
    // is copied.
    Armies().Flush();
    Traps().SendDiff();
    game.Until(
        [&] {
            game.Settle();
            return !IsTrainingBehind(game) && !IsJobEnding();
        },
        10min);
    // Record plays frames itself, so it has to come before OfGame; the other way round the game
    // could move on after it was read.
    const server::Player player = game.Record();
    auto ours = OfGame(player).Take();
    auto theirs = OfServer(player).Take();
    // Adds what only the server has, with 0 for the game, and leaves existing entries alone. The
    // loop over ours then meets every key of either side.
    for (const auto& [entry, number] : theirs)
        ours.emplace(entry, 0);

    std::vector<std::string> lines;
    if (std::string refusals = TakeRefusals(game); !refusals.empty())
        lines.push_back(std::move(refusals));
    // The margin is 1 for "ready" figures and 0 for others: 4 against 5 ready passes, 4 against 6
    // makes a line.
    for (const auto& [entry, number] : ours)
        if (std::abs(number - theirs[entry]) > int(entry.ends_with(" ready")))
            lines.push_back(entry + ": game " + std::to_string(number) + ", server " + std::to_string(theirs[entry]));
    return lines;
}
