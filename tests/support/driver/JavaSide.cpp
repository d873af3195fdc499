/*
 * Runs the app's Java classes inside the test process, so that a test can crank them between the
 * game's frames. The constructor calls the app's create, after which Turn passes on the time and
 * waits for the battle thread. All calls go through Machine, which starts one Java machine per
 * process and keeps it. Before that, Machine makes sure that the test is alone: among others it is
 * run again in a child process, whose result is reported here, and the test is left by an
 * exception.
 */
#include "JavaSide.h"

#include "engine/base/Clock.h"
#include "engine/files/Files.h"
#include "engine/platform/Jni.h"
#include "engine/scene/Director.h"
#include "tests/support/Complaints.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

namespace jni = engine::jni;

namespace
{
constexpr const char* c_app = "com/zandorav/qzk/App";
constexpr jint c_restart = 75;
constexpr const char* c_ownProcess = "QZK_OWN_PROCESS"; // set where a test has been moved to one

/// Test programs lie one folder below the build's.
std::string Built(const std::string& file)
{
    // A program at /b/tests/run finds "app/app.jar" at /b/app/app.jar, whatever the working
    // directory is.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / file;
}

JNIEnv* StartMachine()
{
    void* library = dlopen(QZK_JAVA_MACHINE, RTLD_NOW | RTLD_GLOBAL);
    if (!library)
        throw std::runtime_error(dlerror());
    // The options hold bare pointers into this string, so it must live until the machine has been
    // created.
    const std::string classes = "-Djava.class.path=" + Built("app/app.jar");
    // A quick start, and few threads beside those of other tests.
    const char* words[] = {classes.c_str(),
                           "-Xrs",
                           "-XX:+UseSerialGC",
                           "-XX:TieredStopAtLevel=1",
                           "-XX:-UsePerfData",
                           "-Xss8m",
                           "-Xmx512m",
                           "-Duser.language=en",
                           "-Duser.country=US",
                           "-Djava.awt.headless=true",
                           "--enable-native-access=ALL-UNNAMED"};
    std::vector<JavaVMOption> options;
    for (const char* word : words)
        options.push_back({const_cast<char*>(word), nullptr});
    // JNI_FALSE means that an option unknown to the machine makes the start fail instead of being
    // passed over.
    JavaVMInitArgs arguments{JNI_VERSION_1_8, jint(options.size()), options.data(), JNI_FALSE};
    JavaVM* machine = nullptr;
    JNIEnv* env = nullptr;
    const auto create = reinterpret_cast<decltype(&JNI_CreateJavaVM)>(dlsym(library, "JNI_CreateJavaVM"));
    if (create(&machine, reinterpret_cast<void**>(&env), &arguments) != JNI_OK)
        throw std::runtime_error("The Java machine doesn't start");
    // A JNIEnv belongs to its thread, so the thread that starts the machine is the one to use it.
    return env;
}

template <class... Args>
void Call(const char* className, const char* method, const char* signature, Args... arguments)
{
    JNIEnv* env = JavaSide::Machine();
    const jni::Local<jclass> app(env, env->FindClass(className));
    // A class or method that isn't found leaves a Java exception pending, just as a failing call
    // does. The one check below therefore covers all three.
    if (const jmethodID id = app ? env->GetStaticMethodID(app, method, signature) : nullptr)
        env->CallStaticVoidMethod(app, id, arguments...);
    if (jni::clearException(env))
        throw std::runtime_error(std::string("The Java side failed in ") + method);
}

jlong Nanoseconds()
{
    return engine::clock::microseconds() * 1000;
}
} // namespace

JavaSide::JavaSide(const std::string& device)
{
    JNIEnv* env = Machine();
    // The temporary Java strings live until the end of this statement, and so for the whole call.
    Call(c_app, "create", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;J)V",
         jni::fromText(env, Built("Classes/libqzk.so")).get(), jni::fromText(env, engine::files::packagePath()).get(),
         jni::fromText(env, device).get(), Nanoseconds());
}

