#pragma once

#include "engine/base/Geometry.h"
#include "game_logic/village/map/Isometry.h"

#include <bitset>
#include <functional>
#include <memory>
#include <vector>

namespace Lib::Buildings
{
struct Type;
}

namespace czc
{
/// The cells of the home map, by index, on which some people may stand.
class CitizenArea
{
public:
    using Ptr = std::shared_ptr<const CitizenArea>;
    using Filter = std::function<bool(int column, int row)>;

    /// The map inside its border.
    static Ptr CreateDefault();
    /// A footprint without the cells that the filter refuses. Empty without a type.
    static Ptr CreateWithBuilding(const Lib::Buildings::Type* type, const engine::Vec2& at, const Filter& filter = {});

    bool IsEmpty() const { return m_cells.empty(); }
    bool IsAvailable(int cell) const { return size_t(cell) < m_holds.size() && m_holds[size_t(cell)]; }
    /// A random cell of the area; -1 when there is none.
    int GetAnyCell() const;
    /// A random cell of the area that nothing occupies; -1 when none was found.
    int GetFreeCell() const;
    /// A point in a cell on which nobody stands, if there is one. Not for an empty area.
    engine::Vec2 GetPlaceToStand() const;
    /// Whether anybody stands on a cell of the home map.
    static bool IsTaken(int cell);

private:
    static Ptr Create(int x, int y, int width, int height, const Filter& filter);

    std::vector<int> m_cells;
    std::bitset<Isometry::c_cells * Isometry::c_cells> m_holds;
};
} // namespace czc
