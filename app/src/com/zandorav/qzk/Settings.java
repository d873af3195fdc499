package com.zandorav.qzk;

import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.nio.file.attribute.PosixFilePermissions;
import java.util.HashMap;
import java.util.Locale;
import java.util.Map;
import java.util.UUID;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

/** Settings of this installation: system properties first, then the app package's configuration file. */
public final class Settings {
    private static final Pattern ENTRY =
        Pattern.compile("\"([^\"\\\\]+)\"\\s*:\\s*(?:\"((?:[^\"\\\\]|\\\\.)*)\"|([-0-9.eE]+|true|false))");

    private static final Map<String, String> values = new HashMap<>();
    private static Path assets = Path.of(".");
    private static Path data = Path.of(".");

    private Settings() {}

    static void open(String assetsFolder, String dataFolder) {
        assets = Path.of(assetsFolder);
        data = Path.of(dataFolder);
        String file = System.getenv().getOrDefault("QZK_CONFIG", assets + "/config/settings.json");
        try {
            Matcher entry = ENTRY.matcher(Files.readString(Path.of(file)));
            while (entry.find())
                values.put(entry.group(1), entry.group(2) != null ? entry.group(2) : entry.group(3));
        } catch (IOException missing) {
            Logger.logNative(Logger.WARNING, "Settings", "No configuration file, using defaults");
        }
    }

    static String text(String key, String fallback) {
        String property = System.getProperty(key);
        return property != null ? property : values.getOrDefault(key, fallback);
    }

    /** The one that the player has chosen in the game, or else the device's. */
    static String language() {
        Matcher chosen = Pattern.compile("(?m)^lang\t(\\w+)$").matcher(read("settings"));
        return chosen.find() ? chosen.group(1) : text("app.language", Locale.getDefault().getLanguage());
    }

    /** A file in the game's data folder. */
    static Path file(String name) {
        return data.resolve(name);
    }

    /** A random text that is made once and kept, readable by its owner only. */
    public static String keptId(String name) {
        String kept = read(name);
        if (!kept.isEmpty())
            return kept;
        String made = UUID.randomUUID().toString().replace("-", "");
        write(name, made);
        return made;
    }

    /** Empty when nothing was written yet. */
    public static String read(String name) {
        return read(file(name));
    }

    /** A file of the app package; empty when it is missing. */
    static String readAsset(String name) {
        return read(assets.resolve(name));
    }

    private static String read(Path file) {
        try {
            return Files.readString(file).strip();
        } catch (IOException missing) {
            return "";
        }
    }

    static void write(String name, String text) {
        try {
            Path target = file(name);
            Files.createDirectories(target.getParent());
            Path fresh = Files.createTempFile(target.getParent(), name, ".new",
                PosixFilePermissions.asFileAttribute(PosixFilePermissions.fromString("rw-------")));
            Files.writeString(fresh, text);
            Files.move(fresh, target, StandardCopyOption.REPLACE_EXISTING, StandardCopyOption.ATOMIC_MOVE);
        } catch (IOException failed) {
            Logger.logNative(Logger.ERROR, "Settings", "Can't write " + name + ": " + failed.getMessage());
        }
    }

    public static void delete(String name) {
        try {
            Files.deleteIfExists(file(name));
        } catch (IOException failed) {
            Logger.logNative(Logger.ERROR, "Settings", "Can't delete " + name + ": " + failed.getMessage());
        }
    }
}
