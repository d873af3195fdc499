/*
 * Checks path finding on a grid of cells, from the length of a single step up to whole searches. A
 * search takes a cost callback, a test for having arrived and an upper limit, and gives back a
 * path whose steps are then examined. The last test builds random maps and holds the search
 * against Flood(), a breadth-first fill that ignores costs except to tell passable cells from
 * blocked ones, so both must agree on what can be reached.
 */
#include "game_logic/village/people/HomePathFinder.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>

using engine::Vec2;
using HomePathFinder::Path;

namespace
{
constexpr int c_side = 62;

// Strictly below 1 on both axes, so between two cell centres it holds just for the same cell.
const auto IsNear = [](const Vec2& point, const Vec2& goal) {
    return std::abs(point.x - goal.x) < 1 && std::abs(point.y - goal.y) < 1;
};
const auto Open = [](int, int) { return 1; };

/// By cell, whether steps in eight directions lead there.
std::vector<bool> Flood(const std::vector<int>& costs, int start)
{
    std::vector<bool> reached(costs.size());
    reached[start] = true;
    for (std::deque<int> next{start}; !next.empty(); next.pop_front())
        for (int x = next[0] % c_side - 1; x <= next[0] % c_side + 1; ++x)
            for (int y = next[0] / c_side - 1; y <= next[0] / c_side + 1; ++y)
            {
                const int cell = x + y * c_side;
                // The bounds come first, as the index is -1 for x = -1 in row 0. Costs below 0 and
                // above 10'000 both block, so 20 is passable while -1 and 999'999 are not.
                if (x < 0 || y < 0 || x >= c_side || y >= c_side || reached[cell] || costs[cell] < 0 ||
                    costs[cell] > 10'000)
                    continue;
                reached[cell] = true;
                next.push_back(cell);
            }
    return reached;
}
} // namespace

TEST(Paths, AreMeasuredAsTheEyeSeesThem)
{
    // The lengths are distances in the isometric picture divided by 48: one cell along x moves the
    // point by (32, -16), which is 35.78 long and gives 0.7454, while (1, -1) moves it by (64, 0)
    // and gives 1.3333.
    for (const auto& [way, length] :
         {std::pair<Vec2, float>{{1, 0}, 0.7454f}, {{0, 1}, 0.7454f}, {{1, 1}, 0.6667f}, {{1, -1}, 1.3333f}, {{}, 0}})
        EXPECT_NEAR(Path({Vec2(5, 5), Vec2(5, 5) + way}).GetSteps().at(0).length, length, 0.0001f);
    EXPECT_TRUE(Path(Path::Points{Vec2(5, 5)}).Empty());
    EXPECT_NEAR(Path::Heuristic({3, 1}, {0, 0}, {10, 0}), (2 + 1.4142f) * 1.15f + 0.01f, 0.0001f);
}

TEST(Paths, CrossAWallOnlyWhenTheWayRoundCostsMore)
{
    // From (10, 10) to (20, 10), with a wall along x = 15 that has one gap.
    struct Case
    {
        int wall;
        int gap;
        float maxF;
        int crossesAt; // -1: no way
    };
    // At a cost of 20 the wall loses to a gap three rows away but beats one 50 rows away. Going
    // round by row 60 takes at least 100 steps, so a limit of 50 leaves no path. A gap of -1
    // matches no row and closes the wall.
    for (const Case& c : {Case{20, 13, 10'000, 13},
                          {20, 60, 10'000, 10},
                          {0, 13, 10'000, 10},
                          {-1, 60, 10'000, 60},
                          {999'999, 60, 10'000, 60},
                          {-1, 60, 50, -1},
                          {-1, -1, 10'000, -1}})
    {
        const auto cost = [&](int x, int y) { return x == 15 && y != c.gap ? c.wall : 1; };
        const Path path = Path::Find(cost, {10.5f, 10.5f}, {20.5f, 10.5f}, IsNear, c.maxF);
        int crossing = -1;
        for (const HomePathFinder::Step& step : path.GetSteps())
            crossing = int(step.to.x) == 15 ? int(step.to.y) : crossing;
        EXPECT_EQ(crossing, c.crossesAt) << "wall " << c.wall << ", gap " << c.gap;
    }
}

TEST(Paths, BeginAndEndOffTheMap)
{
    const auto steps = Path::Find(Open, {-0.5f, 10.5f}, {8, 64.5f}, IsNear, 10'000).GetSteps();
    ASSERT_GT(steps.size(), 50u);
    EXPECT_EQ(steps.front().from, Vec2(-0.5f, 10.5f));
    EXPECT_EQ(int(steps.front().to.x), 1);
    EXPECT_EQ(int(steps.back().from.y), 63);
    EXPECT_EQ(steps.back().to, Vec2(8, 64.5f));
}

TEST(Paths, AreBentThroughTheCentres)
{
    Path there = Path::Find(Open, {3.2f, 3.2f}, {3.9f, 4.1f}, IsNear, 10'000);
    ASSERT_EQ(there.GetSteps().size(), 1u);
    // The start is already near the goal, 0.7 and 0.9 away, and that makes one step of length 0
    // instead of an empty path.
    EXPECT_EQ(there.GetSteps()[0].length, 0);
    there.BendPath({7, 7});
    EXPECT_EQ(there.GetSteps()[0].to, Vec2(7, 7));

    Path path({Vec2(1.1f, 1.1f), Vec2(2.2f, 1.3f), Vec2(2.9f, 4.1f)});
    path.BendPath({1.2f, 1.9f});
    const auto& steps = path.GetSteps();
    EXPECT_EQ(steps[0].bentFrom, Vec2(1.2f, 1.9f));
    EXPECT_EQ(steps[1].from, Vec2(2.5f, 1.5f));
    // After bending, this is the plain distance between the centres (2.5, 1.5) and (2.5, 4.5), not
    // the 2.236 that the picture's measure would give.
    EXPECT_EQ(steps[1].length, 3);
    EXPECT_EQ(steps[0].bentTo, steps[1].bentFrom);
    EXPECT_TRUE(engine::Rect(2.5f, 1.5f, 0.5f, 0.5f).contains(steps[0].bentTo));
}

TEST(Paths, ReachWhatAFloodReaches)
{
    std::mt19937 random(7);
    // Uses the raw output, because the standard fixes the numbers of mt19937 but not those of its
    // distributions.
    const auto draw = [&](int below) { return int(random() % unsigned(below)); };
    const auto centre = [](int cell) { return Vec2(float(cell % c_side) + 0.5f, float(cell / c_side) + 0.5f); };
    int found = 0;
    int missed = 0;
    for (int village = 0; village < 12; ++village)
    {
        std::vector<int> costs(c_side * c_side, 1);
        for (int building = 0; building < 100 + 60 * village; ++building)
        {
            const int size = 1 + draw(4), x = draw(c_side - size + 1), y = draw(c_side - size + 1);
            const int cost = size == 1 ? 20 : draw(2) ? -1 : 999'999;
            for (int i = 0; i < size * size; ++i)
                costs[x + i % size + (y + i / size) * c_side] = cost;
        }
        const auto cost = [&](int x, int y) { return costs.at(x + y * c_side); };
        const int start = int(std::find(costs.begin() + 1500, costs.end(), 1) - costs.begin());
        const std::vector<bool> reached = Flood(costs, start);

        for (int goal = draw(50); goal < c_side * c_side; goal += 1 + draw(100))
        {
            const Path path = Path::Find(cost, centre(start), centre(goal), IsNear, 10'000);
            ASSERT_EQ(!path.Empty(), reached[goal]) << "village " << village << ", cell " << goal;
            ++(path.Empty() ? missed : found);
            for (const HomePathFinder::Step& step : path.GetSteps())
            {
                ASSERT_LE(std::abs(int(step.to.x) - int(step.from.x)), 1);
                ASSERT_LE(std::abs(int(step.to.y) - int(step.from.y)), 1);
                ASSERT_TRUE(reached[int(step.to.x) + int(step.to.y) * c_side]);
            }
        }
    }
    // Without enough of both outcomes the comparison above would prove little.
    EXPECT_GT(std::min(found, missed), 100);
}
