import com.zandorav.qzk.battle.Battle;
import com.zandorav.qzk.battle.Command;
import com.zandorav.qzk.battle.Config;
import com.zandorav.qzk.battle.Event;
import java.lang.management.ManagementFactory;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.HashSet;
import java.util.List;
import java.util.Objects;
import java.util.Random;
import java.util.Set;
import java.util.stream.Collectors;

/** The rules of a battle, without the game: java -cp app.jar BattleTest.java */
public final class BattleTest {
    static final String HEAD = "battle 1;type pvp;time 120000;score 20 12;";
    static final String CASTLE = "building 1 1 30 30 2 2 0 100 1;";
    static final String FIGHTERS = "unit 1 1 2 1 50 500 0 3;attack 1 50 1000 0;";

    /** A battle with what it has reported, a line for each event. A ';' ends a line of its texts. */
    static final class Fight {
        final List<String> events = new ArrayList<>();
        final String config;
        final Battle battle;

        Fight(String lines) {
            config = lines.replace(';', '\n');
            battle = new Battle(new Config(config), recorder(events));
        }

        /** To its end. */
        static Fight of(String lines, String commands) {
            Fight fight = new Fight(HEAD + lines);
            fight.battle.autoPlay(("log 1;" + commands).replace(';', '\n'));
            while (!fight.battle.isOver())
                fight.battle.tick();
            return fight;
        }

        List<String> all(String beginning) {
            return events.stream().filter(event -> (event + " ").startsWith(beginning + " ")).toList();
        }

        /** The log from its end on, without the tick and the ruins. */
        String ending() {
            return battle.log.whole().replaceAll("(?s).*end \\d+ ", "").replaceAll("razed .*\n", "").strip()
                .replace('\n', ';');
        }
    }

    static Event.Sink recorder(List<String> events) {
        return (event, values) -> {
            expect(values.length, event.arity, "values of " + event);
            events.add(event + Arrays.stream(values).mapToObj(value -> " " + value).collect(Collectors.joining()));
        };
    }

    static void expect(Object actual, Object expected, String what) {
        if (!Objects.equals(actual, expected))
            throw new AssertionError(what + "\n  is:        " + actual + "\n  should be: " + expected);
    }

    static String wall(int x, int fromY, int toY) {
        StringBuilder lines = new StringBuilder();
        for (int y = fromY; y <= toY; ++y)
            lines.append("building 11 1 " + x + " " + y + " 1 1 8 100 1;");
        return lines.toString();
    }

    static void theVillageComesFirst() {
        expect(new Fight(HEAD + CASTLE + "store 1 90 800;building 21 1 5 5 1 1 20 9 1;unit 1 3 2 2 50 500 0 3;"
                         + "spell 7 1 2 50 2 400 0;clan 2 1 1 0 9 500 0 3;star 1 1 5").events,
               List.of("BuildingCreated 1 1 1 100000 0 0", "BuildingSpawned 1 30 30", "BuildingFillChanged 1 800",
                       "BuildingCreated 2 21 1 9000 0 0", "BuildingSpawned 2 5 5", "ChangeVisible 2 0",
                       "UnitTypeAdded 1 3 2 2", "SpellPrice 7 50", "SpellTypeAdded 7 1 0 2", "ClanUnitsAdded",
                       "ArmySelected 2", "PvpScore -12 12"), "the first batch");
    }

    static void theDefenderLosesWhatHeHas() {
        expect(Fight.of(CASTLE + "score 20 6 10;" + FIGHTERS, "0 3 1 20 30 1").all("PvpScore"),
               List.of("PvpScore -6 6", "PvpScore 6 -6", "PvpScore 13 -10", "PvpScore 20 -10"), "trophies");
    }

