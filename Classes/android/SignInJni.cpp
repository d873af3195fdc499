/*
 * Starts sign-in and sign-out through a Java helper and hands the results to the SignInService.
 * The helper is created by the first StartSignIn and kept for later calls. A true result only says
 * that Java took the call; the outcome comes later through the exported functions, which post it
 * to the engine thread.
 */
#include "account/SignInService.h"
#include "android/JniUtils.h"
#include "common/utils/Logger.h"

namespace jni = engine::jni;

namespace
{
constexpr const char* c_category = "SignInServiceJni";

class SignInHelperAndroid final : public ISignInHelper
{
public:
    bool StartSignIn() override
    {
        if (!m_helper.IsSet() && !Create())
        {
            LoggerDoLog(ILogger::Error, c_category, "helper can't be created");
            return false;
        }
        return Start("n2jStartSignIn");
    }

    // Doesn't create the helper: it relies on an earlier StartSignIn, and without a helper it logs
    // an error and returns false.
    bool StartManualSignIn() override { return Start("n2jStartManualSignIn"); }

    bool SignOut() override
    {
        const bool started = m_helper.Call("n2jSignout", "()V");
        if (!started)
            LoggerDoLog(ILogger::Error, c_category, "helper can't sign out");
        return started;
    }

private:
    bool Create()
    {
        const std::string path = JniUtils::GetJavaClass("SignInHelper");
        // The factory returns the helper's own type, so the signature is built from the path:
        // "()Lcom/zandorav/qzk/SignInHelper;".
        const jni::Method create = jni::findStaticMethod(path.c_str(), "n2jCreate", ("()L" + path + ";").c_str());
        if (!create)
            return false;
        const jni::Local<jobject> helper(create.env, create.env->CallStaticObjectMethod(create.classId, create.id));
        // The exception is tested first, so it is cleared even when no object came back.
        if (jni::clearException(create.env) || !helper)
            return false;
        // Set takes a global reference, so the helper outlives the local one that ends with this
        // function.
        m_helper.Set(create.env, helper);
        LoggerDoLog(ILogger::Info, c_category, "helper created");
        return true;
    }

    bool Start(const char* method)
    {
        const bool started = m_helper.Call(method, "()V");
        if (!started)
            LoggerDoLog(ILogger::Error, c_category, "helper can't sign in");
        return started;
    }

    JniUtils::JavaObject m_helper{JniUtils::GetJavaClass("SignInHelper")};
};

[[maybe_unused]] const bool s_installed = (SignInService::UseHelper(std::make_unique<SignInHelperAndroid>()), true);

/// Hands a result to the service, when there is one.
void Report(std::function<void(SignInService&)> report)
{
    // Tested here to log the loss and post nothing, and again in the posted work, because the
    // service may be gone by then.
    if (!SignInService::GetInstance())
        return LoggerDoLog(ILogger::Error, c_category, "no instance");
    JniUtils::Post([report = std::move(report)] {
        if (SignInService* service = SignInService::GetInstance())
            report(*service);
    });
}
} // namespace

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_SignInHelper_j2nOnSignInSucceed(JNIEnv* env, jobject, jstring userId,
                                                                                 jstring idToken)
    {
        LoggerDoLog(ILogger::Debug, c_category, "signed in");
        // The strings are copied now, as the Java references end with this call.
        Report([id = jni::toText(env, userId), token = jni::toText(env, idToken)](SignInService& service) {
            service.OnSignInSucceed(id, token);
        });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_SignInHelper_j2nOnSignInFailed(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Info, c_category, "sign in failed");
        Report([](SignInService& service) { service.OnSignInFailed(); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_SignInHelper_j2nOnSignout(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Info, c_category, "signed out");
        Report([](SignInService& service) { service.OnSignout(); });
    }
}
