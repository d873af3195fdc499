#pragma once

#include "game_logic/village/people/HomeUnitMind.h"

#include <map>
#include <memory>

namespace czc
{
using UnitCounts = std::map<int, int>; // by unit type

/// The minds of some people. Their units belong to the home map.
class UnitGroup
{
public:
    virtual ~UnitGroup() = default;

    /// Once a frame.
    virtual void Update(float dt);

    bool IsEmpty() const { return m_minds.empty(); }
    /// Adds its own to the counts.
    virtual void CountUnits(UnitCounts& counts) const;
    /// Takes up to so many off the map, the oldest first, and tells how many.
    virtual int RemoveUnitByType(int typeId, int count);
    /// True when it was one of this group, which forgets it.
    bool OnRemoveUnitFromMap(int serverId);

protected:
    /// Puts the unit on the map.
    void Add(std::unique_ptr<HomeUnitMind> mind, int level, const engine::Vec2& at);
    void Remove(int serverId);
    virtual void OnUnitLeft(int /*typeId*/) {}

    std::map<int, std::unique_ptr<HomeUnitMind>> m_minds; // by server id
};

/// Those who stroll all over the village.
class CitizenController final : public UnitGroup
{
public:
    /// Adds so many units on free cells, with server ids from the first one up.
    void AddUnit(int typeId, int firstServerId, int count);
    const CitizenArea::Ptr& GetDefaultArea();

private:
    CitizenArea::Ptr m_defaultArea;
};
} // namespace czc
