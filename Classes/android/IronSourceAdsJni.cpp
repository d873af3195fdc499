/*
 * Runs rewarded videos and the offerwall through a Java helper and turns the SDK's reports into
 * states of the AdsController. Java must hand over its helper first, as no implementation is
 * created without one. Calls go from the implementation through the helper holder into Java;
 * reports come in on whatever thread Java uses, are posted to the engine thread and reach the
 * single living instance there. A video's reward is passed on only when both its closing and its
 * rewarding were reported.
 */
#include "ads/AdsController.h"
#include "android/JniUtils.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "game_logic/controller/GameController.h"

using Ad::Event;
using Ad::State;

namespace
{
constexpr const char* c_category = "IronSourceAdsJni";
constexpr const char* c_preparationTimer = "ironsrc_preparation";
constexpr const char* c_playTimer = "ironsrc_play_ad";
constexpr float c_pollSeconds = 10;

/// The Java side's helper, which it may replace from any thread.
class Helper
{
public:
    // A new holder is filled completely before it is swapped in under the lock, so another thread
    // gets either the old helper or the new one. The holder is replaced as a whole because a
    // JavaObject's class path is fixed when it is made, and the new helper may come with another
    // path.
    static void Set(JNIEnv* env, jobject object, const std::string& classPath)
    {
        const std::shared_ptr<JniUtils::JavaObject> helper(new JniUtils::JavaObject(classPath), Release);
        helper->Set(env, object);
        const std::lock_guard lock(s_mutex);
        Held() = helper;
    }

    // Set never puts an empty pointer back, so once this is true it stays true.
    static bool IsSet() { return Get() != nullptr; }

    static bool Call(const char* method, const char* signature, const auto&... args)
    {
        // Get() must not be null here, so a helper has to be set before the first call; Create
        // sees to that for the ads object. The temporary pointer lives until the call ends and
        // keeps the holder alive even if another thread replaces it meanwhile.
        return Check(Get()->Call(method, signature, args...), method);
    }

    static bool Ask(const char* method, const char* signature, const auto&... args)
    {
        const std::optional<bool> answer = Get()->Ask<bool>(method, signature, args...);
        // A "no" from Java and a call that couldn't be made both give false, but only the second
        // fails the assertion.
        return Check(answer.has_value(), method) && *answer;
    }

private:
    static std::shared_ptr<JniUtils::JavaObject>& Held()
    {
        static auto* held = new std::shared_ptr<JniUtils::JavaObject>; // outlives all threads
        return *held;
    }

    static std::shared_ptr<JniUtils::JavaObject> Get()
    {
        const std::lock_guard lock(s_mutex);
        return Held();
    }

    // The deleter of the holders. JavaObject doesn't free its global reference on destruction, so
    // the reference is let go here, on the thread that drops the last pointer.
    static void Release(JniUtils::JavaObject* helper)
    {
        helper->Set(engine::jni::env(), nullptr);
        delete helper;
    }

    static bool Check(bool called, const char* method) { return QX_ASSERT(called, "%s not found", method); }

    static inline std::mutex s_mutex;
};

class IronSourceAdsImplJni final : public Ads
{
public:
    static std::unique_ptr<Ads> Create(AdsController& owner)
    {
        // The helper is tested first, so without one there is simply no implementation, and the
        // assertion isn't evaluated.
        const bool possible = Helper::IsSet() && QX_ASSERT(m_instance == nullptr, "multiple instances prohibited");
        LoggerDoLog(ILogger::Debug, c_category, "impl %screated", possible ? "" : "not ");
        return possible ? std::make_unique<IronSourceAdsImplJni>(owner) : nullptr;
    }

    /// Hands a report of the SDK to the engine thread; it is dropped while the SDK isn't started.
    static void Post(const char* line, std::function<void(IronSourceAdsImplJni&)> report = {})
    {
        // The instance is looked up when the work runs, not when it is posted, so a report that
        // arrives after the destructor is dropped. The line is kept as a bare pointer and must
        // outlive the work, as a literal does.
        JniUtils::Post([line, report = std::move(report)] {
            if (!m_instance)
                return;
            LoggerDoLog(ILogger::Debug, c_category, "%s", line);
            if (report)
                report(*m_instance);
        });
    }

    explicit IronSourceAdsImplJni(AdsController& owner) : m_owner(owner) { m_instance = this; }

    ~IronSourceAdsImplJni() override
    {
        // Both scheduled functions hold this object's address, so they are cancelled before it
        // goes.
        Unschedule(c_preparationTimer, this);
        Unschedule(c_playTimer, this);
        m_instance = nullptr;
    }

