package com.zandorav.qzk.battle;

import java.util.List;

/**
 * A skill of one unit. One with an interval is cast in a fight whenever that has passed: its value is damage around
 * the target, its helpful effects go to the units around the caster, the others to the buildings around the target.
 * One with a chance comes with that share of the blows, evenly spread: its value is the blow's strength in percent, and
 * its effects go to the target.
 */
final class Skill {
    record Kind(int id, int type, int interval, int chance, int range, int value, int castTime, List<Effect> effects) {}

    private static final int FULL = 100;

    private final Unit owner;
    private final Battle battle;
    private final Kind kind;
    private boolean shown; // by the owner's one counter
    private int dueAt;
    private int charge;

    Skill(Unit owner, Kind kind) {
        this.owner = owner;
        this.kind = kind;
        battle = owner.battle;
    }

    void begin(boolean show) {
        shown = show;
        dueAt = battle.now + kind.interval;
        if (kind.interval > 0)
            battle.events.emit(Event.SkillStarted, kind.id, kind.type, owner.id, shown ? 1 : 0, kind.interval);
    }

    boolean isDue() {
        return kind.interval > 0 && battle.now >= dueAt;
    }

    /** Answers how long that takes. */
    int cast(Building target) {
        dueAt = battle.now + kind.interval;
        battle.events.emit(Event.SkillApplied, kind.id, kind.type, owner.id);
        List<Effect> helpful = kind.effects.stream().filter(Effect::helps).toList();
        List<Effect> harmful = kind.effects.stream().filter(effect -> !effect.helps()).toList();
        int reach = Actor.reach(kind.range);
        for (Unit unit : battle.unitsAround(reach, owner.x, owner.y))
            unit.bear(helpful);
        if (kind.value > 0 || !harmful.isEmpty()) {
            int x = target.middleX();
            int y = target.middleY();
            int shot = battle.newKey();
            battle.events.emit(Event.FireCell, owner.id, kind.castTime, x, y, shot);
            battle.land(shot, kind.castTime, () -> battle.blast(reach, x, y, kind.value * 1000, harmful));
        }
        return kind.castTime;
    }

    /** The owner strikes; answers the damage that the blow does with this skill. */
    int onBlow(Building target, int damage) {
        if (kind.chance == 0)
            return damage;
        charge += kind.chance;
        boolean strikes = charge >= FULL;
        charge %= FULL;
        if (shown)
            battle.events.emit(Event.SkillProgress, kind.id, kind.type, owner.id, charge);
        if (!strikes)
            return damage;
        battle.events.emit(Event.SkillApplied, kind.id, kind.type, owner.id);
        target.bear(kind.effects);
        return kind.value == 0 ? damage : (int) Math.min((long) damage * kind.value / FULL, Integer.MAX_VALUE);
    }
}
