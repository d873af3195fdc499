#include "game_logic/village/GameObjectEditor.h"

#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/map/Map.h"

#include "schemas/objects_generated.h"

namespace
{
constexpr float c_leastMove = 0.005f; // cells
}

bool GameObjectEditor::HasObject() const
{
    return QX_ASSERT(m_object, "No object in editor!");
}

void GameObjectEditor::AnnounceState()
{
    if (m_map)
        m_map->ObjectStateChanged(m_object);
}

void GameObjectEditor::SetIsoPos(const engine::Vec2& cell)
{
    if (!HasObject())
        return;
    const engine::Vec2 previous = m_object->GetIsoPos();
    const bool moves = std::abs(cell.x - previous.x) > c_leastMove || std::abs(cell.y - previous.y) > c_leastMove;
    m_object->SetIsoPos(cell);
    if (m_map && moves)
        m_map->ObjectMoved(m_object, previous);
}

void GameObjectEditor::SetState(Lib::ObjectState state, int stateId)
{
    if (!HasObject())
        return;
    m_object->SetState(state, stateId);
    AnnounceState();
}

void GameObjectEditor::SetStateAndDirection(Lib::ObjectState state, int stateId, const engine::Vec2& direction)
{
    if (m_object)
        m_object->SetDirection(direction);
    SetState(state, stateId);
}

GameBuildingEditor::GameBuildingEditor(GameCore::Map* map, GameBuilding* building) : GameObjectEditor(map, building) {}

GameBuilding* GameBuildingEditor::Building() const
{
    return HasObject() ? static_cast<GameBuilding*>(m_object) : nullptr;
}

void GameBuildingEditor::SetIsBuilt(bool built)
{
    if (GameBuilding* building = Building())
        building->SetIsBuilt(built);
}

void GameBuildingEditor::SetInConstruction(bool inConstruction)
{
    if (GameBuilding* building = Building())
        building->SetInConstruction(inConstruction);
}

void GameBuildingEditor::BeginUpgradeSilent()
{
    if (GameBuilding* building = Building())
        building->BeginUpgradeSilent();
}

void GameBuildingEditor::BeginUpgrade()
{
    GameBuilding* building = Building();
    if (!building)
        return;
    building->BeginUpgrade();
    UpdateStateFromAspect(Lib::ObjectState::Appearing, 0);
}

void GameBuildingEditor::UpdateStateFromAspect(Lib::ObjectState state, int stateId)
{
    GameBuilding* building = Building();
    if (!building)
        return;
    auto* aspect = building->GetComponent<IGameBuildingStateAspect>();
    if (!aspect)
        building->SetState(state, stateId);
    else if (m_map)
        aspect->UpdateStateFromMap(*m_map);
    else
        aspect->UpdateState();
    AnnounceState();
}
