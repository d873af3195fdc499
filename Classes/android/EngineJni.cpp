// The engine's glue: the app's Java side owns the process and cranks the frames.

#include "GameApplication.h"
#include "android/JniUtils.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "utils/SystemEvents.h"

#include <chrono>
#include <clocale>

namespace jni = engine::jni;
using engine::Director;

int g_started = 0;

namespace
{
enum FrameState : jint
{
    Ended,
    Running,
    InBackground
};

GameApplication* s_application = nullptr; // never destroyed

/// Has classes looked up by the loader of the activity's class. No other one knows those of the Java side.
void UseClassesOf(JNIEnv* env, jobject activity)
{
    const jni::Local<jclass> type(env, env->GetObjectClass(activity));
    const jni::Local<jclass> typeOfTypes(env, env->GetObjectClass(type));
    const jmethodID getLoader = env->GetMethodID(typeOfTypes, "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jni::Local<jobject> loader(env, env->CallObjectMethod(type, getLoader));
    if (!jni::clearException(env))
        jni::setClassLoader(loader);
}

/// Whether the game can't end yet, since somebody still has to tell the server something. False after a few seconds.
bool IsHeldUp()
{
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point s_asked = Clock::now();
    constexpr std::chrono::seconds c_patience(3);
    bool held = false;
    SystemEvents::Provide()->SignalAppEnds().Call(held);
    return held && Clock::now() - s_asked < c_patience;
}

void StartNativePart(JNIEnv* env, jobject activity)
{
    LoginErrorManager::SetCrashCount(LoginErrorManager::GetCrashCount() + 1);
    engine::log(engine::LogDebug, "Vorlaith", "main, init native part!");

    JavaVM* machine = nullptr;
    env->GetJavaVM(&machine);
    jni::setVirtualMachine(machine);
    UseClassesOf(env, activity);

    ++g_started;
    s_application = new GameApplication;
}
} // namespace

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Engine_init(JNIEnv* env, jclass, jobject activity, jstring assets,
                                                             jstring data)
    {
        std::setlocale(LC_NUMERIC, "C"); // the Java machine has chosen the system's, where 1.5 may be "1,5"
        // First of all: the next step writes into the data folder.
        engine::files::setPackagePath(jni::toText(env, assets));
        engine::files::setWritablePath(jni::toText(env, data));
        StartNativePart(env, activity);
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_Engine_launch(JNIEnv*, jclass)
    {
        Director::instance().frame();
        return Director::instance().view().hasSurface();
    }

    JNIEXPORT jint JNICALL Java_com_zandorav_qzk_Engine_frame(JNIEnv*, jclass)
    {
        Director& director = Director::instance();
        director.frame();
        if (!director.isEnding())
            return director.isAnimating() ? Running : InBackground;

        if (IsHeldUp())
        {
            director.startAnimation(); // also behind a minimized window
            return Running;
        }
        if (director.isAnimating())
            director.enterBackground(); // a clean end counts as no crash
        return Ended;
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Engine_requestEnd(JNIEnv*, jclass)
    {
        Director::instance().end();
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Engine_end(JNIEnv*, jclass)
    {
        Director::instance().close();
        GameController::destroy(); // with the threads of its managers
        Director::instance().view().close();
        engine::store::flush();
        jni::setVirtualMachine(nullptr);
    }
}
