#pragma once

#include "game_logic/perks/EventFilter.h"

#include <map>

// One of these lives for one event and is offered to all tasks that count it: what it works out, it works out once.
// A building type of 0 or less stands for all.

/// Counts the buildings of a group's type that have a closed ring of walls.
class EventParamsSurround final : public Lib::EventParams
{
public:
    explicit EventParamsSurround(int buildingType) : m_buildingType(buildingType) {}
    bool Check(const Lib::EventFilterGroup& group) override;
    /// How many buildings of the last accepted group's type have a closed ring of walls.
    int GetSurroundsCount() const { return m_count; }

private:
    int m_buildingType;
    int m_count = 0;
    std::map<int, int> m_counts; // by type
};

/// Counts the player's buildings that a group describes.
class EventParamsCollectBuilding final : public Lib::EventParams
{
public:
    explicit EventParamsCollectBuilding(int buildingType) : m_buildingType(buildingType) {}
    bool Check(const Lib::EventFilterGroup& group) override;
    /// How many buildings the last accepted group describes.
    int GetAmount() const { return m_amount; }

private:
    int m_buildingType;
    int m_amount = 0;
};

class EventParamsStartBuilding final : public Lib::EventParams
{
public:
    EventParamsStartBuilding(int buildingType, bool isNew) : m_buildingType(buildingType), m_isNew(isNew) {}
    bool Check(const Lib::EventFilterGroup& group) override;

private:
    int m_buildingType;
    bool m_isNew; // not an upgrade
};

class EventParamsUpgradeBuilding final : public Lib::EventParams
{
public:
    explicit EventParamsUpgradeBuilding(int buildingType) : m_buildingType(buildingType) {}
    bool Check(const Lib::EventFilterGroup& group) override;
    /// The player's highest of a type; -1 without one.
    int GetMaxLevel(int buildingType);

private:
    int m_buildingType;
    std::map<int, int> m_maxLevels;
};

/// A change of what the player holds. A group must name the resource, and where it came from unless it was spent.
class EventParamsUpdateResource final : public Lib::EventParams
{
public:
    enum class From
    {
        Other,
        Pvp,
        Pve,
        Farm
    };

    EventParamsUpdateResource(int resourceId, From from) : m_resourceId(resourceId), m_from(from) {}
    bool Check(const Lib::EventFilterGroup& group) override;

private:
    int m_resourceId;
    From m_from;
};

/// Units that have joined the player's army. A group that names no unit takes any.
class EventParamsCollectUnit final : public Lib::EventParams
{
public:
    explicit EventParamsCollectUnit(int unitId) : m_unitId(unitId) {}
    bool Check(const Lib::EventFilterGroup& group) override;

private:
    int m_unitId;
};

/// A unit or hero that has reached a level. A group must name it.
class EventParamsUpgradeUnit final : public Lib::EventParams
{
public:
    explicit EventParamsUpgradeUnit(int unitId) : m_unitId(unitId) {}
    bool Check(const Lib::EventFilterGroup& group) override;

private:
    int m_unitId;
};
