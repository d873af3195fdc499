package com.zandorav.qzk.battle;

import java.util.List;

/** An attacker. It picks a building, goes there round the walls or through them, and strikes until that falls. */
final class Unit extends Actor {
    /** A step is told this long before the one before it ends, so that the walk shows no pause. */
    private static final int LEAD = 2 * Battle.TICK;
    private static final int LANDING_TIME = 300;

    private final Config.UnitKind kind;
    private final List<Skill> skills;
    private Building goal;
    private Building obstacle; // on the way there
    private int busyUntil;     // with a step or a skill; its cell is the one that it is stepping on
    private int stepEnd;

    Unit(Battle battle, int id, Config.UnitKind kind, int x, int y) {
        super(battle, id, kind, new Config.Region(x, y, 1, 1));
        this.kind = kind;
        skills = kind.skills.stream().map(skill -> new Skill(this, skill)).toList();
        busyUntil = battle.now + LANDING_TIME;
    }

    boolean flies() {
        return kind.flies;
    }

    void appear() {
        battle.events.emit(Event.UnitCreated, id, kind.type, health);
        battle.events.emit(Event.UnitSpawned, id, x, y);
        for (Skill skill : skills)
            skill.begin(skill == skills.get(0));
    }

    @Override
    void act() {
        if (weapon == null || battle.now < busyUntil - LEAD)
            return;
        if (goal == null || !goal.alive())
            chooseGoal();
        if (goal == null)
            return;
        if (obstacle != null && (!obstacle.alive() || hasFoundGap()))
            obstacle = null;

        if (goal.isWithin(weapon.range(), x, y))
            attack(goal);
        else if (obstacle != null)
            attack(obstacle);
        else
            step();
    }

    private void chooseGoal() {
        obstacle = null;
        goal = nearest(kind.favourite);
        if (goal == null)
            goal = nearest(Config.Favourite.ANY);
        if (goal != null)
            battle.events.emit(Event.NewUnitTarget, id, goal.id);
    }

    private Building nearest(Config.Favourite favourite) {
        Building nearest = null;
        int least = Integer.MAX_VALUE;
        for (Building building : battle.buildings) {
            if (building.isSolid() && building.is(favourite) && building.distanceFrom(x, y) < least) {
                nearest = building;
                least = building.distanceFrom(x, y);
            }
        }
        return nearest;
    }

    /** Whether the best way no longer leads through the obstacle. In old battles nobody looks for another. */
    private boolean hasFoundGap() {
        return battle.config.rules >= 4 && battle.ground.obstacleOn(nextCell()) != obstacle;
    }

    private int nextCell() {
        return battle.ground.nextCell(x, y, goal, weapon.range(), battle.now);
    }

    private void step() {
        int toX = x + Integer.signum(Math.max(goal.x, Math.min(x, goal.x + goal.width - 1)) - x);
        int toY = y + Integer.signum(Math.max(goal.y, Math.min(y, goal.y + goal.height - 1)) - y);
        if (!flies()) {
            int cell = nextCell();
            obstacle = battle.ground.obstacleOn(cell);
            if (obstacle != null)
                return;
            toX = cell % Config.SIZE;
            toY = cell / Config.SIZE;
        }
        int time = kind.cellTime * (toX != x && toY != y ? 141 : 100) / movementSpeed;
        boolean follows = stepEnd == busyUntil && stepEnd > battle.now;
        stepEnd = busyUntil = Math.max(busyUntil, battle.now) + time;
        x = toX;
        y = toY;
        lowerWeapon();
        // The first step of a walk is shown at once: it takes the lead on top, or the next one would come too late.
        battle.events.emit(Event.UnitMove, id, follows ? time : stepEnd - battle.now, x, y);
    }

    private void attack(Building target) {
        if (battle.now < busyUntil || castSkill(target) || !aimAt(target))
            return;
        int damage = weapon.damage();
        for (Skill skill : skills)
            damage = skill.onBlow(target, damage);
        int dealt = damage;
        // Splash is felt around the nearest cell of the target.
        int atX = Math.max(target.x, Math.min(x, target.x + target.width - 1));
        int atY = Math.max(target.y, Math.min(y, target.y + target.height - 1));
        battle.shoot(this, target, () -> {
            int reach = Actor.reach(weapon.splash());
            for (Building hit : reach > 0 ? battle.buildingsAround(reach, atX, atY) : List.of(target)) {
                hit.hurt(dealt);
                hit.bear(weapon.effects());
            }
        });
    }

    private boolean castSkill(Building target) {
        for (Skill skill : skills) {
            if (skill.isDue()) {
                busyUntil = battle.now + skill.cast(target);
                lowerWeapon();
                return true;
            }
        }
        return false;
    }

    /** A stun stops it where it is. */
    @Override
    void onStun() {
        super.onStun();
        busyUntil = battle.now;
    }
}
