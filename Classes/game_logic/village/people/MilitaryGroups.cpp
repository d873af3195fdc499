/*
 * Manages the soldiers tied to one building, from the moment they are let in until they leave the
 * map. Arrive places a soldier at once or holds him until the portal has opened, and Place, which
 * each kind of group defines, then creates his mind and unit. A headquarters group books slots and
 * quota in Accept before that and gives them back in OnUnitLeft, so the two must stay paired. A
 * traveller group books nothing and removes its people when their walk is over. UpdateHeadquaters
 * has to come before the first soldier, as it sets the room and the areas.
 */
#include "game_logic/village/people/MilitaryGroups.h"

#include "common/utils/Random.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

using engine::Vec2;

namespace czc
{
namespace
{
const StaffSettings& Settings()
{
    return gc()->GetGameLib()->GetStaffSettings();
}

/// A random distance below the size, in tenths of a cell.
float Spread(float size)
{
    const int tenths = int(10 * size);
    return tenths > 0 ? float(RandRange(0, tenths)) / 10 : 0;
}
} // namespace

void MilitaryGroup::Update(float dt)
{
    UnitGroup::Update(dt);
    for (Arrival arrival : std::exchange(m_behindPortal, {}))
    {
        if ((arrival.delay -= dt) > 0)
            m_behindPortal.push_back(arrival);
        else
            Place(arrival.soldier, arrival.at);
    }
}

void MilitaryGroup::CountUnits(UnitCounts& counts) const
{
    UnitGroup::CountUnits(counts);
    // These have no mind yet, so without this the controller would take them for missing and
    // create them twice.
    for (const Arrival& arrival : m_behindPortal)
        ++counts[arrival.soldier.typeId];
}

int MilitaryGroup::RemoveUnitByType(int typeId, int count)
{
    int removed = 0;
    // The condition counts as it goes: ++removed runs only for a match below the limit. With three
    // waiting and a count of 2, the first two go and the third stays.
    std::erase_if(m_behindPortal, [&](const Arrival& arrival) {
        return arrival.soldier.typeId == typeId && removed < count && ++removed;
    });
    // They were booked when accepted but have no mind, so the base class can't report their
    // leaving.
    for (int i = 0; i < removed; ++i)
        OnUnitLeft(typeId);
    return removed + UnitGroup::RemoveUnitByType(typeId, count - removed);
}

void MilitaryGroup::Arrive(const Soldier& soldier, const Vec2& from, bool throughPortal)
{
    if (!throughPortal)
        return Place(soldier, from + Vec2{RandF(), RandF()});

    const engine::Rect portal = SaleBundleTable().GetPortalRect();
    const Vec2 at = from + Vec2{Spread(portal.width), Spread(portal.height)};
    if (const float delay = HomeMapController::OpenPortal(at); delay > 0)
        m_behindPortal.push_back({soldier, at, delay});
    else
        Place(soldier, at);
}

// Headquarters

HQMilitaryGroup::HQMilitaryGroup(int buildingTypeId, int buildingServerId)
    : m_buildingTypeId(buildingTypeId),
      m_buildingServerId(buildingServerId),
      m_quota(Settings().maxCountByType)
{
}

bool HQMilitaryGroup::CanAcceptUnit(int typeId) const
{
    const auto quota = m_quota.find(typeId);
    return m_usedSlots + Units().GetSlots(typeId) <= m_capacity && (quota == m_quota.end() || quota->second > 0);
}

// Books the room at once, though the soldier may still be behind the portal, so that later ones
// can't take it. With a capacity of 20 and 18 used, a type of 2 slots gets in and the next is
// refused.
bool HQMilitaryGroup::Accept(int typeId)
{
    const CitizenArea::Ptr& area = GetArea(typeId);
    if (!CanAcceptUnit(typeId) ||
        !QX_ASSERT(area && !area->IsEmpty(), "MilitaryGroup::CreateMilitary. Area for staff is empty."))
        return false;
    // A type without a limit of its own gets the default with its first soldier: a default of 3 is
    // entered and drops to 2. try_emplace leaves an existing entry alone.
    --m_quota.try_emplace(typeId, Settings().defaultMaxCount).first->second;
    m_usedSlots += Units().GetSlots(typeId);
    return true;
}

void HQMilitaryGroup::OnUnitLeft(int typeId)
{
    ++m_quota[typeId];
    m_usedSlots -= Units().GetSlots(typeId);
    UpdateHQBuildingState();
}

bool HQMilitaryGroup::AddUnit(const Soldier& soldier)
{
    if (!Accept(soldier.typeId))
        return false;
    Station(soldier, GetArea(soldier.typeId)->GetPlaceToStand());
    return true;
}

bool HQMilitaryGroup::AddUnit(const Soldier& soldier, const Vec2& from, bool throughPortal)
{
    if (!Accept(soldier.typeId))
        return false;
    Arrive(soldier, from, throughPortal);
    return true;
}

void HQMilitaryGroup::Place(const Soldier& soldier, const Vec2& at)
{
    // The mind already has this area from Station, but SetAvailableCells is what makes him walk
    // there from the point of arrival.
    Station(soldier, at).SetAvailableCells(GetArea(soldier.typeId));
}

MilitaryMind& HQMilitaryGroup::Station(const Soldier& soldier, const Vec2& at)
{
    auto mind = std::make_unique<MilitaryMind>(soldier.serverId, soldier.typeId, GetArea(soldier.typeId));
    MilitaryMind& stationed = *mind;
    Add(std::move(mind), soldier.level, at);
    UpdateHQBuildingState();
    return stationed;
}

const CitizenArea::Ptr& HQMilitaryGroup::GetArea(int typeId) const
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(typeId);
    return type && type->stats() && type->stats()->airUnit() ? m_footprint : m_yard;
}

