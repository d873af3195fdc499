#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "platform/FBEvents.h"

namespace jni = engine::jni;

namespace
{
JniUtils::JavaObject& Helper()
{
    static auto* helper = new JniUtils::JavaObject("com/zandorav/qzkfb/FBEventsHelper"); // outlives all threads
    return *helper;
}

/// Null when the class isn't as expected.
jni::Local<jobject> BundleFromStringMap(const IFBEvents::Parameters& parameters)
{
    constexpr const char* Bundle = "android/os/Bundle";
    const jni::Method create = jni::findMethod(Bundle, "<init>", "()V");
    const jni::Method put = jni::findMethod(Bundle, "putString", "(Ljava/lang/String;Ljava/lang/String;)V");
    if (!create || !put)
        return {};
    JNIEnv* env = create.env;
    jni::Local<jobject> bundle(env, env->NewObject(create.classId, create.id));
    for (const auto& [key, value] : parameters)
    {
        if (jni::clearException(env) || !bundle)
            return {};
        env->CallVoidMethod(bundle, put.id, jni::fromText(env, key).get(), jni::fromText(env, value).get());
    }
    return jni::clearException(env) ? jni::Local<jobject>() : std::move(bundle);
}

class FBEventsAndroid final : public IFBEvents
{
public:
    void SendEvent(const std::string& name, const Parameters& parameters) override
    {
        IFBEvents::SendEvent(name, parameters);
        if (Helper().IsSet())
            Helper().Call("n2jSendEvent", "(Ljava/lang/String;Landroid/os/Bundle;)V", name,
                          BundleFromStringMap(parameters).get());
    }
};

[[maybe_unused]] const bool s_installed = (IFBEvents::Install(std::make_unique<FBEventsAndroid>()), true);
} // namespace

extern "C" JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FBEventsHelper_j2nSafeHelperCreated(JNIEnv* env,
                                                                                              jobject helper)
{
    Helper().Set(env, helper);
    LoggerDoLog(ILogger::Debug, "FBEventsJni", "Helper created");
}
