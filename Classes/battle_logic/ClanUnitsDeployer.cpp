/*
 * Spends a stock of units by borrowing the player's selection: each drop selects a unit, deploys
 * it and puts the former selection back.
 */
#include "battle_logic/ClanUnitsDeployer.h"

#include "game_logic/village/map/Isometry.h"

namespace
{
constexpr float c_interval = 0.5f; // seconds
}

ClanUnitsDeployer::ClanUnitsDeployer(Deploy deploy, Select select, const engine::Vec2& cell)
    : m_isoPos(cell),
      m_deploy(std::move(deploy)),
      m_select(std::move(select))
{
}

void ClanUnitsDeployer::Update(float dt)
{
    // A long frame catches up: from 0, a dt of 1.2 gives two tries and leaves 0.2.
    for (m_timer += dt; m_timer > c_interval && !m_stock.empty(); m_timer -= c_interval)
    {
        auto entry = m_stock.lower_bound(m_nextUnit);
        if (entry == m_stock.end())
            entry = m_stock.begin();

        const auto [mode, item] = m_select(DeployMode::ExtraUnit, entry->first);
        if (m_deploy(Isometry::PositionForIsoAt(m_isoPos), m_isoPos))
        {
            // Moves on only after a success, so a refused unit is tried again at the next
            // interval.
            m_nextUnit = entry->first + 1;
            if (--entry->second == 0)
                m_stock.erase(entry);
        }
        m_select(mode, item);
    }
}
