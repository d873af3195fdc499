package com.zandorav.qzk;

/** Push registration. The id stands for the device at the server and never goes into a log. */
final class FCMLocalListenerService {
    private FCMLocalListenerService() {}

    static String n2jGetRegistrationId() {
        return Settings.keptId("push.id");
    }
}
