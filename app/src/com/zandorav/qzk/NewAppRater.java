package com.zandorav.qzk;

import java.util.List;

/** The rating dialog outside the game's windows. */
final class NewAppRater {
    private NewAppRater() {}

    /** Belongs to the engine thread. */
    static native void j2nUserFeedbackCallback(String text, int rate);

    static void ask(String title, String message) {
        List<Ask.Choice> stars = List.of(new Ask.Choice("5", "★★★★★"), new Ask.Choice("4", "★★★★"),
            new Ask.Choice("3", "★★★"), new Ask.Choice("2", "★★"), new Ask.Choice("1", "★"));
        Ask.player("rate", title, message, stars, "", answer -> {
            if (!answer.isEmpty())
                j2nUserFeedbackCallback("", Integer.parseInt(answer));
        });
    }
}