    static void battlesEnd() {
        String far = "building 4 1 50 50 2 2 2 9999 1;";
        String tower = "building 10 1 30 26 2 2 7 9999 1;attack 8 100 500 200";
        String[][] cases = {
            {"won", CASTLE + "store 1 90 800;star 3 0 5;top 50 10 150;" + FIGHTERS, "0 3 1 20 30 1",
             "1 3 100 20;got 0 5;got 1 90;got 50 15;used unit 1 1 1 1"},
            {"time over", CASTLE + far + "store 2 9999 800;" + FIGHTERS, "2360 3 1 49 50 1",
             "0 0 0 -12;got 2 100;used unit 1 1 1 1"},
            {"given up with the castle", CASTLE + far + far + FIGHTERS, "0 3 1 29 30 1;100 4 0 0 0 0",
             "1 1 33 6;used unit 1 1 1 1"},
            {"all fell", FIGHTERS + tower, "0 3 1 30 20 1;0 3 1 30 20 1;0 3 1 30 20 1", "0 0 0 -12;used unit 1 1 2 1"},
            {"the second army", CASTLE + FIGHTERS + "unit 2 1 1 2 50 500 0 3;attack 4 50 1000 300",
             "0 6 0 0 0 2;0 3 1 20 30 1;0 3 2 20 30 2;0 6 0 0 0 1;0 3 1 20 30 1", "1 3 100 20;used unit 2 1 1 2"},
            {"allies come once", CASTLE + "clan 2 4 3 0 50 500 0 3;attack 1 9 1000 0", "0 5 0 20 30 0;1 5 0 20 30 0",
             "1 3 100 20;used clan 2 4 3 0"},
            {"a spell is bought", CASTLE + FIGHTERS + "spell 7 1 1 50 2 25 500 2 300",
             "0 1 7 30 30 1;1 1 7 30 30 1;2 2 7 0 0 0;3 1 7 30 30 1", "1 3 100 20;spent 0 50;used spell 7 0 2 1"},
            {"spells go on without units", CASTLE + "rules 4;spell 7 2 1 0 2 50 500 1 0",
             "0 1 7 30 30 1;200 1 7 30 30 1", "1 3 100 20;used spell 7 0 2 1"},
            {"frost doesn't", CASTLE + "rules 4;spell 7 1 1 0 2 50 500 1 0;spell 3 1 1 0 3 0 0;effect 1 1 50 10000",
             "0 1 7 30 30 1;200 1 3 30 30 1", "0 0 0 -12;used spell 7 0 1 1"},
            {"nor did any in an old battle", CASTLE + "spell 7 2 1 0 2 50 500 1 0",
             "0 1 7 30 30 1;200 1 7 30 30 1", "0 0 0 -12;used spell 7 0 1 1"},
            {"a bought spell that wasn't needed costs nothing", CASTLE + FIGHTERS + "spell 7 1 1 50 2 25 500 2 300",
             "0 2 7 0 0 0;1 1 7 30 30 1", "0 0 0 -12;used spell 7 0 1 1"},
            {"a pack is paid once", CASTLE + "unit 1 1 2 0 50 500 0 3;attack 1 50 1000 0;cost 333 7",
             "0 3 1 20 30 -1;0 3 1 20 30 0", "1 3 100 20;spent 333 7;used unit 1 1 2 0"},
            {"a bomb", CASTLE + "building 21 1 25 30 1 1 20 9 1;attack 1 50 1000 0 2 0;" + FIGHTERS,
             "0 3 1 20 30 1;0 3 1 20 31 1", "0 0 0 -12;used unit 1 1 2 1;sprung 25 30"},
            {"fliers pass traps and walls",
             CASTLE + wall(27, 0, 61) + "building 21 1 25 30 1 1 20 9 1;attack 1 50 1000 0;unit 3 1 1 1 9 500 1 3;attack 1 1 1000 0",
             "0 3 3 20 30 1", "1 3 100 20;used unit 3 1 1 1"},
        };
        for (String[] each : cases) {
            Fight fight = Fight.of(each[1], each[2]);
            expect(fight.ending(), each[3], each[0]);
            expect(fight.events.get(fight.events.size() - 1), "BattleFinished", each[0]);
        }
    }

    static void aSlowShotHasItsWholeDamage() {
        Fight fight = Fight.of(CASTLE + "building 100 1 40 40 3 3 7 999 1;attack 20 2 4000 500 1 0 250;" + FIGHTERS,
                               "0 3 1 20 30 1");
        expect(fight.all("ActorHpChanged 3").get(0), "ActorHpChanged 3 41000", "50 less 9");
    }

