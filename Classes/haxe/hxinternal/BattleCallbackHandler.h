#pragma once

/// One operation for each event that a simulation reports. It answers true when the event is this handler's, which is
/// then offered to nobody else.
///
/// An "id" is that of a building or unit. Health is in thousandths, times are in milliseconds, places are cells.
class BattleCallbackHandler
{
public:
    virtual ~BattleCallbackHandler() = default;

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter" // their names are the documentation

    // Objects come and change.
    virtual bool OnCbBuildingCreated(int id, int typeId, int level, int health, bool unused, bool underConstruction)
    {
        return false;
    }
    virtual bool OnCbBuildingSpawned(int id, int x, int y)
    {
        return false;
    }
    virtual bool OnCbBuildingActivated(int id, int range, int attackViewId)
    {
        return false;
    }
    virtual bool OnCbBuildingFillChanged(int id, float fill)
    {
        return false;
    }
    virtual bool OnCbUnitCreated(int id, int typeId, int health)
    {
        return false;
    }
    virtual bool OnCbUnitSpawned(int id, int x, int y)
    {
        return false;
    }
    virtual bool OnCbUnitReplaced(int id, int replacedId, bool hideReplaced)
    {
        return false;
    }
    virtual bool OnCbBoostHp(int id, int maxHealth, int health)
    {
        return false;
    }
    virtual bool OnCbActorHpChanged(int id, int health)
    {
        return false;
    }
    virtual bool OnCbActorState(int id, int stateId)
    {
        return false;
    }
    virtual bool OnCbChangeVisible(int id, bool visible)
    {
        return false;
    }
    virtual bool OnCbStick(int id, int otherId)
    {
        return false;
    }
    virtual bool OnCbUnstick(int id)
    {
        return false;
    }

    // Units move.
    virtual bool OnCbUnitMove(int id, int duration, int x, int y)
    {
        return false;
    }
    virtual bool OnCbMoveDurationChanged(int id, float duration)
    {
        return false;
    }
    virtual bool OnCbActionDelay(int id, int unused)
    {
        return false;
    }
    virtual bool OnCbStun(int id, bool stunned)
    {
        return false;
    }

    // Buildings and units fight. An attack's id names it until it lands.
    virtual bool OnCbNewUnitTarget(int id, int targetId)
    {
        return false;
    }
    virtual bool OnCbStartAttack(int id, int x, int y)
    {
        return false;
    }
    virtual bool OnCbFireCell(int id, int flight, int x, int y, int attackId)
    {
        return false;
    }
    virtual bool OnCbFireCellFrom(int id, int fromX, int fromY, int flight, int x, int y, int attackId)
    {
        return false;
    }
    virtual bool OnCbFireTarget(int id, int flight, int targetId, int attackId)
    {
        return false;
    }
    virtual bool OnCbFireTargetFrom(int id, int fromX, int fromY, int flight, int targetId, int attackId)
    {
        return false;
    }
    virtual bool OnCbBulletLanded(int attackId)
    {
        return false;
    }

    // Skills and effects. An effect's key names it until it is removed.
    virtual bool OnCbSkillStarted(int skillId, int skillType, int id, bool enabled, float intervalSeconds)
    {
        return false;
    }
    virtual bool OnCbSkillApplied(int skillId, int skillType, int id)
    {
        return false;
    }
    virtual bool OnCbSkillProgress(int skillId, int skillType, int id, int percent)
    {
        return false;
    }
    virtual bool OnCbEffectApplied(int key, int effectId, int id)
    {
        return false;
    }
    virtual bool OnCbEffectRemoved(int key, int id)
    {
        return false;
    }
    virtual bool OnCbAttackSpeedFactor(int id, float factor)
    {
        return false;
    }
    virtual bool OnCbMovementSpeedFactor(int id, float factor)
    {
        return false;
    }

    // What the attacker wins and casts.
    virtual bool OnCbSpellStarted(int castId, int typeId, int x, int y)
    {
        return false;
    }
    virtual bool OnCbLoot(int id, int resource, int amount)
    {
        return false;
    }
    virtual bool OnCbStar()
    {
        return false;
    }

    // What the attacker has at hand, and how the battle goes.
    virtual bool OnCbUnitTypeAdded(int typeId, int level, int count, int army)
    {
        return false;
    }
    virtual bool OnCbSpellTypeAdded(int typeId, int count, int bought, int army)
    {
        return false;
    }
    virtual bool OnCbSpellPrice(int typeId, int price)
    {
        return false;
    }
    virtual bool OnCbSpellBought(int typeId)
    {
        return false;
    }
    virtual bool OnCbSpellEnded(int castId, int typeId)
    {
        return false;
    }
    virtual bool OnCbClanUnitsAdded()
    {
        return false;
    }
    virtual bool OnCbClanFlagDeployed(int x, int y)
    {
        return false;
    }
    virtual bool OnCbArmySelected(int army)
    {
        return false;
    }
    virtual bool OnCbLootStarsResource(int star, int resource, int amount)
    {
        return false;
    }
    virtual bool OnCbRewardUnit(int a, int b, int c)
    {
        return false;
    }
    virtual bool OnCbRewardSpell(int a, int b, int c)
    {
        return false;
    }
    virtual bool OnCbRewardConsumable(int a, int b, int c)
    {
        return false;
    }
    virtual bool OnCbProgress(int percent)
    {
        return false;
    }
    virtual bool OnCbPvpScore(int player, int opponent)
    {
        return false;
    }

    // The end.
    virtual bool OnCbBattleFinished()
    {
        return false;
    }

#pragma GCC diagnostic pop
};
