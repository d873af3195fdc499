/*
 * Keeps a local copy of the player's settings object and sends changes to the server. SyncSettings
 * asks for the object and OnSettingGet stores it; writes are refused until then. A top-level
 * change alters the copy and sends the whole object, while a change at a path sends just that path
 * and value. Reads come straight from the copy, so a change shows at once, before the server has
 * answered.
 */
#include "game_logic/player/UserSettingsManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/Wiring.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

namespace
{
// The fallback is taken by value, so the reader can overwrite it in place; what it leaves alone is
// returned as it came.
bool ReadAs(const JVal& value, bool fallback)
{
    JsonHelperWrite::ReadBool(value, fallback);
    return fallback;
}

// Serves long and double. For bool and string the plain overloads win.
template <class Number>
Number ReadAs(const JVal& value, Number fallback)
{
    JsonHelperWrite::ReadInt(value, fallback);
    return fallback;
}

std::string ReadAs(const JVal& value, std::string fallback)
{
    JsonHelperWrite::ReadString(value, fallback);
    return fallback;
}

/// The path as the server reads it.
std::string Join(const UserSettingsManager::Path& path)
{
    std::string joined;
    // The keys "a" and "b" become "a.b"; the first gets no dot in front.
    for (const std::string& key : path)
        joined += (joined.empty() ? "" : ".") + key;
    return joined;
}
} // namespace

UserSettingsManager::UserSettingsManager(GameProtocol* protocol) : m_protocol(protocol)
{
    // Nothing is left to do when a write is answered, as the local copy was changed beforehand.
    protocol->SubscribeToIdent("OnSettingSet", [](const std::string&, const JsonValue&) {});
    protocol->SubscribeToIdent("OnSettingGet",
                               [this](const std::string&, const JsonValue& result) { OnSettingGet(result); });
}

UserSettingsManager::~UserSettingsManager()
{
    // The handler for "OnSettingGet" captures this, so it must not stay subscribed after the
    // manager is gone.
    m_protocol->UnsubscribeFromIdent("OnSettingSet");
    m_protocol->UnsubscribeFromIdent("OnSettingGet");
}

void UserSettingsManager::SyncSettings()
{
    const std::string& userId = CredentialsManager::Instance()->GetUserId();
    if (userId != m_userId)
    {
        m_userId = userId;
        // Another player has logged in: the former one's settings must be neither read nor sent
        // under the new id.
        JsonHelperWrite::SetNull(m_settings);
    }
    // Set even if a request is already waiting in the batch, so that writes are held off until its
    // answer is in.
    m_syncPending = true;
    if (!m_protocol->HaveIdentInBatch("OnSettingGet"))
        m_protocol->AddRequestToBatch("OnSettingGet", "getSettings", true);
}

void UserSettingsManager::OnSettingGet(const JsonValue& result)
{
    // An answer without "settings" leaves the copy as it was, and the sync still counts as done.
    if (const JsonValue* settings = JsonHelper::TryGetObject(result, "settings"))
        JsonHelperWrite::Copy(m_settings, *settings);
    // Cleared before the signal, so that listeners can already write settings when they are
    // called.
    m_syncPending = false;
    m_syncSignal.Call();
}

bool UserSettingsManager::IsUserSettingsReady() const
{
    // The id is compared again because the login may have changed since the last sync; the copy
    // would then belong to someone else.
    return !m_syncPending && !m_userId.empty() && m_userId == CredentialsManager::Instance()->GetUserId();
}

// The change runs only when the settings are ready. Otherwise it is dropped, not queued, so
// callers that must not lose it should wait for the sync signal.
template <class Change>
void UserSettingsManager::Write(const char* kind, const std::string& key, Change change)
{
    if (!QX_ASSERT(IsUserSettingsReady(), "User settings not ready. %s key(%s)", kind, key.c_str()))
        return;
    change();
    SetSettings();
}

void UserSettingsManager::SetSetting(const std::string& key, const std::string& value)
{
    Write("SetSetting STRING", key, [&] { JsonHelperWrite::SetString(m_settings, key, value); });
}

void UserSettingsManager::SetSetting(const std::string& key, long value)
{
    Write("SetSetting INT", key, [&] { JsonHelperWrite::SetInt(m_settings, key, value); });
}

void UserSettingsManager::SetSetting(const std::string& key, double value)
{
    Write("SetSetting FLOAT", key, [&] { JsonHelperWrite::SetFloat(m_settings, key, value); });
}

void UserSettingsManager::SetSetting(const std::string& key, bool value)
{
    Write("SetSetting BOOL", key, [&] { JsonHelperWrite::SetBool(m_settings, key, value); });
}

// The value is moved into the settings, so the caller shouldn't count on its content afterwards.
void UserSettingsManager::SetSetting(const std::string& key, JVal& value)
{
    Write("SetSetting JSON", key, [&] { JsonHelperWrite::SetField(m_settings, key, std::move(value)); });
}