    static void aSpellHurtsWhatItsAimLightsUp() {
        String spell = CASTLE + FIGHTERS + "spell 7 1 1 0 2 25 500 1 0";
        String twoColumnsAndARowAway = "0 1 7 33 32 1";
        expect(Fight.of(spell + " 4", twoColumnsAndARowAway).all("ActorHpChanged"), List.of(), "beyond its circle");
        expect(Fight.of(spell, twoColumnsAndARowAway).all("ActorHpChanged"), List.of("ActorHpChanged 1 75000"),
               "in an old replay");
    }

    static void ruinsAreNamed() {
        Fight fight = Fight.of(CASTLE + wall(27, 5, 55) + FIGHTERS, "0 3 1 20 30 1");
        expect(fight.battle.log.whole().endsWith("used unit 1 1 1 1\nrazed 30 30\n"), true, "the castle, and no wall");
    }

    static void unitsGoRoundWallsOrThrough() {
        Fight round = Fight.of(CASTLE + wall(27, 27, 33) + FIGHTERS, "0 3 1 20 30 1");
        expect(round.all("ActorHpChanged"), List.of("ActorHpChanged 1 50000", "ActorHpChanged 1 0"), "a short wall");
        expect(round.all("UnitMove").stream().anyMatch(step -> step.matches(".* 27 (2[7-9]|3[0-3])")), false, "on it");

        Fight through = Fight.of(CASTLE + wall(27, 5, 55) + FIGHTERS, "0 3 1 20 30 1;200 3 1 20 33 1");
        expect(through.all("ActorHpChanged").stream().filter(hit -> hit.endsWith(" 0")).toList(),
               List.of("ActorHpChanged 27 0", "ActorHpChanged 1 0"), "a long wall");

        String siege = CASTLE + wall(27, 5, 55) + "unit 1 1 1 1 50 500 0 3;attack 1 1 1000 0;spell 7 1 1 0 0 100 0";
        String gapBeside = "0 3 1 20 30 1;200 1 7 27 32 1";
        expect(Fight.of("rules 4;" + siege, gapBeside).all("UnitMove 53 500 27"), List.of("UnitMove 53 500 27 32"),
               "through a gap that was made nearby");
        expect(Fight.of(siege, gapBeside).all("UnitMove 53 500 27"), List.of("UnitMove 53 500 27 30"), "in an old battle");

        Fight guard = Fight.of(CASTLE + "building 10 1 40 40 2 2 7 100 1;unit 4 1 1 1 50 500 0 1;attack 1 50 1000 0",
                               "0 3 4 20 30 1");
        expect(guard.all("NewUnitTarget"), List.of("NewUnitTarget 3 2", "NewUnitTarget 3 1"), "its favourite first");
    }

    static void effectsAndSkillsWork() {
        String duel = "building 10 1 30 30 2 2 7 99999 1;attack 8 1 1000 0;spell 3 1 0 0 3 0 0;effect 1 1 50 10000;"
                      + "hero 11 1 1 0 9999 500 0 3;attack 1 10 1000 0;";
        String commands = "0 3 11 29 30 0;400 4 0 0 0 0";
        expect(Fight.of(duel, commands).all("FireTarget 1").size(), 20, "a tower's shots");
        Fight frost = Fight.of(duel, "0 1 3 30 30 0;" + commands);
        expect(frost.all("FireTarget 1").size(), 15, "in frost for half the time");
        expect(frost.all("AttackSpeedFactor"), List.of("AttackSpeedFactor 1 500", "AttackSpeedFactor 1 1000"), "told");

        Fight bash = Fight.of(duel + "skill 2 11 0 25 0 300 0;effect 3 3 100 2000", commands);
        expect(bash.all("Stun 1 1").size(), 5, "every fourth blow stuns");
        expect(bash.all("FireTarget 1").size() < 15, true, "and the stunned don't shoot");
        expect(bash.all("ActorHpChanged 1").get(3), "ActorHpChanged 1 99939000", "and counts threefold");

        Fight net = Fight.of(CASTLE + "building 22 1 30 30 2 2 7 99999 1;attack 8 60 1000 0;effect 3 3 100 9000;"
                             + "hero 11 1 1 0 100 500 0 3;attack 1 10 1000 0", "0 3 11 29 30 0");
        expect(net.all("Stun"), List.of("Stun 3 1", "Stun 3 0"), "which ends with the hero");

        Fight rain = Fight.of(duel + "skill 3 2 6000 0 3 500 1000;effect 2 1 200 1000", commands);
        expect(rain.all("SkillApplied").size(), 3, "casts");
        expect(rain.all("AttackSpeedFactor").get(0), "AttackSpeedFactor 2 2000", "what helps goes to the own side");
    }

