package com.zandorav.qzk;

import com.zandorav.qzk.battle.Battle;
import com.zandorav.qzk.battle.Command;
import com.zandorav.qzk.battle.Config;
import com.zandorav.qzk.battle.Config.Offer;
import com.zandorav.qzk.battle.Reserves;
import java.util.List;
import java.util.Map;
import java.util.function.IntPredicate;
import java.util.stream.Stream;

/** The battle simulation as native code knows it: its calls, its entries, and the objects that it reads. */
public final class HaxeJavaHelper {
    private static final int PREMIUM = 0;
    private static final BattleThread thread = new BattleThread();

    private HaxeJavaHelper() {}

    /** Ends the battle thread; nothing comes from it afterwards. */
    public static void stop() throws InterruptedException {
        thread.stop();
    }

    /** Waits until the battle thread has done all that it was asked so far. */
    static void catchUp() {
        thread.run(() -> {}).join();
    }

    // Calls from the engine thread. They are answered from the battle thread.

    /** The one call that waits: the game counts with the start data from its first frame on. */
    static void n2jStart() {
        thread.run(() -> j2nOnStart(new StartData())).join();
    }

    static void n2jStartBattleWithConfig(int number, String config) {
        thread.configure(number, config,
                         battle -> j2nOnStartBattleWithConfig(new BattleDataJ(battle.config), battle.timeLeft()));
    }

    static void n2jStartBattle(int number, boolean tutorial) {
        thread.ask(number, Battle::start);
    }

    static void n2jAutoPlay(int number, String log) {
        thread.ask(number, battle -> battle.autoPlay(log));
    }

    static void n2jTickHaxe(int number) {
        thread.advance(number, Battle::tick);
    }

    static void n2jCommand(int number, int type, int typeId, int x, int y, int army) {
        thread.advance(number, battle -> battle.command(new Command(type, typeId, x, y, army)));
    }

    static void n2jFinishBattle(int number) {
        n2jCommand(number, Command.FINISH, 0, 0, 0, 0);
    }

    static void n2jGetResult(int number) {
        n2jFinishBattle(number);
        thread.ask(number, battle -> j2nOnGotResult(new AttackResultJ(battle)));
    }

    static void n2jGetCommandLog(int number) {
        thread.ask(number, battle -> j2nOnGotCommandLog(battle.log.whole()));
    }

    static void n2jGetNextCommandLogPart(int number) {
        thread.ask(number, battle -> j2nOnGotNextCommandLogPart(battle.log.nextPart()));
    }

    static void n2jRemoveBattle(int number) {
        thread.remove(number);
    }

    static void n2jGetReplayResult(int request, String configAndLog) {
        thread.replay(configAndLog, battle -> j2nOnGotReplayResult(request, new AttackResultJ(battle)),
                      () -> j2nOnGotNoReplayResult(request));
    }

    // Answers. The first three take along the events reported so far; their time is what is left of the battle.

    static native void j2nOnStartBattleWithConfig(BattleDataJ data, int milliseconds);
    static native void j2nOnTickHaxe(int milliseconds);
    static native void j2nOnFinishBattle(int milliseconds);
    static native void j2nOnStart(Object startData);
    static native void j2nOnGotResult(AttackResultJ result);
    static native void j2nOnGotReplayResult(int request, AttackResultJ result);
    static native void j2nOnGotNoReplayResult(int request);
    static native void j2nOnGotCommandLog(String log);
    static native void j2nOnGotNextCommandLogPart(String part);
    static native void j2nBattleError(String text); // in place of the answer to a configuration
    static native void j2nBattleFailed(int number, String text);

    // Events. An "id" is that of a building or unit; health is in thousandths, times in milliseconds, places in cells.

