package com.zandorav.qzk.battle;

import java.util.ArrayList;
import java.util.List;

/**
 * What the server says about a battle: lines of a word and whole numbers. Times are in milliseconds, distances in
 * cells. Columns in brackets may be left out; an indented line belongs to the thing above it.
 *
 * <pre>
 * battle 1
 * type NAME
 * time length
 * rules minor                                                             the version that it is fought by, else 3
 * score won lost [held]                                                  the defender has no more to lose
 * boost attackerPower attackerResource defenderPower defenderResource     in percent
 * region column row width height
 * block column row
 * building type level column row width height class hitpoints finished    no hitpoints: scenery
 *     store resource amount fill                                          fill in thousandths
 *     attack range damagePerSecond interval flight [splash reaches rest]  see Reach; the damage's rest in thousandths
 *         effect view kind percent duration                               see Effect.Kind
 * unit, hero or clan type level count army hitpoints timeForACell flies favourite
 *     attack …
 *     skill id kind interval chance range value castTime                  see Skill
 *         effect …
 *     cost resource amount                                                spent when it is first used
 * spell type count army price radius damage delay [hits interval [reach]]
 *                                                                         reach: squared, else as for a unit's range
 *     effect …
 *     cost …
 * star star resource amount
 * top resource amount percent                                             comes with the first star
 * event tick Name values…                                                 reported as it stands
 * </pre>
 */
public final class Config {
    /** Cells along an edge of the map. */
    public static final int SIZE = 62;

    private static final int MAX_HITPOINTS = 2_000_000; // their thousandths fit an int
    private static final int MAX_TIME = 3_600_000;
    private static final int MAX_COUNT = 10_000;

    public record Region(int column, int row, int width, int height) {}

    public record Amount(int id, int amount) {}

    public record StarLoot(int star, int resource, int amount) {}

    public record TopReward(int resource, int amount, int percent) {
        public int total() {
            return Math.toIntExact((long) amount * percent / 100);
        }
    }

    record Store(int resource, int amount, int fill) {}

    /** Whom a building's shots can hit. */
    enum Reach { GROUND, AIR, BOTH }

    enum Favourite { STORAGE, DEFENCE, WALL, ANY }

    /** Damage is that of one shot, in thousandths. */
    record Weapon(int range, int damage, int interval, int flight, int splash, Reach reach, List<Effect> effects) {}

    record Scripted(int tick, Event event, int[] values) {}

    /** A building or a kind of unit. */
    static class Armed {
        int type;
        int level;
        int hitpoints;
        Weapon weapon; // null: it is harmless
    }

    static final class BuildingPlan extends Armed {
        Region place;
        int buildingClass;
        boolean finished;
        final List<Store> stores = new ArrayList<>();
    }

    static final class UnitKind extends Armed {
        int cellTime;
        boolean flies;
        Favourite favourite;
        final List<Skill.Kind> skills = new ArrayList<>();
    }

    /** Damage is that of one hit, in thousandths. */
    record SpellKind(int reach, int damage, int delay, int hits, int interval, List<Effect> effects) {}

    /** Something that the attacker has at hand: units or spells of one type. Army 0 is outside the armies. */
    public record Offer(Kind kind, int type, int level, int count, int army, int price, List<Amount> cost,
                        UnitKind unit, SpellKind spell) {
        public enum Kind { unit, hero, clan, spell }
    }

    public String type = "";
    public int time;
    int rules = 3;
    public int[] boosts = new int[4];
    public TopReward top; // null: there is none
    public final List<Region> regions = new ArrayList<>();
    public final List<Integer> blocked = new ArrayList<>();
    public final List<StarLoot> starLoot = new ArrayList<>();
    boolean hasScore;
    int scoreWon;
    int scoreLost;
    int scoreHeld = MAX_COUNT;
    final List<BuildingPlan> buildings = new ArrayList<>();
    final List<Offer> offers = new ArrayList<>();
    final List<Scripted> script = new ArrayList<>();

    // What an indented line belongs to.
    private Armed armed;
    private List<Effect> effects;

    /** Throws IllegalArgumentException, which names the line, for a text that makes no battle. */
    public Config(String text) {
        List<Line> lines = Line.split(text);
        if (lines.isEmpty() || !lines.get(0).toString().equals("battle 1"))
            throw new IllegalArgumentException("not a battle's configuration");
        for (Line line : lines.subList(1, lines.size()))
            read(line);
        if (time == 0)
            throw new IllegalArgumentException("the battle has no time");
    }

    /** All that the buildings hold. */
    public List<Amount> stored() {
        return buildings.stream().flatMap(b -> b.stores.stream()).map(s -> new Amount(s.resource, s.amount)).toList();
    }

