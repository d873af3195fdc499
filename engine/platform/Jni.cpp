/*
 * Finds Java methods, turns texts into Java strings and back, and gives any thread its JNI
 * environment. A lookup first asks `env` for the environment, which attaches a thread unknown to
 * the machine, then takes the class from the app's loader or, without one, from `FindClass`. The
 * machine and the loader are shared by all threads and therefore atomic. The machine has to be set
 * before the loader, since `setClassLoader` does nothing without an environment.
 */
#include "engine/platform/Jni.h"

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"

#include <algorithm>
#include <atomic>

namespace engine::jni
{

namespace
{

constexpr jint Version = JNI_VERSION_1_4;

std::atomic<JavaVM*> g_machine = nullptr;
std::atomic<jobject> g_classLoader = nullptr; // a global reference

/// Gives a thread that we attached back when it ends.
struct Attachment
{
    // Stays null when attaching failed, so such a thread isn't detached.
    JavaVM* machine = nullptr;
    ~Attachment()
    {
        // A machine that was replaced in the meantime is left alone.
        if (machine && machine == g_machine)
            machine->DetachCurrentThread();
    }
};

JNIEnv* attach(JavaVM* machine)
{
    // Its destructor runs when the thread ends. Detaching after each call instead would make the
    // returned environment useless to the caller.
    thread_local Attachment attachment;
    void* env = nullptr;
    // As a daemon: the virtual machine doesn't wait for threads that it doesn't know.
    if (machine->AttachCurrentThreadAsDaemon(&env, nullptr) != JNI_OK)
    {
        logError("A thread can't be attached to the Java virtual machine");
        return nullptr;
    }
    attachment.machine = machine;
    return static_cast<JNIEnv*>(env);
}

// Asks the loader itself, which wants dots: "com/example/Helper" becomes "com.example.Helper". An
// unknown class leaves a Java exception pending, which `find` clears.
Local<jclass> loadClass(JNIEnv* env, jobject loader, std::string name)
{
    const Local<jclass> type(env, env->GetObjectClass(loader));
    const jmethodID load = env->GetMethodID(type, "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
    std::replace(name.begin(), name.end(), '/', '.');
    return {env, static_cast<jclass>(env->CallObjectMethod(loader, load, fromText(env, name).get()))};
}

Method find(const char* classPath, const char* name, const char* signature, bool isStatic)
{
    JNIEnv* env = jni::env();
    if (!env || !classPath || !*classPath)
        return {};

    const jobject loader = g_classLoader;
    Method method{env, loader ? loadClass(env, loader, classPath) : Local<jclass>(env, env->FindClass(classPath)), {}};
    // JNI forbids a lookup while an exception is pending, hence the check before it.
    if (method.classId && !env->ExceptionCheck())
        method.id = isStatic ? env->GetStaticMethodID(method.classId, name, signature)
                             : env->GetMethodID(method.classId, name, signature);
    if (env->ExceptionCheck())
    {
        env->ExceptionClear();
        // `id` alone decides whether a `Method` counts as found, even if its class was loaded.
        method.id = nullptr;
    }
    if (method.id)
        return method;

    logError("Java method not found: %s.%s%s", classPath, name, signature);
    return {};
}

} // namespace

Method findStaticMethod(const char* classPath, const char* name, const char* signature)
{
    return find(classPath, name, signature, true);
}

Method findMethod(const char* classPath, const char* name, const char* signature)
{
    return find(classPath, name, signature, false);
}

JNIEnv* env()
{
    JavaVM* machine = g_machine;
    if (!machine)
        return nullptr;

    void* env = nullptr;
    const jint result = machine->GetEnv(&env, Version);
    if (result == JNI_EDETACHED)
        return attach(machine);
    return result == JNI_OK ? static_cast<JNIEnv*>(env) : nullptr;
}

void setVirtualMachine(JavaVM* machine)
{
    // References of one machine mean nothing to another.
    if (g_machine.exchange(machine) != machine)
        g_classLoader = nullptr;
}

// The loader is kept as a global reference, because a local one dies with its native call and
// serves one thread only. Null removes the loader.
void setClassLoader(jobject loader)
{
    JNIEnv* env = jni::env();
    if (!env)
        return;
    if (const jobject old = g_classLoader.exchange(loader ? env->NewGlobalRef(loader) : nullptr))
        env->DeleteGlobalRef(old);
}

bool clearException(JNIEnv* env)
{
    if (!env->ExceptionCheck())
        return false;

    logError("A Java call ended in an exception:");
    // Describing needs the exception still pending, so it comes before clearing.
    env->ExceptionDescribe();
    env->ExceptionClear();
    return true;
}

std::string toText(JNIEnv* env, jstring text)
{
    if (!env || !text)
        return "";

    // Not through Java's own "UTF-8", which has a way of its own with emoji.
    std::u16string units(size_t(env->GetStringLength(text)), u'\0');
    // Copies UTF-16 units: an emoji outside the basic plane counts as two here and becomes four
    // bytes of UTF-8.
    env->GetStringRegion(text, 0, jsize(units.size()), reinterpret_cast<jchar*>(units.data()));
    return utf8::fromUtf16(units);
}

Local<jstring> fromText(JNIEnv* env, std::string_view text)
{
    const std::u16string units = utf8::toUtf16(text);
    return {env, env->NewString(reinterpret_cast<const jchar*>(units.data()), jsize(units.size()))};
}

std::vector<std::string> toTexts(JNIEnv* env, jobjectArray texts)
{
    std::vector<std::string> result;
    const jsize count = env && texts ? env->GetArrayLength(texts) : 0;
    for (jsize i = 0; i < count; ++i)
    {
        // Released in each pass, so a long array doesn't fill the table of local references. A
        // null element becomes "", which keeps the positions.
        const Local<jobject> text(env, env->GetObjectArrayElement(texts, i));
        result.push_back(toText(env, static_cast<jstring>(text.get())));
    }
    return result;
}

Local<jobjectArray> fromTexts(JNIEnv* env, const std::vector<std::string>& texts)
{
    const Local<jclass> type(env, env->FindClass("java/lang/String"));
    Local<jobjectArray> result(env, env->NewObjectArray(jsize(texts.size()), type, nullptr));
    for (size_t i = 0; result && i < texts.size(); ++i)
        env->SetObjectArrayElement(result, jsize(i), fromText(env, texts[i]));
    return result;
}

} // namespace engine::jni