void UserSettingsManager::DeleteSetting(const std::string& key)
{
    Write("Delete", key, [&] { JsonHelperWrite::RemoveField(m_settings, key); });
}

void UserSettingsManager::SetSettings()
{
    if (!QX_ASSERT(IsUserSettingsReady(), "User settings not ready. SetSettings request"))
        return;
    // The request takes its value over by move, so it gets a copy and m_settings stays whole.
    JVal copy;
    JsonHelperWrite::Copy(copy, m_settings);
    m_protocol->AddRequestToBatch(Args{{"settings", std::move(copy)}}, "OnSettingSet", "setSettings", false);
}

void UserSettingsManager::SetSubSetting(const Path& path, const std::string& value)
{
    JVal made;
    JsonHelperWrite::SetString(made, value);
    SetSubSetting(path, made);
}

void UserSettingsManager::SetSubSetting(const Path& path, long value)
{
    JVal made(int64_t{value});
    SetSubSetting(path, made);
}

void UserSettingsManager::SetSubSetting(const Path& path, double value)
{
    JVal made(value);
    SetSubSetting(path, made);
}

void UserSettingsManager::SetSubSetting(const Path& path, bool value)
{
    JVal made(value);
    SetSubSetting(path, made);
}

void UserSettingsManager::DeleteSubSetting(const Path& path)
{
    // A null value means removal: StoreLocally drops the field, and the server is sent null for
    // the path.
    JVal null;
    SetSubSetting(path, null);
}

void UserSettingsManager::SetSubSetting(const Path& path, JVal& value)
{
    if (path.empty())
        return;
    const std::string joined = Join(path);
    if (!QX_ASSERT(IsUserSettingsReady(), "User settings not ready. SetSubSetting path (%s)", joined.c_str()))
        return;

    // This has to come before the request, which moves the value away.
    StoreLocally(path, value);
    // The server gets the keys joined by dots, so a key "a.b" would look the same as "a" followed
    // by "b".
    for (const std::string& key : path)
        QX_ASSERT(key.find(".") == std::string::npos, "UserSettings: Dont use dots for editSettings path");
    m_protocol->AddRequestToBatch(Args{{"path", joined}, {"value", std::move(value)}}, "OnSettingSet", "editSettings",
                                  false);
}

void UserSettingsManager::StoreLocally(const Path& path, const JVal& value)
{
    if (value.IsNull())
    {
        JsonHelperWrite::RemoveField(m_settings, path);
        return;
    }
    // The caller still needs the value for its request, so the settings get a copy.
    JVal copy;
    JsonHelperWrite::Copy(copy, value);
    JsonHelperWrite::SetField(m_settings, path, std::move(copy));
}

// The reference can point into m_settings, so use it before the next write or sync changes them.
const JVal& UserSettingsManager::GetJsonSetting(const std::string& key) const
{
    return JsonHelperWrite::GetValue(m_settings, key);
}

const JVal& UserSettingsManager::GetJsonSubSetting(const Path& path) const
{
    return JsonHelperWrite::GetValue(m_settings, path);
}

// Like the other getters, this doesn't check whether the settings are ready. Until the first
// answer for a player the copy is null, and the fallback is returned.
bool UserSettingsManager::GetBoolSetting(const std::string& key, bool fallback) const
{
    return ReadAs(GetJsonSetting(key), fallback);
}

long UserSettingsManager::GetIntSetting(const std::string& key, long fallback) const
{
    return ReadAs(GetJsonSetting(key), fallback);
}

double UserSettingsManager::GetDoubleSetting(const std::string& key, double fallback) const
{
    return ReadAs(GetJsonSetting(key), fallback);
}

std::string UserSettingsManager::GetStringSetting(const std::string& key, const std::string& fallback) const
{
    return ReadAs(GetJsonSetting(key), fallback);
}

bool UserSettingsManager::GetBoolSubSetting(const Path& path, bool fallback) const
{
    return ReadAs(GetJsonSubSetting(path), fallback);
}

// The path {"a", "b"} with fallback 5 reads field "b" of object "a", and gives 5 while that isn't
// stored.
long UserSettingsManager::GetIntSubSetting(const Path& path, long fallback) const
{
    return ReadAs(GetJsonSubSetting(path), fallback);
}

double UserSettingsManager::GetDoubleSubSetting(const Path& path, double fallback) const
{
    return ReadAs(GetJsonSubSetting(path), fallback);
}

std::string UserSettingsManager::GetStringSubSetting(const Path& path, const std::string& fallback) const
{
    return ReadAs(GetJsonSubSetting(path), fallback);
}

GAME_MANAGER(UserSettingsManager);
GAME_SYNC(Settings, [] { UserSettings().SyncSettings(); });
