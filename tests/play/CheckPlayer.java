package com.zandorav.qzk;

import java.lang.management.ManagementFactory;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.net.URI;
import java.net.http.HttpClient;
import java.net.http.HttpRequest;
import java.net.http.HttpResponse;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Collections;
import java.util.Locale;
import java.util.concurrent.Callable;
import java.util.concurrent.CompletableFuture;
import java.util.jar.JarEntry;
import java.util.jar.JarFile;

/** Plays the main road by itself: looks for what a player would see, presses what a player would press, and writes
 *  numbered pictures. Ends the game with 0 only when it got there. */
public final class CheckPlayer {
    private static final int GONE_WRONG = 1;

    private final String road;
    private final String shots;
    private int shotCount;

    private CheckPlayer(String road, String shots) {
        this.road = road;
        this.shots = shots;
    }

    /** ROAD PLAYER_LIBRARY SHOTS_FOLDER, then what the app itself takes. */
    public static void main(String[] args) throws Exception {
        CheckPlayer player = new CheckPlayer(args[0], args[2]);
        if (args[0].equals("banned"))
            refuse("banned", "login");
        if (args[0].equals("offline"))
            refuseAll("connectionRefused");
        App.later(0, () -> {
            System.load(args[1]); // leans on the game's library, which is loaded by now
            Thread thread = new Thread(player::play, "player");
            thread.setDaemon(true);
            thread.start();
        });
        App.main(new String[] {args[3], args[4], args[5]});
    }

    private void play() {
        try {
            switch (road) {
                case "killed" -> killedStart();
                case "first" -> firstStart();
                case "again" -> secondStart();
                case "offline" -> offlineStart();
                case "restart" -> restartedStart();
                case "banned" -> bannedStart();
                case "cold", "warm" -> measure();
                default -> throw new IllegalArgumentException("No such road: " + road);
            }
            App.finish(0);
        } catch (Exception wrong) {
            System.err.println("check: " + wrong.getMessage());
            shot("gone-wrong");
            App.finish(GONE_WRONG);
        }
    }

    /** Dies in the middle of the loading. What it leaves behind must not harm the next start. */
    private void killedStart() throws Exception {
        waitFor("see it load", 60, () -> isShown("2/6") || isShown("3/6") || isShown("4/6"));
        Runtime.getRuntime().halt(0);
    }

    private void firstStart() throws Exception {
        exportsAreComplete();
        see("SplashScene", 20);
        pause(1);
        shot("splash");
        see("GdprDialog", 60);
        see("4/6", 5); // the loading steps behind the window
        pause(0.5);
        shot("consent");
        press("GdprDialog", "m_buttonAccept", 5);
        home("home");

        leaveAndReturn();
        pause(1);
        shot("back-from-background");

        trouble("maintenance", "DisconnectedDialog");
        trouble("sessionTaken", "DisconnectedDialog");
        countRegistrations();
    }

    private void secondStart() throws Exception {
        home("home-again");
        countRegistrations();

        refuseAll("oldVersion");
        leaveAndReturn();
        see("SmallDialog", 30);
        pause(0.5);
        shot("oldVersion");
        control("{\"do\": \"heal\"}");
    }

    private void offlineStart() throws Exception {
        see("DisconnectedDialog", 60);
        pause(0.5);
        shot("no-server");
        control("{\"do\": \"heal\"}");
        press("DisconnectedDialog", "m_closeButton", 5);
        home("home-after-no-server");
    }

    /** When the clocks no longer agree the game starts itself anew; then this road begins again. */
    private void restartedStart() throws Exception {
        see("HomeScene", 90);
        if (!Settings.read("restarted").isEmpty())
            return;
        Settings.write("restarted", "yes");
        control("{\"do\": \"moveClock\", \"seconds\": 3600}");
        leaveAndReturn();
        pause(30);
        throw new IllegalStateException("the game didn't start itself anew");
    }

    private void bannedStart() throws Exception {
        see("BannedDialog", 30);
        pause(0.5);
        shot("banned");
    }

    /** Seconds from the start of the process until the player can play, and what it takes to show the village. */
    private void measure() throws Exception {
        waitFor("play", 90, () -> gameReadyTime() != 0);
        report("start_" + road, (gameReadyTime() - ManagementFactory.getRuntimeMXBean().getStartTime()) / 1000.0, "s");
        see("HomeScene", 10);
        pause(1);
        for (String line : Files.readAllLines(Path.of("/proc/self/status")))
            if (road.equals("warm") && line.startsWith("VmRSS:"))
                report("memory", Long.parseLong(line.replaceAll("\\D", "")) / 1024.0, "MB");
    }

