package com.zandorav.qzk.battle;

import java.util.ArrayList;
import java.util.List;
import java.util.SortedMap;
import java.util.TreeMap;

/** What the attacker has won and spent so far. A star comes at half the village, for the castle, and for all. */
public final class Outcome {
    public final SortedMap<Integer, Integer> got = new TreeMap<>(); // by resource
    public final SortedMap<Integer, Integer> spent = new TreeMap<>();
    public int stars;
    public int percent;
    final List<Config.Region> sprung = new ArrayList<>(); // traps
    final List<Config.Region> razed = new ArrayList<>();

    private final Config config;
    private final Event.Sink events;
    private int standing;
    private int fallen;
    private boolean hasCastle;
    private boolean castleFell;

    Outcome(Config config, Event.Sink events) {
        this.config = config;
        this.events = events;
    }

    public int score() {
        return stars > 0 ? config.scoreWon * stars / 3 : -config.scoreLost;
    }

    void count(Building building) {
        standing += building.counts() ? 1 : 0;
        hasCastle |= building.isCastle();
    }

    boolean isAllDown() {
        return standing == 0;
    }

    void tellScore() {
        if (config.hasScore)
            events.emit(Event.PvpScore, score(), Math.max(-score(), -config.scoreHeld));
    }

    void onFall(Building building) {
        if (!building.counts())
            return;
        --standing;
        ++fallen;
        castleFell |= building.isCastle();
        percent = fallen * 100 / (fallen + standing);
        events.emit(Event.Progress, percent);

        boolean heartTaken = hasCastle ? castleFell : percent >= 75;
        int earned = (percent >= 50 ? 1 : 0) + (heartTaken ? 1 : 0) + (percent == 100 ? 1 : 0);
        while (stars < earned)
            winStar();
    }

    private void winStar() {
        ++stars;
        for (Config.StarLoot loot : config.starLoot)
            if (loot.star() == stars)
                gain(loot.resource(), loot.amount());
        if (stars == 1 && config.top != null)
            gain(config.top.resource(), config.top.total());
        events.emit(Event.Star);
        tellScore();
    }

    private void gain(int resource, int amount) {
        got.merge(resource, amount, Math::addExact);
        events.emit(Event.LootStarsResource, stars, resource, amount);
    }
}