    private void read(Line line) {
        String word = line.word();
        switch (word) {
            case "type" -> type = line.word();
            case "time" -> time = line.number(1, MAX_TIME);
            case "rules" -> rules = line.count();
            case "score" -> {
                hasScore = true;
                scoreWon = line.number(0, MAX_COUNT);
                scoreLost = line.number(0, MAX_COUNT);
                if (line.hasMore())
                    scoreHeld = line.number(0, MAX_COUNT);
            }
            case "boost" -> boosts = line.numbers(4);
            case "region" -> regions.add(region(line));
            case "block" -> blocked.add(line.number(0, SIZE - 1) + SIZE * line.number(0, SIZE - 1));
            case "building" -> readBuilding(line);
            case "unit", "hero", "clan" -> readUnit(Offer.Kind.valueOf(word), line);
            case "spell" -> readSpell(line);
            case "store" -> above(BuildingPlan.class, line).stores.add(
                new Store(line.count(), line.count(), line.number(0, 1000)));
            case "attack" -> above(Armed.class, line).weapon = weapon(line);
            case "skill" -> above(UnitKind.class, line).skills.add(skill(line));
            case "effect" -> line.require(effects).add(new Effect(
                line.count(), line.choice(Effect.Kind.values()), line.number(1, 1000), line.number(0, MAX_TIME)));
            case "cost" -> line.require(offers.isEmpty() ? null : offers.get(offers.size() - 1))
                .cost.add(new Amount(line.count(), line.count()));
            case "star" -> starLoot.add(new StarLoot(line.number(1, 3), line.count(), line.count()));
            case "top" -> top = new TopReward(line.count(), line.count(), line.count());
            case "event" -> readEvent(line);
            default -> throw line.error();
        }
        line.end();
    }

    private <T> T above(Class<T> kind, Line line) {
        return kind.cast(line.require(kind.isInstance(armed) ? armed : null));
    }

    private static Region region(Line line) {
        return new Region(line.number(-SIZE, SIZE), line.number(-SIZE, SIZE), line.number(0, 2 * SIZE),
                          line.number(0, 2 * SIZE));
    }

    private void begin(Armed thing, Line line) {
        thing.type = line.count();
        thing.level = line.count();
        armed = thing;
        effects = null;
    }

    private void readBuilding(Line line) {
        BuildingPlan plan = new BuildingPlan();
        begin(plan, line);
        plan.place = region(line);
        plan.buildingClass = line.count();
        plan.hitpoints = line.number(0, MAX_HITPOINTS);
        plan.finished = line.flag();
        buildings.add(plan);
    }

    private void readUnit(Offer.Kind kind, Line line) {
        UnitKind unit = new UnitKind();
        begin(unit, line);
        int count = line.number(0, MAX_COUNT);
        int army = line.number(0, 2);
        unit.hitpoints = line.number(1, MAX_HITPOINTS);
        unit.cellTime = line.number(Battle.TICK, 60_000);
        unit.flies = line.flag();
        unit.favourite = line.choice(Favourite.values());
        offers.add(new Offer(kind, unit.type, unit.level, count, army, 0, new ArrayList<>(), unit, null));
    }

    private void readSpell(Line line) {
        int spellType = line.count();
        int count = line.number(0, MAX_COUNT);
        int army = line.number(0, 2);
        int price = line.number(0, MAX_COUNT);
        int reach = Actor.reach(line.number(0, SIZE));
        int damage = line.number(0, MAX_HITPOINTS) * 1000;
        int delay = line.number(0, MAX_TIME);
        int hits = line.hasMore() ? line.number(1, MAX_COUNT) : 1;
        int interval = line.hasMore() ? line.number(0, MAX_TIME) : 0;
        if (line.hasMore())
            reach = line.number(0, SIZE * SIZE);
        armed = null;
        effects = new ArrayList<>();
        offers.add(new Offer(Offer.Kind.spell, spellType, 0, count, army, price, new ArrayList<>(), null,
                             new SpellKind(reach, damage, delay, hits, interval, effects)));
    }

    private Weapon weapon(Line line) {
        int range = line.number(1, SIZE);
        long perSecond = line.number(0, MAX_HITPOINTS) * 1000L;
        int interval = line.number(1, MAX_TIME);
        int flight = line.number(0, MAX_TIME);
        int splash = line.hasMore() ? line.number(0, SIZE) : 0;
        Reach reach = line.hasMore() ? line.choice(Reach.values()) : Reach.BOTH;
        if (line.hasMore())
            perSecond += line.number(0, 999);
        effects = new ArrayList<>();
        int damage = (int) Math.min(perSecond * interval / 1000, MAX_HITPOINTS * 1000L);
        return new Weapon(range, damage, interval, flight, splash, reach, effects);
    }

    private Skill.Kind skill(Line line) {
        effects = new ArrayList<>();
        return new Skill.Kind(line.number(1, MAX_COUNT), line.number(1, MAX_COUNT), line.number(0, MAX_TIME),
                              line.number(0, 100), line.number(0, SIZE), line.number(0, MAX_HITPOINTS),
                              line.number(0, MAX_TIME), effects);
    }

    private void readEvent(Line line) {
        int tick = line.count();
        Event event = line.name(Event.values());
        script.add(new Scripted(tick, event, line.numbers(event.arity)));
    }
}