    static void brokenTextsAreRefused() {
        for (String text : List.of("", "battle 2;time 9", "battle 1", HEAD + "dragon 1", HEAD + "store 1 2 3",
                                   HEAD + "building 1 1 1", HEAD + CASTLE + "skill 1 1 1 1 1 1 1", HEAD + "time x",
                                   HEAD + CASTLE + "effect 1 1 50 1", HEAD + "unit 1 1 1 1 50 0 0 3",
                                   HEAD + "building 1 1 3 3 2 2 0 99999999 1", HEAD + "event 1 Star 1",
                                   HEAD + "event 1 Rain", HEAD + "block 62 0", HEAD + "cost 1 1")) {
            try {
                new Fight(text);
            } catch (IllegalArgumentException refused) {
                continue;
            }
            throw new AssertionError("taken: " + text);
        }
    }

    static String randomBattle(Random random, int buildings, int unitsOfAKind) {
        int time = random.nextInt(20_000, 90_000);
        StringBuilder text = new StringBuilder("battle 1;type pvp;rules 4;score 20 12;time " + time);
        for (int i = 0; i < buildings; ++i) {
            int kind = i == 0 ? 0 : new int[] {2, 3, 7, 8, 8, 8, 8, 12, 20}[random.nextInt(9)];
            int size = kind == 8 || kind == 20 ? 1 : 2;
            text.append(";building 1 1 %d %d %d %d %d %d 1".formatted(random.nextInt(8, 53), random.nextInt(8, 53), size,
                                                                      size, kind, kind == 12 ? 0 : random.nextInt(50, 900)));
            if (kind <= 2)
                text.append(";store " + random.nextInt(3) + " " + random.nextInt(5000) + " 800");
            if (kind == 7 || kind == 20)
                text.append(";attack %d 20 900 %d %d %d;effect 1 %d 60 900".formatted(
                    kind == 7 ? 8 : 1, random.nextInt(2) * 400, random.nextInt(3), random.nextInt(3), random.nextInt(4)));
        }
        for (int type = 1; type <= 6; ++type) {
            text.append(";%s %d 1 %d %d 200 %d %d %d;attack %d 30 800 %d %d".formatted(
                type == 6 ? "clan" : "unit", type, unitsOfAKind, type <= 2 ? type : 0, random.nextInt(300, 1100),
                type == 3 ? 1 : 0, random.nextInt(4), random.nextInt(1, 6), random.nextInt(2) * 300, type == 3 ? 1 : 0));
        }
        return text + ";hero 7 1 1 0 900 500 0 3;attack 1 60 1000 0;skill 1 1 4000 0 4 90 800;effect 2 0 150 3000;"
               + "skill 2 11 0 30 0 200 0;effect 3 3 100 1500;spell 1 2 0 50 3 90 600 3 300;effect 1 1 60 4000;star 2 1 99";
    }

