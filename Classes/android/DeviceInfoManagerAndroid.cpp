/*
 * Answers the game's questions about the device by calling methods of the Java activity, and
 * delivers the push registration id. Most answers are fetched directly, whereas the push id is
 * polled with a timer until Java has one, and then sent out by signal. Values that Java finds out
 * later arrive through j2nSafeAsyncDeviceInfo and are posted to the DeviceInfoManager.
 */
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "common/utils/Md5.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/GameController.h"
#include "platform/DeviceInfoManager.h"
#include "platform/DeviceInfoManagerPlatform.h"
#include "utils/StatManager.h"

namespace jni = engine::jni;
using JniUtils::MainActivity;

namespace
{
constexpr const char* c_category = "DeviceInfo Jni";
constexpr const char* c_pushCategory = "FCMJni";
// Together with this object it identifies the polling timer, so scheduling, checking and
// unscheduling must use the same text.
constexpr const char* c_waitingForPushId = "waiting for fcm registration id";
constexpr float c_pushPollPeriod = 3.33f;

class DeviceInfoManagerAndroid final : public DeviceInfoManagerPlatform
{
public:
    // The timer's callback holds a bare this and would otherwise run on a destroyed object.
    ~DeviceInfoManagerAndroid() override { engine::Scheduler::instance().unscheduleAll(this); }

    void RequestPushToken() override
    {
        engine::Scheduler& scheduler = engine::Scheduler::instance();
        // While polling is under way, a further request simply joins it.
        if (scheduler.isScheduled(c_waitingForPushId, this))
            return;
        LoggerDoLog(ILogger::Debug, c_pushCategory, "GetFCMRegistrationId");
        // Repeats without limit; PollPushId takes the timer off once it has an id.
        scheduler.schedule([this](float) { PollPushId(); }, this, c_pushPollPeriod, engine::Scheduler::Forever, 0,
                           false, c_waitingForPushId);
    }

    void GetSystemInfo(std::map<std::string, std::string>& info) override
    {
        // Java sends one flat array of alternating keys and values: "device", "X", "os.version",
        // "14" become two entries. An existing entry with the same key is overwritten.
        const auto pairs =
            MainActivity().Ask<std::vector<std::string>>("n2jSafeCollectDeviceData", "()[Ljava/lang/String;");
        if (!pairs)
        {
            LoggerDoLog(ILogger::Error, c_category, "can't get system info");
            return;
        }
        LoggerDoLog(ILogger::Info, c_category, "array size %zu", pairs->size());
        // Checked before anything is written, so a malformed array leaves the map unchanged. It
        // also keeps i + 1 within range in the loop below.
        if (pairs->size() % 2 != 0)
        {
            LoggerDoLog(ILogger::Error, c_category, "wrong array size");
            return;
        }

        std::string line = "system info:";
        for (size_t i = 0; i < pairs->size(); i += 2)
        {
            const std::string& key = (*pairs)[i];
            const std::string& value = (*pairs)[i + 1];
            info[key] = value;
            line += " " + key + ": " + value;
        }
        // Added after the log text was put together, so the sid doesn't appear in that line.
        info["sid"] = GetSid();
        LoggerDoLog(ILogger::Debug, c_category, "%s", line.c_str());
    }

    // Zero means that Java gave no answer.
    int GetOsVersion() override { return MainActivity().Ask<int>("n2jGetOsVersion", "()I").value_or(0); }
    std::string GetLanguageCode() const override { return AskText("n2jGetLanguageCode"); }
    std::string GetScreenType() override { return AskText("getScreenType"); }
    /// The raw text from Java stays here.
    std::string GetSid() override { return secretmd5(AskText("n2jCollectSid")); }

    void OnGotPushTokenFromPlatformImpl(bool success, const std::string& text, std::string& storedToken) override
    {
        DeviceInfoManagerPlatform::OnGotPushTokenFromPlatformImpl(success, text, storedToken);
        // The base class has handled the result by now. A failure is additionally counted as an
        // event, but just when a game controller exists.
        if (!success && gc())
            gc()->GetStatManager()->Event("system.pushToken.fail", {{"description", text}});
    }

private:
    static std::string AskText(const char* method)
    {
        // A failed call and an empty answer look the same to the callers: both give an empty
        // string.
        return MainActivity().Ask<std::string>(method, "()Ljava/lang/String;").value_or("");
    }

    // Makes one attempt per timer tick. An exception or an empty id means not yet, and the timer
    // simply tries again.
    void PollPushId()
    {
        const std::string service = JniUtils::GetJavaClass("FCMLocalListenerService");
        const jni::Method method =
            jni::findStaticMethod(service.c_str(), "n2jGetRegistrationId", "()Ljava/lang/String;");
        if (!method)
        {
            LoggerDoLog(ILogger::Error, c_pushCategory, "GetFCMRegistrationId failed, meth not found");
            return;
        }
        const jni::Local<jobject> answer(method.env, method.env->CallStaticObjectMethod(method.classId, method.id));
        // Clears the exception before the answer is converted, as that takes further JNI calls.
        if (jni::clearException(method.env))
            return;
        const std::string id = jni::toText(method.env, static_cast<jstring>(answer.get()));
        if (id.empty())
            return;

        LoggerDoLog(ILogger::Info, c_pushCategory, "The registration id has arrived");
        // The timer goes before the signal, so a listener that calls RequestPushToken again starts
        // a new one instead of finding the old one still scheduled.
        engine::Scheduler::instance().unschedule(c_waitingForPushId, this);
        m_gotPushTokenSignal.Call(true, id);
    }
};
} // namespace

void JniUtils::InstallDeviceInfo()
{
    // The manager takes ownership of the object.
    DeviceInfoManager::Instance().SetPlatform(std::make_unique<DeviceInfoManagerAndroid>());
}

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nSafeAsyncDeviceInfo(JNIEnv* env, jobject, jstring key,
                                                                                 jstring value, jboolean success)
    {
        const bool ok = success == JNI_TRUE;
        const std::string name = jni::toText(env, key);
        const std::string text = jni::toText(env, value);
        LoggerDoLog(ILogger::Info, c_category, "%s async device info \"%s\": \"%s\"", ok ? "got" : "failed",
                    name.c_str(), text.c_str());
        // Captures copies of the converted texts, as the Java strings end with this call.
        JniUtils::Post([=] { DeviceInfoManager::Instance().SetAsyncDeviceData(name, text, ok); });
    }
}
