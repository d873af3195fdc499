#pragma once

#include "common/utils/Signals.h"

#include <map>
#include <string>

/// What the operating system knows about the device. This one knows nothing; the app's platform derives from it.
class DeviceInfoManagerPlatform
{
public:
    /// The result comes later, on the engine thread, through m_gotPushTokenSignal.
    virtual void RequestPushToken() {}
    /// Writes its pairs into the map, the device id among them as "sid", and leaves the other keys alone.
    virtual void GetSystemInfo(std::map<std::string, std::string>&) {}
    virtual int GetOsVersion() { return 0; }
    virtual std::string GetLanguageCode() const { return {}; }
    virtual std::string GetSid() { return {}; }
    virtual std::string GetScreenType() { return {}; }
    virtual std::map<std::string, std::string> GetIps() const { return {}; }
    /// Keeps the token in storedToken, or empties that when the text is an error.
    virtual void OnGotPushTokenFromPlatformImpl(bool success, const std::string& text, std::string& storedToken);
    virtual ~DeviceInfoManagerPlatform() = default;

    /// Success and the token, or the error's text.
    Signal<bool, std::string> m_gotPushTokenSignal;
};
