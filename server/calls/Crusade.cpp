/*
 * Runs the crusade event: its battles, crew places, shop, energy points, chests, daily quest and
 * alliance rankings. StartCrusade turns a map of the game data into the text of a battle, and
 * BattleCommit later reads what happened in it, takes the costs and books stars and loot. The
 * player's progress lives in turn.player.crusade, which the calls share and which Renew, called by
 * GetInfo, resets for a new event or day. The stars won there open energy points and chests, while
 * the skulls count for the alliance.
 */
#include "server/calls/Calls.h"

#include <algorithm>
#include <ranges>

#include "schemas/crusadeMaps_generated.h"
#include "schemas/shopLots_generated.h"
#include "server/calls/BattleShapes.h"
#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/BattleReport.h"
#include "server/rules/BattleText.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Crusade.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

/// The sea event that the game data lists, with the rules of its map.
const Json& Rules(const GameData& data)
{
    return Get(Get(EventOfType(data, "crusade"), "data"), "crusadeEvent");
}

// The event is on for a player if the game data describes it, its interval is running and his
// castle is high enough.
bool IsOn(Turn& turn)
{
    return Rules(turn.game.data).IsObject() && IsRunning(CurrentEventInterval(turn.now), turn.now) &&
           CastleLevel(turn.player) >= Int(EventOfType(turn.game.data, "crusade"), "minTHLevel");
}

// Finds the first item with that id. Without one it returns a lasting empty value, so callers can
// read on without a check. The result refers into the list, which therefore has to outlive it.
const Json& Element(const Json& list, int64_t id, const char* key = "id")
{
    static const Json none;
    for (const Json& item : Items(list))
        if (Int(item, key) == id)
            return item;
    return none;
}

// Players keep the id of their alliance as text, while the rows of the standings hold it as a
// number.
const Json& RowOf(const Json& standings, const std::string& allianceId)
{
    return Element(standings, std::atoll(allianceId.c_str()), "allianceId");
}

/// Points that were collected raise the cap.
int64_t EnergyCap(Turn& turn)
{
    const Json& energy = Get(Rules(turn.game.data), "energy");
    int64_t cap = Int(energy, "basicEnergyCap");
    // The highest cap among the points taken counts, they don't add up: a basic cap of 50 with
    // points for 60 and 80 gives 80.
    for (const int point : turn.player.crusade.energyPoints)
        cap = std::max(cap, Int(Element(Get(energy, "energyPoints"), point), "energyCap"));
    return cap;
}

// Gives -1 if the rules name no such resource, which is why Renew checks the number before it
// fills anything.
int EnergyResource(Turn& turn)
{
    return static_cast<int>(Int(Get(Rules(turn.game.data), "energy"), "energyResource", -1));
}

/// Takes away what places in the crew cost. Kept, it would open all those of the next crew at once, and each that is
/// open has to be filled.
void TakeWhatPlacesCost(Turn& turn)
{
    // The resources named in the costs are erased whole, however much of them the player holds.
    const Json& slots = Get(Rules(turn.game.data), "slots");
    for (const char* kind : {"units", "spells", "heroes"})
        for (const Json& step : Items(Get(slots, kind), "unlock"))
            for (const auto& [resource, amount] : ReadAmounts(Get(step, "cost")))
                turn.player.resources.erase(resource);
}

/// A new event starts from nothing, a new day fills the energy and empties the shop's counts.
void Renew(Turn& turn)
{
    Crusade& crusade = turn.player.crusade;
    const int64_t eventStart = CurrentEventInterval(turn.now).start;
    // The event is checked before the day, because a new event resets the day as well and so runs
    // both parts.
    if (crusade.eventStart != eventStart)
    {
        // A start of 0 means that the player had no event before, so there is nothing left over to
        // take.
        if (crusade.eventStart != 0)
            TakeWhatPlacesCost(turn);
        crusade = Crusade();
        crusade.eventStart = eventStart;
        crusade.slots = {{"unit", 2}, {"spell", 0}, {"hero", 0}};
        // No real day starts at 0, so the part below runs too and fills the energy for the new
        // event.
        turn.player.crusadeDay = 0;
        turn.player.resources.erase(TournamentResource(turn.game.data));
        turn.player.crusadeLog.clear();
    }
    // On a further call within the same day nothing is filled or emptied again.
    if (turn.player.crusadeDay == DayStart(turn.now))
        return;
    turn.player.crusadeDay = DayStart(turn.now);
    crusade.todayStars = 0;
    crusade.questFarmed = false;
    crusade.purchases.clear();
    // Energy above the cap is kept: 70 held with a cap of 50 stays 70, while 20 becomes 50. After
    // a new event the points are gone already, so the basic cap applies.
    if (const int resource = EnergyResource(turn); resource > 0)
        turn.player.resources[resource] = std::max(turn.player.resources[resource], EnergyCap(turn));
}

