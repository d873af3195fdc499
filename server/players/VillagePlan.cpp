#include "server/players/VillagePlan.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>

#include "schemas/buildings_generated.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

using enum Lib::Buildings::Class;

constexpr int c_middle = c_mapSize / 2;
constexpr int c_keepRadius = 4;    // of the wall around the castle
constexpr int c_widestRadius = 12; // of the outer wall

/// Where buildings of a class belong: on a square around the middle, by the radius of the wall and cells beyond it.
struct Quarter
{
    Lib::Buildings::Class buildingClass;
    double ofWall;
    int beyond;
    double turn; // where the first one stands, in parts of the way round
};

// In the order in which they get their places.
constexpr Quarter c_quarters[] = {{Turret, 1, -3, 0.125}, {Warehouse, 0.6, 0, 0}, {Clanhouse, 0.6, 0, 0.4},
                                  {Farm, 1, 3, 0.04},     {Staff, 1, 8, 0.125},   {Barracks, 1, 7, 0.25},
                                  {Other, 1, 4, 0.55}, // and whatever isn't named here
                                  {Builder, 1, 9, 0.625}, {Trap, 1, 1, 0.0625}};

const Quarter& QuarterOf(const BuildingType& type)
{
    const auto found = std::ranges::find(c_quarters, type.buildingClass, &Quarter::buildingClass);
    return found != std::end(c_quarters) ? *found : *std::ranges::find(c_quarters, Other, &Quarter::buildingClass);
}

struct Wanted
{
    const BuildingType* type;
    int level;
};

/// What makes villages of the same buildings different.
struct Look
{
    double turn = 0; // of all quarters, in parts of the way round
    bool mirrored = false;
    int middleX = c_middle;
    int middleY = c_middle;
    double spread = 1; // of what lies beyond the wall
};

class Plan
{
public:
    Plan(const GameData& data, int64_t now, const Look& look = {}) : m_data(data), m_now(now), m_look(look) {}

    void Keep(const Building& building)
    {
        m_buildings.push_back(building);
        const BuildingType* type = m_data.Building(building.typeId);
        if (!type)
            return;
        // Paths run between buildings; walls and traps may be touched.
        const int path = type->width > 1;
        for (int x = building.x - path; x < building.x + type->width + path; ++x)
            for (int y = building.y - path; y < building.y + type->height + path; ++y)
                if (x >= 0 && y >= 0 && x < c_mapSize && y < c_mapSize)
                    m_taken[x][y] = true;
    }

    void Put(const Wanted& wanted, Cell cell)
    {
        const int id = m_buildings.empty() ? 1 : std::ranges::max(m_buildings, {}, &Building::id).id + 1;
        Keep(FinishedBuilding(m_data, id, wanted.type->id, wanted.level, cell, m_now));
    }

    /// On the free place whose middle is nearest to a point.
    void PutNear(const Wanted& wanted, double x, double y)
    {
        const BuildingType& type = *wanted.type;
        const int border = static_cast<int>(AsInt(m_data.Rule("mapBorderSize")));
        std::optional<Cell> best;
        double nearest = HUGE_VAL;
        for (Cell cell{border, border}; cell.x + type.width <= c_mapSize - border; ++cell.x)
            for (cell.y = border; cell.y + type.height <= c_mapSize - border; ++cell.y)
            {
                const double distance = std::hypot(cell.x + type.width / 2.0 - x, cell.y + type.height / 2.0 - y);
                if (distance < nearest && IsFree(type, cell))
                {
                    nearest = distance;
                    best = cell;
                }
            }
        if (best)
            Put(wanted, *best);
    }

    void PutWall(const Wanted& wall, int radius)
    {
        const int left = m_look.middleX - radius, top = m_look.middleY - radius;
        const int side = 2 * radius - 1;
        for (int i = 0; i < side; ++i)
            for (const Cell cell : {Cell{i, 0}, {side, i}, {side - i, side}, {0, side - i}})
                Put(wall, {left + cell.x, top + cell.y});
    }

    /// Spreads the buildings of one quarter evenly around the middle.
    void PutAround(const std::vector<Wanted>& buildings, const Quarter& quarter, int wallRadius)
    {
        const double radius = quarter.ofWall * wallRadius + quarter.beyond * (quarter.beyond > 0 ? m_look.spread : 1);
        for (size_t i = 0; i < buildings.size(); ++i)
        {
            const double angle =
                2 * std::numbers::pi * (quarter.turn + m_look.turn + double(i) / double(buildings.size()));
            const double toSquare = radius / std::max(std::abs(std::cos(angle)), std::abs(std::sin(angle)));
            const double x = toSquare * std::cos(angle) * (m_look.mirrored ? -1 : 1);
            PutNear(buildings[i], m_look.middleX + x, m_look.middleY + toSquare * std::sin(angle));
        }
    }

    std::vector<Building> Take() { return std::move(m_buildings); }

private:
    bool IsFree(const BuildingType& type, Cell cell) const
    {
        for (int x = cell.x; x < cell.x + type.width; ++x)
            for (int y = cell.y; y < cell.y + type.height; ++y)
                if (m_taken[x][y])
                    return false;
        return true;
    }

    const GameData& m_data;
    int64_t m_now;
    const Look m_look;
    std::vector<Building> m_buildings;
    bool m_taken[c_mapSize][c_mapSize] = {};
};

int WallLength(int radius)
{
    return 8 * radius - 4;
}

