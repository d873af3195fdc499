#pragma once

#include "common/utils/FunctionRef.h"
#include "engine/base/Geometry.h"

#include <vector>

/// Ways over the home map. Points are in cells: cell (i, j) reaches from there to (i + 1, j + 1).
namespace HomePathFinder
{
/// A random point inside the cell of a point.
engine::Vec2 RandomPointIn(const engine::Vec2& cell);

/// A straight stretch of a path.
struct Step
{
    engine::Vec2 from;
    engine::Vec2 to;
    engine::Vec2 bentFrom; // a jittered outline of the same stretch, after BendPath
    engine::Vec2 bentTo;
    float length = 0; // as the eye sees it, so that walkers keep one pace on the screen
};

class Path
{
public:
    using Points = std::vector<engine::Vec2>;
    /// Gives the cost of a step onto a cell. Below 0 the cell is closed; 0 and 1 stand for the step's length.
    using Cost = FunctionRef<int(int x, int y)>;
    using GoalTest = FunctionRef<bool(const engine::Vec2& point, const engine::Vec2& goal)>;

    /// Finds a way; start and goal may lie off the map. When none costs at most `maxF`, only the parts off the map are
    /// left.
    static Path Find(Cost cost, const engine::Vec2& start, const engine::Vec2& goal, GoalTest isGoal, float maxF);
    /// Finds a way on the map: the start, a random point of each cell between, and the goal. Empty without one.
    static Points FindInternal(Cost cost, const engine::Vec2& start, const engine::Vec2& goal, GoalTest isGoal,
                               float maxF);
    /// What the rest of the way may cost; a little more off the straight line.
    static float Heuristic(const engine::Vec2& point, const engine::Vec2& goal, const engine::Vec2& start);
    /// Moves a point to a random place between the centre of its cell and the far corner.
    static void Bend(engine::Vec2& point);
    /// Moves a point to the centre of its cell.
    static void FixUnitPos(engine::Vec2& point);

    Path() = default;
    explicit Path(const Points& points);

    const std::vector<Step>& GetSteps() const { return m_steps; }
    bool Empty() const { return m_steps.empty(); }
    /// Leads the steps through the centres of their cells, measures them in cells, and fills the bent outline.
    void BendPath(const engine::Vec2& start);

private:
    std::vector<Step> m_steps;
};
} // namespace HomePathFinder