/// The alliances' cave is won anew each time. Its mission keeps the sum of its stars.
bool IsCave(const Turn& turn, std::string_view mapId)
{
    // The rules hold the map as a number, while missions and battles use its text.
    return mapId == std::to_string(Int(Rules(turn.game.data), "portalMap"));
}

/// The stars that the next battle on a map can't win again.
int StarsWon(const Turn& turn, const std::string& mapId)
{
    // A map without a mission has won nothing yet. The cave gives 0 too, whatever sum its mission
    // holds, so all three of its stars are offered again each time.
    const auto mission = turn.player.crusade.missions.find(mapId);
    return mission == turn.player.crusade.missions.end() || IsCave(turn, mapId) ? 0 : mission->second.stars;
}

// The cave's mission goes in with its full sum, so its repeated wins count towards the chests.
int TotalStars(const Crusade& crusade)
{
    int stars = 0;
    for (const auto& [id, mission] : crusade.missions)
        stars += mission.stars;
    return stars;
}

Json GetInfo(Turn& turn)
{
    // Renew is skipped while the event is off, so the player's old progress stays untouched until
    // the event is on for him.
    if (!IsOn(turn))
        return Object({{"started", false}});
    Renew(turn);
    Crusade& crusade = turn.player.crusade;
    Json missions = Array();
    for (const auto& [id, mission] : crusade.missions)
    {
        // The cave isn't told as a mission, since its sum can exceed three stars. Its stars are
        // still part of the total below.
        if (IsCave(turn, id))
            continue;
        Json record = ToJson(mission);
        Add(record, "id", ToJson(std::atoll(id.c_str())));
        Append(missions, std::move(record));
    }
    Json purchases = Array();
    for (const auto& [id, amount] : crusade.purchases)
        Append(purchases, Object({{"id", id}, {"amount", amount}}));
    const Json standings = CrusadeStandings(turn);
    // Once the daily quest is taken, today's stars are told as -1, whatever the counter says.
    // Stars won later that day still raise the counter itself.
    return Object({{"started", true},
                   {"place", Int(RowOf(standings, turn.player.allianceId), "place")},
                   {"missions", std::move(missions)},
                   {"rewards", crusade.rewards},
                   {"energy", crusade.energyPoints},
                   {"slots", Object({{"unitsUnlocked", crusade.slots["unit"]},
                                     {"spellsUnlocked", crusade.slots["spell"]},
                                     {"heroesUnlocked", crusade.slots["hero"]}})},
                   {"portalMapId", Int(Rules(turn.game.data), "portalMap")},
                   {"todayStars", crusade.questFarmed ? -1 : crusade.todayStars},
                   {"questFarmed", crusade.questFarmed},
                   {"stars", TotalStars(crusade)},
                   {"purchases", std::move(purchases)},
                   {"nextDay", DayEnd(turn.now)},
                   {"energyAmount", Held(turn.player, EnergyResource(turn))}});
}

std::vector<Building> VillageOf(const Lib::CrusadeMap::Map& map)
{
    std::vector<Building> village;
    for (const auto* entry : OrEmpty(map.buildings()))
    {
        Building building;
        // Ids come from the number of buildings kept so far. An entry without a type or level is
        // dropped and uses up no id: of three entries with an empty second, the others get 1 and
        // 2.
        building.id = static_cast<int>(village.size()) + 1;
        building.typeId = entry->typeId();
        building.x = entry->x();
        building.y = entry->y();
        building.level = entry->level();
        if (building.typeId > 0 && building.level > 0)
            village.push_back(building);
    }
    return village;
}