/// Such decor is given, and not sold in the shop.
bool NeedsVoucher(const GameData& data, int typeId)
{
    constexpr int c_voucherGroup = 10;
    return std::ranges::any_of(Items(data.library, "resource"), [&](const Json& resource) {
        return Int(resource, "group") == c_voucherGroup && Int(resource, "usage") == typeId;
    });
}

/// Builds closed rings from the pieces that are allowed. Returns the radius of the outer one.
int PutWalls(Plan& plan, const Wanted& wall, int pieces)
{
    const int radius = std::min((pieces + 4) / 8, c_widestRadius);
    if (radius < c_keepRadius)
        return c_keepRadius;
    plan.PutWall(wall, radius);
    if (pieces - WallLength(radius) >= WallLength(c_keepRadius))
        plan.PutWall(wall, c_keepRadius);
    return radius;
}

/// Without the regions that a castle of that level has cleared.
void PutSurroundings(Plan& plan, const GameData& data, int clearedBy)
{
    for (const Building& building : Surroundings(data, 0, 0))
        if (const BuildingType* type = data.Building(building.typeId);
            !type->IsRegion() || type->castleLevelToClean > clearedBy)
            plan.Put({type, 1}, {building.x, building.y});
}

/// The first village with the tower that the tutorial builds.
std::vector<Building> AfterTutorial(const GameData& data, int64_t now)
{
    Plan plan(data, now);
    for (const Building& building : FirstVillage(data, now))
        plan.Keep(building);
    const auto isTower = [](const auto& entry) { return IsTurret(entry.second); };
    if (const auto tower = std::ranges::find_if(data.buildings, isTower); tower != data.buildings.end())
        plan.PutNear({&tower->second, 1}, c_middle + 4, c_middle - 6);
    PutSurroundings(plan, data, 0);
    return plan.Take();
}

/// How many of a type stand in a village, and at which level, out of what the castle allows.
using Share = std::function<Allowance(const BuildingType& type, const Allowance& allowed)>;

void PutBuildings(Plan& plan, const GameData& data, const BuildingLevel& castle, const Share& share)
{
    int wallRadius = c_keepRadius;
    std::map<const Quarter*, std::vector<Wanted>> quarters;
    for (const auto& [typeId, allowed] : castle.allows)
    {
        const BuildingType* type = data.Building(typeId);
        if (!type || !type->editable || type->hiddenInShop || type->IsOfEvent() || NeedsVoucher(data, typeId) ||
            type->levels.empty() || type->levels[0].lifetime > 0)
            continue;
        const auto [count, level] = share(*type, allowed);
        const Wanted wanted{type, std::clamp(level, 1, static_cast<int>(type->levels.size()))};
        if (typeId == BuildingKind::c_wall)
            wallRadius = PutWalls(plan, wanted, count);
        else
            std::fill_n(back_inserter(quarters[&QuarterOf(*type)]), count, wanted);
    }
    for (const auto& [quarter, buildings] : quarters)
        plan.PutAround(buildings, *quarter, wallRadius);
}

} // namespace

std::vector<Building> PlanVillage(const GameData& data, Growth growth, int64_t now)
{
    const BuildingType* castle = data.Building(BuildingKind::c_castle);
    if (growth == Growth::Beginner || !castle || castle->levels.empty())
        return AfterTutorial(data, now);

    // A grown village leaves one building and one level of each kind to be played.
    const int left = growth == Growth::Largest ? 0 : 1;
    const int topLevel = static_cast<int>(castle->levels.size());
    const int castleLevel = left ? (topLevel + 1) / 2 : topLevel;
    Plan plan(data, now);
    plan.PutNear({castle, castleLevel}, c_middle, c_middle);
    PutSurroundings(plan, data, left ? 0 : castleLevel);
    PutBuildings(plan, data, *castle->Level(castleLevel), [left](const BuildingType& type, const Allowance& allowed) {
        const int count = allowed.count - left;
        return Allowance{type.id == BuildingKind::c_wall ? count : std::max(count, 1), allowed.maxLevel - left};
    });
    return plan.Take();
}

bool IsTurret(const BuildingType& type)
{
    return type.buildingClass == Turret;
}

Allowance Defences(const BuildingType& type, const Allowance& allowed, double part)
{
    const int count = static_cast<int>(std::lround(allowed.count * part));
    return {IsTurret(type) && allowed.count > 0 ? std::max(count, 1) : count,
            std::max(static_cast<int>(std::lround(allowed.maxLevel * part)), 1)};
}

std::vector<Building> PlanRival(const GameData& data, int castleLevel, double defended, int number, int64_t now)
{
    const BuildingType& castle = *data.Building(BuildingKind::c_castle);
    std::mt19937 chance(static_cast<unsigned>(number * 8 + castleLevel));
    const auto draw = [&](int count) { return static_cast<int>(chance() % static_cast<unsigned>(count)); };
    const Look look{draw(24) / 24.0, draw(2) == 1, c_middle + draw(7) - 3, c_middle + draw(7) - 3,
                    castleLevel > 1 ? 1 : 0.8};

    Plan plan(data, now, look);
    plan.PutNear({&castle, castleLevel}, look.middleX, look.middleY);
    PutSurroundings(plan, data, castleLevel);
    PutBuildings(plan, data, *castle.Level(castleLevel), [&](const BuildingType& type, const Allowance& allowed) {
        if (IsTurret(type) || type.buildingClass == Trap || type.id == BuildingKind::c_wall)
            return Defences(type, allowed, defended);
        if (type.buildingClass == Decor) // everybody has his own taste
            return Allowance{draw(3) == 0 ? 1 : 0, 1};
        return Allowance{allowed.count, allowed.maxLevel - draw(2)};
    });
    return plan.Take();
}

} // namespace server
