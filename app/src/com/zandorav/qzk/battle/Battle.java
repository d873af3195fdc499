package com.zandorav.qzk.battle;

import java.util.ArrayList;
import java.util.Comparator;
import java.util.List;
import java.util.PriorityQueue;
import java.util.Queue;

/**
 * One battle: a configuration and commands in, events out. It knows no thread, no clock and no chance, counts in whole
 * numbers and takes everybody in the order of their ids, so the same log always gives the same battle.
 */
public final class Battle {
    /** Milliseconds of one tick. */
    public static final int TICK = 50;

    // The version of the rules. The major number rises when old logs no longer replay, the minor one when only old
    // rules can't replay new logs; it never falls, since battles are fought by it. The server writes the same two into
    // its reports.
    public static final int MAJOR_VERSION = 6;
    public static final int MINOR_VERSION = 4;

    /** A shot or spell on its way. */
    private record Pending(int time, int order, Runnable arrive) {}

    public final Config config;
    public final Outcome outcome;
    public final Reserves reserves;
    public final CommandLog log = new CommandLog();

    final Event.Sink events;
    final Ground ground = new Ground();
    final List<Building> buildings = new ArrayList<>();
    final List<Unit> units = new ArrayList<>(); // the dead leave it at the end of a tick
    int tick;
    int now; // milliseconds

    private final Queue<Pending> inTheAir =
        new PriorityQueue<>(Comparator.comparingInt(Pending::time).thenComparingInt(Pending::order));
    private CommandLog.Recording recording; // of a replay
    private int lastId;
    private int lastKey;
    private int lastOrder;
    private boolean started;
    private boolean over;

    /** Reports the village and what the attacker has at hand. */
    public Battle(Config config, Event.Sink events) {
        this.config = config;
        this.events = events;
        outcome = new Outcome(config, events);
        reserves = new Reserves(config, outcome, events);
        for (Config.BuildingPlan plan : config.buildings) {
            Building building = new Building(this, ++lastId, plan);
            buildings.add(building);
            ground.place(building);
            outcome.count(building);
            building.appear();
        }
        reserves.announce();
        outcome.tellScore();
        playScript();
    }

    /** Fights a battle again to its end, from its configuration with its log behind it. Null without a log. */
    public static Battle replayed(String configAndLog, Event.Sink events) {
        int logAt = configAndLog.indexOf("\n" + CommandLog.HEADER + "\n");
        if (logAt < 0)
            return null;
        Battle battle = new Battle(new Config(configAndLog.substring(0, logAt)), events);
        battle.autoPlay(configAndLog.substring(logAt));
        while (!battle.isOver())
            battle.tick();
        return battle;
    }

    public void start() {
        started = true;
    }

    /** Starts, and takes its commands from a log. */
    public void autoPlay(String recorded) {
        recording = CommandLog.read(recorded);
        start();
    }

    public boolean isOver() {
        return over;
    }

    public int timeLeft() {
        return Math.max(config.time - now, 0);
    }

    /** Whether a replay has ended otherwise than its log says. */
    public boolean hasDiverged() {
        return over && recording != null && !recording.ending().isEmpty() && !recording.ending().equals(log.ending());
    }

    /** What can't be done is ignored. A replay can only be ended. */
    public void command(Command command) {
        if (recording != null && command.type() != Command.FINISH)
            return;
        recording = null;
        obey(command);
    }

    public void tick() {
        while (recording != null && !recording.entries().isEmpty() && recording.entries().peek().tick() <= tick)
            obey(recording.entries().poll().command());
        if (!started || over)
            return;
        now = ++tick * TICK;
        playScript();
        while (!inTheAir.isEmpty() && inTheAir.peek().time <= now)
            inTheAir.poll().arrive.run();
        buildings.forEach(Battle::live);
        units.forEach(Battle::live);
        units.removeIf(unit -> !unit.alive());
        if (outcome.isAllDown() || timeLeft() == 0 || units.isEmpty() && inTheAir.isEmpty() && !reserves.canStrike())
            end();
    }

    private static void live(Actor actor) {
        actor.endEffects();
        if (actor.alive() && !actor.stunned)
            actor.act();
    }

    private void playScript() {
        for (Config.Scripted scripted : config.script)
            if (scripted.tick() == tick)
                events.emit(scripted.event(), scripted.values());
    }

