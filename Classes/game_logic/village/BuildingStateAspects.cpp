/*
 * Picks the state of the parent building and writes it with SetState, from the building's own
 * record and the home map for one kind, from the four neighbouring cells for walls.
 */
#include "game_logic/village/BuildingStateAspects.h"

#include "game_logic/village/HomeMapController.h"

#include "schemas/objects_generated.h"

using Lib::ObjectState;

void WorkplaceStateAspect::UpdateState()
{
    GameBuilding& building = *GetParent();
    // The order is a priority: a destroyed building shows as destroyed even while its record is
    // incomplete or it has work to do.
    if (Home().IsDestroyed(building.GetServerId()))
        building.SetState(ObjectState::Destroyed, 0);
    else if (!building.GetBuildingInfo().IsCompleted())
        building.SetState(ObjectState::Appearing, 0);
    else
        building.SetState(m_isWorking(building) ? ObjectState::Working : ObjectState::Normal, 0);
}

std::shared_ptr<IGameBuildingStateAspect> WorkplaceStateAspect::CreateCopy() const
{
    return ce::make_component<WorkplaceStateAspect>(m_isWorking);
}

void WallStateAspect::UpdateState()
{
    if (const auto map = m_map.lock())
        UpdateStateFromMap(*map);
}

void WallStateAspect::UpdateStateFromMap(const GameCore::Map& map)
{
    GameBuilding& wall = *GetParent();
    const auto joint = [&](float dx, float dy, Joint side) {
        const GameBuilding* neighbour =
            map.GetBuildingAtPos(int(wall.GetIsoPos().x + dx), int(wall.GetIsoPos().y + dy));
        return neighbour && neighbour->IsWall() ? side : 0;
    };
    // The id combines the side bits: walls at x - 1 and x + 1 alone give 2 | 8 = 10, and a lone
    // wall gets 0.
    wall.SetState(ObjectState::Normal,
                  joint(-1, 0, PreviousX) | joint(0, -1, PreviousY) | joint(1, 0, NextX) | joint(0, 1, NextY));
}

std::shared_ptr<IGameBuildingStateAspect> WallStateAspect::CreateCopy() const
{
    return ce::make_component<WallStateAspect>(m_map);
}
