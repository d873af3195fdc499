#pragma once

#include "common/utils/Signals.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/village/people/MilitaryGroups.h"

#include <deque>

class GameBuilding;

namespace czc
{
/// Keeps the soldiers on the home map in line with what the player owns. New ones walk in, one after another, from the
/// barracks or through the portal; any other change shows at once.
class MilitaryController
{
public:
    MilitaryController();

    /// Brings the soldiers, those on their way among them, in line with the player's.
    void UpdateUnits();
    /// Once a frame.
    void Update(float dt);
    /// Lets the soldiers of a building follow its new level or place.
    void UpdateStaff(const GameBuilding& building);
    /// True when it was a soldier.
    bool OnRemoveUnitFromMap(int serverId);

    /// Made on first need; null when the home map has no such building.
    HQMilitaryGroup* GetStaffController(int buildingId);
    FakeMilitaryGroup* GetFakeController(int buildingId);

private:
    void OnNewUnit(const UnitBreeder& units);
    void OnNewHero(const UnitBreeder& hero);
    void Admit(const UnitBreeder& units);
    void UpdateQueue(float dt);
    void CreateQueuedUnit(const UnitBreeder& units);
    void SendToStaff(int typeId, const engine::Vec2& from, bool throughPortal);

    UnitCounts CountSurplus() const;
    void AddUnits(UnitCounts counts);
    void RemoveUnits(int typeId, int count);

    std::map<int, std::unique_ptr<HQMilitaryGroup>> m_staffGroups; // by the building's server id
    std::map<int, std::unique_ptr<FakeMilitaryGroup>> m_travellerGroups;
    std::vector<UnitBreeder> m_delayed;
    std::deque<UnitBreeder> m_queue;
    float m_queueTimer = 0; // seconds
    float m_queueInterval;  // until the next one leaves it
    int m_nextUnitId = 4000;
    ScopedConnection m_unitCountChanged;
    ScopedConnection m_heroUnlocked;
};
} // namespace czc