    void SetUserId(const std::string& userId) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "set user id %s", userId.c_str());
        m_userId = userId;
        Helper::Call("n2jSetUserId", "(Ljava/lang/String;Ljava/lang/String;)V", userId, ads::GetAppKey());
    }

    const std::string& GetUserId() const override { return m_userId; }

    bool IsPlacementAvailable(const std::string& placement) const override
    {
        return Helper::Ask("n2jIsPlacementAvailable", "(Ljava/lang/String;)Z", placement);
    }

    void PrepareAd() override
    {
        // Looks once right away and starts the timer only when there is no video yet. Each look
        // also reports the state to the controller, so it hears "not available" again on every
        // failed try.
        const auto look = [this](float) {
            const bool available = Helper::Ask("n2jIsRewardedVideoAvailable", "()Z");
            OnAdAvailable(available);
            return available;
        };
        if (!look(0))
            ScheduleUntil(look, this, c_pollSeconds, c_pollSeconds, c_preparationTimer);
    }

    void PlayAd(const std::string& placement) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "play ad");
        m_closed = m_rewarded = false; // half of the last video's reports doesn't count for this one
        // The state is Playing before PlayAd returns. The scheduled step sets it again, as an
        // availability report may have changed it to Ready or NoAd in between.
        m_owner.SetState(Event::PlaybackStarted, State::Playing);
        // The placement is captured by value, since the caller's string may be gone when the step
        // runs.
        const auto play = [this, placement](float) {
            gc()->MuteSound();
            m_owner.SetState(Event::PlaybackStarted, State::Playing);
            // When Java can't be called, no report of a failure will come from there. OnAdFailed
            // brings the sound back and ends the Playing state instead.
            if (!Helper::Call("n2jPlayAd", "(Ljava/lang/String;)V", placement))
                OnAdFailed();
        };
        ScheduleOnce(play, this, 0, c_playTimer);
    }

    bool IsOfferwallAvailable() const override { return Helper::Ask("n2jIsOfferwallAvailable", "()Z"); }

    void ShowOffers(const std::string& placement) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "show offers");
        // Sound is muted only once Java has taken the call, because it is restored by the report
        // that the offerwall disappeared.
        if (!Helper::Call("n2jShowOffers", "(Ljava/lang/String;Ljava/lang/String;)V", placement, std::string()))
            return;
        gc()->MuteSound();
        m_owner.OnOfferwallAppear();
    }

    void OnAdAvailable(bool available)
    {
        LoggerDoLog(ILogger::Info, c_category, "rewarded video %savailable", available ? "" : "not ");
        m_owner.SetState(Event::AvailabilityChanged, available ? State::Ready : State::NoAd);
    }

    void OnAdClosed()
    {
        gc()->RestoreSound();
        // The end of playback is announced before the reward is looked at, so if the reward was
        // reported first, the controller still gets PlaybackFinished ahead of RewardReceived.
        m_owner.SetState(Event::PlaybackFinished, State::NoAd);
        m_closed = true;
        ReportReward();
    }

    void OnAdRewarded()
    {
        m_rewarded = true;
        ReportReward();
    }

    void OnAdFailed()
    {
        LoggerDoLog(ILogger::Error, c_category, "ad failed");
        gc()->RestoreSound();
        m_owner.SetState(Event::PlaybackAborted, State::NoAd);
        m_owner.SendLog(Ad::Log::Aborted, Ad::Format::RewardedVideo, "");
    }

    void OnOfferwallDisappeared()
    {
        gc()->RestoreSound();
        m_owner.OnOfferwallDisappear();
    }

private:
    /// Reports the reward once the video is closed, too. The SDK tells of the two in either order.
    void ReportReward()
    {
        // With "rewarded" then "closed", the first call returns here because m_closed is false,
        // and the second reports. Clearing both flags keeps a repeat of just one report from
        // giving a second reward.
        if (!m_closed || !m_rewarded)
            return;
        m_closed = m_rewarded = false;
        m_owner.SetState(Event::RewardReceived, State::NoAd);
    }

    // Set by the constructor and cleared by the destructor; Post finds the object through it.
    static inline IronSourceAdsImplJni* m_instance = nullptr;

    AdsController& m_owner;
    bool m_closed = false;
    bool m_rewarded = false;
    std::string m_userId;
};

using Sdk = IronSourceAdsImplJni;

// A factory is installed rather than an object, since the object needs its owner and a helper that
// Java hands over later.
[[maybe_unused]] const bool s_installed = (Ads::Install(Sdk::Create), true);
} // namespace

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nHelperCreated(JNIEnv* env, jobject helper,
                                                                                jstring classPath)
    {
        const std::string path = engine::jni::toText(env, classPath);
        // The path comes from Java, and the helper's methods are looked up in the class it names.
        Helper::Set(env, helper, path);
        LoggerDoLog(ILogger::Debug, c_category, "Helper \"%s\" created", path.c_str());
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nRewardedVideoAvailabilityChanged(JNIEnv*, jobject,
                                                                                                   jboolean available)
    {
        Sdk::Post(available ? "rewarded video ad available" : "rewarded video ad not available",
                  [available](Sdk& sdk) { sdk.OnAdAvailable(available); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nRewardedVideoOpened(JNIEnv*, jobject)
    {
        // Only logged: PlayAd has already muted the sound and set the state.
        Sdk::Post("rewarded video ad opened");
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nRewardedVideoClosed(JNIEnv*, jobject)
    {
        Sdk::Post("rewarded video ad closed", &Sdk::OnAdClosed);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nRewardedVideoRewarded(JNIEnv*, jobject)
    {
        Sdk::Post("rewarded video ad rewarded", &Sdk::OnAdRewarded);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nRewardedVideoFailed(JNIEnv*, jobject)
    {
        Sdk::Post("rewarded video ad failed", &Sdk::OnAdFailed);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nOnOfferwallAppear(JNIEnv*, jobject)
    {
        Sdk::Post("offerwall appeared");
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nOnOfferwallDisappear(JNIEnv*, jclass)
    {
        Sdk::Post("offerwall disappeared", &Sdk::OnOfferwallDisappeared);
    }

    JNIEXPORT jstring JNICALL Java_com_zandorav_qzk_IronSrcHelper_j2nGetBranch(JNIEnv* env, jobject)
    {
        return env->NewStringUTF("");
    }
}
