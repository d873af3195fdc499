/*
 * Keeps the volumes and the language in the engine's store and passes volumes on to SoundHelper.
 * Getters read the store each time, so there is no copy that could go stale; setters write, flush
 * and then apply. Only the signal for sound effects needs the instance made by Init.
 */
#include "utils/Settings.h"

#include "common/utils/SoundHelper.h"
#include "engine/files/Store.h"
#include "platform/DeviceInfoManager.h"

namespace store = engine::store;

namespace
{
Settings* s_instance = nullptr;

bool IsOn(float volume)
{
    return volume > 0.1f;
}
} // namespace

void Settings::Init()
{
    if (!s_instance)
        s_instance = new Settings;
    // A repeated Init keeps the instance, and with it the signal's listeners, but applies the
    // stored volumes again.
    Load();
}

Settings* Settings::Instance()
{
    return s_instance;
}

void Settings::Load()
{
    SoundHelper::GetDension()->SetMusicVolume(GetMusicVolume());
    SoundHelper::GetDension()->SetEffectsVolume(GetSoundVolume());
}

float Settings::GetMusicVolume()
{
    return store::get("volume.music", 0.0f);
}

void Settings::SetMusicVolume(float volume)
{
    store::set("volume.music", volume);
    store::flush();
    SoundHelper::GetDension()->SetMusicVolume(volume);
}

void Settings::ToggleMusic()
{
    if (IsOn(GetMusicVolume()))
    {
        // The former level isn't remembered: music at 0.4 goes to 0 and, on the next toggle, to 1.
        SetMusicVolume(0.0f);
        SoundHelper::GetDension()->StopMusic();
        return;
    }
    SetMusicVolume(1.0f);
    SoundHelper::GetDension()->SetMusic("music/home.mp3");
}

float Settings::GetSoundVolume()
{
    return store::get("volume.sound", 1.0f);
}

void Settings::SetSoundVolume(float volume)
{
    store::set("volume.sound", volume);
    store::flush();
    SoundHelper::GetDension()->SetEffectsVolume(volume);
    // Comes last, so a listener that calls GetSoundVolume already reads the new value.
    m_soundsSignal.Call(volume);
}

void Settings::ToggleSound()
{
    SetSoundVolume(IsOn(GetSoundVolume()) ? 0.0f : 1.0f);
}

std::string Settings::GetLanguage()
{
    return store::get("lang", "");
}

void Settings::SetLanguage(const std::string& language)
{
    store::set("lang", language);
    store::flush();
}

std::string Settings::GetClientLanguage()
{
    const std::string chosen = GetLanguage();
    return chosen.empty() ? DeviceInfoManager::Instance().GetLanguageCode() : chosen;
}
