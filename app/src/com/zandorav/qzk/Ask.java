package com.zandorav.qzk;

import java.awt.GraphicsEnvironment;
import java.util.List;
import java.util.function.Consumer;
import javax.swing.JFrame;
import javax.swing.JOptionPane;
import javax.swing.SwingUtilities;

/** Asks the player something outside the game's own windows. The answer always comes on a later turn. */
public final class Ask {
    private Ask() {}

    /**
     * With a display a plain window asks; else the setting "answer.TOPIC" does, by default the first choice.
     * The answer is one of the choices' keys. A window closed without an answer means the last one, which declines.
     */
    public static void player(String topic, String title, String text, List<Choice> choices, Consumer<String> answer) {
        player(topic, title, text, choices, choices.get(choices.size() - 1).key(), answer);
    }

    /** The same, where closing the window means the given answer. */
    public static void player(String topic, String title, String text, List<Choice> choices, String whenClosed,
        Consumer<String> answer) {
        String settled = Settings.text("answer." + topic, null);
        if (settled != null || GraphicsEnvironment.isHeadless()) {
            String key = settled != null ? settled : choices.get(0).key();
            App.later(0, () -> answer.accept(key));
            return;
        }
        SwingUtilities.invokeLater(() -> {
            String[] captions = choices.stream().map(Choice::caption).toArray(String[]::new);
            JFrame above = new JFrame(); // a click on the game mustn't hide the question
            above.setAlwaysOnTop(true);
            int picked = JOptionPane.showOptionDialog(above, text, title, JOptionPane.DEFAULT_OPTION,
                JOptionPane.PLAIN_MESSAGE, null, captions, captions[0]);
            above.dispose();
            String key = picked < 0 ? whenClosed : choices.get(picked).key();
            App.later(0, () -> answer.accept(key));
        });
    }

    public record Choice(String key, String caption) {}
}
