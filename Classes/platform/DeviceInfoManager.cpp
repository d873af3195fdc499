#include "platform/DeviceInfoManager.h"

#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "platform/DeviceInfoManagerPlatform.h"
#include "utils/EventBus.h"

namespace
{
constexpr const char* c_category = "DeviceInfoManager";
}

void DeviceInfoManagerPlatform::OnGotPushTokenFromPlatformImpl(bool success, const std::string& text,
                                                               std::string& storedToken)
{
    storedToken = success ? text : std::string();
}

DeviceInfoManager& DeviceInfoManager::Instance()
{
    static DeviceInfoManager instance(std::make_unique<DeviceInfoManagerPlatform>());
    return instance;
}

DeviceInfoManager::DeviceInfoManager(std::unique_ptr<DeviceInfoManagerPlatform> platform)
{
    SetPlatform(std::move(platform));
}

DeviceInfoManager::~DeviceInfoManager() = default;

void DeviceInfoManager::SetPlatform(std::unique_ptr<DeviceInfoManagerPlatform> platform)
{
    m_platform = std::move(platform);
    m_platform->m_gotPushTokenSignal.Connect(
        [this](bool success, const std::string& text) { OnGotPushTokenFromPlatformImpl(success, text); });
}

const std::map<std::string, std::string>& DeviceInfoManager::GetSystemInfo()
{
    LoggerDoLog(ILogger::Info, c_category, "DeviceInfoManager::GetSystemInfo");
    m_platform->GetSystemInfo(m_systemInfo);
    CheckAdTrackingChanged();
    return m_systemInfo;
}

bool DeviceInfoManager::GetAdTrackingLimited() const
{
    const auto id = m_systemInfo.find("androidAdvertisingId");
    const auto limit = m_systemInfo.find("limitAdTracking");
    const bool hasId = id != m_systemInfo.end() && !id->second.empty();
    const bool limited = limit != m_systemInfo.end() && limit->second == "true";
    LoggerDoLog(ILogger::Info, "DeviceInfo Jni", "advertising id %sfound, tracking %s", hasId ? "" : "not ",
                limited ? "disabled" : "enabled");
    return !hasId || limited;
}

void DeviceInfoManager::CheckAdTrackingChanged()
{
    const bool limited = GetAdTrackingLimited();
    if (limited == m_adTrackingLimited)
        return;
    m_adTrackingLimited = limited;
    m_adTrackingSignal.Call(limited);
}

void DeviceInfoManager::SetAsyncDeviceData(const std::string& key, const std::string& value, bool success)
{
    LoggerDoLog(ILogger::Info, c_category, "%s async device info \"%s\": \"%s\"", success ? "got" : "failed",
                key.c_str(), value.c_str());
    if (!success)
        return;

    const auto [place, added] = m_systemInfo.try_emplace(key, value);
    if (!added && place->second == value)
    {
        LoggerDoLog(ILogger::Info, c_category, "same async device info, omit");
        return;
    }
    place->second = value;
    CheckAdTrackingChanged();
    EventBus::Instance()->m_deviceInfoChanged.Call(key, value);
}

void DeviceInfoManager::RequestPushToken() const
{
    m_platform->RequestPushToken();
}

void DeviceInfoManager::OnGotPushTokenFromPlatformImpl(bool success, const std::string& text)
{
    LoggerDoLog(ILogger::Info, c_category, "got push token result, success = %d", success);
    m_platform->OnGotPushTokenFromPlatformImpl(success, text, m_pushToken);
    m_pushTokenSignal.Call(success, m_pushToken);
}

int DeviceInfoManager::GetOsVersion()
{
    return m_platform->GetOsVersion();
}

std::string DeviceInfoManager::GetScreenType() const
{
    return m_platform->GetScreenType();
}

std::string DeviceInfoManager::GetSid() const
{
    return m_platform->GetSid();
}

std::string DeviceInfoManager::GetLanguageCode() const
{
    return m_platform->GetLanguageCode();
}

std::map<std::string, std::string> DeviceInfoManager::GetIps() const
{
    return m_platform->GetIps();
}

void DeviceInfoManager::InitVersion()
{
    const std::vector<std::string> parts = utils::string::split(m_systemInfo["package.version"], '.');
    const auto followedNumber = [&parts](size_t part) {
        return part + 1 < parts.size() ? utils::string::toNumber<int>(parts[part]) : 0;
    };
    m_version1 = parts.empty() ? 0 : utils::string::toNumber<int>(parts[0]);
    m_version2 = followedNumber(1);
    m_version3 = followedNumber(2);
}

int DeviceInfoManager::GetVersion1()
{
    if (m_version1 <= 0)
        InitVersion();
    return m_version1;
}

int DeviceInfoManager::GetVersion2()
{
    if (m_version2 < 0)
        InitVersion();
    return m_version2;
}

int DeviceInfoManager::GetVersion3()
{
    if (m_version3 < 0)
        InitVersion();
    return m_version3;
}