/// The packs that the player chose for this map, each with its price. They fill no more places than he has opened.
void AddPacks(Turn& turn, BattleText& text, const Lib::CrusadeMap::Map& map)
{
    // Goes through the choices in the order of the call, and a place is used up when a chosen pack
    // is found on the map. With two places and three valid choices the third is left out, and the
    // same pack chosen twice takes two places. The prices are written into the battle's text and
    // not taken here, as BattleCommit pays for what was spent.
    const auto forEachChosen = [&](const std::string& kind, const char* slots, const auto* packs, auto add) {
        for (int left = turn.player.crusade.slots[kind]; const Json& chosen : Items(Get(turn.args, "slots"), slots))
            for (const auto* pack : OrEmpty(packs))
                if (pack->id() == AsInt(chosen) && left-- > 0)
                {
                    add(*pack);
                    text.Cost(ReadAmounts(pack->cost()));
                }
    };
    using Lib::CrusadeMap::Pack;
    const auto addUnits = [&](const char* kind, const Pack& pack) {
        std::map<int, int> skills;
        for (const auto* skill : OrEmpty(pack.abilities()))
            skills[skill->id()] = skill->level();
        text.Unit(kind, pack.id(), pack.level(), pack.amount(), 0, std::move(skills));
    };
    forEachChosen("unit", "units", map.unitPacks(), [&](const Pack& pack) { addUnits("unit", pack); });
    forEachChosen("hero", "heroes", map.heroPacks(), [&](const Pack& pack) { addUnits("hero", pack); });
    forEachChosen("spell", "spells", map.spellPacks(),
                  [&](const Pack& pack) { text.Spell(pack.id(), pack.level(), pack.amount(), 0, 0); });
}

Json StartCrusade(Turn& turn)
{
    const int mapId = static_cast<int>(Int(turn.args, "missionId"));
    const auto* map = OrEmpty(turn.game.data.crusadeMaps->maps()).LookupByKey(mapId);
    // The battle's cost is checked here but not taken. BattleCommit takes it, so a battle thrown
    // away doesn't cost it.
    if (!IsOn(turn) || !map || !CanPay(turn.player, ReadAmounts(Get(Rules(turn.game.data), "battleCost"))))
        return Refused(turn, StartError("BATTLE_NOT_FOUND"));
    PayWhatIsThere(turn.player, BattlePrice(turn));
    BattleText text(turn.game.data, "crusade", c_battleSeconds);
    text.Village(VillageOf(*map), {});
    const Json& rules = turn.game.data.Entry("crusadeMaps", mapId);
    // Stars held already bring nothing more: with one star won, the rewards for the second and
    // third are offered. For the cave it is all three.
    for (int star = StarsWon(turn, std::to_string(mapId)) + 1; star <= 3; ++star)
        text.Star(star, ReadAmounts(Get(rules, "reward" + std::to_string(star))));
    AddPacks(turn, text, *map);
    Battle battle;
    battle.type = "crusade";
    // The same text is the key of the mission in which BattleCommit books the result.
    battle.target = std::to_string(mapId);
    battle.config = text.Text();
    return StartBattle(turn, std::move(battle), "missionId");
}

