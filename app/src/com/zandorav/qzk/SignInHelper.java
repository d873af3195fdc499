package com.zandorav.qzk;

import java.nio.charset.StandardCharsets;
import java.security.GeneralSecurityException;
import java.util.HexFormat;
import java.util.List;
import javax.crypto.Mac;
import javax.crypto.spec.SecretKeySpec;

/** The stand-in for an external account. Every start gets an answer: login waits for it. */
public final class SignInHelper {
    private static final String ACCOUNT_FILE = "google.account";

    private SignInHelper() {}

    static SignInHelper n2jCreate() {
        return new SignInHelper();
    }

    native void j2nOnSignInSucceed(String userId, String idToken);

    native void j2nOnSignInFailed();

    native void j2nOnSignout();

    /** Only what the player chose before: no question at the start. */
    void n2jStartSignIn() {
        App.later(0, () -> answerWith(Settings.read(ACCOUNT_FILE)));
    }

    void n2jStartManualSignIn() {
        List<Ask.Choice> choices = List.of(new Ask.Choice("in", "Sign in"), new Ask.Choice("fail", "Cancel"));
        Ask.player("google", "Account", "Sign in with your account?", choices, answer -> {
            answerWith(answer.equals("in") ? Settings.keptId(ACCOUNT_FILE) : "");
        });
    }

    void n2jSignout() {
        Settings.delete(ACCOUNT_FILE);
        App.later(0, this::j2nOnSignout);
    }

    private void answerWith(String account) {
        if (account.isEmpty())
            j2nOnSignInFailed();
        else
            j2nOnSignInSucceed(account, account + ":" + proof(account));
    }

    /** The development server checks it instead of believing the id. */
    public static String proof(String text) {
        try {
            byte[] key = Settings.text("dev.proofKey", "development").getBytes(StandardCharsets.UTF_8);
            Mac mac = Mac.getInstance("HmacSHA256");
            mac.init(new SecretKeySpec(key, "HmacSHA256"));
            return HexFormat.of().formatHex(mac.doFinal(text.getBytes(StandardCharsets.UTF_8)));
        } catch (GeneralSecurityException impossible) {
            throw new IllegalStateException(impossible);
        }
    }
}
