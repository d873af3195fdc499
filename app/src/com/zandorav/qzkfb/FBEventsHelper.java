package com.zandorav.qzkfb;

import android.os.Bundle;
import com.zandorav.qzk.Logger;

/** The app's events for the social network's analytics; the desktop only notes them. */
public final class FBEventsHelper {
    public native void j2nSafeHelperCreated();

    void n2jSendEvent(String name, Bundle parameters) {
        Logger.notice("App event " + name + " " + parameters);
    }
}
