package com.zandorav.qzk.battle;

import java.util.ArrayList;
import java.util.List;

/** A building or a unit: it has a place and health, may shoot, and bears effects. */
abstract class Actor {
    private static final int NORMAL = 100; // percent of a speed

    private record Borne(Effect effect, int key, int until) {}

    final Battle battle;
    final int id;
    final Config.Weapon weapon; // null: it is harmless
    final int maxHealth;        // in thousandths
    int health;
    int x; // its first cell
    int y;
    final int width;
    final int height;

    int attackSpeed = NORMAL;
    int movementSpeed = NORMAL;
    boolean stunned;
    boolean invisible;

    private final List<Borne> effects = new ArrayList<>();
    private Actor aimedAt;
    private int loadedAt; // the time of its next shot

    Actor(Battle battle, int id, Config.Armed kind, Config.Region place) {
        this.battle = battle;
        this.id = id;
        weapon = kind.weapon;
        health = maxHealth = kind.hitpoints * 1000;
        x = place.column();
        y = place.row();
        width = place.width();
        height = place.height();
    }

    /** Does what it has to do at this time; never called while it is dead or stunned. */
    abstract void act();

    /** Takes damage, in thousandths. */
    void hurt(int damage) {
        if (!alive() || damage <= 0)
            return;
        health = Math.max(health - damage, 0);
        onHurt();
        battle.events.emit(Event.ActorHpChanged, id, health);
        if (!alive())
            onDeath();
    }

    /** Its health has fallen, and that is about to be told. */
    void onHurt() {}

    void onDeath() {
        for (Borne borne : effects)
            battle.events.emit(Event.EffectRemoved, borne.key, id);
        effects.clear();
        if (stunned) // else it would stand there for ever
            battle.events.emit(Event.Stun, id, 0);
        stunned = false;
    }

    final boolean alive() {
        return health > 0;
    }

    /** Squared, from a cell to the nearest of its own. */
    final int distanceFrom(int column, int row) {
        int dx = Math.max(0, Math.max(x - column, column - (x + width - 1)));
        int dy = Math.max(0, Math.max(y - row, row - (y + height - 1)));
        return dx * dx + dy * dy;
    }

    /** How far a range reaches, squared. One of 1 reaches all eight neighbours. */
    static int reach(int range) {
        return range * range + range;
    }

    final boolean isWithin(int range, int column, int row) {
        return distanceFrom(column, row) <= reach(range);
    }

    final int middleX() {
        return x + width / 2;
    }

    final int middleY() {
        return y + height / 2;
    }

    /** Turns to the target, unless it faces it already. True when it is time for the next shot, which is then due. */
    final boolean aimAt(Actor target) {
        int interval = (int) ((long) weapon.interval() * NORMAL / attackSpeed);
        if (aimedAt != target) {
            aimedAt = target;
            loadedAt = Math.max(loadedAt, battle.now + interval / 3); // the first swing takes its time
            battle.events.emit(Event.StartAttack, id, target.middleX(), target.middleY());
        }
        if (battle.now < loadedAt)
            return false;
        loadedAt = Math.max(loadedAt, battle.now - Battle.TICK + 1) + interval;
        return true;
    }

    /** It has done something else, and will have to turn to its target anew. */
    final void lowerWeapon() {
        aimedAt = null;
    }

    /** An effect that it bears already is renewed. */
    final void bear(List<Effect> added) {
        if (!alive() || added.isEmpty())
            return;
        for (Effect effect : added) {
            int until = battle.now + effect.duration();
            int at = effects.stream().map(Borne::effect).toList().indexOf(effect);
            if (at >= 0) {
                effects.set(at, new Borne(effect, effects.get(at).key, until));
                continue;
            }
            Borne borne = new Borne(effect, battle.newKey(), until);
            effects.add(borne);
            battle.events.emit(Event.EffectApplied, borne.key, effect.view(), id);
        }
        settleEffects();
    }

    final void endEffects() {
        if (effects.isEmpty())
            return;
        int before = effects.size();
        for (var each = effects.iterator(); each.hasNext();) {
            Borne borne = each.next();
            if (borne.until > battle.now)
                continue;
            each.remove();
            battle.events.emit(Event.EffectRemoved, borne.key, id);
        }
        if (effects.size() != before)
            settleEffects();
    }

    /** A stun has begun or ended. */
    void onStun() {
        lowerWeapon();
    }

    private void settleEffects() {
        int attack = speed(Effect.Kind.ATTACK_SPEED);
        if (attack != attackSpeed)
            battle.events.emit(Event.AttackSpeedFactor, id, (attackSpeed = attack) * 10);
        int movement = speed(Effect.Kind.MOVEMENT_SPEED);
        if (movement != movementSpeed)
            battle.events.emit(Event.MovementSpeedFactor, id, (movementSpeed = movement) * 10);
        invisible = bears(Effect.Kind.INVISIBILITY);
        if (stunned != bears(Effect.Kind.STUN)) {
            stunned = !stunned;
            battle.events.emit(Event.Stun, id, stunned ? 1 : 0);
            onStun();
        }
    }

    private boolean bears(Effect.Kind kind) {
        return effects.stream().anyMatch(borne -> borne.effect.kind() == kind);
    }

    /** Effects don't pile up: the strongest that hurries and the strongest that slows count. */
    private int speed(Effect.Kind kind) {
        int fastest = NORMAL;
        int slowest = NORMAL;
        for (Borne borne : effects) {
            if (borne.effect.kind() == kind) {
                fastest = Math.max(fastest, borne.effect.percent());
                slowest = Math.min(slowest, borne.effect.percent());
            }
        }
        return fastest * slowest / NORMAL;
    }
}
