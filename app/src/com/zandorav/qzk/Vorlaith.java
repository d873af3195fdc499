package com.zandorav.qzk;

import android.app.PendingIntent;
import java.util.List;
import java.util.Locale;

/** The main activity: what the game asks of the app around it, and what the app tells the game. */
final class Vorlaith {
    private boolean isShown = true;

    // The game's entries. Those without "Safe" belong to the engine thread, but for the two sound switches.
    native void j2nMainActivityInit();
    native boolean restartDelayed();
    native int getLevel();
    native boolean isNewUser();
    native String getUserId();
    native boolean getGDPRConsent();
    native void pause();
    native void resume();
    native void muteSound();
    native void restoreSound();
    native void j2nSafeSendReferrerStatistics(String[] pairs);
    native void j2nSafeAsyncDeviceInfo(String key, String value, boolean success);
    native void j2nSafeContinueLoading();
    native void j2nSafeShowSupport();
    native void nativeReportCrash();
    native void j2nSafePopupBoxCallback();

    /** Tells the game when it goes to the background or comes back. */
    void shown(boolean shown) {
        if (shown == isShown)
            return;
        isShown = shown;
        if (shown)
            resume();
        else
            pause();
    }

    // The device.

    String[] n2jSafeCollectDeviceData() {
        // Phones learn their advertising id late, too.
        App.later(1000, () -> j2nSafeAsyncDeviceInfo("androidAdvertisingId", Settings.keptId("advertising.id"), true));
        return new String[] {
            "package.version", Settings.text("app.version", "1.0.0.0"),
            "os.version", System.getProperty("os.version"),
            "device", System.getProperty("os.name") + " " + System.getProperty("os.arch"),
            "limitAdTracking", "false",
        };
    }

    String n2jCollectSid() {
        return Settings.keptId("session.id");
    }

    String n2jGetLanguageCode() {
        return Settings.text("app.language", Locale.getDefault().getLanguage());
    }

    int n2jGetOsVersion() {
        return 33;
    }

    String getScreenType() {
        return "tablet";
    }

    // Notices.

    void setUserId(String id) {
        Logger.notice(id.isEmpty() ? "No account" : "Account known");
    }

    void onRegistration() {
        Logger.notice("Registered");
    }

    void onGameReady(int tutorialRuns, String playerId) {
        Logger.notice("Game ready: player " + playerId + ", level " + getLevel() + ", tutorial "
            + (tutorialRuns != 0) + ", consent " + getGDPRConsent());
    }

    void onScreen(String name) {
        Logger.notice("Screen " + name);
    }

    void onTutorialFinished() {
        Logger.notice("Tutorial finished");
    }

    void postStatistic(String product, float price, String transaction) {
        Logger.notice("Bought " + product + " for " + price);
    }

    // The way out.

    void n2jRestartApp() {
        App.finish(App.RESTART);
    }

    void finishApp() {
        App.finish(0);
    }

    void openUrl(String address) {
        Outside.openLink(address);
    }

    void openUrlInDialog(String address) {
        Outside.openLink(address);
    }

    void n2jOpenStorePage() {
        Outside.openLink(Page.HOST + "store");
    }

    // Questions.

    void showSupportDialog(String header, String message, String retry, String support) {
        List<Ask.Choice> choices = List.of(new Ask.Choice("continue", retry), new Ask.Choice("support", support));
        Ask.player("support", header, message, choices, "continue", answer -> {
            if (answer.equals("support"))
                j2nSafeShowSupport();
            else
                j2nSafeContinueLoading();
        });
    }

    void showRateDialog(String title, String message) {
        NewAppRater.ask(title, message);
    }

    void showNewRateDialog(String title, String message, String rate, String later, String never) {
        NewAppRater.ask(title, message);
    }

    // Sharing and notices of the system.

    boolean n2jCanOpenWhatsappWithText(String text) {
        return true;
    }

    void n2jOpenWhatsappWithText(String text) {
        Outside.show("message", text);
    }

    void n2jActivateShareIntent(String title, String subject, String message) {
        Outside.show("share", title, subject, message);
    }

    void n2jCopyToClipboard(String text) {
        Outside.show("clipboard", text);
    }

    PendingIntent n2jCreateNotification(String title, String text, String second, long time, int id) {
        Outside.show("notification", title, text, second, Long.toString(time));
        return new PendingIntent();
    }

    void n2jCancelNotification(PendingIntent intent, int id) {
        Outside.show("notification cancelled", Integer.toString(id));
    }
}
