package com.zandorav.qzk;

import java.util.List;

/** The stand-in for an ad network. Every video and every offerwall reports its end: the game waits for that. */
final class IronSrcHelper {
    private static final long VIDEO_MILLISECONDS = 2000;

    private boolean started;

    void announce() {
        j2nHelperCreated("com/zandorav/qzk/IronSrcHelper");
    }

    native void j2nHelperCreated(String classPath);

    native void j2nRewardedVideoAvailabilityChanged(boolean available);

    native void j2nRewardedVideoOpened();

    native void j2nRewardedVideoClosed();

    native void j2nRewardedVideoRewarded();

    native void j2nRewardedVideoFailed();

    native void j2nOnOfferwallAppear();

    static native void j2nOnOfferwallDisappear();

    native String j2nGetBranch();

    void n2jSetUserId(String userId, String appKey) {
        started = !userId.isEmpty() && !appKey.isEmpty();
    }

    /** The setting "ads.videos" = false lets the network run out of them. */
    boolean n2jIsRewardedVideoAvailable() {
        return started && Boolean.parseBoolean(Settings.text("ads.videos", "true"));
    }

    boolean n2jIsPlacementAvailable(String placement) {
        return started && !placement.equals("no");
    }

    void n2jPlayAd(String placement) {
        List<Ask.Choice> choices = List.of(new Ask.Choice("reward", "Watch to the end"),
            new Ask.Choice("fail", "Let it fail"), new Ask.Choice("close", "Close early"));
        Outside.show("video", placement);
        Ask.player("video", "Video", "Here a video would play.", choices, answer -> {
            if (answer.equals("fail")) {
                j2nRewardedVideoFailed();
                return;
            }
            j2nRewardedVideoOpened();
            if (answer.equals("close"))
                j2nRewardedVideoClosed();
            else
                App.later(VIDEO_MILLISECONDS, this::endWatchedVideo);
        });
    }

    private void endWatchedVideo() {
        j2nRewardedVideoRewarded();
        j2nRewardedVideoClosed();
    }

    boolean n2jIsOfferwallAvailable() {
        return started;
    }

    /** The setting "ads.offerwallSeconds" lengthens the player's stay. */
    void n2jShowOffers(String placement, String unused) {
        Outside.show("offerwall", placement);
        App.later(0, this::j2nOnOfferwallAppear);
        long stay = Long.parseLong(Settings.text("ads.offerwallSeconds", "0")) * 1000;
        Ask.player("offerwall", "Offers", "Here the offers would be listed.", List.of(new Ask.Choice("close", "Close")),
            answer -> App.later(stay, IronSrcHelper::j2nOnOfferwallDisappear));
    }
}
