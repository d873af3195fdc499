// The main activity: what it asks and tells the game, and what the game tells it.

#include "GameApplication.h"
#include "account/GdprManager.h"
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "engine/base/Notifications.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Store.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

namespace jni = engine::jni;
using JniUtils::MainActivity;

namespace
{
constexpr const char* c_category = "jni_main";

// The tutorial flag goes out as 1 or 0, to match the "I" in the signature. JNI takes the arguments
// unchecked, so signature and argument types must be changed together.
void OnGameReady()
{
    MainActivity().Call("onGameReady", "(ILjava/lang/String;)V", int(tutor::Enabled()), gc()->GetGameInfo().GetId());
}

void OnRegistration()
{
    LoggerDoLog(ILogger::Debug, c_category, "JNI:OnRegistration");
    MainActivity().Call("onRegistration", "()V");
}

void OnTutorialFinished()
{
    LoggerDoLog(ILogger::Debug, c_category, "JNI:OnTutorialFinished");
    MainActivity().Call("onTutorialFinished", "()V");
}

// The last parameter is there only to fit the event and isn't passed on.
void OnTransaction(const char* product, float price, const char* transaction, long)
{
    LoggerDoLog(ILogger::Debug, c_category, "JNI:OnTransaction");
    // The texts are wrapped in std::string on purpose. A bare const char* would match the ToJava
    // template that hands values through unchanged, and Java would get a C pointer in place of a
    // String reference. The same holds for OnScreen.
    MainActivity().Call("postStatistic", "(Ljava/lang/String;FLjava/lang/String;)V", std::string(product), price,
                        std::string(transaction));
}

void OnScreen(const char* name)
{
    LoggerDoLog(ILogger::Debug, c_category, "JNI:OnScreen");
    MainActivity().Call("onScreen", "(Ljava/lang/String;)V", std::string(name));
}

// The event brings no id, so the current one is read from the CredentialsManager when the handler
// runs.
void OnSaveUserId()
{
    LoggerDoLog(ILogger::Debug, c_category, "JNI:OnSaveUserId");
    MainActivity().Call("setUserId", "(Ljava/lang/String;)V", CredentialsManager::Instance()->GetUserId());
}

void Restart()
{
    LoggerDoLog(ILogger::Warning, c_category, "main, Restart() called");
    MainActivity().Call("n2jRestartApp", "()V");
}

/// Tells the activity of the game's events, until another activity is made.
void TellActivity(EventBus& events)
{
    static auto* connections = new ConnectionContainer; // never destroyed
    // Without this, a second activity in the same process would connect the handlers again, and
    // each event would be told twice.
    connections->ClearConnections();
    connections->AddConnection(events.m_gameReady.Connect(OnGameReady));
    connections->AddConnection(events.m_registered.Connect(OnRegistration));
    connections->AddConnection(events.m_tutorialFinished.Connect(OnTutorialFinished));
    connections->AddConnection(events.m_purchaseCompleted.Connect(OnTransaction));
    connections->AddConnection(events.m_screenChanged.Connect(OnScreen));
    connections->AddConnection(events.m_credentialsChanged.Connect(OnSaveUserId));
    connections->AddConnection(events.m_restartRequired.Connect(Restart));
}
} // namespace

