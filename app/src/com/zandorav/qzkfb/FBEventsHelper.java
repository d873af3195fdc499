package com.zandorav.qzkfb;

import android.os.Bundle;
import com.zandorav.qzk.Logger;

/** The app's events for the social network's analytics; the desktop only notes them. */
public final class FBEventsHelper {
    public native void j2nSafeHelperCreated();

    void n2jSendEvent(String name, Bundle parameters) {
        Logger.notice("App event " + name + " " + parameters);
    }

    void n2jSendEvent(String name, double value, Bundle parameters) {
        n2jSendEvent(name + " worth " + (float) value, parameters);
    }

    void n2jPurchaseCompleted(float price, String currency, String productId) {
        Logger.notice("App event: " + productId + " bought for " + price + " " + currency);
    }

    void n2jPurchaseCanceled(float price, String productId) {
        Logger.notice("App event: " + productId + " for " + price + " cancelled");
    }
}
