/*
 * Holds the ground that the other JNI code stands on: posting work to the engine thread and
 * calling methods of a Java object that may be replaced at any time. JavaObject guards its global
 * reference with a mutex, and each call goes through Invoke, which works on a local reference of
 * its own.
 */
#include "android/JniUtils.h"

#include "common/utils/Logger.h"
#include "engine/base/FunctionQueue.h"
#include "platform/PlatformUtils.h"

#include <sstream>

namespace jni = engine::jni;

// Only logs; the caller goes on after a failed check.
void JniUtils::__CheckThread(const char* file, int line, const char* function)
{
    const auto* platform = PlatformUtils::Platform::Instance();
    if (platform->IsInMainThread())
        return;

    constexpr const char* category = "JniUtils";
    LoggerDoLog(ILogger::Critical, category, "Assert! %s:%d |%s| called not in Main Thread!", file, line, function);
    std::ostringstream ids;
    ids << "Current tid: " << platform->GetCurrentThreadId() << ", main tid: " << platform->GetMainThreadId();
    LoggerDoLog(ILogger::Critical, category, "%s", ids.str().c_str());
}

void JniUtils::Post(std::function<void()> work, std::source_location where)
{
    // The place is captured from the caller of Post, so a failed check names who posted the work.
    engine::runOnEngineThread([work = std::move(work), where] {
        __CheckThread(where.file_name(), int(where.line()), where.function_name());
        work();
    });
}

JniUtils::JavaObject& JniUtils::MainActivity()
{
    static auto* activity = new JavaObject(GetJavaClass("Vorlaith")); // outlives all threads
    return *activity;
}

void JniUtils::JavaObject::Set(JNIEnv* env, jobject object)
{
    // The new reference is made before the old one is deleted, so this works even if both are the
    // same object.
    const jobject fresh = object ? env->NewGlobalRef(object) : nullptr;
    const std::lock_guard lock(m_mutex);
    if (m_object)
        env->DeleteGlobalRef(m_object);
    m_object = fresh;
}

bool JniUtils::JavaObject::IsSet() const
{
    const std::lock_guard lock(m_mutex);
    return m_object != nullptr;
}

bool JniUtils::JavaObject::Invoke(const char* method, const char* signature,
                                  const std::function<void(JNIEnv*, jobject, jmethodID)>& call) const
{
    JNIEnv* env = jni::env();
    if (!env)
        return false;
    // A reference of our own: another thread may replace the object during the call.
    jni::Local<jobject> object;
    {
        const std::lock_guard lock(m_mutex);
        object = {env, m_object ? env->NewLocalRef(m_object) : nullptr};
    }
    if (!object)
        return false;

    // The lock is released by now, so a Java method that calls back into this object doesn't
    // deadlock on the mutex.
    const jni::Method found = jni::findMethod(m_classPath.c_str(), method, signature);
    if (!found)
        return false;
    call(env, object, found.id);
    // A Java exception counts as a failed call. It has to be cleared, since most JNI functions
    // must not be called while one is pending.
    return !jni::clearException(env);
}