extern "C"
{
    // Runs for each new activity, so the steps in it must bear being repeated in one process.
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nMainActivityInit(JNIEnv* env, jobject activity)
    {
        LoggerDoLog(ILogger::Critical, c_category, "main, mainActivityInit called");
        // The activity is set before all else, because calls through MainActivity() fail as long
        // as it has no object.
        MainActivity().Set(env, activity);
        LoggerDoLog(ILogger::Critical, c_category, "scheduler at %p",
                    static_cast<const void*>(&engine::Scheduler::instance()));
        JniUtils::InstallDeviceInfo();
        JniUtils::StartAttribution();
        GameApplication::SetSearchPaths();
        GameController::init();
        // The handlers are connected last, after GameController::init(), because OnGameReady uses
        // gc().
        TellActivity(*EventBus::Instance());
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_Vorlaith_restartDelayed(JNIEnv*, jobject)
    {
        // True from the second to the ninth start in this process: 1 gives false, 2 and 9 give
        // true, 10 gives false. A process that keeps restarting thus stops getting true.
        return g_started >= 2 && g_started <= 9;
    }

    JNIEXPORT jint JNICALL Java_com_zandorav_qzk_Vorlaith_getLevel(JNIEnv*, jobject)
    {
        // Java may ask before there is a controller; it then gets 0.
        return gc() ? jint(gc()->GetGameInfo().GetLevel()) : 0;
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_Vorlaith_getGDPRConsent(JNIEnv*, jobject)
    {
        const auto* manager = Sl::TryGet<GdprManager>();
        // Without a manager the answer is the same as for a consent that wasn't given.
        return manager && manager->GetConsent();
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_Vorlaith_isNewUser(JNIEnv*, jobject)
    {
        // Reads the same key as getUserId, so a user is new exactly as long as that function has
        // no id to give.
        return engine::store::get("user", "").empty();
    }

    JNIEXPORT jstring JNICALL Java_com_zandorav_qzk_Vorlaith_getUserId(JNIEnv* env, jobject)
    {
        // The reference made by fromText is released at the end of this statement. NewLocalRef
        // makes a second one that lasts until Java has received the result.
        return static_cast<jstring>(env->NewLocalRef(jni::fromText(env, engine::store::get("user", ""))));
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_pause(JNIEnv*, jobject)
    {
        engine::notifications::post(engine::notifications::ComeToBackground);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_resume(JNIEnv*, jobject)
    {
        engine::notifications::post(engine::notifications::ComeToForeground);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_muteSound(JNIEnv*, jobject)
    {
        // Goes straight to the sound engine, without gc(), so it doesn't need a controller.
        SoundHelper::GetDension()->PauseAll();
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_restoreSound(JNIEnv*, jobject)
    {
        SoundHelper::GetDension()->ResumeAll();
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nSafeSendReferrerStatistics(JNIEnv* env, jobject,
                                                                                        jobjectArray pairs)
    {
        const std::vector<std::string> texts = jni::toTexts(env, pairs);
        StatManager::Parameters parameters;
        // Keys and values alternate in one flat array, hence the step of two. The texts "a", "1",
        // "", "x", "b" give a = "1" and b = "": the pair without a key is skipped, and the last
        // key has no value.
        for (size_t i = 0; i < texts.size(); i += 2)
        {
            if (texts[i].empty())
                continue;
            // The test of i + 1 keeps an array of odd length from being read past its end.
            const std::string value = i + 1 < texts.size() ? texts[i + 1] : "";
            LoggerDoLog(ILogger::Debug, c_category, "\"%s\" = \"%s\"", texts[i].c_str(), value.c_str());
            parameters[texts[i]] = value;
        }
        // The parameters are copied into the work, and gc() is only called when it runs on the
        // engine thread. Nothing is sent when no pair had a key.
        if (!parameters.empty())
            JniUtils::Post([parameters] { gc()->GetStatManager()->Event("install.referrer", parameters); });
    }

    // These do nothing, but the symbols must exist: a Java native method without one throws
    // UnsatisfiedLinkError when called.
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_nativeReportCrash(JNIEnv*, jobject) {}
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nSafePopupBoxCallback(JNIEnv*, jobject) {}

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_NewAppRater_j2nUserFeedbackCallback(JNIEnv* env, jclass, jstring text,
                                                                                     jint rate)
    {
        LoggerDoLog(ILogger::Info, c_category, "JNI:j2nUserFeedbackCallback");
        // The text lives only until Call returns, so a handler that wants to keep it must copy it.
        // The handlers run on the thread that Java calls from.
        EventBus::Instance()->m_userFeedback.Call(jni::toText(env, text).c_str(), rate);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Logger_logNative(JNIEnv* env, jclass, jint severity, jstring category,
                                                                  jstring message)
    {
        // The severity is cast from Java's number, so both sides must number their levels alike.
        // The message is passed as an argument of "%s", so that percent signs in it are printed
        // and not taken for formats.
        LoggerDoLog(ILogger::Severity(severity), jni::toText(env, category), "%s", jni::toText(env, message).c_str());
    }
}
