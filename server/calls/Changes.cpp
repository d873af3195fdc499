/*
 * Works out which parts of a player's state the game has yet to hear, by keeping the JSON text of
 * each member as it was last told and sending a member again when its text differs. A table pairs
 * member names with functions that build their values from the turn. Changes walks that table,
 * then compares the buildings one by one against a map of their own. StateMember and
 * MarkVillageTold write into the same memory when another answer carried the data, while Refused
 * and MarkUnsure erase from it, which makes the next Changes tell it again.
 */
#include "server/calls/Changes.h"

#include <map>

#include "server/calls/Shapes.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"

namespace server
{

namespace
{

// Premium currency is left out because it travels as "starmoney", so spending it alone doesn't
// send this whole list again.
Json ResourceList(Turn& turn)
{
    Json list = Array();
    for (const auto& [resource, amount] : turn.player.resources)
        if (resource != Resource::c_premium)
            Append(list, Object({{"id", resource}, {"amount", amount}}));
    return list;
}

// Units and spells share one list, and the key of the id is what tells them apart.
Json ResearchLevels(Turn& turn)
{
    Json list = Array();
    for (const auto& [unit, level] : turn.player.unitLevels)
        Append(list, Object({{"unitId", unit}, {"level", level}}));
    for (const auto& [spell, level] : turn.player.spellLevels)
        Append(list, Object({{"spellId", spell}, {"level", level}}));
    return list;
}

/// The game tells the kind of a research by which of the two ids it has.
Json ResearchQueue(Turn& turn)
{
    Json list = Array();
    for (const Research& research : turn.player.researches)
    {
        Json record = ToJson(research);
        // The record starts with both ids and loses the one that is not in use: a research with
        // unitId 7 drops "spellId", one with unitId 0 drops "unitId".
        record.RemoveMember(research.unitId ? "spellId" : "unitId");
        Append(list, std::move(record));
    }
    return list;
}

/// Every member of the state beside the buildings. A null is not told.
const std::map<std::string_view, Json (*)(Turn&)> c_members = {
    {"resource", ResourceList},
    {"starmoney", [](Turn& turn) { return ToJson(turn.player.resources[Resource::c_premium]); }},
    {"battlePassResource", [](Turn& turn) { return ToJson(PassPoints(turn)); }},
    {"experience", [](Turn& turn) { return ToJson(turn.player.experience); }},
    {"allianceId", [](Turn& turn) { return ToJson(std::atoll(turn.player.allianceId.c_str())); }},
    {"alliance",
     [](Turn& turn) {
         const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
         return alliance ? AllianceJson(turn, *alliance) : Json();
     }},
    {"protectionExpireTime", [](Turn& turn) { return ToJson(turn.player.protectedUntil); }},
    {"attackIndex", [](Turn& turn) { return ToJson(turn.player.attackIndex); }},
    {"villageCaption", [](Turn& turn) { return ToJson(turn.player.caption); }},
    {"research", ResearchLevels},
    {"perkTask", TasksJson},
    {"mission", MissionsJson},
    {"notices", NoticesJson},
    {"heroes", [](Turn& turn) { return ToJson(turn.player.heroes); }},
    {"artefact", [](Turn& turn) { return ArtefactsJson(turn.player); }},
    {"boost", [](Turn& turn) { return ToJson(turn.player.boosts); }},
    {"researchQueue", ResearchQueue},
};

/// Production goes on by itself at both sides and is no change.
std::string Key(const Building& building)
{
    // The text is made without the time of the turn. It also serves as a copy of the building,
    // parsed back once the building itself is gone.
    return ToText(ToJson(building));
}

// Compares the buildings with the texts told last. If 1, 2 and 3 were known and the player now has
// 1 as before, 2 upgraded and a new 4, then 2 and 4 go out as changed and 3 as removed.
void AddBuildingChanges(Turn& turn, Json& changes)
{
    Player& player = turn.player;
    std::map<int, std::string> current;
    Json changed = Array();
    for (Building& building : player.buildings)
    {
        const auto known = player.knownBuildings.find(building.id);
        if (known == player.knownBuildings.end() || known->second != Key(building))
            Append(changed, BuildingJson(turn.game.data, building, turn.now));
        // The comparison above saw the building before Rebuild, while the key kept for next time
        // is taken after it. What Rebuild alters is therefore already known at the next call and
        // isn't told as a change.
        Rebuild(turn.game.data, building);
        current[building.id] = Key(building);
    }
    Json removed = Array();
    // A removed building is no longer in the player's list, so its record comes from the
    // remembered text.
    for (const auto& [id, key] : player.knownBuildings)
        if (!current.contains(id))
            Append(removed, Parse(key));

    // Without a base to compare with, the list is whole and says so.
    if (!changed.Empty() || !removed.Empty()) // the game looks for removed ones only beside another list
        Add(changes, player.knownBuildings.empty() ? "building" : "buildingChanged", std::move(changed));
    if (!removed.Empty())
        Add(changes, "buildingRemoved", std::move(removed));
    // The whole map is replaced, which drops the ids of removed buildings, so a removal is told
    // once.
    player.knownBuildings = std::move(current);
}

} // namespace

Json Changes(Turn& turn)
{
    Json changes = Object();
    for (const auto& [name, make] : c_members)
    {
        Json value = make(turn);
        std::string text = ToText(value);
        // A member that was never told, or was erased, gets an empty text here. No JSON value has
        // an empty text, so the member counts as changed.
        std::string& known = turn.player.known[std::string(name)];
        if (known == text)
            continue;
        // A null is remembered too, though it isn't sent. Otherwise a value that goes away and
        // comes back the same would look unchanged.
        known = std::move(text);
        if (!value.IsNull())
            Add(changes, name, std::move(value));
    }
    AddBuildingChanges(turn, changes);
    return changes;
}

Json StateMember(Turn& turn, std::string_view name)
{
    // A name that isn't in the table makes at() throw, so callers have to use the names listed
    // above.
    Json value = c_members.at(name)(turn);
    turn.player.known[std::string(name)] = ToText(value);
    return value;
}

void MarkVillageTold(Turn& turn)
{
    // Cleared first, so that buildings which no longer exist don't stay known and turn up later as
    // removed.
    turn.player.knownBuildings.clear();
    for (const Building& building : turn.player.buildings)
        turn.player.knownBuildings[building.id] = Key(building);
}

Json Refused(Turn& turn, Json answer)
{
    constexpr size_t c_longest = 4096; // only named, and a changed game may send megabytes
    ++turn.player.refusals;
    turn.player.lastRefused = ToText(turn.args).substr(0, c_longest);
    // With both memories empty, the next Changes tells all members that aren't null and sends the
    // buildings whole, as "building".
    turn.player.known.clear();
    turn.player.knownBuildings.clear();
    return answer;
}

void MarkUnsure(Turn& turn, std::initializer_list<std::string_view> members)
{
    // Erases single members and leaves the rest known. Buildings have their own memory, so they
    // can't be marked here.
    for (const std::string_view name : members)
        turn.player.known.erase(std::string(name));
}

} // namespace server
