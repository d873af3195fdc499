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

    private App() {}

    public static void main(String[] args) throws InterruptedException {
        if (args.length != 3) {
            System.err.println("usage: App LIBRARY ASSETS_FOLDER DATA_FOLDER");
            System.exit(2);
        }
        System.load(args[0]);
        Settings.open(args[1], args[2]);
        Thread hook = new Thread(App::endFromHook);
        Runtime.getRuntime().addShutdownHook(hook);

        Vorlaith activity = new Vorlaith();
        Engine.init(activity, args[1], args[2]);
        activity.j2nMainActivityInit();
        new FacebookHelper().j2nSafeOnCreate();
        new FBEventsHelper().j2nSafeHelperCreated();
        Engine.launch();

        int state;
        while ((state = Engine.frame()) != 0) {
            activity.shown(state == 1);
            runDueTasks();
            if (ending)
                Engine.requestEnd();
        }
        Engine.end();
        ended = true;
        // While a shutdown hook waits for this thread, `exit` would wait for the hook.
        if (!ending)
            System.exit(exitCode);
    }

    /** Runs a task on the engine thread between two frames, never inside the present call. Any thread may ask. */
    public static void later(long milliseconds, Runnable work) {
        synchronized (tasks) {
            tasks.add(new Task(System.nanoTime() + milliseconds * 1_000_000, taskCount++, work));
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
            boolean due = first != null && first.order() < beforeOrder && first.due() - System.nanoTime() <= 0;
            return due ? tasks.poll() : null;
        }
    }

    private static void endFromHook() {
        ending = true;
        try {
            for (int i = 0; i < 200 && !ended; ++i)
                Thread.sleep(10);
        } catch (InterruptedException interrupted) {
            Thread.currentThread().interrupt();
        }
    }
}
