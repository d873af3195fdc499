#include "account/SocialNetwork.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Store.h"
#include "platform/FBEvents.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/RecordedJava.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

extern "C"
{
    void Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnCreate(JNIEnv*, jobject);
    void Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeSetLoggedIn(JNIEnv*, jobject, jboolean, jstring, jstring);
    void Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnGotId(JNIEnv*, jobject, jstring);
    void Java_com_zandorav_qzkfb_FBEventsHelper_j2nSafeHelperCreated(JNIEnv*, jobject);
}

namespace
{
constexpr const char* c_helper = "com/zandorav/qzkfb/FacebookHelper";
constexpr const char* c_events = "com/zandorav/qzkfb/FBEventsHelper";
constexpr const char* c_bundle = "android/os/Bundle";

jobject MakeHelper(RecordedJava& java, const char* className)
{
    return java.reference(std::make_shared<JavaObject>(JavaObject{className, {}, {}, {}}));
}
} // namespace

TEST(Facebook, TheSessionIsWhatJavaSays)
{
    AllowComplaints("m_mainThreadId is not set");
    const LogCapture log;
    RecordedJava java;
    bool isLoggedIn = true;
    java.define(c_helper, "n2jIsLoggedIn", "()Z", [&](const auto&) { return JavaValue(isLoggedIn); });
    java.define(c_helper, "n2jRequestId", "()V");
    SocialNetwork& network = *SocialNetwork::Instance();
    EXPECT_FALSE(network.IsLoggedIn()); // no helper yet
    Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnCreate(java.env(), MakeHelper(java, c_helper));

    std::vector<std::string> ids;
    std::vector<bool> sessions;
    const ScopedConnection id = network.GetIdSignal().Connect([&](const std::string& got) { ids.push_back(got); });
    const ScopedConnection session = network.GetSessionSignal().Connect([&](bool in) { sessions.push_back(in); });
    const auto report = [&](const char* user, const char* token) {
        // The flag says nothing.
        Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeSetLoggedIn(java.env(), nullptr, JNI_TRUE, java.text(user),
                                                                  java.text(token));
        engine::Scheduler::instance().tick(0.1f);
    };

    report("fred", "a token");
    Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnGotId(java.env(), nullptr, java.text("fred's other id"));
    engine::Scheduler::instance().tick(0.1f);
    EXPECT_EQ(network.GetSelfId(), "fred");
    EXPECT_EQ(network.GetToken(), "a token");
    EXPECT_EQ(engine::store::get("fb.id", ""), "fred's other id");

    isLoggedIn = false;
    report("", "");
    EXPECT_EQ(network.GetSelfId(), "");
    EXPECT_THAT(ids, ElementsAre("fred", "fred's other id", ""));
    EXPECT_THAT(sessions, ElementsAre(true, false));
    EXPECT_THAT(java.calls(), ElementsAre("FacebookHelper.n2jIsLoggedIn()", "FacebookHelper.n2jRequestId()",
                                          "FacebookHelper.n2jIsLoggedIn()"));
    Java_com_zandorav_qzkfb_FacebookHelper_j2nSafeOnCreate(java.env(), nullptr);
}

TEST(Facebook, AppEventsReachJava)
{
    const LogCapture log;
    RecordedJava java;
    java.define(c_events, "n2jSendEvent", "(Ljava/lang/String;Landroid/os/Bundle;)V");
    java.define(c_bundle, "<init>", "()V");
    java.define(c_bundle, "putString", "(Ljava/lang/String;Ljava/lang/String;)V");
    Java_com_zandorav_qzkfb_FBEventsHelper_j2nSafeHelperCreated(java.env(), MakeHelper(java, c_events));
    IFBEvents::Instance()->SendEvent("newLevel", {{"level", "7"}});
    EXPECT_THAT(java.calls(), ElementsAre("Bundle.putString(\"level\", \"7\")",
                                          "FBEventsHelper.n2jSendEvent(\"newLevel\", android/os/Bundle)"));
    Java_com_zandorav_qzkfb_FBEventsHelper_j2nSafeHelperCreated(java.env(), nullptr);
}