    /** What the native side relies on, in any battle. */
    static void checkOrder(List<String> events, String what) {
        Set<String> dead = new HashSet<>();
        Set<String> flying = new HashSet<>();
        for (String event : events) {
            String[] words = event.split(" ");
            switch (words[0]) {
                case "ActorHpChanged" -> expect(words[2].equals("0") ? !dead.add(words[1]) : dead.contains(words[1]),
                                                false, what + ": after its death " + event);
                case "UnitMove", "StartAttack" -> expect(dead.contains(words[1]), false, what + ": dead, and " + event);
                case "FireTarget", "FireCell" -> expect(flying.add(words[words.length - 1]), true, what + ": " + event);
                case "BulletLanded" -> expect(flying.remove(words[1]), true, what + ": never fired " + event);
                default -> { }
            }
        }
        expect(events.indexOf("BattleFinished"), events.size() - 1, what + ": the last event");
    }

    static void theSameLogGivesTheSameBattle() {
        int[] byStars = new int[4];
        for (int seed = 0; seed < 300; ++seed) {
            Random random = new Random(seed);
            Fight live = new Fight(randomBattle(random, random.nextInt(1, 80), random.nextInt(1, 12)));
            live.battle.command(new Command(Command.SELECT_ARMY, 0, 0, 0, random.nextInt(4)));
            live.battle.start();
            StringBuilder parts = new StringBuilder();
            while (!live.battle.isOver()) {
                while (random.nextInt(3) == 0) {
                    int type = random.nextInt(2000) == 0 ? Command.FINISH : new int[] {1, 2, 3, 3, 3, 5, 6, 9}[random.nextInt(8)];
                    live.battle.command(new Command(type, random.nextInt(9), random.nextInt(-3, 66), random.nextInt(-3, 66),
                                                    random.nextInt(-1, 3)));
                }
                live.battle.tick();
                parts.append(live.battle.log.nextPart());
            }
            String log = live.battle.log.whole();
            expect(parts.toString(), log, "seed " + seed + ": the parts of the log");
            checkOrder(live.events, "seed " + seed);

            List<String> again = new ArrayList<>();
            Battle replay = Battle.replayed(live.config + "\n" + log, recorder(again));
            expect(replay.log.whole(), log, "seed " + seed + ": the log");
            expect(again.equals(live.events), true, "seed " + seed + ": the same events");
            expect(replay.hasDiverged(), false, "seed " + seed);
            if (seed == 0)
                expect(Battle.replayed(live.config + "\n" + log + "got 9 9\n", Event.Sink.SILENT).hasDiverged(), true, "a lie");
            ++byStars[live.battle.outcome.stars];
        }
        System.out.println("battles by stars: " + Arrays.toString(byStars));
        expect(Arrays.stream(byStars).allMatch(count -> count > 0), true, "every outcome occurs");
    }

    /** By the thread's own time, which a busy machine doesn't change. */
    static void aCrowdKeepsUpWithTheClock() {
        Random random = new Random(1);
        Battle battle = new Battle(new Config(randomBattle(random, 500, 300).replace(';', '\n')), Event.Sink.SILENT);
        battle.start();
        for (int i = 0; i < 1200; ++i)
            battle.command(new Command(Command.DEPLOY, new int[] {1, 3, 4, 5}[i % 4], random.nextInt(62),
                                       random.nextInt(2) * 61, i % 4 == 0 ? 1 : 0));
        long begun = ManagementFactory.getThreadMXBean().getCurrentThreadCpuTime();
        int ticks = 0;
        for (; !battle.isOver(); ++ticks)
            battle.tick();
        double milliseconds = (ManagementFactory.getThreadMXBean().getCurrentThreadCpuTime() - begun) / 1e6 / ticks;
        System.out.printf("1200 units, 500 objects: %.2f ms a tick, %d ticks%n", milliseconds, ticks);
        expect(milliseconds < Battle.TICK / 5.0, true, "a tick takes a small part of its time");
    }

    public static void main(String[] args) {
        theVillageComesFirst();
        theDefenderLosesWhatHeHas();
        battlesEnd();
        aSlowShotHasItsWholeDamage();
        aSpellHurtsWhatItsAimLightsUp();
        ruinsAreNamed();
        unitsGoRoundWallsOrThrough();
        effectsAndSkillsWork();
        brokenTextsAreRefused();
        theSameLogGivesTheSameBattle();
        aCrowdKeepsUpWithTheClock();
    }
}
