/*
 * Starts the Java attribution helper by asking for its instance, and logs whether an attribution
 * has come back. The attribution's content isn't read.
 */
#include "android/JniUtils.h"
#include "common/utils/Logger.h"

void JniUtils::StartAttribution()
{
    const engine::jni::Method instance = engine::jni::findStaticMethod(GetJavaClass("AdjustHelper").c_str(), "instance",
                                                                       "()Lcom/zandorav/qzk/AdjustHelper;");
    if (!instance)
        return;
    // The Java side keeps it; nothing is asked of it from here.
    const engine::jni::Local<jobject> helper(instance.env,
                                             instance.env->CallStaticObjectMethod(instance.classId, instance.id));
    // A pending Java exception has to be cleared before further JNI calls, so this runs even
    // though its result only decides about the log line.
    if (!engine::jni::clearException(instance.env))
        LoggerDoLog(ILogger::Debug, "AdjustJni", "Helper created at %p", static_cast<void*>(helper.get()));
}

// Java finds this function by its name, which must match the package, class and method there.
extern "C" JNIEXPORT void JNICALL Java_com_zandorav_qzk_AdjustHelper_j2nSafeSetAttribution(JNIEnv*, jclass,
                                                                                           jobject attribution)
{
    LoggerDoLog(ILogger::Debug, "AdjustJni", attribution ? "incoming attribution" : "null attribution");
}
