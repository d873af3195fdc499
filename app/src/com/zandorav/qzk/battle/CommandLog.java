package com.zandorav.qzk.battle;

import java.util.ArrayDeque;
import java.util.List;
import java.util.Queue;
import java.util.stream.Collectors;

/**
 * All that a battle needs to be fought again, and how it ended. It only grows.
 *
 * <pre>
 * log 1
 * tick type typeId x y army             a command that changed something, taken after that tick
 * end tick victory stars percent score
 * got resource amount
 * spent resource amount
 * used kind type level amount army
 * sprung column row                     a trap that went off
 * razed column row                      a building that fell
 * </pre>
 */
public final class CommandLog {
    static final String HEADER = "log 1";

    record Entry(int tick, Command command) {}

    /** A log that was read. The ending is empty when it has none. */
    record Recording(Queue<Entry> entries, String ending) {}

    private final StringBuilder text = new StringBuilder(HEADER + "\n");
    private int handedOut;
    private int endingAt;

    static Recording read(String log) {
        List<Line> lines = Line.split(log);
        if (lines.isEmpty() || !lines.get(0).toString().equals(HEADER))
            throw new IllegalArgumentException("not a battle's log");
        Queue<Entry> entries = new ArrayDeque<>();
        int at = 1;
        for (; at < lines.size() && !lines.get(at).beginsWith("end"); ++at) {
            int[] n = lines.get(at).numbers(6);
            entries.add(new Entry(n[0], new Command(n[1], n[2], n[3], n[4], n[5])));
        }
        return new Recording(entries, lines.stream().skip(at).map(line -> line + "\n").collect(Collectors.joining()));
    }

    public String whole() {
        return text.toString();
    }

    /** What is new since the last part. */
    public String nextPart() {
        String part = text.substring(handedOut);
        handedOut = text.length();
        return part;
    }

    void add(int tick, Command command) {
        line(tick, command);
    }

    void end(int tick, Outcome outcome, Reserves reserves) {
        endingAt = text.length();
        line("end", tick, outcome.stars > 0 ? 1 : 0, outcome.stars, outcome.percent, outcome.score());
        outcome.got.forEach((resource, amount) -> line("got", resource, amount));
        outcome.spent.forEach((resource, amount) -> line("spent", resource, amount));
        for (Reserves.Stock stock : reserves.stocks)
            if (stock.used > 0)
                line("used", stock.offer.kind(), stock.offer.type(), stock.offer.level(), stock.used,
                     stock.offer.army());
        for (Config.Region trap : outcome.sprung)
            line("sprung", trap.column(), trap.row());
        for (Config.Region ruin : outcome.razed)
            line("razed", ruin.column(), ruin.row());
    }

    /** From "end" on. */
    String ending() {
        return text.substring(endingAt);
    }

    private void line(Object... words) {
        for (Object word : words)
            text.append(word).append(' ');
        text.setCharAt(text.length() - 1, '\n');
    }
}
