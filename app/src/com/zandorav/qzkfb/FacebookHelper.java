package com.zandorav.qzkfb;

import com.zandorav.qzk.App;
import com.zandorav.qzk.Ask;
import com.zandorav.qzk.Settings;
import com.zandorav.qzk.SignInHelper;
import java.util.List;

/** The stand-in for the social network. Every login and logout gets an answer: a button waits for it. */
public final class FacebookHelper {
    private static final String ACCOUNT_FILE = "facebook.account";

    private String account = ""; // who is logged in now

    public native void j2nSafeOnCreate();

    native void j2nSafeSetLoggedIn(boolean in, String id, String token);

    native void j2nSafeOnGotId(String id);

    native void j2nSafeOnFacebookConnectSuccesful();

    native void j2nSafeOnFacebookConnectCanceled();

    // Unused here: nobody is invited to a desktop, and the login tells all there is to know.
    native void j2nSafeSetSelfInfo(String id);

    native void j2nSafeOnGotRefId(String refId);

    native void j2nSafeHandleSessionEstablishedPermissions(String[] names);

    native void j2nSafeCheckConsent();

    boolean n2jIsLoggedIn() {
        return !account.isEmpty();
    }

    void n2jLogin() {
        List<Ask.Choice> choices = List.of(new Ask.Choice("in", "Log in"), new Ask.Choice("cancel", "Cancel"));
        Ask.player("facebook", "Facebook", "Log in with your Facebook account?", choices, answer -> {
            if (answer.equals("in")) {
                setAccount(Settings.keptId(ACCOUNT_FILE));
                j2nSafeOnFacebookConnectSuccesful();
            } else {
                forgetAccount();
                j2nSafeOnFacebookConnectCanceled();
            }
        });
    }

    void n2jLogout() {
        App.later(0, this::forgetAccount);
    }

    void n2jRestoreSession() {
        App.later(0, () -> {
            String stored = Settings.read(ACCOUNT_FILE);
            if (!stored.isEmpty())
                setAccount(stored);
        });
    }

    void n2jRequestId() {
        App.later(0, () -> j2nSafeOnGotId(account));
    }

    private void forgetAccount() {
        Settings.delete(ACCOUNT_FILE);
        setAccount("");
    }

    /** The state comes first: the game asks for it when it hears the news. */
    private void setAccount(String id) {
        account = id;
        j2nSafeSetLoggedIn(!id.isEmpty(), id, id.isEmpty() ? "" : id + ":" + SignInHelper.proof(id));
    }
}
