package com.zandorav.qzk;

/** Java's way into the game's log. */
public final class Logger {
    static final int DEBUG = 0;
    static final int INFO = 1;
    static final int WARNING = 2;
    static final int ERROR = 3;

    private Logger() {}

    static native void logNative(int severity, String category, String message);

    public static void notice(String what) {
        logNative(INFO, "App", what);
    }
}
