#include "account/SignInService.h"
#include "android/JniUtils.h"
#include "engine/base/Scheduler.h"
#include "platform/DeviceInfoManager.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/RecordedJava.h"

#include <gtest/gtest.h>

extern "C" jboolean Java_com_zandorav_qzk_Vorlaith_restartDelayed(JNIEnv*, jobject);
extern "C" void Java_com_zandorav_qzk_Vorlaith_j2nSafeAsyncDeviceInfo(JNIEnv*, jobject, jstring, jstring, jboolean);

namespace
{
constexpr const char* c_activity = "com/zandorav/qzk/Vorlaith";
constexpr const char* c_push = "com/zandorav/qzk/FCMLocalListenerService";

JavaValue NewObject(const char* className)
{
    auto object = std::make_shared<JavaObject>();
    object->className = className;
    return object;
}

class JavaSide : public testing::Test
{
protected:
    JavaSide()
    {
        JniUtils::MainActivity().Set(java.env(), java.reference(NewObject(c_activity)));
        JniUtils::InstallDeviceInfo();
    }
    ~JavaSide() override
    {
        JniUtils::MainActivity().Set(java.env(), nullptr);
        EXPECT_EQ(java.globalReferences(), 0);
    }

    LogCapture log;
    RecordedJava java;
};
} // namespace

TEST_F(JavaSide, SystemInfoComesInPairs)
{
    java.define(c_activity, "n2jCollectSid", "()Ljava/lang/String;", "device 7");
    std::vector<JavaValue> texts{"os.version", "12", "os.version", "13 \xF0\x9F\x8F\xB0"};
    java.define(c_activity, "n2jSafeCollectDeviceData", "()[Ljava/lang/String;",
                [&](const std::vector<JavaValue>&) { return JavaValue(texts); });

    auto info = DeviceInfoManager::Instance().GetSystemInfo();
    EXPECT_EQ(info["os.version"], "13 \xF0\x9F\x8F\xB0"); // the later of two equal keys
    EXPECT_EQ(info["sid"].size(), 32u);
    EXPECT_EQ(log.Count("device 7"), 0);

    texts = {"os.version", "14", "odd"};
    info = DeviceInfoManager::Instance().GetSystemInfo();
    EXPECT_EQ(info["os.version"], "13 \xF0\x9F\x8F\xB0");
    EXPECT_EQ(log.Count("wrong array size"), 1);
}

TEST_F(JavaSide, MissingMethodsAnswerNothing)
{
    ExpectComplaint("Java method not found");
    ExpectComplaint("ended in an exception");
    EXPECT_FALSE(JniUtils::MainActivity().Call("finishApp", "()V"));
    EXPECT_EQ(DeviceInfoManager::Instance().GetOsVersion(), 0);
    EXPECT_EQ(DeviceInfoManager::Instance().GetLanguageCode(), "");
    java.define(c_activity, "n2jGetOsVersion", "()I", JavaException());
    EXPECT_EQ(DeviceInfoManager::Instance().GetOsVersion(), 0);
    EXPECT_FALSE(java.isExceptionPending());
}

TEST_F(JavaSide, PushIdIsPolledUntilItIsThere)
{
    JavaValue id = "";
    java.define(c_push, "n2jGetRegistrationId", "()Ljava/lang/String;",
                [&](const std::vector<JavaValue>&) { return id; });
    DeviceInfoManager& device = DeviceInfoManager::Instance();
    device.RequestPushToken();
    device.RequestPushToken();
    const auto pass = [] { engine::Scheduler::instance().tick(3.4f); };
    pass();
    pass();
    const size_t polls = java.calls().size();
    id = "push 5";
    pass();
    pass();
    EXPECT_EQ(java.calls().size(), polls + 1);
    EXPECT_EQ(device.GetPushToken(), "push 5");
    EXPECT_EQ(log.Count("push 5"), 0);
}

TEST_F(JavaSide, LateDeviceDataReachTheEngineThread)
{
    AllowComplaints("m_mainThreadId is not set");
    Java_com_zandorav_qzk_Vorlaith_j2nSafeAsyncDeviceInfo(java.env(), nullptr, java.text("androidAdvertisingId"),
                                                          java.text("ad 9"), JNI_TRUE);
    EXPECT_TRUE(DeviceInfoManager::Instance().GetAdTrackingLimited());
    engine::Scheduler::instance().tick(0.1f);
    EXPECT_FALSE(DeviceInfoManager::Instance().GetAdTrackingLimited());
}

TEST_F(JavaSide, OnlyTheFirstRestartsAreDelayed)
{
    for (const int starts : {0, 1, 2, 9, 10})
    {
        g_started = starts;
        EXPECT_EQ(Java_com_zandorav_qzk_Vorlaith_restartDelayed(java.env(), nullptr), starts == 2 || starts == 9)
            << starts;
    }
    g_started = 0;
}
