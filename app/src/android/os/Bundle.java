package android.os;

import java.util.TreeMap;

/** Named texts that travel together. */
public final class Bundle {
    private final TreeMap<String, String> texts = new TreeMap<>();

    public void putString(String name, String text) {
        texts.put(name, text);
    }

    @Override
    public String toString() {
        return texts.toString();
    }
}