    private static void report(String name, double value, String unit) {
        System.out.printf(Locale.ROOT, "%s %.4g %s%n", name, value, unit);
    }

    private void home(String name) throws Exception {
        see("HomeScene", 90);
        pause(0.5);
        shot(name);
    }

    /** The server refuses all calls; the window that tells of it leads back home once it has come to its senses. */
    private void trouble(String fault, String window) throws Exception {
        refuseAll(fault);
        leaveAndReturn(); // the game asks whether the server is still there
        see(window, 30);
        pause(0.5);
        shot(fault);
        control("{\"do\": \"heal\"}");
        press(window, "m_closeButton", 5);
        see("SplashScene", 10);
        home("home-after-" + fault);
    }

    private static void refuseAll(String fault) throws Exception {
        refuse(fault, "");
    }

    private static void refuse(String fault, String call) throws Exception {
        control("{\"do\": \"fail\", \"fault\": \"" + fault + "\", \"times\": 1000, \"call\": \"" + call + "\"}");
    }

    private void leaveAndReturn() throws Exception {
        onEngine(CheckPlayer::enterBackground);
        pause(0.5);
        onEngine(CheckPlayer::enterForeground);
    }

    /** One player was registered, whatever happened since. */
    private void countRegistrations() throws Exception {
        int count = control("{\"do\": \"calls\"}").split("\"name\":\"registration\"", -1).length - 1;
        if (count != 1)
            throw new IllegalStateException("the server registered " + count + " players");
    }

    /** Every native method of the app's Java side is there. */
    private static void exportsAreComplete() throws Exception {
        String missing = "";
        String[] files = System.getProperty("java.class.path").split(":");
        try (JarFile jar = new JarFile(files[0])) {
            for (JarEntry entry : Collections.list(jar.entries())) {
                if (!entry.getName().endsWith(".class"))
                    continue;
                String name = entry.getName().substring(0, entry.getName().length() - ".class".length());
                for (Method method : Class.forName(name.replace('/', '.')).getDeclaredMethods()) {
                    String symbol = "Java_" + name.replace('/', '_') + "_" + method.getName();
                    if (Modifier.isNative(method.getModifiers()) && !isExported(symbol))
                        missing += " " + symbol;
                }
            }
        }
        if (!missing.isEmpty())
            throw new IllegalStateException("the library lacks" + missing);
    }

    /** What tests can tell the server. */
    private static String control(String command) throws Exception {
        HttpRequest request = HttpRequest.newBuilder(URI.create("http://localhost:" + System.getProperty("control")))
            .POST(HttpRequest.BodyPublishers.ofString(command)).build();
        return HttpClient.newBuilder().version(HttpClient.Version.HTTP_1_1).build()
            .send(request, HttpResponse.BodyHandlers.ofString()).body();
    }

    // What a player does.

    /** Waits until a node of that name or class, or a text, is on the screen. */
    private void see(String what, double seconds) throws Exception {
        waitFor("see " + what, seconds, () -> isShown(what));
    }

    /** Presses a button of a window as soon as it can be pressed. */
    private void press(String window, String button, double seconds) throws Exception {
        waitFor("press " + button + " of " + window, seconds, () -> tap(window, button));
    }

    private static void pause(double seconds) throws InterruptedException {
        Thread.sleep((long) (seconds * 1000));
    }

    private void shot(String name) {
        String file = String.format("%s/%s-%02d-%s.png", shots, road, ++shotCount, name);
        try {
            if (!onEngine(() -> takePicture(file)))
                System.err.println("check: no picture " + file);
        } catch (Exception failed) {
            System.err.println("check: no picture " + file + ": " + failed.getMessage());
        }
    }

    private void waitFor(String what, double seconds, Callable<Boolean> condition) throws Exception {
        long end = System.nanoTime() + (long) (seconds * 1e9);
        while (!onEngine(condition)) {
            if (System.nanoTime() > end)
                throw new IllegalStateException("couldn't " + what + " within " + seconds + " s");
            Thread.sleep(30);
        }
        System.out.println("check: " + what);
    }

    /** The stage belongs to the engine thread. */
    private static boolean onEngine(Callable<Boolean> look) throws Exception {
        CompletableFuture<Boolean> answer = new CompletableFuture<>();
        App.later(0, () -> {
            try {
                answer.complete(look.call());
            } catch (Exception failed) {
                answer.completeExceptionally(failed);
            }
        });
        return answer.get();
    }

    private static native boolean isShown(String what);

    private static native boolean tap(String window, String button);

    private static native boolean takePicture(String file);

    /** In milliseconds since 1970; 0 before. */
    private static native long gameReadyTime();

    private static native boolean enterBackground();

    private static native boolean enterForeground();

    private static native boolean isExported(String symbol);
}
