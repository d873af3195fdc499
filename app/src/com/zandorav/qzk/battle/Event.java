package com.zandorav.qzk.battle;

/** What a battle reports. HaxeJavaHelper has an entry for each, whose parameters name its values. */
public enum Event {
    BuildingCreated(6), BuildingSpawned(3), BuildingActivated(3), BuildingFillChanged(2), UnitCreated(3),
    UnitSpawned(3), UnitReplaced(3), BoostHp(3), ActorHpChanged(2), ActorState(2), ChangeVisible(2), Stick(2),
    Unstick(1), UnitMove(4), MoveDurationChanged(2), ActionDelay(2), Stun(2), NewUnitTarget(2), StartAttack(3),
    FireCell(5), FireCellFrom(7), FireTarget(4), FireTargetFrom(6), BulletLanded(1), SkillStarted(5), SkillApplied(3),
    SkillProgress(4), EffectApplied(3), EffectRemoved(2), AttackSpeedFactor(2), MovementSpeedFactor(2), SpellStarted(4),
    Loot(3), Star(0), UnitTypeAdded(4), SpellTypeAdded(4), SpellPrice(2), SpellBought(1), SpellEnded(2),
    ClanUnitsAdded(0), ClanFlagDeployed(2), ArmySelected(1), LootStarsResource(3), Progress(1), PvpScore(2),
    BattleFinished(0);

    /** Takes a battle's events. A flag is 0 or 1, a fraction is in thousandths. */
    public interface Sink {
        Sink SILENT = (event, values) -> {};

        void emit(Event event, int... values);
    }

    /** How many values it has. */
    public final int arity;

    Event(int arity) {
        this.arity = arity;
    }
}
