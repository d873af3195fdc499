#pragma once

class GameBuilding;
class OccupiedCellsData;

namespace GameCore
{
/// Decides which cells a building takes in a map's three grids.
class IMapState
{
public:
    /// The widest ring of cells that a building keeps around itself.
    static constexpr int c_margin = 1;

    virtual ~IMapState() = default;
    virtual void AddOccupiedCells(const GameBuilding& building, OccupiedCellsData& occupied,
                                  OccupiedCellsData& forUnits, OccupiedCellsData& forBuildings) const = 0;
};

/// The rules of a village at peace.
class HomeState final : public IMapState
{
public:
    void AddOccupiedCells(const GameBuilding& building, OccupiedCellsData& occupied, OccupiedCellsData& forUnits,
                          OccupiedCellsData& forBuildings) const override;
};
} // namespace GameCore