/// Only now the battle counts: the player may have thrown a worse one away.
Json BattleCommit(Turn& turn)
{
    Battle* battle = FindBattle(turn.game.world, Text(turn.args, "battleId"));
    // The battle has to be a finished crusade of this player. One that began before the current
    // event is refused, so its stars can't count for the new one.
    if (!battle || battle->type != "crusade" || battle->attackerId != turn.player.id || !battle->finished ||
        battle->startTime < CurrentEventInterval(turn.now).start)
        return Refused(turn);
    // Answered without a refusal and before anything is paid, so telling it twice neither costs
    // nor brings anything twice.
    if (battle->committed) // who didn't hear the answer tells it again
        return Json(false);
    // A battle whose report can't be read counts as one without stars or loot, but its cost is
    // still due.
    BattleReport report = ReadBattleReport(battle->config, battle->commands).value_or(BattleReport());
    Amounts spent = report.spent;
    // The fixed cost is added to what was used up in the battle, so that Pay takes both together
    // or nothing.
    for (const auto& [resource, amount] : ReadAmounts(Get(Rules(turn.game.data), "battleCost")))
        spent[resource] += amount;
    if (!Pay(turn.player, spent))
        return Refused(turn);
    // Set after the payment. If the player can't pay, nothing is booked and he can commit the
    // battle later.
    battle->committed = true;
    Crusade& crusade = turn.player.crusade;
    CrusadeMission& mission = crusade.missions[battle->target];
    // Read before the mission's stars are raised, because both the gain and the loot depend on the
    // old number. With 2 stars held, a result of 3 gains 1 and a result of 1 gains 0.
    const int held = StarsWon(turn, battle->target);
    const int gained = std::max(report.stars - held, 0);
    // The battle's text was written when it began, and a second battle on the same map may have
    // been committed in the meantime. What it offered for stars held by now comes off the loot:
    // 100 won with 60 of that offered for those stars leaves 40, and never less than 0.
    for (const auto& [resource, amount] : OfferedFor(battle->config, held)) // another attempt has brought them since
        if (const auto got = report.got.find(resource); got != report.got.end())
            got->second = std::max<int64_t>(got->second - amount, 0);
    // For the cave the held stars are 0, so the whole result is added: a sum of 6 and a win with 2
    // stars make 8.
    mission.stars += gained;
    mission.progress = std::max(mission.progress, report.progress);
    crusade.todayStars += gained;
    Give(turn.player, report.got);
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    // Skulls go to the player with the loot and are counted for his alliance as well, as long as
    // the event is still on. They are counted after the deduction above, so those for stars
    // already held don't count again.
    if (const auto skulls = report.got.find(TournamentResource(turn.game.data));
        alliance && IsOn(turn) && skulls != report.got.end())
        alliance->members[turn.player.id].skulls += static_cast<int>(skulls->second);
    return Json(true);
}

/// The latest first.
Json Notices(Turn& turn)
{
    // Whether a battle was committed is looked up at each call, because that can change after the
    // notice was written. If the battle is no longer found, the answer is false.
    return Array(std::views::reverse(turn.player.crusadeLog), [&](const Notice& notice) {
        Json json = NoticeJson(notice);
        const Battle* battle = FindBattle(turn.game.world, Text(notice.details, "battleId"));
        Add(json, "committed", Json(battle && battle->committed));
        return json;
    });
}

Json BuySlot(Turn& turn)
{
    const std::string type = Text(turn.args, "type");
    static const std::map<std::string, const char*> c_lists = {
        {"unit", "units"}, {"spell", "spells"}, {"hero", "heroes"}};
    const auto list = c_lists.find(type);
    // Checked before the places are looked up below, since an unknown type would get an entry of
    // its own there.
    if (!IsOn(turn) || list == c_lists.end())
        return Refused(turn);
    int& slots = turn.player.crusade.slots[type];
    // Places are opened one after another: with 2 open, the step for slot 3 is the one that can be
    // bought. Pay comes after that test, so the other steps cost nothing.
    for (const Json& step : Items(Get(Get(Get(Rules(turn.game.data), "slots"), list->second), "unlock")))
        if (Int(step, "slot") == slots + 1 && Pay(turn.player, ReadAmounts(Get(step, "cost"))))
        {
            ++slots;
            return Json(true);
        }
    return Refused(turn);
}

Json Buy(Turn& turn)
{
    const Json& lot = Element(Get(Rules(turn.game.data), "shop"), Int(turn.args, "lot"));
    int& bought = turn.player.crusade.purchases[static_cast<int>(Int(lot, "id"))];
    const int sublot = static_cast<int>(Int(turn.args, "sublot"));
    const auto* offer = OrEmpty(turn.game.data.shopLots->offers()).LookupByKey(sublot);
    const Items sublots(lot, "sublot");
    const auto count = static_cast<int>(sublots.end() - sublots.begin());
    // The offers of a lot follow one another through the day and the last one repeats. With three
    // sublots, the first purchase must name the first of them, the third and later ones the third.
    // The count is tested first because an empty list would give the index -1.
    const bool isNext = count > 0 && AsInt(sublots.begin()[std::min(bought, count - 1)]) == sublot;
    // Pay comes last, so nothing is taken if the event is over, the offer is not the next one or
    // the daily limit is reached.
    if (!IsOn(turn) || !isNext || !offer || bought >= Int(lot, "dailyLimit") ||
        !Pay(turn.player, ReadAmounts(offer->cost())))
        return Refused(turn, Object({{"error", "REFUSED"}}));
    ++bought;
    Grant(turn, ReadReward(turn, offer->rewards()));
    return Object();
}

