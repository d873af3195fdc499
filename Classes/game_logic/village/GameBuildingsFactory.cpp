#include "game_logic/village/GameBuildingsFactory.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/people/MilitaryGroups.h"
#include "top_event/TopEventManager.h"

#include "schemas/buildings_generated.h"

using Lib::Buildings::Class;

namespace
{
bool IsTraining(const GameBuilding&)
{
    const ArmyManager& armies = Armies();
    return armies.GetArmyState(1) == ArmyState::Training || armies.GetArmyState(2) == ArmyState::Training;
}

bool HoldsSoldiers(const GameBuilding& building)
{
    const czc::HQMilitaryGroup* group = Home().GetStaffController(building.GetServerId());
    return !tutor::Enabled() && group && !group->IsEmpty();
}

bool IsEventAvailable(const GameBuilding&)
{
    const int64_t available = TopEvent().GetTopEventInfo().availableTimestamp;
    return available >= 1 && Sl::Get<TimeManager>()->GetTimeLeft(available) <= 0;
}

std::shared_ptr<IGameBuildingStateAspect> MakeHomeAspect(Class buildingClass)
{
    switch (buildingClass)
    {
    case Class::Barracks:
        return ce::make_component<WorkplaceStateAspect>(IsTraining);
    case Class::Staff:
        return ce::make_component<WorkplaceStateAspect>(HoldsSoldiers);
    case Class::TopEvent:
        return ce::make_component<WorkplaceStateAspect>(IsEventAvailable);
    case Class::Wall:
        return ce::make_component<WallStateAspect>(Home().GetHomeMap());
    default:
        return nullptr;
    }
}

void Attach(GameBuilding& building, const std::shared_ptr<IGameBuildingStateAspect>& aspect)
{
    if (!aspect)
        return;
    building.AddComponent(aspect);
    aspect->UpdateState();
}
} // namespace

std::shared_ptr<GameBuilding> GameBuildingsFactoryBase::CreateBuildingPtr(int typeId)
{
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(typeId);
    if (!type)
        return nullptr;
    auto building = std::make_shared<GameBuilding>(typeId);
    building->SetIsoSize({float(type->width()), float(type->height())});
    return building;
}

std::shared_ptr<GameBuilding> GameBuildingsFactoryHome::CreateBuildingPtr(int typeId)
{
    auto building = GameBuildingsFactoryBase::CreateBuildingPtr(typeId);
    if (building)
        Attach(*building, MakeHomeAspect(GameBuildingHelpers::GetBuildingType(typeId)->buildingClass()));
    return building;
}

std::shared_ptr<GameBuilding> GameBuildingsFactoryTownEdit::CreateBuildingPtr(int typeId,
                                                                              const std::shared_ptr<GameCore::Map>& map)
{
    auto building = GameBuildingsFactoryBase::CreateBuildingPtr(typeId);
    if (building && GameBuildingHelpers::BuildingHasClass(*building, Class::Wall))
        Attach(*building, ce::make_component<WallStateAspect>(map));
    return building;
}
