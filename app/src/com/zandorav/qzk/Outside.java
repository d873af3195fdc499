package com.zandorav.qzk;

import java.awt.GraphicsEnvironment;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.StandardOpenOption;

/** What would leave the game: links, share sheets, the store page. Each becomes a line of "outside.log". */
final class Outside {
    private Outside() {}

    static void show(String kind, String... texts) {
        String line = kind + "\t" + String.join("\t", texts).replaceAll("[\r\n]+", " ") + "\n";
        try {
            Files.writeString(Settings.file("outside.log"), line, StandardOpenOption.CREATE, StandardOpenOption.APPEND);
        } catch (IOException failed) {
            Logger.logNative(Logger.WARNING, "Outside", "Can't note a " + kind + ": " + failed.getMessage());
        }
    }

    static void openLink(String address) {
        show("link", address);
        if (Page.isOurs(address)) {
            Page.open(address);
            return;
        }
        boolean isWebPage = address.startsWith("https://") || address.startsWith("http://");
        if (!isWebPage || GraphicsEnvironment.isHeadless())
            return;
        try {
            // One argument, never a shell: addresses come from the server.
            new ProcessBuilder("xdg-open", address).start();
        } catch (IOException failed) {
            Logger.logNative(Logger.WARNING, "Outside", "No browser: " + failed.getMessage());
        }
    }
}
