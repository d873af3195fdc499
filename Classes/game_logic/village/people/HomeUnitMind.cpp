/*
 * Moves single people about the home map, one mind for each unit, found again by its server id at
 * every update. An idle unit now and then strolls in a straight line to a free cell, and a walking
 * one is carried towards m_targetPos until StandOnTarget puts it there and makes it idle again.
 * Citizens also leave cells that become occupied. Soldiers can be sent to a new area, along a
 * searched path or, for types that move freely, straight. The unit's state on the map decides
 * between walking and idling, so starting a walk means setting both the target and the state.
 */
#include "game_logic/village/people/HomeUnitMind.h"

#include "common/utils/Random.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using GameCore::Map;
using HomePathFinder::Path;
using Lib::ObjectState;
using Lib::Buildings::Class;

namespace
{
constexpr Vec2 c_directions[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
constexpr int c_longestStroll = 10; // cells
constexpr float c_maxPathCost = 10'000;
constexpr int c_closed = -1;

Map& HomeMap()
{
    return *Home().GetHomeMap();
}

bool Walks(const GameObjectEditor& unit)
{
    return unit.GetObject()->GetState() == ObjectState::Moving;
}

const Vec2& PlaceOf(const GameObjectEditor& unit)
{
    return unit.GetObject()->GetIsoPos();
}

void Walk(GameObjectEditor& unit, const Vec2& direction)
{
    unit.SetStateAndDirection(ObjectState::Moving, 0, direction.normalized());
}

bool MovesFreely(int typeId)
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(typeId);
    return type && type->stats() && (type->stats()->airUnit() || type->stats()->movesStraight());
}

/// Soldiers cross wild land, a wall when the way round is long, and a camp but for its fire.
int CostForSoldiers(const Map& map, int x, int y)
{
    const GameBuilding* building = map.GetBuildingAtPos(x, y);
    if (!building || GameBuildingHelpers::BuildingHasOneOfClasses(*building, {Class::Region, Class::Background}))
        return 1;
    const StaffSettings& settings = gc()->GetGameLib()->GetStaffSettings();
    // A weight above 1 is the price of the whole step: at 8, a wall cell would count as much as
    // eight straight steps over open ground.
    if (building->IsWall())
        return settings.wallWeight;
    if (!GameBuildingHelpers::BuildingHasClass(*building, Class::Staff))
        return c_closed;
    return settings.fireRect.contains(Vec2(float(x), float(y)) - building->GetIsoPos()) ? c_closed : 1;
}

/// A slanted step beside something would cut off its corner: it goes through the corner itself.
Path::Points AroundCorners(const Path& path, Path::Cost cost)
{
    Path::Points points{path.GetSteps().front().from};
    for (const HomePathFinder::Step& step : path.GetSteps())
    {
        const int x = int(step.from.x), y = int(step.from.y);
        const int toX = int(step.to.x), toY = int(step.to.y);
        // Any cost but 1 counts as something in the way, walls included. Cells reach from their
        // index to the next, so the shared corner has the larger index on each axis: from (3, 5)
        // to (4, 4) it is (4, 5).
        if (std::abs(toX - x) == 1 && std::abs(toY - y) == 1 && (cost(toX, y) != 1 || cost(x, toY) != 1))
            points.emplace_back(float(std::max(x, toX)), float(std::max(y, toY)));
        points.push_back(step.to);
    }
    return points;
}
} // namespace

HomeUnitMind::HomeUnitMind(int serverId, int typeId, czc::CitizenArea::Ptr area)
    : m_area(std::move(area)),
      m_typeId(typeId),
      m_serverId(serverId)
{
}

float HomeUnitMind::GetSpeed() const
{
    return Units().GetSpeed(m_typeId);
}

GameObjectEditor HomeUnitMind::Edit() const
{
    Map& map = HomeMap();
    // The lookup may find no unit, so callers check GetObject before they use the result.
    return {&map, map.GetUnitByServerId(m_serverId)};
}