Json EnergyFarm(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "pointId"));
    std::vector<int>& taken = turn.player.crusade.energyPoints;
    // A point can be taken once, and only after the map that it names has brought a star.
    const Json& point = Element(Get(Get(Rules(turn.game.data), "energy"), "energyPoints"), id);
    const bool isReached = turn.player.crusade.missions[std::to_string(Int(point, "unlockAfterMap"))].stars > 0;
    if (!point.IsObject() || !isReached || std::find(taken.begin(), taken.end(), id) != taken.end())
        return Refused(turn);
    // The list of taken points also feeds EnergyCap, so from now on the daily filling can go up to
    // this point's cap.
    taken.push_back(id);
    Grant(turn, ReadReward(turn, Get(point, "rewards")));
    return Json(true);
}

Json ChestFarm(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "chestId"));
    std::vector<int>& taken = turn.player.crusade.rewards;
    const Json& chest = Element(Get(Rules(turn.game.data), "rewardChests"), id);
    // The chest asks for stars from all maps together and doesn't use them up, so one total can
    // open several chests.
    if (!chest.IsObject() || TotalStars(turn.player.crusade) < Int(chest, "stars") ||
        std::find(taken.begin(), taken.end(), id) != taken.end())
        return Refused(turn, Object());
    taken.push_back(id);
    Reward reward = OpenChest(turn, static_cast<int>(Int(chest, "relicChest")));
    // The stones are converted before the reward is granted and told, so the answer names what the
    // player really received.
    ConvertStones(turn, reward);
    Grant(turn, reward);
    return ToReward(reward);
}

Json DailyQuestFarm(Turn& turn)
{
    Crusade& crusade = turn.player.crusade;
    const Json& rule = turn.game.data.Rule("crusade");
    // Both values are reset by Renew on a new day, so the quest can be taken once a day. The stars
    // aren't spent on it.
    if (crusade.questFarmed || crusade.todayStars < Int(rule, "dailyMaxStars"))
        return Refused(turn);
    crusade.questFarmed = true;
    Give(turn.player, {{Resource::c_pearls, Int(rule, "dailyQuestReward")}});
    return Json(true);
}

// Takes standings of its own, because it strips the crews from the rows before sending them. A
// crew is told by AllianceTop, for one alliance at a time.
Json Top(const Turn& turn, Json standings)
{
    for (Json& row : standings.GetArray())
        row.RemoveMember("crew");
    // Copied before the standings move into the answer, since the row is a part of them.
    Json mine = Copy(RowOf(standings, turn.player.allianceId));
    return Object({{"places", std::move(standings)}, {"myPlace", std::move(mine)}});
}

Json AllianceTop(const Turn& turn, const Json& standings)
{
    // The row is that of the alliance named in the call, which needn't be the player's own.
    const Json& row = RowOf(standings, Text(turn.args, "allianceId"));
    return Object({{"place", Int(row, "place")},
                   {"skulls", Int(row, "skulls")},
                   {"rewardIcon", Int(row, "rewardIcon")},
                   {"reward", Get(row, "reward")},
                   {"members", Get(row, "crew")}});
}

} // namespace

// The calls for the previous event use the same functions on the stored standings. Top gets a copy
// of them because it changes its rows, while AllianceTop just reads and can take the stored ones
// directly.
void AddCrusadeCalls(CallTable& table)
{
    table.calls.insert({
        {"crusade_getInfo", GetInfo},
        {"crusade_getNotices", Notices},
        {"battle_startCrusade", StartCrusade},
        {"crusade_battleCommit", BattleCommit},
        {"crusade_buySlot", BuySlot},
        {"crusade_buy", Buy},
        {"crusade_energyFarm", EnergyFarm},
        {"crusade_chestFarm", ChestFarm},
        {"crusade_dailyQuestFarm", DailyQuestFarm},
        {"crusade_getTop", [](Turn& turn) { return Top(turn, CrusadeStandings(turn)); }},
        {"crusade_getTopPrevious", [](Turn& turn) { return Top(turn, Copy(turn.game.world.lastCrusade)); }},
        {"crusade_getAllianceTop", [](Turn& turn) { return AllianceTop(turn, CrusadeStandings(turn)); }},
        {"crusade_getAllianceTopPrevious", [](Turn& turn) { return AllianceTop(turn, turn.game.world.lastCrusade); }},
    });
}

} // namespace server
