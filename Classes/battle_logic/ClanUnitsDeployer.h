#pragma once

#include "battle_logic/DeployMode.h"
#include "engine/base/Geometry.h"

#include <functional>
#include <map>

/// Drops a fixed stock of clan units at one cell of a battle, two a second, its kinds taking turns.
class ClanUnitsDeployer
{
public:
    /// Deploys what is selected. True when a unit was placed.
    using Deploy = std::function<bool(const engine::Vec2& point, const engine::Vec2& cell)>;
    /// Selects an item, and gives what was selected before.
    using Select = std::function<std::pair<DeployMode, int>(DeployMode mode, int item)>;

    ClanUnitsDeployer(Deploy deploy, Select select, const engine::Vec2& cell);

    /// Drops the units whose turn has come, and leaves the selection as it was. Call it once a frame.
    void Update(float dt);

private:
    engine::Vec2 m_isoPos;
    Deploy m_deploy;
    Select m_select;
    float m_timer = 0;
    std::map<int, int> m_stock{{1, 12}, {2, 10}, {3, 5}}; // counts by unit
    int m_nextUnit = 0;                                   // or the first after it that is left
};
