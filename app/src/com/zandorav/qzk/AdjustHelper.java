package com.zandorav.qzk;

/** Attribution: the desktop has none to report. */
final class AdjustHelper {
    private static AdjustHelper instance;

    private AdjustHelper() {}

    static synchronized AdjustHelper instance() {
        if (instance == null)
            instance = new AdjustHelper();
        return instance;
    }

    static void forgetUser() {
        Logger.notice("Attribution forgets the user");
    }

    static native void j2nSafeSetAttribution(Object attribution);
}