void HQMilitaryGroup::UpdateHQBuildingState() const
{
    const auto map = gc()->GetHomeMap();
    if (GameBuilding* building = map->GetBuildingByServerId(m_buildingServerId))
        map->UpdateBuildingState(building);
}

void HQMilitaryGroup::UpdateHeadquaters(int level, const Vec2& position)
{
    UpdateHeadquatersLevel(level);
    UpdateHeadquatersPos(position);
}

void HQMilitaryGroup::UpdateHeadquatersLevel(int level)
{
    // A camp that is still being put up has no room.
    const Lib::Buildings::Level* record =
        level > 0 ? BuildingTable().GetNearestBuildingLevel(m_buildingTypeId, level) : nullptr;
    if (!record)
        return;
    m_capacity = 0;
    for (const Lib::Buildings::Perk* perk : Lib::Each(record->perks()))
        if (perk->type() == Lib::Buildings::PerkParameterType::UnitSlots)
        {
            // The cast rounds down: a multiplier of 0.5 and 25 slots give 12. If this falls below
            // the slots in use, nobody is sent off, but no one is let in until enough have left.
            m_capacity = int(Settings().capacityMultiplier * float(perk->value()));
            break;
        }
}

void HQMilitaryGroup::UpdateHeadquatersPos(const Vec2& position)
{
    // The test of m_yard lets the first call through even when the position equals the initial
    // one; without areas Accept refuses everyone.
    if (m_yard && position == m_position)
        return;
    m_position = position;
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(m_buildingTypeId);
    m_footprint = CitizenArea::CreateWithBuilding(type, position);
    m_yard = CitizenArea::CreateWithBuilding(type, position, [](int column, int row) {
        return !Settings().fireRect.contains(Vec2(float(column), float(row)));
    });
    for (const auto& [id, mind] : m_minds)
        static_cast<MilitaryMind&>(*mind).SetAvailableCells(GetArea(mind->GetTypeId()));
}

// Travellers

void FakeMilitaryGroup::Update(float dt)
{
    // The ids are gathered first because Remove erases from m_minds, which would break the loop
    // over it.
    std::vector<int> arrived;
    for (const auto& [id, mind] : m_minds)
        if (static_cast<const FakeMilitaryMind&>(*mind).IsReadyForDelete())
            arrived.push_back(id);
    for (const int id : arrived)
        Remove(id);
    MilitaryGroup::Update(dt);
}

void FakeMilitaryGroup::UpdateHeadquaters(int, const Vec2& position)
{
    if (const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(m_buildingTypeId))
        m_area = {position, engine::Size(type->width(), type->height())};
}

void FakeMilitaryGroup::Place(const Soldier& soldier, const Vec2& at)
{
    // The nearest cell of the footprint; a hero stops before it.
    const float ring = Units().IsHero(soldier.typeId) ? 1 : 0;
    // For a footprint from x = 10 with a width of 3, a soldier coming from 20 heads for
    // min(max(20, 10), 12) = 12 and a hero for 13; from 5 they head for 10 and 9.
    const auto nearest = [ring](float value, float first, float size) {
        return std::min(std::max(value, first - ring), first + size + ring - 1);
    };
    const Vec2 cell(nearest(at.x, m_area.x, m_area.width), nearest(at.y, m_area.y, m_area.height));

    auto mind = std::make_unique<FakeMilitaryMind>(soldier.serverId, soldier.typeId);
    FakeMilitaryMind& traveller = *mind;
    Add(std::move(mind), soldier.level, at);
    traveller.MoveToNewLocation(HomePathFinder::RandomPointIn(cell));
}
} // namespace czc
