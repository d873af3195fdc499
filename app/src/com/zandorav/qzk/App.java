package com.zandorav.qzk;

import com.zandorav.qzkfb.FBEventsHelper;
import com.zandorav.qzkfb.FacebookHelper;
import java.util.Comparator;
import java.util.PriorityQueue;

/** The process: loads the native library and runs its frame loop on this thread. */
public final class App {
    /** Exit code that asks the starter to run the game again. */
    static final int RESTART = 75;

    private record Task(long due, long order, Runnable work) {}

    private static final PriorityQueue<Task> tasks =
        new PriorityQueue<>(Comparator.comparingLong(Task::due).thenComparingLong(Task::order));
    private static long taskCount;
    private static volatile boolean ending; // the process is asked to end from outside
    private static volatile boolean ended;
    private static int exitCode;
    private static volatile long now; // nanoseconds, as of the last turn
    private static Vorlaith activity;

    private App() {}

    public static void main(String[] args) throws InterruptedException {
        if (args.length != 3) {
            System.err.println("usage: App LIBRARY ASSETS_FOLDER DATA_FOLDER");
            System.exit(2);
        }
        Runtime.getRuntime().addShutdownHook(new Thread(App::endFromHook));
        create(args[0], args[1], args[2], System.nanoTime());
        if (!Engine.launch())
            finish(1);

        int state;
        while ((state = Engine.frame()) != 0) {
            turn(state == 1, System.nanoTime());
            if (ending)
                Engine.requestEnd();
        }
        HaxeJavaHelper.stop();
        Engine.end();
        ended = true;
        if (!ending && exitCode != RESTART)
            Page.awaitShown();
        // While a shutdown hook waits for this thread, `exit` would wait for the hook.
        if (!ending)
            System.exit(exitCode);
    }

    /** All that comes before the first frame. Whoever cranks the frames tells the time, in nanoseconds. */
    static void create(String library, String assets, String data, long time) {
        now = time;
        exitCode = 0;
        synchronized (tasks) {
            tasks.clear();
        }
        System.load(library);
        Settings.open(assets, data);
        activity = new Vorlaith();
        Engine.init(activity, assets, data);
        activity.j2nMainActivityInit();
        new GooglePlayHelper().j2nSafeOnCreate();
        new IronSrcHelper().announce();
        new FacebookHelper().j2nSafeOnCreate();
        new FBEventsHelper().j2nSafeHelperCreated();
    }

    /** This side's work between two frames. */
    static void turn(boolean shown, long time) {
        now = time;
        activity.shown(shown);
        runDueTasks();
    }

    /** Runs a task on the engine thread between two frames, never inside the present call. Any thread may ask. */
    public static void later(long milliseconds, Runnable work) {
        synchronized (tasks) {
            tasks.add(new Task(now + milliseconds * 1_000_000, taskCount++, work));
        }
    }

    /** Ends the loop after the present frame. */
    static void finish(int code) {
        exitCode = code;
        later(0, Engine::requestEnd);
    }

    /** Tasks that are added meanwhile wait for the next turn. */
    private static void runDueTasks() {
        long next;
        synchronized (tasks) {
            next = taskCount;
        }
        for (Task task = nextDue(next); task != null; task = nextDue(next))
            task.work().run();
    }

    private static Task nextDue(long beforeOrder) {
        synchronized (tasks) {
            Task first = tasks.peek();
            boolean due = first != null && first.order() < beforeOrder && first.due() - now <= 0;
            return due ? tasks.poll() : null;
        }
    }

    /** A battle may hold the end up for three seconds. */
    private static void endFromHook() {
        ending = true;
        try {
            for (int i = 0; i < 500 && !ended; ++i)
                Thread.sleep(10);
        } catch (InterruptedException interrupted) {
            Thread.currentThread().interrupt();
        }
    }
}
