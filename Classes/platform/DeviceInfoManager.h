#pragma once

#include "common/utils/Signals.h"

#include <map>
#include <memory>
#include <string>

class DeviceInfoManagerPlatform;

/// What the client tells the server about the device. Engine thread only, but for the first Instance.
class DeviceInfoManager
{
public:
    static DeviceInfoManager& Instance();

    explicit DeviceInfoManager(std::unique_ptr<DeviceInfoManagerPlatform> platform);
    ~DeviceInfoManager();

    /// The app's platform puts itself here before anything asks.
    void SetPlatform(std::unique_ptr<DeviceInfoManagerPlatform> platform);

    /// The device data, asked for anew.
    const std::map<std::string, std::string>& GetSystemInfo();
    /// A value that the platform found out later than the rest.
    void SetAsyncDeviceData(const std::string& key, const std::string& value, bool success);

    void RequestPushToken() const;
    const std::string& GetPushToken() const { return m_pushToken; }
    /// Success and the token; the token is empty after a failure.
    Connectable<bool, const std::string&>& GetPushTokenSignal() { return m_pushTokenSignal; }

    /// Whether the player limits ad tracking, by the device data that came last.
    bool IsAdTrackingLimited() const { return m_adTrackingLimited; }
    bool GetAdTrackingLimited() const;
    Connectable<bool>& GetAdTrackingSignal() { return m_adTrackingSignal; }

    int GetOsVersion();
    std::string GetScreenType() const;
    std::string GetSid() const;
    std::string GetLanguageCode() const;
    std::map<std::string, std::string> GetIps() const;

    // The first three numbers of the application's version. A number counts only when a dot follows it, save the first.
    int GetVersion1();
    int GetVersion2();
    int GetVersion3();

private:
    void OnGotPushTokenFromPlatformImpl(bool success, const std::string& text);
    void CheckAdTrackingChanged();
    void InitVersion();

    Signal<bool, const std::string&> m_pushTokenSignal;
    Signal<bool> m_adTrackingSignal;
    std::string m_pushToken;
    std::unique_ptr<DeviceInfoManagerPlatform> m_platform;
    std::map<std::string, std::string> m_systemInfo;
    bool m_adTrackingLimited = false;
    int m_version1 = -1;
    int m_version2 = -1;
    int m_version3 = -1;
};
