/*
 * Decides whether an event counts for a perk task. LoadFromJson turns the task's "condition" into
 * an event type and groups of typed conditions, using the name tables to find the enumerators.
 * Filter then offers the groups one by one to an EventParams, whose Check asks the group for the
 * values it needs through GetInt, GetString or Find. Filter doesn't look at the event type, so
 * that has to be compared separately.
 */
#include "game_logic/perks/EventFilter.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

#include <algorithm>
#include <optional>
#include <span>

namespace Lib
{
namespace
{
constexpr const char* c_category = "Lib::PerksLib";

// In the order of the enumerations.
constexpr std::string_view c_events[] = {"",
                                         "surroundByWalls",
                                         "clearTerritory",
                                         "endBattleClient",
                                         "replenish",
                                         "collectBuilding",
                                         "upgradeBuilding",
                                         "collectUnit",
                                         "collectResources",
                                         "spendResources",
                                         "upgradeHero",
                                         "upgradeUnit",
                                         "enterBrotherhood",
                                         "spendMoney",
                                         "userLevel",
                                         "shareSent",
                                         "shareReceived",
                                         "relicCreate",
                                         "relicUpgrade",
                                         "gatesOpen",
                                         "buildingStart"};
// A name's position is the value of its enumerator: "battleType" at index 3 is
// EventFilterType::BattleType. A new key must go to the same place in both lists.
constexpr std::string_view c_keys[] = {"buildingId", "unitId",      "army",       "battleType", "battleRevengeType",
                                       "winner",     "side",        "timeLimit",  "level",      "noDecor",
                                       "noWall",     "noTopEvent",  "noLifeTime", "noUpgrade",  "noNew",
                                       "spellId",    "collectType", "resourceId", "heroId",     "relicType"};

// Finds a name in a table and casts its index to the enumeration. An empty name is refused even
// where the table has one; otherwise a condition without an event would be read as EventType::None
// and pass for a known event.
template <class Enum>
std::optional<Enum> Named(std::span<const std::string_view> names, std::string_view name)
{
    const auto found = std::find(names.begin(), names.end(), name);
    return found != names.end() && !name.empty() ? std::optional(Enum(found - names.begin())) : std::nullopt;
}

// Merges all entries into two sets, so repeated ids collapse. For example, [{"unitId": 3},
// {"heroId": 7}, {"spellId": 2}] gives units {3, 7} and spells {2}.
EventFilterCondition::Army ReadArmy(const JsonValue& value)
{
    EventFilterCondition::Army army;
    JsonHelper::EnumerateArr(value, [&](uint64_t, const JsonValue& entry) {
        JsonHelper::EnumerateObj(entry, [&](std::string_view name, const JsonValue& id) {
            const bool isUnit = name == "unitId" || name == "heroId";
            // An unknown name is reported and skipped while the other entries stay. It doesn't
            // reject the whole filter, as an unknown key does in LoadFromJson.
            if (QX_ASSERT(isUnit || name == "spellId", "EventFilterArmyCondition: Unknown army type"))
                (isUnit ? army.units : army.spells).insert(JsonHelper::ReadInt<int64_t>(id));
        });
    });
    return army;
}

// The key alone decides which kind of value is stored, and the getters of EventFilterCondition
// depend on that choice. A new key with a text value needs its own case here, or it is read as a
// number.
EventFilterCondition ReadCondition(EventFilterType type, const JsonValue& value)
{
    switch (type)
    {
    case EventFilterType::Army:
        return {type, ReadArmy(value)};
    case EventFilterType::BattleType:
    case EventFilterType::BattleRevengeType:
    case EventFilterType::Winner:
    case EventFilterType::Side:
    case EventFilterType::CollectType:
        return {type, JsonHelper::ReadString(value)};
    default:
        return {type, JsonHelper::ReadInt<int64_t>(value)};
    }
}
} // namespace

int64_t EventFilterCondition::GetIntValue() const
{
    const int64_t* number = std::get_if<int64_t>(&value);
    return number ? *number : 0;
}

// The view points into the condition's own string, so it must not outlive the condition or a
// change of its value.
std::string_view EventFilterCondition::GetStringValue() const
{
    const std::string* text = std::get_if<std::string>(&value);
    return text ? *text : std::string_view();
}

const EventFilterCondition* EventFilterGroup::Find(EventFilterType type) const
{
    const auto found = std::ranges::find(*this, type, &EventFilterCondition::type);
    return found != end() ? &*found : nullptr;
}

// The fallback is for an absent key. A key that is present but holds a text or an army gives 0,
// not the fallback.
int64_t EventFilterGroup::GetInt(EventFilterType type, int64_t missing) const
{
    const EventFilterCondition* condition = Find(type);
    return condition ? condition->GetIntValue() : missing;
}

std::string_view EventFilterGroup::GetString(EventFilterType type) const
{
    const EventFilterCondition* condition = Find(type);
    return condition ? condition->GetStringValue() : std::string_view();
}

// Without a condition, or with an unknown event, the filter keeps what it held before. Once the
// event is known the old groups are dropped, so loading again doesn't add to them.
void EventFilter::LoadFromJson(const JsonValue& taskTemplate)
{
    const JsonValue* condition = JsonHelper::TryGetValue(taskTemplate, "condition");
    if (!condition)
        return;
    std::string eventName;
    JsonHelper::ReadString(*condition, "event", eventName);
    const auto event = Named<EventType>(c_events, eventName);
    if (!event)
    {
        LoggerDoLog(ILogger::Info, c_category, "event \"%s\" not supported", eventName.c_str());
        return;
    }

    *this = {*event, {}};
    bool rejected = false;
    JsonHelper::EnumerateArr(*condition, "filter", [&](uint64_t, const JsonValue& members) {
        // Each member of "filter" becomes a group, even one without keys.
        EventFilterGroup& group = groups.emplace_back();
        JsonHelper::EnumerateObj(members, [&](const char* name, const JsonValue& value) {
            if (const auto key = Named<EventFilterType>(c_keys, name))
                return group.push_back(ReadCondition(*key, value));
            // The loop goes on after an unknown key, so all of them reach the log in one load.
            LoggerDoLog(ILogger::Info, c_category, "filter \"%s\" not supported", name);
            rejected = true;
        });
    });
    // Ignoring just the unknown key would widen the filter: a group with buildingId 5 and an
    // unknown limit would accept every building 5. Going back to EventType::None drops the task's
    // event instead.
    if (rejected)
        *this = {};
}

bool EventFilter::Filter(EventParams* params) const
{
    // The search stops at the first group that accepts. Results that Check leaves in the
    // parameters, such as a count, therefore belong to that group, and the order of the groups
    // matters.
    return !params || groups.empty() ||
           std::ranges::any_of(groups, [params](const EventFilterGroup& group) { return params->Check(group); });
}
} // namespace Lib
