package com.zandorav.qzk;

/** The native engine's glue. All calls belong to the engine thread. */
final class Engine {
    private Engine() {}

    /** Sets the folders and runs the native part's first steps. */
    static native void init(Vorlaith activity, String assets, String data);

    /** Opens the window and tells the game that it was launched. False without a display or a driver to draw with. */
    static native boolean launch();

    /** One frame: 0 ended, 1 running, 2 in the background. */
    static native int frame();

    /** The next frame passes through the background and answers 0. */
    static native void requestEnd();

    /** Stops native threads and lets go of window, sound and virtual machine. */
    static native void end();
}
