package com.zandorav.qzk.battle;

import java.util.List;

/** Something of the village. It gives up its loot as it crumbles; a defence shoots, a trap goes off once. */
final class Building extends Actor {
    // Building classes of the design data.
    private static final int TOWNHALL = 0;
    private static final int WAREHOUSE = 2; // the last of those that hold resources
    private static final int TURRET = 7;
    private static final int WALL = 8;
    private static final int TRAP = 20;

    /** Ticks between two looks of a defence that has no target. */
    private static final int LOOK_INTERVAL = 3;

    private final Config.BuildingPlan plan;
    private final int[] looted; // of each store
    private Unit target;

    Building(Battle battle, int id, Config.BuildingPlan plan) {
        super(battle, id, plan, plan.place);
        this.plan = plan;
        looted = new int[plan.stores.size()];
    }

    boolean isCastle() {
        return plan.buildingClass == TOWNHALL && maxHealth > 0;
    }

    boolean isWall() {
        return plan.buildingClass == WALL;
    }

    boolean isTrap() {
        return plan.buildingClass == TRAP;
    }

    /** Whether it can be hit, and stands in the way of those who walk. */
    boolean isSolid() {
        return alive() && !isTrap();
    }

    /** Whether its fall brings the attacker further. */
    boolean counts() {
        return maxHealth > 0 && !isTrap() && !isWall();
    }

    boolean is(Config.Favourite favourite) {
        return switch (favourite) {
            case STORAGE -> plan.buildingClass <= WAREHOUSE;
            case DEFENCE -> plan.buildingClass == TURRET;
            case WALL -> isWall();
            case ANY -> counts();
        };
    }

    void appear() {
        battle.events.emit(Event.BuildingCreated, id, plan.type, plan.level, Math.max(health, 1), 0,
                           plan.finished ? 0 : 1);
        battle.events.emit(Event.BuildingSpawned, id, x, y);
        if (!plan.stores.isEmpty())
            tellFill();
        if (isTrap())
            battle.events.emit(Event.ChangeVisible, id, 0);
        else if (weapon != null)
            battle.events.emit(Event.BuildingActivated, id, weapon.range(), 0);
    }

    @Override
    void act() {
        if (weapon == null || !plan.finished)
            return;
        if (target != null && !canHit(target))
            target = null;
        if (target == null && (battle.tick + id) % LOOK_INTERVAL == 0)
            target = nearestUnit();
        if (target == null)
            lowerWeapon();
        else if (isTrap())
            goOff();
        else if (aimAt(target))
            battle.shoot(this, target, strikeAt(target));
    }

    private boolean reaches(Unit unit) {
        Config.Reach reach = isTrap() && weapon.reach() == Config.Reach.BOTH ? Config.Reach.GROUND : weapon.reach();
        return reach != (unit.flies() ? Config.Reach.GROUND : Config.Reach.AIR);
    }

    private boolean canHit(Unit unit) {
        return unit.alive() && !unit.invisible && isWithin(weapon.range(), unit.x, unit.y) && reaches(unit);
    }

    private Unit nearestUnit() {
        Unit nearest = null;
        for (Unit unit : battle.units)
            if (canHit(unit) && (nearest == null || distanceFrom(unit.x, unit.y) < distanceFrom(nearest.x, nearest.y)))
                nearest = unit;
        return nearest;
    }

    private Runnable strikeAt(Unit aim) {
        return () -> {
            int reach = Actor.reach(weapon.splash());
            for (Unit unit : reach > 0 ? battle.unitsAround(reach, aim.x, aim.y) : List.of(aim)) {
                if (reaches(unit)) {
                    unit.hurt(weapon.damage());
                    unit.bear(weapon.effects());
                }
            }
        };
    }

    private void goOff() {
        battle.events.emit(Event.ChangeVisible, id, 1);
        battle.shoot(this, target, strikeAt(target));
        battle.outcome.sprung.add(plan.place);
        hurt(health);
    }

    /** Loot goes with the health; the castle holds on to its own until it falls. */
    @Override
    void onHurt() {
        if (plan.stores.isEmpty() || isCastle() && alive())
            return;
        for (int i = 0; i < looted.length; ++i) {
            Config.Store store = plan.stores.get(i);
            int amount = (int) ((long) store.amount() * (maxHealth - health) / maxHealth) - looted[i];
            if (amount == 0)
                continue;
            looted[i] += amount;
            battle.outcome.got.merge(store.resource(), amount, Math::addExact);
            battle.events.emit(Event.Loot, id, store.resource(), amount);
        }
        tellFill();
    }

    private void tellFill() {
        long fill = plan.stores.get(0).fill();
        battle.events.emit(Event.BuildingFillChanged, id, (int) (fill * health / Math.max(maxHealth, 1)));
    }

    @Override
    void onDeath() {
        super.onDeath();
        if (counts())
            battle.outcome.razed.add(plan.place);
        battle.onFall(this);
    }
}