    static native void j2nOnBuildingCreated(int id, int typeId, int level, int health, boolean unused, boolean underConstruction);
    static native void j2nOnBuildingSpawned(int id, int x, int y);
    static native void j2nOnBuildingActivated(int id, int range, int attackViewId);
    static native void j2nOnBuildingFillChanged(int id, float fill);
    static native void j2nOnUnitCreated(int id, int typeId, int health);
    static native void j2nOnUnitSpawned(int id, int x, int y);
    static native void j2nOnUnitReplaced(int id, int replacedId, boolean hideReplaced);
    static native void j2nOnBoostHp(int id, int maxHealth, int health);
    static native void j2nOnActorHpChanged(int id, int health);
    static native void j2nOnActorState(int id, int stateId);
    static native void j2nOnChangeVisible(int id, boolean visible);
    static native void j2nOnStick(int id, int otherId);
    static native void j2nOnUnstick(int id);
    static native void j2nOnUnitMove(int id, int duration, int x, int y);
    static native void j2nOnMoveDurationChanged(int id, int duration);
    static native void j2nOnActionDelay(int id, int unused);
    static native void j2nOnStun(int id, boolean stunned);
    static native void j2nOnNewUnitTarget(int id, int targetId);
    static native void j2nOnStartAttack(int id, int x, int y);
    static native void j2nOnFireCell(int id, int flight, int x, int y, int attackId);
    static native void j2nOnFireCellFrom(int id, int fromX, int fromY, int flight, int x, int y, int attackId);
    static native void j2nOnFireTarget(int id, int flight, int targetId, int attackId);
    static native void j2nOnFireTargetFrom(int id, int fromX, int fromY, int flight, int targetId, int attackId);
    static native void j2nOnBulletLanded(int attackId);
    static native void j2nOnSkillStarted(int skillId, int skillType, int id, boolean enabled, float intervalSeconds);
    static native void j2nOnSkillApplied(int skillId, int skillType, int id);
    static native void j2nOnSkillProgress(int skillId, int skillType, int id, int percent);
    static native void j2nOnEffectApplied(int key, int effectId, int id);
    static native void j2nOnEffectRemoved(int key, int id);
    static native void j2nOnAttackSpeedFactor(int id, double factor);
    static native void j2nOnMovementSpeedFactor(int id, double factor);
    static native void j2nOnSpellStarted(int castId, int typeId, int x, int y);
    static native void j2nOnLoot(int id, int resource, int amount);
    static native void j2nOnStar();
    static native void j2nOnUnitTypeAdded(int typeId, int level, int count, int army);
    static native void j2nOnSpellTypeAdded(int typeId, int count, int bought, int army);
    static native void j2nOnSpellPrice(int typeId, int price);
    static native void j2nOnSpellBought(int typeId);
    static native void j2nOnSpellEnded(int castId, int typeId);
    static native void j2nOnClanUnitsAdded();
    static native void j2nOnClanFlagDeployed(int x, int y);
    static native void j2nOnArmySelected(int army);
    static native void j2nOnLootStarsResource(int star, int resource, int amount);
    static native void j2nOnProgress(int percent);
    static native void j2nOnPvpScore(int player, int opponent);
    static native void j2nOnBattleFinished();

    /** The version of the rules, and the bits of the flag words of boosts. */
    static final class StartData {
        public String getBattleVersion() { return "rules-" + Battle.MAJOR_VERSION + "." + Battle.MINOR_VERSION; }
        public int getAFBoostBuilding() { return 0x80000000; }
        public int getAFBoostHealth() { return 0x40000000; }
        public int getAFBoostAttack() { return 0x20000000; }
        public int getCFDataMask() { return 0xFFF; }
        public int getCFBonusResources() { return 0x10000; }
        public int getAFBWall() { return 0x10000; }
        public int getAFBDefense() { return 0x20000; }
        public int getAFBStorage() { return 0x40000; }
        public int getAFSpell() { return 1; }
        public int getAFUFactionLife() { return 2; }
        public int getAFUFactionChaos() { return 4; }
        public int getAFUFactionSand() { return 8; }
        public int getAFUMovementAir() { return 0x10; }
        public int getAFUMovementGround() { return 0x20; }
        public int getAFURanged() { return 0x40; }
        public int getAFUMelee() { return 0x80; }
        public int getAFUHero() { return 0x100; }
        public int getAFBoostDefensive() { return 0x10000000; }
        public int getAFBoostCustom() { return 0x08000000; }
        public int getMajorVersion() { return Battle.MAJOR_VERSION; }
        public int getMinorVersion() { return Battle.MINOR_VERSION; }
    }

    // Native code adds up the amounts of the same id.

    record IntPair(int getId, int getAmount) {}

    record IntTrio(int getId, int getLevel, int getAmount) {}

    /** All but the premium currency, which has getters of its own. */
    private static IntPair[] ordinary(Stream<IntPair> resources) {
        return resources.filter(pair -> pair.getId() != PREMIUM).toArray(IntPair[]::new);
    }

    record BattleDataJ(Config config) {
        record RegionConfigJ(int getCol, int getRow, int getWidth, int getHeight) {}

        public double getAttackerVisualBoostPower() { return config.boosts[0] / 100.0; }
        public double getAttackerVisualBoostResource() { return config.boosts[1] / 100.0; }
        public double getDefenderVisualBoostPower() { return config.boosts[2] / 100.0; }
        public double getDefenderVisualBoostResource() { return config.boosts[3] / 100.0; }
        public IntPair[] getInitialResources() { return ordinary(stored()); }
        public IntPair[] getBaseResources() { return ordinary(stored().map(this::withoutBoosts)); }
        public IntPair[] getStarsResources() { return ordinary(forStars()); }
        public int[] getBlockingCells() { return config.blocked.stream().mapToInt(cell -> cell).toArray(); }
        public String getType() { return config.type; }

