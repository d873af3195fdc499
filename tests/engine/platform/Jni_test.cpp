#include "engine/platform/Jni.h"
#include "support/Complaints.h"
#include "support/RecordedJava.h"

#include <gmock/gmock.h>

#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace
{

constexpr const char* Helper = "com/example/Helper";

}

TEST(Jni, WithoutAVirtualMachineNothingIsFound)
{
    EXPECT_EQ(jni::env(), nullptr);
    EXPECT_FALSE(jni::findStaticMethod(Helper, "start", "()V"));
    EXPECT_EQ(jni::toText(nullptr, nullptr), "");
}

TEST(Jni, LookupsLeaveNoExceptionAndNoReferences)
{
    // A failed JNI lookup normally leaves an exception pending, and few JNI calls are allowed
    // until it is cleared, so each row would spoil the next.
    ExpectComplaint("Java method not found");
    RecordedJava java;
    java.define(Helper, "start", "()V");
    java.hide(Helper, "hidden", "()V");
    struct Case
    {
        const char* classPath;
        const char* name;
        bool found;
    };
    const Case cases[] = {{Helper, "start", true},      {Helper, "hidden", false}, {Helper, "missing", false},
                          {"no/Class", "start", false}, {"", "start", false},      {nullptr, "start", false}};
    for (const Case& c : cases)
    {
        // The returned Method is a temporary that ends with this statement, so its references must
        // be gone when they are counted below.
        EXPECT_EQ(bool(jni::findStaticMethod(c.classPath, c.name, "()V")), c.found) << c.name;
        EXPECT_EQ(bool(jni::findMethod(c.classPath, c.name, "()V")), c.found) << c.name;
        EXPECT_FALSE(java.isExceptionPending()) << c.name;
        EXPECT_EQ(java.localReferences(), 0) << c.name;
    }
}

TEST(Jni, CallsCarryTextsBothWays)
{
    ExpectComplaint("ended in an exception");
    RecordedJava java;
    java.define(Helper, "greet", "(Ljava/lang/String;IZ)Ljava/lang/String;",
                [](const std::vector<JavaValue>& arguments) { return std::get<std::string>(arguments[0]) + "!"; });
    java.define(Helper, "fail", "()I", JavaException());

    if (const jni::Method greet = jni::findStaticMethod(Helper, "greet", "(Ljava/lang/String;IZ)Ljava/lang/String;"))
    {
        // The emoji lies outside the basic plane: standard UTF-8 gives it four bytes, JNI's
        // modified form six, so a plain byte copy wouldn't survive the trip.
        const jni::Local<jstring> name = jni::fromText(greet.env, "Жанна 😀");
        const jni::Local<jobject> answer(
            greet.env, greet.env->CallStaticObjectMethod(greet.classId, greet.id, name.get(), 7, JNI_TRUE));
        EXPECT_EQ(jni::toText(greet.env, static_cast<jstring>(answer.get())), "Жанна 😀!");
    }
    if (const jni::Method fail = jni::findStaticMethod(Helper, "fail", "()I"))
    {
        // The 0 is no real answer, as the exception is still pending; the first clearException
        // reports and removes it, the second finds none.
        EXPECT_EQ(fail.env->CallStaticIntMethod(fail.classId, fail.id), 0);
        EXPECT_TRUE(jni::clearException(fail.env));
        EXPECT_FALSE(jni::clearException(fail.env));
    }
    EXPECT_THAT(java.calls(), ElementsAre("Helper.greet(\"Жанна 😀\", 7, true)", "Helper.fail()"));

    const std::vector<std::string> texts = {"key", "", "value"};
    EXPECT_EQ(jni::toTexts(java.env(), jni::fromTexts(java.env(), texts)), texts);
    EXPECT_TRUE(jni::toTexts(java.env(), nullptr).empty());
    EXPECT_EQ(java.localReferences(), 0);
}

TEST(Jni, NativeThreadsAreAttachedAndUseTheAppsClasses)
{
    RecordedJava java;
    java.define(Helper, "start", "()V");
    java.define("java/lang/ClassLoader", "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;",
                [](const std::vector<JavaValue>& arguments) -> JavaValue {
                    EXPECT_EQ(std::get<std::string>(arguments[0]), "com.example.Helper");
                    return std::make_shared<JavaObject>(JavaObject{Helper, {}, {}, {}});
                });
    // FindClass on an attached native thread doesn't see the app's classes, so lookups there go
    // through this loader, which takes names with dots instead of slashes.
    jni::setClassLoader(java.reference(std::make_shared<JavaObject>(JavaObject{"java/lang/ClassLoader", {}, {}, {}})));

    std::thread([] {
        const jni::Method start = jni::findStaticMethod(Helper, "start", "()V");
        ASSERT_TRUE(start);
        start.env->CallStaticVoidMethod(start.classId, start.id);
    }).join();
    EXPECT_THAT(java.calls(), ElementsAre(testing::StartsWith("ClassLoader.loadClass"), "Helper.start()"));
    // The one left is the class loader: local references are valid just in their own thread.
    EXPECT_EQ(java.globalReferences(), 1);
}
