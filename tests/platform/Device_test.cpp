/*
 * Tests what the game knows of its device, its main thread and its settings. The device tests put
 * a fake platform behind a real manager, change the fake's data or fire its signals, and read the
 * results from the manager. The other tests work on process-wide objects, such as the platform
 * instance, the settings and the store, and so depend on the state these have when a test begins.
 */
#include "common/utils/Config.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "platform/DeviceInfoManager.h"
#include "platform/DeviceInfoManagerPlatform.h"
#include "platform/PlatformUtils.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"
#include "utils/EventBus.h"
#include "utils/Settings.h"

#include <gtest/gtest.h>

namespace
{
struct FakeDevice final : DeviceInfoManagerPlatform
{
    explicit FakeDevice(std::map<std::string, std::string> info = {}) : data(std::move(info)) {}

    void GetSystemInfo(std::map<std::string, std::string>& info) override
    {
        // Overwrites the keys it has and leaves other entries of the map as they are.
        for (const auto& [key, value] : data)
            info[key] = value;
    }
    std::string GetLanguageCode() const override { return "de"; }

    std::map<std::string, std::string> data;
};

/// A manager, and the device behind it.
struct Device
{
    // A copy would point to a platform that belongs to the manager of another Device.
    Device(const Device&) = delete;
    explicit Device(std::map<std::string, std::string> info = {})
        : platform(new FakeDevice(std::move(info))),
          manager(std::unique_ptr<DeviceInfoManagerPlatform>(platform))
    {
    }
    // Owned by the manager and kept here to let tests reach the fake. It must stay declared before
    // the manager, whose initialiser reads it.
    FakeDevice* platform;
    DeviceInfoManager manager;
};
} // namespace

TEST(DeviceInfo, ReadsTheVersionsNumbers)
{
    const struct
    {
        const char* text;
        int numbers[3];
    } cases[] = {{"2.15.3.7", {2, 15, 3}}, {"2.15.3", {2, 15, 0}}, {"2.15", {2, 0, 0}},
                 {"2", {2, 0, 0}},         {"", {0, 0, 0}},        {"x.y.z.", {0, 0, 0}}};
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.text);
        Device device(std::map<std::string, std::string>{{"package.version", item.text}});
        // The version is taken from the system info, so this comes before the getters.
        device.manager.GetSystemInfo();
        EXPECT_EQ(device.manager.GetVersion3(), item.numbers[2]);
        EXPECT_EQ(device.manager.GetVersion2(), item.numbers[1]);
        EXPECT_EQ(device.manager.GetVersion1(), item.numbers[0]);
    }
}

// Six calls lead to four entries, because repeated values are not announced again: the id is set
// three times and told once. After it, the tracking flag is given as "TRUE" and as "true", which
// together add one "limited ".
TEST(DeviceInfo, TellsWhenDataAndTrackingChange)
{
    Device device;
    std::string changes;
    const ScopedConnection tracking =
        device.manager.GetAdTrackingSignal().Connect([&](bool limited) { changes += limited ? "limited " : "free "; });
    const ScopedConnection data = EventBus::Instance()->m_deviceInfoChanged.Connect(
        [&](const std::string& key, const std::string& value) { changes += key + "=" + value + " "; });

    device.manager.GetSystemInfo();
    device.manager.SetAsyncDeviceData("androidAdvertisingId", "id", false);
    device.manager.SetAsyncDeviceData("androidAdvertisingId", "id", true);
    device.manager.SetAsyncDeviceData("androidAdvertisingId", "id", true);
    device.platform->data["limitAdTracking"] = "TRUE";
    device.manager.GetSystemInfo();
    device.platform->data["limitAdTracking"] = "true";
    // This reading picks up the lower-case flag, and it must still hold the id set earlier, which
    // the fake device never supplies.
    EXPECT_EQ(device.manager.GetSystemInfo().at("androidAdvertisingId"), "id");
    EXPECT_EQ(changes, "limited free androidAdvertisingId=id limited ");
}

