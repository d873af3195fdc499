#pragma once

#include "common/utils/Signals.h"

#include <string>

/// What the player has chosen on this device: volumes and language. The static part works before Init.
class Settings
{
public:
    static void Init();
    /// Null before Init.
    static Settings* Instance();

    /// Applies the stored volumes.
    static void Load();

    // From 0 to 1; above 0.1 counts as on.
    static float GetMusicVolume();
    static void SetMusicVolume(float volume);
    static void ToggleMusic();
    static float GetSoundVolume();
    void SetSoundVolume(float volume);
    void ToggleSound();
    /// The new volume of the sound effects.
    Connectable<float>& GetSoundsSignal() { return m_soundsSignal; }

    /// Empty until one was chosen.
    static std::string GetLanguage();
    static void SetLanguage(const std::string& language);
    /// The chosen language, else the device's.
    static std::string GetClientLanguage();

private:
    Signal<float> m_soundsSignal;
};
