#pragma once

#include "game_logic/village/map/Map.h"

struct ViewEffects;

namespace Battle
{
struct LootData;
struct SpellData;
} // namespace Battle

/// Hears what happens in a village, from its map, or in a battle, through a MapEventsAdapter. Calls come inside the
/// change that causes them; what they pass is only a look. No listener may count on being called before another.
class GameCore::Map::Listener
{
public:
    virtual void ObjectAdded(const GameObject& object) = 0;
    virtual void ObjectMoved(const GameObject& object) = 0;
    virtual void ObjectStateChanged(const GameObject& object) = 0;
    /// The new one has the old one's cell and direction.
    virtual void OnObjectReplaced(const GameObject& /*object*/, const GameObject& /*replaced*/, bool) {}
    virtual void ObjectRemoving(const GameObject& object) = 0;
    virtual void LocalObjectsChanged(const std::vector<Remains>&) {}
    /// Called before any of the buildings has gone.
    virtual void BuildingsRemoving(const BuildingList& buildings) = 0;
    /// The cells are up to date again. Not called when the whole map is cleared.
    virtual void BuildingsRemoved() = 0;
    virtual void UpdateGrid() {}

    // Battles

    virtual void BattleFinished() {}
    virtual void StartAttack(const GameObject& attacker) = 0;
    virtual void MissileAttackLaunch(const Battle::Attack& attack) = 0;
    virtual void MissileAttackArrive(const Battle::Attack& attack) = 0;
    virtual void ObjectDied(const GameObject& object) = 0;
    /// Healed: the new health is not below the old.
    virtual void ObjectHealthChanged(const GameObject& object, bool healed) = 0;
    virtual void SpellLaunched(const Battle::SpellData&) {}
    virtual void SpellEnded(int, int) {}
    virtual void ClanFlagDeployed(int, int) {}
    virtual void OnLoot(const Battle::LootData&) {}
    virtual void ObjectSkillCounter(const GameObject&, float, int, bool) {}
    virtual void ObjectEffectsChanged(const GameObject&, const ViewEffects&) {}
    virtual void ObjectEffectsStarted(const GameObject&, int, int) {}
    virtual void ObjectEffectsEnded(const GameObject&, int) {}
    virtual void ObjectSkillApplied(int /*skillId*/, int) {}
    virtual void ObjectStunned(const GameObject&, bool /*stunned*/) {}
    virtual void ObjectVisibilityChanged(const GameObject&, bool /*visible*/) {}
    virtual void Stick(const GameObject&, const GameObject&) {}
    virtual void Unstick(const GameObject&) {}
    virtual void NewUnitTarget(const GameObject& /*unit*/, const GameObject& /*target*/) {}

    virtual ~Listener() = default;
};
