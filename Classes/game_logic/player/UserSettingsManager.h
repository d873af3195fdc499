#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"

#include <rapidjson/document.h>
#include <string>
#include <vector>

class GameProtocol;

/// The player's settings that live on the server: one JSON object, a local copy of it, and every change sent at once.
/// Reads always work and give the caller's default where nothing fits; writes are refused until the copy has arrived.
class UserSettingsManager
{
public:
    /// Names that lead through nested objects. No name may contain a dot.
    using Path = std::vector<std::string>;

    explicit UserSettingsManager(GameProtocol* protocol);
    ~UserSettingsManager();

    /// Asks for the settings of the current user.
    void SyncSettings();
    bool IsUserSettingsReady() const;
    /// An answer to SyncSettings has come.
    Connectable<>& GetSyncSignal() { return m_syncSignal; }

    // Each sends the whole object.
    void SetSetting(const std::string& key, const std::string& value);
    void SetSetting(const std::string& key, const char* value) { SetSetting(key, std::string(value)); }
    void SetSetting(const std::string& key, int value) { SetSetting(key, long(value)); }
    void SetSetting(const std::string& key, long value);
    void SetSetting(const std::string& key, double value);
    void SetSetting(const std::string& key, bool value);
    /// The value moves into the settings.
    void SetSetting(const std::string& key, JVal& value);
    void DeleteSetting(const std::string& key);
    void SetSettings();

    // Each sends the path and the value only.
    void SetSubSetting(const Path& path, const std::string& value);
    void SetSubSetting(const Path& path, const char* value) { SetSubSetting(path, std::string(value)); }
    void SetSubSetting(const Path& path, int value) { SetSubSetting(path, long(value)); }
    void SetSubSetting(const Path& path, long value);
    void SetSubSetting(const Path& path, double value);
    void SetSubSetting(const Path& path, bool value);
    void SetSubSetting(const Path& path, JVal& value);
    void DeleteSubSetting(const Path& path);

    bool GetBoolSetting(const std::string& key, bool fallback) const;
    long GetIntSetting(const std::string& key, long fallback) const;
    double GetDoubleSetting(const std::string& key, double fallback) const;
    std::string GetStringSetting(const std::string& key, const std::string& fallback) const;
    /// Valid until the next change; null when absent.
    const JVal& GetJsonSetting(const std::string& key) const;

    bool GetBoolSubSetting(const Path& path, bool fallback) const;
    long GetIntSubSetting(const Path& path, long fallback) const;
    double GetDoubleSubSetting(const Path& path, double fallback) const;
    std::string GetStringSubSetting(const Path& path, const std::string& fallback) const;
    const JVal& GetJsonSubSetting(const Path& path) const;

private:
    void OnSettingGet(const JsonValue& result);
    template <class Change>
    void Write(const char* kind, const std::string& key, Change change);
    void StoreLocally(const Path& path, const JVal& value);

    GameProtocol* m_protocol;
    Signal<> m_syncSignal;
    JVal m_settings;
    bool m_syncPending = true;
    std::string m_userId; // whose settings the copy holds
};

inline UserSettingsManager& UserSettings()
{
    return *Sl::Get<UserSettingsManager>();
}
