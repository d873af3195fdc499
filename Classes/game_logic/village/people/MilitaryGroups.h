#pragma once

#include "game_logic/village/people/UnitGroup.h"

#include <unordered_map>
#include <vector>

namespace czc
{
struct Soldier
{
    int typeId;
    int serverId;
    int level;
};

/// The soldiers who belong to one building, or are on their way to it. Those who wait behind the portal count too.
class MilitaryGroup : public UnitGroup
{
public:
    void Update(float dt) override;
    void CountUnits(UnitCounts& counts) const override;
    /// Takes soldiers of a type away. Those behind the portal go first.
    int RemoveUnitByType(int typeId, int count) override;

    /// Follows the building's level and place.
    virtual void UpdateHeadquaters(int level, const engine::Vec2& position) = 0;

protected:
    /// Has him placed somewhere near a point: now, or when the portal has opened there.
    void Arrive(const Soldier& soldier, const engine::Vec2& from, bool throughPortal);
    /// Puts him on the map and sends him on his way.
    virtual void Place(const Soldier& soldier, const engine::Vec2& at) = 0;

private:
    struct Arrival
    {
        Soldier soldier;
        engine::Vec2 at;
        float delay; // seconds
    };

    std::vector<Arrival> m_behindPortal;
};

/// The soldiers who stand around a staff building: as many as its level has room for, and few of each type.
class HQMilitaryGroup final : public MilitaryGroup
{
public:
    HQMilitaryGroup(int buildingTypeId, int buildingServerId);

    bool CanAcceptUnit(int typeId) const;
    /// Puts a soldier beside the building at once. False without room.
    bool AddUnit(const Soldier& soldier);
    /// Has a soldier come to the building on foot. False without room.
    bool AddUnit(const Soldier& soldier, const engine::Vec2& from, bool throughPortal);

    void UpdateHeadquaters(int level, const engine::Vec2& position) override;

private:
    void UpdateHeadquatersLevel(int level);
    void UpdateHeadquatersPos(const engine::Vec2& position);
    void UpdateHQBuildingState() const;
    const CitizenArea::Ptr& GetArea(int typeId) const;
    bool Accept(int typeId);
    MilitaryMind& Station(const Soldier& soldier, const engine::Vec2& at);
    void Place(const Soldier& soldier, const engine::Vec2& at) override;
    void OnUnitLeft(int typeId) override;

    int m_buildingTypeId;
    int m_buildingServerId;
    engine::Vec2 m_position;
    CitizenArea::Ptr m_footprint;         // for those who fly
    CitizenArea::Ptr m_yard;              // without the fire
    std::unordered_map<int, int> m_quota; // how many more, by unit type
    int m_capacity = 0;                   // slots
    int m_usedSlots = 0;
};

/// Those who walk to a building and vanish there: new heroes, and soldiers for whom no camp has room.
class FakeMilitaryGroup final : public MilitaryGroup
{
public:
    FakeMilitaryGroup(int buildingTypeId, int /*buildingServerId*/) : m_buildingTypeId(buildingTypeId) {}

    void AddUnit(const Soldier& soldier, const engine::Vec2& from, bool throughPortal)
    {
        Arrive(soldier, from, throughPortal);
    }
    void Update(float dt) override;
    void UpdateHeadquaters(int level, const engine::Vec2& position) override;

private:
    void Place(const Soldier& soldier, const engine::Vec2& at) override;

    int m_buildingTypeId;
    engine::Rect m_area; // the building's footprint
};
} // namespace czc
