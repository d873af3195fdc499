/*
 * Gathers a straight run of walls into one draggable building that works on clones. SelectGroup
 * picks the axis, clones the walls outwards from the selected one and fits the footprint around
 * them. SetIsoPos and Rotate then change only the clones, and Move writes their cells to the
 * originals on the map. The selected wall must stay the first member, since it is the pivot for
 * turning and the base of the group.
 */
#include "game_logic/village/GameBuildingGroup.h"

#include "common/utils/Find.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/map/Map.h"

#include "schemas/objects_generated.h"

#include <algorithm>

using engine::Rect;
using engine::Vec2;

namespace
{
/// The building at a cell when it is of the same type; or null.
const GameBuilding* LikeBuildingAt(const GameCore::Map& map, const GameBuilding& like, const Vec2& cell)
{
    const GameBuilding* found = map.GetBuildingAtPos(int(cell.x), int(cell.y));
    return found && found->GetTypeId() == like.GetTypeId() ? found : nullptr;
}

/// How far the cells from first to last must move to lie inside the map's border.
float ShiftInside(float first, float last)
{
    // With a border of 2, a line starting at -1 gets 3. If c_cells were 50, the last allowed cell
    // would be 47, so a line ending at 49 would get -2. The near border is checked first and wins
    // when a line is too long for both.
    const int border = gc()->GetGameLib()->GetMapBorderSize();
    if (first < float(border))
        return float(border) - first;
    return std::min(0.0f, float(Isometry::c_cells - border - 1) - last);
}
} // namespace

GameBuildingGroup::GameBuildingGroup(int typeId, std::shared_ptr<GameCore::Map> map)
    : GameBuilding(typeId),
      m_map(std::move(map))
{
    SetServerId(c_serverId);
}

std::unique_ptr<GameBuildingGroup> GameBuildingGroup::SelectGroup(const GameBuilding* start,
                                                                  const std::shared_ptr<GameCore::Map>& map,
                                                                  bool preferX)
{
    if (!start || !start->IsWall() || !map)
        return nullptr;

    const Vec2 stepX(start->GetIsoSize().width, 0);
    const Vec2 stepY(0, start->GetIsoSize().height);
    const auto continues = [&](const Vec2& step) {
        return LikeBuildingAt(*map, *start, start->GetIsoPos() + step) ||
               LikeBuildingAt(*map, *start, start->GetIsoPos() - step);
    };
    // The preferred axis is taken if a like wall adjoins along it, else the other one. The check
    // below then rejects a wall with no neighbour on the chosen axis.
    const bool alongX = preferX ? continues(stepX) : !continues(stepY);
    const Vec2 step = alongX ? stepX : stepY;
    if (!continues(step))
        return nullptr;

    auto group = std::make_unique<GameBuildingGroup>(start->GetTypeId(), map);
    group->m_isXDirection = alongX;
    group->AddBuilding(start);
    group->AddDirection(*start, step);
    group->AddDirection(*start, -step);
    group->FitMembers();
    return group;
}

void GameBuildingGroup::AddBuilding(const GameBuilding* building)
{
    if (!building)
        return;
    m_members.push_back(building->CloneForMovement());
    // The key is the clone's address, which holds while the vector grows because the members are
    // held by pointer. The weak pointer lets the map drop the wall meanwhile.
    m_originals[m_members.back().get()] = utils::FindOrDefault(m_map->GetBuildings(), building->GetServerId());
}

void GameBuildingGroup::AddDirection(const GameBuilding& start, const Vec2& step)
{
    Vec2 cell = start.GetIsoPos();
    // The cell advances before the lookup, so the start is not added twice, and the run ends at
    // the first gap or other type.
    while (const GameBuilding* next = LikeBuildingAt(*m_map, start, cell += step))
        AddBuilding(next);
}

void GameBuildingGroup::FitMembers()
{
    Rect area = m_members.front()->GetFootprint();
    for (const auto& member : m_members)
        area = area.unite(member->GetFootprint());
    // Calls the base version on purpose: the override would shift the members, which already stand
    // where they should. Needs at least one member.
    GameBuilding::SetIsoPos(area.origin());
    SetIsoSize(area.size());
}

GameBuilding* GameBuildingGroup::GetBuildingOriginal(const GameBuilding* copy) const
{
    const std::shared_ptr<GameBuilding> original = utils::FindOrDefault(m_originals, copy).lock();
    // Finding the id is not enough: if the map now holds another object under it, the original
    // counts as lost.
    return original && m_map->GetBuildingByServerId(original->GetServerId()) == original.get() ? original.get()
                                                                                               : nullptr;
}

Vec2 GameBuildingGroup::GetMiddle() const
{
    if (m_members.empty())
        return GameBuilding::GetMiddle();
    // In a line of three 1x1 walls along x with the first one selected, x is 0.5 / 3, about 0.17.
    const Vec2 middle = m_members.front()->GetFootprint().center() - GetIsoPos();
    return {middle.x / GetIsoSize().width, middle.y / GetIsoSize().height};
}

void GameBuildingGroup::SetIsoPos(const Vec2& cell)
{
    // Taken before the base position changes, as it is measured from the old one.
    const Vec2 offset = cell - GetIsoPos();
    for (const auto& member : m_members)
        member->SetIsoPos(member->GetIsoPos() + offset);
    GameBuilding::SetIsoPos(cell);
}

void GameBuildingGroup::Rotate()
{
    if (m_members.empty())
        return;
    m_isXDirection = !m_isXDirection;
    // Along x this is 2 | 8 = 10, along y 4 | 1 = 5. The end walls get both sides too while the
    // line is held.
    const int joints = m_isXDirection ? WallStateAspect::PreviousX | WallStateAspect::NextX
                                      : WallStateAspect::PreviousY | WallStateAspect::NextY;
    const Rect pivot = m_members.front()->GetFootprint();
    for (const auto& member : m_members)
    {
        const Vec2 arm = member->GetIsoPos() - pivot.origin();
        // A quarter turn in units of the pivot's size: with 1x1 walls, an arm of (2, 0) becomes
        // (0, 2), and (0, 2) becomes (-2, 0). The pivot's own arm is zero, so it stays.
        member->SetIsoPos({pivot.x - arm.y * pivot.width / pivot.height, pivot.y + arm.x * pivot.height / pivot.width});
        if (member->IsWall())
            member->SetState(Lib::ObjectState::Normal, joints);
    }

    FitMembers();
    const Rect area = GetFootprint();
    // The footprint has to be refitted first. Subtracting the pivot's size turns the far edge into
    // the last wall's cell, which is what ShiftInside expects. SetIsoPos carries the members
    // along.
    SetIsoPos(area.origin() +
              Vec2(ShiftInside(area.x, area.maxX() - pivot.width), ShiftInside(area.y, area.maxY() - pivot.height)));
}

bool GameBuildingGroup::IsMovable() const
{
    for (const auto& member : m_members)
    {
        const GameBuilding* original = GetBuildingOriginal(member.get());
        if (!original)
            return false;
        if (original->GetIsoPos() != member->GetIsoPos())
            return true;
    }
    return false;
}

void GameBuildingGroup::Move()
{
    // Originals are found by server id, not by cell, so walls already moved don't disturb the
    // search for the rest. Lost ones are skipped.
    for (const auto& member : m_members)
        if (const GameBuilding* original = GetBuildingOriginal(member.get()))
            m_map->ModifyBuilding(original).SetIsoPos(member->GetIsoPos());
}
