#pragma once

#include <jni.h>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// The way to the app's Java side. Without a Java virtual machine everything answers "nothing". No call leaves a Java
/// exception pending.
namespace engine::jni
{

/// A local reference that is given back at the end of its scope: native threads never return to Java, which would
/// do it otherwise.
template <class T>
class Local
{
public:
    Local() = default;
    Local(JNIEnv* env, T object) : m_env(env), m_object(object) {}
    Local(Local&& other) noexcept : m_env(other.m_env), m_object(std::exchange(other.m_object, nullptr)) {}
    Local& operator=(Local&& other) noexcept
    {
        std::swap(m_env, other.m_env);
        std::swap(m_object, other.m_object);
        return *this;
    }
    ~Local()
    {
        if (m_object)
            m_env->DeleteLocalRef(m_object);
    }

    T get() const { return m_object; }
    operator T() const { return m_object; }
    explicit operator bool() const { return m_object != nullptr; }

private:
    JNIEnv* m_env = nullptr;
    T m_object = nullptr;
};

/// A method that was found, ready to call: `if (Method m = findStaticMethod(...))
/// m.env->CallStaticVoidMethod(m.classId, m.id);`
struct Method
{
    JNIEnv* env = nullptr;
    Local<jclass> classId;
    jmethodID id = nullptr;

    explicit operator bool() const { return id != nullptr; }
};

/// Looks the method up at every call. The class path has slashes: "com/example/Helper".
Method findStaticMethod(const char* classPath, const char* name, const char* signature);
Method findMethod(const char* classPath, const char* name, const char* signature);

/// The Java environment of the calling thread, which is attached when needed; null without a virtual machine.
JNIEnv* env();

/// For JNI_OnLoad, and for tests that put a recorded Java side in its place.
void setVirtualMachine(JavaVM* machine);
/// Native threads know only the system's classes: classes are looked up through this loader of the app's.
void setClassLoader(jobject loader);

/// Ends a pending Java exception with a line in the log; whether there was one.
bool clearException(JNIEnv* env);

/// A null text is "".
std::string toText(JNIEnv* env, jstring text);
Local<jstring> fromText(JNIEnv* env, std::string_view text);
std::vector<std::string> toTexts(JNIEnv* env, jobjectArray texts);
Local<jobjectArray> fromTexts(JNIEnv* env, const std::vector<std::string>& texts);

} // namespace engine::jni
