#pragma once

#include "engine/platform/Jni.h"

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

/// How many times the native part was started in this process.
extern int g_started;

namespace JniUtils
{
/// The path of a class of the app's own package: "SystemInfo" is "com/zandorav/qzk/SystemInfo".
inline std::string GetJavaClass(const std::string& name)
{
    return "com/zandorav/qzk/" + name;
}

/// Writes two lines into the log when the caller isn't on the engine thread.
void __CheckThread(const char* file, int line, const char* function);

/// Runs the work on the engine thread, never inside this call. From any thread.
void Post(std::function<void()> work, std::source_location where = std::source_location::current());

// How values are passed to Java and back.

inline engine::jni::Local<jstring> ToJava(JNIEnv* env, const std::string& text)
{
    return engine::jni::fromText(env, text);
}
inline engine::jni::Local<jobjectArray> ToJava(JNIEnv* env, const std::vector<std::string>& texts)
{
    return engine::jni::fromTexts(env, texts);
}
template <class T>
T ToJava(JNIEnv*, T value)
{
    return value;
}

template <class T>
T Pass(const engine::jni::Local<T>& reference)
{
    return reference.get();
}
template <class T>
T Pass(const T& value)
{
    return value;
}

template <class Result>
Result FromJava(JNIEnv* env, jobject object)
{
    if constexpr (std::is_same_v<Result, std::string>)
        return engine::jni::toText(env, static_cast<jstring>(object));
    else
        return engine::jni::toTexts(env, static_cast<jobjectArray>(object));
}

/// A Java object that native code calls. The Java side may replace it from any thread.
class JavaObject
{
public:
    explicit JavaObject(std::string classPath) : m_classPath(std::move(classPath)) {}

    /// Null lets go of the object.
    void Set(JNIEnv* env, jobject object);
    bool IsSet() const;

    /// Calls a method without a result. False when there is no object or no such method.
    template <class... Args>
    bool Call(const char* method, const char* signature, const Args&... args) const
    {
        return Invoke(method, signature, [&](JNIEnv* env, jobject object, jmethodID id) {
            PassAll([&](auto... values) { env->CallVoidMethod(object, id, values...); }, ToJava(env, args)...);
        });
    }

    /// Calls a method that answers an int, a bool, a text or texts. Nothing when the call can't be made or ends in an
    /// exception.
    template <class Result, class... Args>
    std::optional<Result> Ask(const char* method, const char* signature, const Args&... args) const
    {
        std::optional<Result> result;
        const bool called = Invoke(method, signature, [&](JNIEnv* env, jobject object, jmethodID id) {
            PassAll(
                [&](auto... values) {
                    if constexpr (std::is_same_v<Result, int>)
                        result = env->CallIntMethod(object, id, values...);
                    else if constexpr (std::is_same_v<Result, bool>)
                        result = env->CallBooleanMethod(object, id, values...) != JNI_FALSE;
                    else
                        result = FromReference<Result>(env, env->CallObjectMethod(object, id, values...));
                },
                ToJava(env, args)...);
        });
        return called ? result : std::nullopt;
    }

private:
    template <class F, class... Values>
    static void PassAll(const F& call, const Values&... values)
    {
        call(Pass(values)...);
    }

    template <class Result>
    static Result FromReference(JNIEnv* env, jobject object)
    {
        const engine::jni::Local<jobject> reference(env, object);
        return env->ExceptionCheck() ? Result() : FromJava<Result>(env, reference);
    }

    bool Invoke(const char* method, const char* signature,
                const std::function<void(JNIEnv*, jobject, jmethodID)>& call) const;

    const std::string m_classPath;
    mutable std::mutex m_mutex;
    jobject m_object = nullptr; // a global reference
};

/// The receiver of all calls into the main activity.
JavaObject& MainActivity();

/// Has the main activity provide the device's data from now on.
void InstallDeviceInfo();
/// Has the Java side make its tracker of where the installation came from.
void StartAttribution();
} // namespace JniUtils