    private void end() {
        over = true;
        log.end(tick, outcome, reserves);
        events.emit(Event.BattleFinished);
    }

    private void obey(Command command) {
        if (over)
            return;
        int x = Math.max(0, Math.min(command.x(), Config.SIZE - 1));
        int y = Math.max(0, Math.min(command.y(), Config.SIZE - 1));
        boolean done = switch (command.type()) {
            case Command.SELECT_ARMY -> tick == 0 && reserves.select(command.army());
            case Command.DEPLOY -> started && deploy(reserves.take(false, command.typeId(), command.army()), x, y);
            case Command.CAST -> started && cast(reserves.take(true, command.typeId(), command.army()), x, y);
            case Command.BUY_SPELL -> started && reserves.buySpell(command.typeId());
            case Command.CALL_ALLIANCE -> started && callAlliance(x, y);
            default -> command.type() == Command.FINISH;
        };
        if (done)
            log.add(tick, command);
        if (command.type() == Command.FINISH)
            end();
    }

    private boolean deploy(Config.Offer offer, int x, int y) {
        if (offer == null)
            return false;
        Unit unit = new Unit(this, ++lastId, offer.unit(), x, y);
        units.add(unit);
        unit.appear();
        return true;
    }

    private boolean callAlliance(int x, int y) {
        List<Reserves.Stock> allies = reserves.allies();
        for (Reserves.Stock stock : allies) {
            reserves.use(stock, stock.offer.count());
            for (int i = 0; i < stock.offer.count(); ++i)
                deploy(stock.offer, x, y);
        }
        if (!allies.isEmpty())
            events.emit(Event.ClanFlagDeployed, x, y);
        return !allies.isEmpty();
    }

    /** Every hit does the spell's damage; the first brings its effects. */
    private boolean cast(Config.Offer offer, int x, int y) {
        if (offer == null)
            return false;
        Config.SpellKind spell = offer.spell();
        int castId = newKey();
        events.emit(Event.SpellStarted, castId, offer.type(), x, y);
        later(spell.delay(), () -> {
            blast(spell.reach(), x, y, 0, spell.effects().stream().filter(effect -> !effect.helps()).toList());
            for (Unit unit : unitsAround(spell.reach(), x, y))
                unit.bear(spell.effects().stream().filter(Effect::helps).toList());
        });
        for (long hit = 0; hit < spell.hits(); ++hit)
            later(spell.delay() + hit * spell.interval(), () -> blast(spell.reach(), x, y, spell.damage(), List.of()));
        later(spell.delay() + (long) spell.hits() * spell.interval(),
              () -> events.emit(Event.SpellEnded, castId, offer.type()));
        return true;
    }

    // What the actors ask of it.

    /** Names a shot, a cast or an effect. */
    int newKey() {
        return ++lastKey;
    }

    void shoot(Actor attacker, Actor target, Runnable strike) {
        int shot = newKey();
        events.emit(Event.FireTarget, attacker.id, attacker.weapon.flight(), target.id, shot);
        land(shot, attacker.weapon.flight(), strike);
    }

    /** What doesn't fly strikes at once, and isn't said to land. */
    void land(int shot, int flight, Runnable strike) {
        if (flight == 0) {
            strike.run();
            return;
        }
        later(flight, () -> {
            events.emit(Event.BulletLanded, shot);
            strike.run();
        });
    }

    // What lies within a reach, see Actor.reach.

    void blast(int reach, int x, int y, int damage, List<Effect> effects) {
        for (Building building : buildingsAround(reach, x, y)) {
            building.hurt(damage);
            if (building.weapon != null) // the others would feel nothing of them
                building.bear(effects);
        }
    }

    List<Unit> unitsAround(int reach, int x, int y) {
        return units.stream().filter(unit -> unit.alive() && unit.distanceFrom(x, y) <= reach).toList();
    }

    List<Building> buildingsAround(int reach, int x, int y) {
        return buildings.stream().filter(each -> each.isSolid() && each.distanceFrom(x, y) <= reach).toList();
    }

    void onFall(Building building) {
        ground.onFall(building);
        outcome.onFall(building);
    }

    private void later(long delay, Runnable arrive) {
        inTheAir.add(new Pending((int) Math.min(now + delay, Integer.MAX_VALUE), ++lastOrder, arrive));
    }
}
