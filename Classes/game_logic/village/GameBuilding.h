#pragma once

#include "component/Entity.h"
#include "game_logic/village/BuildingInfo.h"
#include "game_logic/village/GameObject.h"

#include <memory>

class IGameBuildingStateAspect;

/// A building on a map, with the server's record of it. The factories make it and give it its footprint.
class GameBuilding : public GameObject, public ce::Entity<GameBuilding, IGameBuildingStateAspect>
{
public:
    explicit GameBuilding(int typeId) : GameObject(typeId) {}
    /// The copy gets a state aspect of its own.
    GameBuilding(const GameBuilding& other);
    /// A copy without a state aspect, for the player to drag.
    std::unique_ptr<GameBuilding> CloneForMovement() const;

    Type GetType() const override { return Type::Building; }
    int GetLevel() const override { return m_info.GetLevel(); }
    /// As a fraction of the footprint.
    virtual engine::Vec2 GetMiddle() const { return {0.5f, 0.5f}; }
    bool IsWall() const { return GetTypeId() == BuildingTypes::c_wall; }

    const BuildingInfo& GetBuildingInfo() const { return m_info; }
    BuildingInfo& GetBuildingInfo() { return m_info; }
    /// Takes the server's record, and from it whether the building is in construction. Neither moves it nor changes its
    /// id.
    void SetBuildingInfo(const BuildingInfo& info);

    /// Marks the building as being upgraded from now on, and tells the event bus.
    void BeginUpgrade();
    /// Marks the building as in construction, and tells the event bus. The server's record stays as it is.
    void BeginUpgradeSilent();

    /// False while the player is still choosing its place.
    bool IsBuilt() const { return m_isBuilt; }
    void SetIsBuilt(bool built) { m_isBuilt = built; }
    /// Being built or upgraded.
    bool IsInConstruction() const { return m_inConstruction; }
    void SetInConstruction(bool inConstruction) { m_inConstruction = inConstruction; }

private:
    BuildingInfo m_info;
    bool m_isBuilt = false;
    bool m_inConstruction = false;
};

/// Null for a unit.
inline const GameBuilding* AsBuilding(const GameObject& object)
{
    return object.GetType() == GameObject::Type::Building ? static_cast<const GameBuilding*>(&object) : nullptr;
}
