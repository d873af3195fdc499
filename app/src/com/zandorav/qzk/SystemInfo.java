package com.zandorav.qzk;

import java.net.NetworkInterface;
import java.net.SocketException;

/** What the game asks about the device at run time. */
final class SystemInfo {
    private static final int NONE = 0;
    private static final int WIFI = 2;

    private SystemInfo() {}

    /** A desktop's network counts as WiFi; the loopback alone serves the development server. */
    static int GetNetworkConnectivity() {
        try {
            return NetworkInterface.networkInterfaces().anyMatch(SystemInfo::isUp) ? WIFI : NONE;
        } catch (SocketException unknown) {
            return NONE;
        }
    }

    private static boolean isUp(NetworkInterface network) {
        try {
            return network.isUp();
        } catch (SocketException unknown) {
            return false;
        }
    }
}