        public RegionConfigJ[] getRegions() {
            return config.regions.stream()
                .map(region -> new RegionConfigJ(region.column(), region.row(), region.width(), region.height()))
                .toArray(RegionConfigJ[]::new);
        }

        public int getAvailableStarmoney() {
            return Stream.concat(stored(), forStars()).mapToInt(p -> p.getId() == PREMIUM ? p.getAmount() : 0).sum();
        }

        private Stream<IntPair> stored() {
            return config.stored().stream().map(store -> new IntPair(store.id(), store.amount()));
        }

        private IntPair withoutBoosts(IntPair store) {
            long percent = Math.max(100L + config.boosts[1] - config.boosts[3], 1);
            return new IntPair(store.getId(), (int) Math.min(store.getAmount() * 100L / percent, Integer.MAX_VALUE));
        }

        private Stream<IntPair> forStars() {
            return Stream.concat(config.starLoot.stream().map(loot -> new IntPair(loot.resource(), loot.amount())),
                                 Stream.ofNullable(config.top).map(top -> new IntPair(top.resource(), top.total())));
        }
    }

    record AttackResultJ(Battle battle) {
        record ObjectPackJ(int getPackType, int getTypeId, boolean getUsed) {}

        /** Their pack types count from 1. */
        private static final List<Offer.Kind> PACKS = List.of(Offer.Kind.unit, Offer.Kind.spell, Offer.Kind.hero);

        public int getStars() { return battle.outcome.stars; }
        public int getProgress() { return battle.outcome.percent; }
        public int getMyScore() { return battle.outcome.score(); }
        public boolean isVictory() { return getStars() > 0; }
        public boolean getClanFlagDeployed() { return used(Offer.Kind.clan, army -> true).findAny().isPresent(); }
        public int getResultStarmoney() { return battle.outcome.got.getOrDefault(PREMIUM, 0); }
        public IntPair[] getAttackerResources() { return ordinary(pairs(battle.outcome.got)); }
        public IntPair[] getAttackerSpentResources() { return pairs(battle.outcome.spent).toArray(IntPair[]::new); }

        public IntTrio[] getUnits() { return units(army -> army == 0); }
        public IntTrio[] getArmyUnits() { return units(army -> army > 0); }
        public IntPair[] getSpells() { return counts(Offer.Kind.spell, army -> army == 0); }
        public IntPair[] getArmySpells() { return counts(Offer.Kind.spell, army -> army > 0); }
        public IntPair[] getHeroes() { return counts(Offer.Kind.hero, army -> true); }

        public int getTopEventRewardResourceId() { return isVictory() && top() != null ? top().resource() : 0; }
        public int getTopEventRewardAmount() { return top().total(); }
        public int getTopEventRewardInitialAmount() { return top().amount(); }
        public double getTopEventRewardMultiplier() { return top().percent() / 100.0; }

        public ObjectPackJ[] getPacks() {
            return battle.reserves.stocks.stream()
                .filter(stock -> battle.config.type.equals("crusade") && PACKS.contains(stock.offer.kind()))
                .map(stock -> new ObjectPackJ(PACKS.indexOf(stock.offer.kind()) + 1, stock.offer.type(), stock.used > 0))
                .toArray(ObjectPackJ[]::new);
        }

        private Config.TopReward top() {
            return battle.config.top;
        }

        private static Stream<IntPair> pairs(Map<Integer, Integer> amounts) {
            return amounts.entrySet().stream().map(entry -> new IntPair(entry.getKey(), entry.getValue()));
        }

        private Stream<Reserves.Stock> used(Offer.Kind kind, IntPredicate army) {
            return battle.reserves.stocks.stream()
                .filter(stock -> stock.used > 0 && stock.offer.kind() == kind && army.test(stock.offer.army()));
        }

        private IntPair[] counts(Offer.Kind kind, IntPredicate army) {
            return used(kind, army).map(stock -> new IntPair(stock.offer.type(), stock.used)).toArray(IntPair[]::new);
        }

        private IntTrio[] units(IntPredicate army) {
            return used(Offer.Kind.unit, army)
                .map(stock -> new IntTrio(stock.offer.type(), stock.offer.level(), stock.used))
                .toArray(IntTrio[]::new);
        }
    }
}
