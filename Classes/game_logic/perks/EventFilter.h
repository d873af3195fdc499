#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <set>
#include <string>
#include <variant>
#include <vector>

namespace Lib
{
/// What a perk task counts. Some of it only the server sees.
enum class EventType : int32_t
{
    None,
    SurroundByWalls,
    ClearTerritory,
    EndBattleClient,
    Replenish,
    CollectBuilding,
    UpgradeBuilding,
    CollectUnit,
    CollectResources,
    SpendResources,
    UpgradeHero,
    UpgradeUnit,
    EnterBrotherhood,
    SpendMoney,
    UserLevel,
    ShareSent,
    ShareReceived,
    RelicCreate,
    RelicUpgrade,
    GatesOpen,
    BuildingStart
};

/// What a condition is about.
enum class EventFilterType : int32_t
{
    BuildingId,
    UnitId,
    Army,
    BattleType,
    BattleRevengeType,
    Winner,
    Side,
    TimeLimit,
    Level,
    NoDecor,
    NoWall,
    NoTopEvent,
    NoLifeTime,
    NoUpgrade,
    NoNew,
    SpellId,
    CollectType,
    ResourceId,
    HeroId,
    RelicType
};

/// One key of a filter with its value. Asked for a value of another kind it gives 0, "" or null.
struct EventFilterCondition
{
    struct Army
    {
        std::set<int64_t> units; // and heroes
        std::set<int64_t> spells;
    };

    EventFilterType type;
    std::variant<int64_t, std::string, Army> value;

    int64_t GetIntValue() const;
    std::string_view GetStringValue() const;
    const Army* GetArmyValue() const { return std::get_if<Army>(&value); }
};

/// Conditions that must hold together.
struct EventFilterGroup : std::vector<EventFilterCondition>
{
    /// The first of this type, or null.
    const EventFilterCondition* Find(EventFilterType type) const;
    int64_t GetInt(EventFilterType type, int64_t missing = 0) const;
    std::string_view GetString(EventFilterType type) const;
};

/// What is known about one event. Each kind checks a group in its own way; this base accepts them all.
class EventParams
{
public:
    virtual ~EventParams() = default;
    virtual bool Check(const EventFilterGroup&) { return true; }
};

/// The events that a task counts: those of one type that meet any of the groups.
struct EventFilter
{
    EventType type = EventType::None;
    std::vector<EventFilterGroup> groups;

    /// Reads the "condition" of a task's template. With an unknown key in it the filter counts nothing.
    void LoadFromJson(const JsonValue& taskTemplate);
    /// Whether the task counts the event. True, too, without groups or without parameters.
    bool Filter(EventParams* params) const;
};
} // namespace Lib
