/*
 * Copies buildings along with their state aspect, and sets the construction flag from the server's
 * record or when an upgrade begins.
 */
#include "game_logic/village/GameBuilding.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/village/BuildingStateAspects.h"
#include "utils/EventBus.h"

#include "schemas/objects_generated.h"

GameBuilding::GameBuilding(const GameBuilding& other)
    : GameObject(other),
      Entity(),
      m_info(other.m_info),
      m_isBuilt(other.m_isBuilt),
      m_inConstruction(other.m_inConstruction)
{
    if (const auto* aspect = other.GetComponent<IGameBuildingStateAspect>())
        AddComponent(aspect->CreateCopy());
}

std::unique_ptr<GameBuilding> GameBuilding::CloneForMovement() const
{
    auto clone = std::make_unique<GameBuilding>(*this);
    // The copy constructor has just made an aspect. Without one, a state set by hand on the clone,
    // as in GameBuildingGroup::Rotate, is not worked out anew from the map.
    clone->EraseComponent<IGameBuildingStateAspect>();
    return clone;
}

void GameBuilding::SetBuildingInfo(const BuildingInfo& info)
{
    m_info = info;
    QX_ASSERT(GetTypeId() == m_info.GetTypeId(), "lol wtf");
    const int64_t completeTime = m_info.GetCompleteTime();
    // A complete time of 0 means that nothing is running, and one already past doesn't count
    // either.
    m_inConstruction = completeTime > 0 && Sl::Get<TimeManager>()->GetTimeLeft(completeTime) > 0;
    if (!m_info.IsCompleted())
        SetState(Lib::ObjectState::Appearing, 0);
}

void GameBuilding::BeginUpgrade()
{
    m_info.BeginUpgrade();
    BeginUpgradeSilent();
}

void GameBuilding::BeginUpgradeSilent()
{
    // Set before the event goes out, so that listeners already find the building in construction.
    m_inConstruction = true;
    EventBus::Instance()->m_buildingStarted.Call(this);
}