void HomeUnitMind::Update(float dt)
{
    if (GameObjectEditor unit = Edit(); unit.GetObject())
        Think(unit, dt);
}

void HomeUnitMind::Wander(GameObjectEditor& unit, float dt)
{
    // One draw a second with a chance of one in three starts a stroll. For a soldier the same
    // timer counts up along a path, so on arrival it still holds the walking time, and he rests
    // that long before the first draw.
    if ((m_timer -= dt) >= 0)
        return;
    m_timer = 1;
    if (RandRange(0, 3) == 0)
        Move(unit);
}

void HomeUnitMind::Move(GameObjectEditor& unit)
{
    const auto isOpen = [this](const Vec2& at) { return Isometry::inField(at.x, at.y) && MayEnter(Map::Index(at)); };
    const Vec2 step = c_directions[RandRange(0, int(std::size(c_directions)))];
    Vec2 start = PlaceOf(unit);
    Path::FixUnitPos(start);

    // A slanted walk also brushes the two cells beside each step.
    Vec2 end = start;
    // The stroll stops before the first closed cell. For a straight step one of the side tests
    // falls on the cell he is in, so that has to be open too.
    for (int steps = RandRange(0, c_longestStroll + 1); steps > 0; --steps, end += step)
        if (!isOpen(end + step) || !isOpen(end + Vec2(step.x, 0)) || !isOpen(end + Vec2(0, step.y)))
            break;
    // People may be passed but not joined, so the end moves back past taken cells. Centres differ
    // by whole steps, which floats hold exactly, so the walk back does meet the start.
    while (end != start && czc::CitizenArea::IsTaken(Map::Index(end)))
        end -= step;
    if (end == start)
        return;

    m_targetPos = end;
    Path::Bend(m_targetPos);
    Walk(unit, end - PlaceOf(unit));
}

void HomeUnitMind::UpdateUnitPosition(GameObjectEditor& unit, float dt)
{
    const Vec2 rest = m_targetPos - PlaceOf(unit);
    const float distance = rest.length();
    const float covered = GetSpeed() * dt;
    // Goes the covered share of what is left: with 2 cells to go and 0.5 covered, a quarter of the
    // rest. The last hundredth is skipped by standing on the target, and the first test keeps a
    // distance of 0 out of the division.
    if (distance > 0.01f && covered < 0.99f * distance)
        unit.SetIsoPos(PlaceOf(unit) + rest * (covered / distance));
    else
        StandOnTarget(unit);
}

void HomeUnitMind::StandOnTarget(GameObjectEditor& unit)
{
    unit.SetIsoPos(m_targetPos);
    unit.SetState(ObjectState::Normal, 0);
}

// Citizens

void CitizenMind::Think(GameObjectEditor& unit, float dt)
{
    if (unit.GetObject()->GetState() == ObjectState::Destroyed)
        return;
    if (Walks(unit))
        UpdateUnitPosition(unit, dt);
    else
        Wander(unit, dt);
    // Checked after the move and also while idle, since a building can be put on a citizen who
    // stands still.
    if (!HomeMap().IsCellEmpty(int(PlaceOf(unit).x), int(PlaceOf(unit).y)))
        StepAside(unit);
}

bool CitizenMind::MayEnter(int cell) const
{
    return HomeUnitMind::MayEnter(cell) && !HomeMap().GetOccupiedCells().contains(cell);
}

/// Moves a citizen out of the way of a building that has come to where he is.
void CitizenMind::StepAside(GameObjectEditor& unit)
{
    // Nearer places are tried first, in eight directions. He is put there at once, without
    // walking; if no place is open, he stays and the next update tries again.
    for (int distance = 1; distance <= c_longestStroll; ++distance)
        for (const Vec2& direction : c_directions)
        {
            const Vec2 point = PlaceOf(unit) + direction * float(distance);
            if (!Isometry::inField(point.x, point.y) || !MayEnter(Map::Index(point)))
                continue;
            m_targetPos = point;
            return StandOnTarget(unit);
        }
}

