package com.zandorav.qzk;

import com.zandorav.qzk.battle.Battle;
import com.zandorav.qzk.battle.Config;
import com.zandorav.qzk.battle.Event;
import java.lang.reflect.Method;
import java.util.EnumMap;
import java.util.Map;
import java.util.concurrent.CompletableFuture;
import java.util.concurrent.ExecutorService;
import java.util.concurrent.Executors;
import java.util.concurrent.TimeUnit;
import java.util.function.Consumer;

/**
 * The thread on which battles run, one at a time. It takes its tasks in order and survives whatever they throw: native
 * code knows it by its identity.
 */
final class BattleThread {
    private static final String CATEGORY = "Battle";
    private static final Map<Event, Method> entries = findEntries();

    private final ExecutorService tasks = Executors.newSingleThreadExecutor(work -> {
        Thread thread = new Thread(work, "battle");
        thread.setDaemon(true);
        return thread;
    });

    private volatile int wanted; // the number of the battle that the game is waiting for
    // These two belong to the thread.
    private int number;
    private Battle battle;

    /** A task that fails is reported as an error, which cancels the battle. After the stop none is run. */
    CompletableFuture<Void> run(Runnable task) {
        return run(task, HaxeJavaHelper::j2nBattleError);
    }

    private CompletableFuture<Void> run(Runnable task, Consumer<String> onFailure) {
        if (tasks.isShutdown())
            return CompletableFuture.completedFuture(null);
        return CompletableFuture.runAsync(() -> {
            try {
                task.run();
            } catch (Throwable failure) {
                battle = null;
                HaxeJavaHelper.j2nOnTickHaxe(0); // or the events so far would go to the next battle
                onFailure.accept(failure.toString());
            }
        }, tasks);
    }

    /** Forgets the battle before. Exactly one answer follows: this one, or an error. */
    void configure(int newNumber, String config, Consumer<Battle> answer) {
        wanted = newNumber;
        run(() -> {
            number = newNumber;
            battle = new Battle(new Config(config), BattleThread::report);
            answer.accept(battle);
        });
    }

    /** Does something with the battle of that number, if it is still there and wanted. */
    void ask(int asked, Consumer<Battle> task) {
        run(() -> {
            if (battle != null && asked == number && asked == wanted)
                task.accept(battle);
        }, failure -> HaxeJavaHelper.j2nBattleFailed(asked, failure));
    }

    /** Lets something happen in a battle that isn't over, and sends its events. */
    void advance(int asked, Consumer<Battle> step) {
        ask(asked, running -> {
            if (running.isOver())
                return;
            step.accept(running);
            if (running.hasDiverged())
                Logger.logNative(Logger.ERROR, CATEGORY, "the replay ends otherwise than its battle did");
            if (running.isOver())
                HaxeJavaHelper.j2nOnFinishBattle(running.timeLeft());
            else
                HaxeJavaHelper.j2nOnTickHaxe(running.timeLeft());
        });
    }

    void remove(int asked) {
        if (wanted == asked)
            wanted = 0;
        run(() -> battle = asked == number ? null : battle);
    }

    /** Fights a stored battle in silence. What goes wrong with it doesn't touch the one that runs. */
    void replay(String configAndLog, Consumer<Battle> answer, Runnable noResult) {
        run(() -> {
            Battle replayed = null;
            try {
                replayed = Battle.replayed(configAndLog, Event.Sink.SILENT);
            } catch (RuntimeException broken) {
                Logger.logNative(Logger.WARNING, CATEGORY, "a stored battle can't be replayed: " + broken);
            }
            if (replayed == null)
                noResult.run();
            else
                answer.accept(replayed);
        });
    }

    void stop() throws InterruptedException {
        wanted = 0;
        tasks.shutdownNow();
        tasks.awaitTermination(2, TimeUnit.SECONDS);
    }

    private static Map<Event, Method> findEntries() {
        Map<Event, Method> found = new EnumMap<>(Event.class);
        for (Method method : HaxeJavaHelper.class.getDeclaredMethods())
            for (Event event : Event.values())
                if (method.getName().equals("j2nOn" + event))
                    found.put(event, method);
        return found;
    }

    private static void report(Event event, int... values) {
        Method entry = entries.get(event);
        Class<?>[] types = entry.getParameterTypes();
        Object[] arguments = new Object[values.length];
        for (int i = 0; i < values.length; ++i)
            arguments[i] = convert(values[i], types[i]);
        try {
            entry.invoke(null, arguments);
        } catch (ReflectiveOperationException failure) {
            throw new IllegalStateException("can't report " + event, failure);
        }
    }

    private static Object convert(int value, Class<?> type) {
        if (type == boolean.class)
            return value != 0;
        if (type == float.class)
            return value / 1000f;
        if (type == double.class)
            return value / 1000.0;
        return value;
    }
}