JavaSide::~JavaSide()
{
    delete engine::Application::current(); // the library makes one for each activity and leaves it to the process's end
}

void JavaSide::Turn()
{
    Call(c_app, "turn", "(ZJ)V", jint(engine::Director::instance().isAnimating()), Nanoseconds());
    // Waiting here keeps the outcome from depending on how fast the battle thread runs.
    CatchUp();
}

void JavaSide::CatchUp()
{
    Call("com/zandorav/qzk/HaxeJavaHelper", "catchUp", "()V");
}

bool JavaSide::WantsRestart()
{
    JNIEnv* env = Machine();
    const jni::Local<jclass> app(env, env->FindClass(c_app));
    return env->GetStaticIntField(app, env->GetStaticFieldID(app, "exitCode", "I")) == c_restart;
}

void JavaSide::Set(const std::string& key, const std::string& value)
{
    JNIEnv* env = Machine();
    const jni::Local<jclass> system(env, env->FindClass("java/lang/System"));
    const jmethodID set =
        env->GetStaticMethodID(system, "setProperty", "(Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;");
    // setProperty returns the former value as a local reference. It is dropped at once, as no
    // return to Java would free it. The setting itself lasts as long as the process.
    env->DeleteLocalRef(
        env->CallStaticObjectMethod(system, set, jni::fromText(env, key).get(), jni::fromText(env, value).get()));
}

JNIEnv* JavaSide::Machine()
{
    // This comes first, so that no machine starts in a process with several tests. It leaves by an
    // exception there, and the line below isn't reached.
    MoveTestToOwnProcess();
    static JNIEnv* const env = StartMachine();
    return env;
}

void JavaSide::MoveTestToOwnProcess()
{
    const testing::UnitTest& tests = *testing::UnitTest::GetInstance();
    // A run filtered down to one test counts as alone too and stays in this process.
    static const bool isAlone = tests.test_to_run_count() == 1;
    if (isAlone)
        return;

    const testing::TestInfo& test = *tests.current_test_info();
    const std::string name = std::string(test.test_suite_name()) + "." + test.name();
    // Already moved and still not alone: the filter has matched more than one test. Without this
    // stop, processes would start one another endlessly.
    if (std::getenv(c_ownProcess))
    {
        ADD_FAILURE_AT(test.file(), test.line()) << "two tests are called " << name;
        LeaveTest();
    }
    std::string program = std::filesystem::read_symlink("/proc/self/exe");
    std::string filter = "--gtest_filter=" + name;
    std::string brief = "--gtest_brief=1";
    char* arguments[] = {program.data(), filter.data(), brief.data(), nullptr};
    std::vector<char*> environment;
    // The runner's own settings, such as a filter or sharding, could deselect the one test in the
    // child, so they are not handed on.
    for (char** variable = environ; *variable; ++variable)
        if (!std::string_view(*variable).starts_with("GTEST_"))
            environment.push_back(*variable);
    std::string moved = c_ownProcess + std::string("=1");
    environment.push_back(moved.data());
    environment.push_back(nullptr);

    // What is buffered here must come out before the child writes to the same output.
    std::fflush(stdout);
    pid_t child = 0;
    // If the spawn fails, the status stays -1 and counts as a failure. An exit code of 1 shows up
    // as 256.
    int status = -1;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments, environment.data()) == 0)
        waitpid(child, &status, 0);
    ForgetComplaints(); // the other process has judged them
    if (status != 0)
        ADD_FAILURE_AT(test.file(), test.line()) << "It failed in its own process, see above (status " << status << ")";
    // The test's body has run in the child, so it is left here after success as well.
    LeaveTest();
}

bool JavaSide::IsAlwaysThere()
{
    return QZK_ONE_LIBRARY;
}

void LeaveTest()
{
    // The one exception that the framework takes as reported already.
    throw testing::AssertionException({testing::TestPartResult::kFatalFailure, "", 0, ""});
}
