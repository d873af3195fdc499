#pragma once

#include <functional>
#include <set>

class GameBuilding;

/// Tells which cells of a village or a battle are closed.
class IGridOccupiedCells
{
public:
    virtual ~IGridOccupiedCells() = default;

    virtual void ForEachOccupiedBuilding(const std::function<void(const GameBuilding*)>& function) const = 0;
    /// The indices of the cells that units must keep off.
    virtual const std::set<int>& GetOccupiedForUnitsCells() const = 0;
};
