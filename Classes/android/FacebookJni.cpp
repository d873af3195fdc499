/*
 * Carries requests from the game's social network interface to a Java helper, and the helper's
 * reports back to the game. Requests go out at once, on the calling thread, as Java methods
 * without arguments; what comes of them arrives later through the exported functions. Those copy
 * the Java strings and post the work, so that SocialNetwork and EventBus are reached on the engine
 * thread. Requests get nowhere until j2nSafeOnCreate has handed over the helper.
 */
#include "account/SocialNetwork.h"
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "utils/EventBus.h"

namespace jni = engine::jni;

namespace
{
constexpr const char* c_category = "FacebookJni";

// Made on first use, so it doesn't depend on the order in which static objects are initialised. It
// starts without a Java object.
JniUtils::JavaObject& Helper()
{
    static auto* helper = new JniUtils::JavaObject("com/zandorav/qzkfb/FacebookHelper"); // outlives all threads
    return *helper;
}

// The result of the Java call is dropped here, so a request that can't be made leaves just the
// debug line in the log.
void Call(const char* what, const char* method)
{
    LoggerDoLog(ILogger::Debug, c_category, "%s", what);
    Helper().Call(method, "()V");
}

class Facebook final : public SocialNetwork
{
public:
    void Login() override { Call("login", "n2jLogin"); }
    void Logout() override { Call("logout", "n2jLogout"); }
    void RestoreSession() override { Call("restore session", "n2jRestoreSession"); }
    bool IsLoggedIn() const override
    {
        // Ask answers nothing for a missing helper or a Java exception, too, and each of these
        // cases counts as logged out.
        const auto answer = Helper().Ask<bool>("n2jIsLoggedIn", "()Z");
        if (!answer)
            LoggerDoLog(ILogger::Error, c_category, "n2jIsLoggedIn not found");
        return answer.value_or(false);
    }
    bool IsFacebook() const override { return true; }

private:
    void RequestId() override { Call("request id", "n2jRequestId"); }
};

// The comma expression runs Install for its effect and yields true, so that initialising this
// constant registers the network when the library is loaded.
[[maybe_unused]] const bool s_installed = (SocialNetwork::Install(std::make_unique<Facebook>()), true);

/// Calls a function of the network on the engine thread, with a text of the Java side.
void Report(JNIEnv* env, jstring text, void (SocialNetwork::*report)(const std::string&))
{
    // The text is copied before posting, because env and the jstring are valid only on this thread
    // and, for the reference, only until the native call returns.
    JniUtils::Post([text = jni::toText(env, text), report] { (SocialNetwork::Instance()->*report)(text); });
}
} // namespace

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnCreate(JNIEnv* env, jobject helper)
    {
        Helper().Set(env, helper);
        LoggerDoLog(ILogger::Debug, c_category, "Helper created");
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeSetLoggedIn(JNIEnv* env, jobject,
                                                                                     jboolean isLoggedIn, jstring id,
                                                                                     jstring token)
    {
        LoggerDoLog(ILogger::Debug, c_category, "j2nSafeSetLoggedIn %s", isLoggedIn ? "in" : "out");
        // Both values travel in one piece of work, and the token is set before the notification,
        // so that whatever this sets off finds the new values. The flag isn't passed on.
        JniUtils::Post([id = jni::toText(env, id), token = jni::toText(env, token)] {
            SocialNetwork::Instance()->SetToken(id, token);
            SocialNetwork::Instance()->NotifySessionChangedState();
        });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeSetSelfInfo(JNIEnv* env, jobject, jstring id)
    {
        Report(env, id, &SocialNetwork::SetSelfInfo);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnGotId(JNIEnv* env, jobject, jstring id)
    {
        LoggerDoLog(ILogger::Debug, c_category, "onGotId");
        Report(env, id, &SocialNetwork::OnGotId);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnGotRefId(JNIEnv* env, jobject, jstring refId)
    {
        LoggerDoLog(ILogger::Debug, c_category, "j2nSafeOnGotRefId %s", jni::toText(env, refId).c_str());
        Report(env, refId, &SocialNetwork::OnGotRefId);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeHandleSessionEstablishedPermissions(
        JNIEnv* env, jobject, jobjectArray permissions)
    {
        std::string names;
        for (const std::string& name : jni::toTexts(env, permissions))
        {
            // The separator goes before each name but the first, and empty names leave no gap: "",
            // "a", "b" gives "a, b".
            if (!name.empty())
                names += (names.empty() ? "" : ", ") + name;
        }
        LoggerDoLog(ILogger::Debug, "Facebook", "granted permissions: %s", names.empty() ? "none" : names.c_str());
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnFacebookConnectSuccesful(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Debug, c_category,
                    "onFacebookConnectSuccesful, will call EventBus::FbConnectDialogSuccesful");
        JniUtils::Post([] { EventBus::Instance()->m_facebookConnected.Call(); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnFacebookConnectCanceled(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Debug, c_category, "onFacebookConnectCanceled, will call EventBus::FbConnectDialogCancel");
        JniUtils::Post([] { EventBus::Instance()->m_facebookConnectCanceled.Call(); });
    }

    /// The controller has the consent checked.
    JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeCheckConsent(JNIEnv*, jobject) {}
}
