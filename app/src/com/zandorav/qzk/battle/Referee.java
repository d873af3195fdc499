package com.zandorav.qzk.battle;

import java.io.IOException;
import java.nio.charset.StandardCharsets;
import java.util.Arrays;

/**
 * Fights a battle again without the game: reads a configuration with its log behind it, and prints how it ends; with
 * "--events" also all that happens. Fails when the log claims another end.
 */
public final class Referee {
    private Referee() {}

    public static void main(String[] args) throws IOException {
        Event.Sink printer = (event, values) -> System.out.println(event + " " + Arrays.toString(values));
        Battle battle = Battle.replayed(new String(System.in.readAllBytes(), StandardCharsets.UTF_8),
                                        Arrays.asList(args).contains("--events") ? printer : Event.Sink.SILENT);
        System.out.print(battle == null ? "there is no log\n" : battle.log.ending());
        System.exit(battle == null || battle.hasDiverged() ? 1 : 0);
    }
}