TEST(DeviceInfo, KeepsThePushTokenOutOfTheLog)
{
    LogCapture log;
    Device device;
    std::string results;
    const ScopedConnection connection = device.manager.GetPushTokenSignal().Connect(
        [&](bool success, const std::string& token) { results += (success ? "+" : "-") + token + " "; });
    device.platform->m_gotPushTokenSignal.Call(true, "secret");
    EXPECT_EQ(device.manager.GetPushToken(), "secret");
    // On failure the text is a reason and not a token. It must neither be stored nor passed on,
    // hence the bare "- " in the results, and the earlier token is gone.
    device.platform->m_gotPushTokenSignal.Call(false, "no service");
    EXPECT_EQ(device.manager.GetPushToken(), "");
    EXPECT_EQ(results, "+secret - ");
    EXPECT_EQ(log.Count("secret"), 0);
}

TEST(PlatformUtils, WritesTheSupportLink)
{
    const TemporaryFolder folder;
    engine::files::setWritablePath(folder.path());
    config::Set("support.host", "https://help.test");
    const std::string form = "https://help.test/iframe_social/mobile/feedback/form.php?platform=_android&uid=";
    using PlatformUtils::Platform;
    // The user id is escaped to keep it one parameter: "&" becomes %26, "=" becomes %3D and the
    // space %20.
    EXPECT_EQ(Platform::GetSupportUrl("a&b=1 2", "en"), form + "a%26b%3D1%202&version=&vendor=google&lang=en");
    // Relies on no user being stored yet, which gives "none", and on the language still being
    // English.
    EXPECT_EQ(Platform::GetSupportUrlLocal(), form + "none&version=&vendor=google&lang=en");
    Settings::SetLanguage("ru");
    engine::store::set("user", "17");
    EXPECT_EQ(Platform::GetSupportUrlLocal(), form + "17&version=&vendor=google&lang=ru");
}

TEST(PlatformUtils, KnowsTheMainThread)
{
    LogCapture log;
    PlatformUtils::Platform* platform = PlatformUtils::Platform::Instance();
    // Needs a process in which the main thread has not been set; until then no thread counts as
    // the main one.
    EXPECT_FALSE(platform->IsInMainThread());
    platform->GetMainThreadId();
    EXPECT_EQ(log.Count("GetMainThreadId called but m_mainThreadId is not set!"), 2);
    platform->SetMainThreadId();
    EXPECT_TRUE(platform->IsInMainThread());
    // Joined at once, because the lambda refers to a local variable and the next steps expect its
    // check to be over.
    std::thread([&] { EXPECT_FALSE(platform->IsInMainThread()); }).join();
    platform->SetMainThreadId();
    EXPECT_EQ(log.Count("m_mainThreadId is set already!"), 2);
}

TEST(Settings, KeepVolumesAndTellOfSounds)
{
    const TemporaryFolder folder;
    engine::files::setWritablePath(folder.path());
    Settings::Init();
    std::vector<float> heard;
    const ScopedConnection connection =
        Settings::Instance()->GetSoundsSignal().Connect([&](float volume) { heard.push_back(volume); });

    EXPECT_EQ(Settings::GetMusicVolume(), 0.0f);
    Settings::ToggleMusic();
    EXPECT_EQ(Settings::GetMusicVolume(), 1.0f);
    Settings::SetMusicVolume(0.1f); // still off
    // A volume of 0.1 still counts as off, so this toggle switches the music on, to 1.0, instead
    // of silencing it.
    Settings::ToggleMusic();
    EXPECT_EQ(Settings::GetMusicVolume(), 1.0f);

    Settings::Instance()->ToggleSound();
    Settings::Instance()->SetSoundVolume(0.0f);
    Settings::Instance()->ToggleSound();
    // Sound starts switched on: the first toggle gives 0, setting 0 again is announced although
    // nothing changes, and the second toggle gives 1.
    EXPECT_EQ(heard, (std::vector<float>{0.0f, 0.0f, 1.0f}));
}
