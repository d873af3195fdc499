#pragma once

#include "game_logic/village/GameObject.h"

class GameBuilding;

namespace GameCore
{
class Map;
}

/// Changes an object and tells the map's listeners. The map hands it out; drop it right after use. Without a map it
/// tells nobody, without an object it reports that and does nothing.
class GameObjectEditor
{
public:
    GameObjectEditor(GameCore::Map* map, GameObject* object) : m_map(map), m_object(object) {}

    GameObject* GetObject() const { return m_object; }

    /// A move too small to see is not announced.
    void SetIsoPos(const engine::Vec2& cell);
    /// Announced also when nothing has changed.
    void SetState(Lib::ObjectState state, int stateId);
    void SetStateAndDirection(Lib::ObjectState state, int stateId, const engine::Vec2& direction);

protected:
    bool HasObject() const;
    void AnnounceState();

    GameCore::Map* m_map;
    GameObject* m_object;
};

class GameBuildingEditor : public GameObjectEditor
{
public:
    GameBuildingEditor(GameCore::Map* map, GameBuilding* building);

    // These three are not announced.
    void SetIsBuilt(bool built);
    void SetInConstruction(bool inConstruction);
    void BeginUpgradeSilent();

    void BeginUpgrade();
    /// Has the state aspect work out the state. A building without an aspect takes the given one.
    void UpdateStateFromAspect(Lib::ObjectState state, int stateId);

private:
    /// Null after a report.
    GameBuilding* Building() const;
};
