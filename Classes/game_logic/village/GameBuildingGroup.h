#pragma once

#include "game_logic/village/GameBuilding.h"

#include <map>
#include <memory>
#include <vector>

namespace GameCore
{
class Map;
}

/// A straight line of walls that the player moves or turns as one building. It is not on the map and holds copies of
/// the walls: the map changes only through Move.
class GameBuildingGroup final : public GameBuilding
{
public:
    static constexpr int c_serverId = -30;

    GameBuildingGroup(int typeId, std::shared_ptr<GameCore::Map> map);
    /// The line through a wall; null for a lone wall and for anything else.
    static std::unique_ptr<GameBuildingGroup> SelectGroup(const GameBuilding* start,
                                                          const std::shared_ptr<GameCore::Map>& map, bool preferX);

    void AddBuilding(const GameBuilding* building);

    /// The copies of the walls: of the selected one, of those after it, of those before it.
    const std::vector<std::unique_ptr<GameBuilding>>& GetBuildings() const { return m_members; }
    /// The copy of the selected wall; null for an empty group.
    GameBuilding* GetBaseBuilding() const { return m_members.empty() ? nullptr : m_members.front().get(); }
    /// The wall on the map that a copy stands for. Null when the map has lost it, or the copy is of another group.
    GameBuilding* GetBuildingOriginal(const GameBuilding* copy) const;
    bool IsXDirection() const { return m_isXDirection; }
    /// The middle of the selected wall, as a fraction of the whole line's footprint.
    engine::Vec2 GetMiddle() const override;

    /// Moves the line, and the copies of its walls along.
    void SetIsoPos(const engine::Vec2& cell) override;
    /// Turns the line by a quarter about the selected wall, and moves it back inside the map's border if need be.
    void Rotate();
    /// Whether the line stands elsewhere than its walls on the map. False when the map has lost one of them.
    bool IsMovable() const;
    /// Puts the map's walls where their copies are.
    void Move();

private:
    /// Adds the like buildings that follow one another from the start.
    void AddDirection(const GameBuilding& start, const engine::Vec2& step);
    /// Makes the footprint the one around all members.
    void FitMembers();

    std::vector<std::unique_ptr<GameBuilding>> m_members;
    std::map<const GameBuilding*, std::weak_ptr<GameBuilding>> m_originals; // by copy
    bool m_isXDirection = true;
    std::shared_ptr<GameCore::Map> m_map;
};
