#pragma once

#include "common/utils/Signals.h"
#include "game_views/CompositeView/CompositeViewBaseAspects.h"

#include <string>
#include <unordered_set>

class GameObject;

namespace Battle
{
class IEvents;
}

// Small parts of a building's view, each of which follows one thing in the game.

/// The cells of all walls in a battle or a visited village. A broken wall's cell stays: it still counts as a neighbour.
using WallViewControllerBattleData = std::unordered_set<int>;

/// Joins a wall to its neighbours where there is no village map to tell.
class WallViewAspect final : public ISpecialViewAspect
{
public:
    /// Adds the wall's cell to `walls`.
    WallViewAspect(const GameObject& wall, std::shared_ptr<WallViewControllerBattleData> walls);
    void Update() override;

private:
    int m_cell;
    std::shared_ptr<WallViewControllerBattleData> m_walls;
};

/// Hangs an alliance's name and emblem on the clan house.
class ClanHouseAspect final : public ISpecialViewAspect
{
public:
    /// Follows the player's own alliance.
    ClanHouseAspect();
    /// Shows the alliance of another village.
    ClanHouseAspect(std::string title, std::string icon) : m_title(std::move(title)), m_icon(std::move(icon)) {}
    void Update() override;

private:
    bool m_isOwn = false;
    std::string m_title;
    std::string m_icon;
    ScopedConnection m_connection;
};

/// Shows whether a trap is empty.
class TrapHomeViewAspect final : public ISpecialViewAspect
{
public:
    explicit TrapHomeViewAspect(const GameObject& trap);
    void Update() override;

private:
    const GameObject& m_trap; // a new one gets its server id later
    ScopedConnection m_connection;
};

/// Shows whether the arsenal is nearly empty.
class ArsenalHomeViewAspect final : public ISpecialViewAspect
{
public:
    ArsenalHomeViewAspect();
    void Update() override;

private:
    ScopedConnection m_connection;
};

/// Celebrates the end of a job that the player has sped up.
class AccelerateAspect final : public ViewAspect
{
public:
    explicit AccelerateAspect(const GameObject& building);

private:
    void OnAccelerate(const GameObject* object);

    const GameObject& m_building;
    ScopedConnection m_connection;
};

/// Shows the rarer loot that an attacker takes from an object; gold, food and sand fly as particles.
class BuildingLootViewController final : public ViewAspect
{
public:
    BuildingLootViewController(const GameObject& object, Battle::IEvents& events);

private:
    ScopedConnection m_connection;
};