// Soldiers

void MilitaryMind::Think(GameObjectEditor& unit, float dt)
{
    if (!Walks(unit))
        Wander(unit, dt);
    else if (m_isFollowingPath)
        FollowPath(unit, dt);
    else
        UpdateUnitPosition(unit, dt);
}

void MilitaryMind::SetAvailableCells(czc::CitizenArea::Ptr area)
{
    m_area = std::move(area);
    // GetPlaceToStand needs a cell to choose from, so with an empty area the soldier stays where
    // he is.
    if (!m_area->IsEmpty())
        MoveToNewLocation(m_area->GetPlaceToStand());
}

void MilitaryMind::MoveToNewLocation(const Vec2& point)
{
    m_targetPos = point;
    GameObjectEditor unit = Edit();
    if (!unit.GetObject())
        return;
    if (MovesFreely(GetTypeId()))
        return Walk(unit, point - PlaceOf(unit));

    unit.SetState(ObjectState::Moving, 0);
    m_isFollowingPath = true;
    // No step has this index, so the first one is sure to set a direction. The timer starts at 0
    // because FollowPath works out the place from the whole time since the start.
    m_lastStepIndex = -1;
    m_timer = 0;
    FindPath(PlaceOf(unit));
}

void MilitaryMind::FindPath(const Vec2& start)
{
    const auto cost = [&map = HomeMap()](int x, int y) { return CostForSoldiers(map, x, y); };
    // The last stretch is straight, so it begins in the goal's own cell where that can be entered.
    const auto isGoal = [&](const Vec2& point, const Vec2& goal) {
        // Compared within one cell on each axis. When the goal's own cell is closed, a
        // neighbouring cell will do, and the last stretch leads in from there.
        return std::abs(point.x - goal.x) < 1 && std::abs(point.y - goal.y) < 1 &&
               (Map::Index(point) == Map::Index(goal) || cost(int(goal.x), int(goal.y)) == c_closed);
    };
    m_path = Path::Find(cost, start, m_targetPos, isGoal, c_maxPathCost);
    // With no steps FollowPath ends at once, which puts the soldier straight on the target.
    if (m_path.Empty())
        return;
    Path::Points points = AroundCorners(m_path, cost);
    // Needed when the search ends at the start itself, as its points then do not include the
    // target. Otherwise it adds a step of no length, which FollowPath passes over.
    points.push_back(m_targetPos);
    m_path = Path(points);
}

void MilitaryMind::FollowPath(GameObjectEditor& unit, float dt)
{
    m_timer += dt;
    float covered = GetSpeed() * m_timer;
    int index = 0;
    // Uses up the distance step by step: with lengths 2 and 3 and 4 covered, the place is 2/3
    // along the second step. A step of length 0 never passes the test below, so nothing is divided
    // by 0.
    for (const HomePathFinder::Step& step : m_path.GetSteps())
    {
        if (covered < step.length)
        {
            unit.SetIsoPos(step.from + (step.to - step.from) * (covered / step.length));
            // The state and direction are set only when a new step begins, not at every update.
            if (std::exchange(m_lastStepIndex, index) != index)
                Walk(unit, step.to - step.from);
            return;
        }
        covered -= step.length;
        ++index;
    }
    m_isFollowingPath = false;
    StandOnTarget(unit);
}

void FakeMilitaryMind::Think(GameObjectEditor& unit, float dt)
{
    // Once arrived, he does not wander like other soldiers; he stays idle, and that is what
    // IsReadyForDelete looks for.
    if (Walks(unit))
        MilitaryMind::Think(unit, dt);
}

bool FakeMilitaryMind::IsReadyForDelete() const
{
    const GameObjectEditor unit = Edit();
    // A unit that has not yet been sent off also counts as ready, so the walk must start before
    // this is asked. Without a unit on the map the answer is false.
    return unit.GetObject() && !Walks(unit);
}
