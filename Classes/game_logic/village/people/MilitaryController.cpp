/*
 * Keeps the soldiers drawn on the home map in step with those the player owns. Soldiers with a
 * place or a building to start from pass through Admit into a delay list and a queue, from which
 * Update releases one at a time; other changes make UpdateUnits compare the counts and add or
 * remove at once. Both ways end in groups kept by building: staff groups are tried first, and
 * traveller groups take walkers without room. Update must keep running, or nobody who waits comes
 * in.
 */
#include "game_logic/village/people/MilitaryController.h"

#include "common/utils/Find.h"
#include "common/utils/Random.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/map/Map.h"
#include "top_event/TopEventManager.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using engine::Vec2;
using Lib::Buildings::Class;

namespace czc
{
namespace
{
constexpr float c_barracksInterval = 0.3f; // seconds
constexpr float c_portalInterval = 0.15f;

const GameBuilding* FindBuilding(int serverId)
{
    return gc()->GetHomeMap()->GetBuildingByServerId(serverId);
}

bool IsHero(int typeId)
{
    return Units().IsHero(typeId);
}

void Follow(MilitaryGroup& group, const GameBuilding& building)
{
    group.UpdateHeadquaters(building.GetLevel(), building.GetIsoPos());
}

// Looks the building up before it touches the map, because groups[buildingId] would leave a null
// entry for a missing one, and Update calls through each entry. A new group has no room and no
// area until Follow hands it the level and place.
template <class Group>
Group* GroupOf(std::map<int, std::unique_ptr<Group>>& groups, int buildingId)
{
    const GameBuilding* building = FindBuilding(buildingId);
    if (!building)
        return nullptr;
    std::unique_ptr<Group>& group = groups[buildingId];
    if (!group)
    {
        group = std::make_unique<Group>(building->GetTypeId(), buildingId);
        Follow(*group, *building);
    }
    return group.get();
}

/// The server ids of the staff buildings, the nearest to the point first.
std::vector<int> StaffNear(const Vec2& point)
{
    // A multimap sorts by distance and keeps two buildings that are equally far, where a map would
    // drop one.
    std::multimap<float, int> byDistance;
    for (const BuildingInfo& record : Buildings().GetBuildingsOfClass(Class::Staff))
        if (const GameBuilding* staff = FindBuilding(record.GetId());
            QX_ASSERT(staff, "czc::MilitaryController::CreateQueuedUnit: Cant find staff with id(%d) on map.",
                      record.GetId()))
            byDistance.emplace((staff->GetIsoPos() - point).length(), record.GetId());

    std::vector<int> ids;
    for (const auto& [distance, id] : byDistance)
        ids.push_back(id);
    return ids;
}

/// The server id of the building to which a new hero walks.
int HomeOfHero(int heroId)
{
    // An event hero tries the event building first, other heroes the tavern, and both fall back on
    // the town hall.
    const bool isEventHero = heroId == TopEvent().GetTopEventInfo().heroId;
    for (const Class home : {isEventHero ? Class::TopEvent : Class::Tavern, Class::Townhall})
        if (const auto records = Buildings().GetBuildingsOfClass(home); !records.empty())
            return records.front().GetId();
    QX_ASSERT(false, "MilitaryController::OnNewHero: Cant find castle or headquaters on home map");
    return 1;
}
} // namespace

MilitaryController::MilitaryController()
    : m_queueInterval(c_barracksInterval),
      m_unitCountChanged(gc()->GetUnitCountChangedSignal().Connect([this](const auto& units) { OnNewUnit(units); })),
      m_heroUnlocked(gc()->GetHeroUnlockedSignal().Connect([this](const auto& hero) { OnNewHero(hero); }))
{
}

HQMilitaryGroup* MilitaryController::GetStaffController(int buildingId)
{
    return GroupOf(m_staffGroups, buildingId);
}

FakeMilitaryGroup* MilitaryController::GetFakeController(int buildingId)
{
    return GroupOf(m_travellerGroups, buildingId);
}

void MilitaryController::UpdateStaff(const GameBuilding& building)
{
    // Uses find rather than GroupOf, so that a building without soldiers gets no group here; one
    // made later reads the current level and place itself.
    if (const auto group = m_staffGroups.find(building.GetServerId()); group != m_staffGroups.end())
        Follow(*group->second, building);
    if (const auto group = m_travellerGroups.find(building.GetServerId()); group != m_travellerGroups.end())
        Follow(*group->second, building);
}

bool MilitaryController::OnRemoveUnitFromMap(int serverId)
{
    const auto forgets = [serverId](const auto& entry) { return entry.second->OnRemoveUnitFromMap(serverId); };
    return std::ranges::any_of(m_staffGroups, forgets) || std::ranges::any_of(m_travellerGroups, forgets);
}

void MilitaryController::Update(float dt)
{
    for (const auto& [id, group] : m_staffGroups)
        group->Update(dt);
    for (const auto& [id, group] : m_travellerGroups)
        group->Update(dt);
    // Admit puts orders that still wait back into m_delayed, so the loop runs over a list taken
    // out of it. Pushing into the list being walked would invalidate its iterators.
    for (UnitBreeder units : std::exchange(m_delayed, {}))
    {
        units.delay -= dt;
        Admit(units);
    }
    UpdateQueue(dt);
}

// Arrivals

void MilitaryController::OnNewUnit(const UnitBreeder& units)
{
    if (units.kind != UnitBreeder::AtPosition && units.kind != UnitBreeder::FromBuilding)
        UpdateUnits();
    else if (units.kind == UnitBreeder::AtPosition || units.buildingId > 0)
        Admit(units);
}

void MilitaryController::OnNewHero(const UnitBreeder& hero)
{
    if (hero.kind == UnitBreeder::AtPosition)
        Admit(hero);
}

// A delay below a thousandth of a second counts as over. A hero skips the queue and sets out alone
// at level 1, whatever the count, while soldiers line up as one entry that holds their number.
void MilitaryController::Admit(const UnitBreeder& units)
{
    if (units.delay >= 0.001f)
        m_delayed.push_back(units);
    else if (!IsHero(units.unitId))
        m_queue.push_back(units);
    else if (FakeMilitaryGroup* group = GetFakeController(HomeOfHero(units.unitId)))
        group->AddUnit({units.unitId, m_nextUnitId++, 1}, {units.x, units.y}, true);
}

void MilitaryController::UpdateQueue(float dt)
{
    if (m_queue.empty())
        return;
    // Subtracting the interval instead of clearing the timer keeps the pace even. With 0.3 s
    // between soldiers and frames of 0.2 s, the third call finds 0.4, lets one go and carries 0.1
    // over.
    if (m_queueTimer >= m_queueInterval)
    {
        m_queueTimer -= m_queueInterval;
        // The copy holds the count from before the decrement, so a count of 3 sends one and leaves
        // 2. An entry that RemoveUnits has brought to 0 is dropped here and sends nobody.
        const UnitBreeder units = m_queue.front();
        if (--m_queue.front().count < 1)
            m_queue.pop_front();
        if (m_queue.empty())
            m_queueTimer = 0;
        if (units.count > 0)
            CreateQueuedUnit(units);
    }
    m_queueTimer += dt;
}

void MilitaryController::CreateQueuedUnit(const UnitBreeder& units)
{
    const bool throughPortal = units.kind == UnitBreeder::AtPosition;
    m_queueInterval = throughPortal ? c_portalInterval : c_barracksInterval;
    if (throughPortal)
        return SendToStaff(units.unitId, {units.x, units.y}, true);

    const auto& exits = gc()->GetGameLib()->GetStaffSettings().barracksExitOffset;
    if (const GameBuilding* barracks = FindBuilding(units.buildingId))
        SendToStaff(units.unitId, barracks->GetIsoPos() + utils::FindOrDefault(exits, barracks->GetTypeId()), false);
}

void MilitaryController::SendToStaff(int typeId, const Vec2& from, bool throughPortal)
{
    const std::vector<int> staff = StaffNear(from);
    if (staff.empty())
        return;
    // One id serves all the attempts, since a group that refuses keeps nothing. StaffNear lists
    // only buildings found on the map, so the lookups by these ids don't give null.
    const Soldier soldier{typeId, m_nextUnitId++, Units().GetLevel(typeId)};
    for (const int id : staff)
        if (GetStaffController(id)->AddUnit(soldier, from, throughPortal))
            return;
    GetFakeController(staff[size_t(RandRange(0, int(staff.size())))])->AddUnit(soldier, from, throughPortal);
}

// Keeping in line

void MilitaryController::UpdateUnits()
{
    // Missing soldiers are only noted in the loop and added after the removals, so that they can
    // use the room these free.
    UnitCounts missing;
    for (const auto& [typeId, surplus] : CountSurplus())
    {
        if (surplus < 0)
            missing[typeId] = -surplus;
        else if (surplus > 0 && !IsHero(typeId))
            RemoveUnits(typeId, surplus);
    }
    AddUnits(std::move(missing));
}

/// The soldiers that are shown or coming, less those that the player owns.
UnitCounts MilitaryController::CountSurplus() const
{
    // With 5 shown, 2 queued, 4 at home and 1 ready in an army, a type comes to 5 + 2 - 4 - 1 = 2
    // too many. A result below zero means that some are missing.
    UnitCounts counts;
    for (const auto& [id, group] : m_staffGroups)
        group->CountUnits(counts);
    for (const auto& [id, group] : m_travellerGroups)
        group->CountUnits(counts);
    for (const UnitBreeder& units : m_delayed)
        counts[units.unitId] += units.count;
    for (const UnitBreeder& units : m_queue)
        counts[units.unitId] += units.count;

    for (const auto& [typeId, count] : gc()->GetGameInfo().GetUnits())
        counts[typeId] -= count;
    const ArmyManager& armies = Armies();
    for (const int army : {1, 2})
        for (const int typeId : armies.GetUnits(army))
            counts[typeId] -= armies.GetUnitInfo(army, typeId).ready;
    return counts;
}

/// Round by round, one of each type to each staff building, so that all of them look mixed.
void MilitaryController::AddUnits(UnitCounts counts)
{
    const std::vector<BuildingInfo> staff = Buildings().GetBuildingsOfClass(Class::Staff);
    // std::exchange clears the flag and tests its old value, so another round follows only if the
    // last one placed somebody. The loop ends when all are placed or no camp takes more; the rest
    // aren't shown.
    for (bool accepted = true; std::exchange(accepted, false);)
        for (auto& [typeId, count] : counts)
            for (const BuildingInfo& record : staff)
            {
                HQMilitaryGroup* group = count > 0 ? GetStaffController(record.GetId()) : nullptr;
                if (!group || !group->AddUnit({typeId, m_nextUnitId, Units().GetLevel(typeId)}))
                    continue;
                ++m_nextUnitId;
                --count;
                accepted = true;
            }
}

/// Those who haven't come yet go first, those who stand last.
void MilitaryController::RemoveUnits(int typeId, int count)
{
    // Takes what it can from an entry and leaves the rest to the next. Removing 5 from 2 delayed
    // and 4 queued takes 2 and 3, and the groups are then asked for 0. Emptied entries stay until
    // UpdateQueue drops them.
    const auto callOff = [&](UnitBreeder& units) {
        const int taken = units.unitId == typeId ? std::min(count, units.count) : 0;
        units.count -= taken;
        count -= taken;
    };
    std::ranges::for_each(m_delayed, callOff);
    std::ranges::for_each(m_queue, callOff);
    for (const auto& [id, group] : m_travellerGroups)
        count -= group->RemoveUnitByType(typeId, count);
    for (const auto& [id, group] : m_staffGroups)
        count -= group->RemoveUnitByType(typeId, count);
}
} // namespace czc
