#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_set>

/// Music and sound effects. Everybody goes through GetDension, whose handle holds the helper's lock: let it go at the
/// end of the statement or block, and never ask for a second one meanwhile.
class SoundHelper
{
public:
    class Handle
    {
    public:
        SoundHelper* operator->() const { return m_helper; }

    private:
        friend class SoundHelper;
        explicit Handle(SoundHelper* helper) : m_helper(helper), m_lock(helper->m_mutex) {}

        SoundHelper* m_helper;
        std::unique_lock<std::mutex> m_lock;
    };

    static Handle GetDension();

    // Music: one looping track.

    /// Starts a track, also one that plays already: who wants it to go on compares GetMusicFilename first.
    void SetMusic(const std::string& file);
    void StopMusic();
    void MuteMusic();
    void UnmuteMusic() { UpdateMusicVolume(); }
    const std::string& GetMusicFilename() const { return m_musicFile; }
    /// -1 while nothing plays.
    int GetMusicId() const { return m_musicId; }

    // Effects. Their ids are -1 when nothing was played: an effects volume up to 0.1 is silence, and so are the
    // 100 ms after an effect, for all that aren't forced.

    int PlaySound(const std::string& file, bool loop = false, float factor = 1, bool force = false);
    int PlaySoundForce(const std::string& file, bool loop = false, float factor = 1)
    {
        return PlaySound(file, loop, factor, true);
    }
    void StopSound(int id);
    void StopAllEffects();

    // Volumes from 0 to 1.

    float GetMusicVolume() const { return m_musicVolume; }
    void SetMusicVolume(float volume);
    void UpdateMusicVolume();
    float GetEffectsVolume() const { return m_effectsVolume; }
    void SetEffectsVolume(float volume);
    void UpdateEffectsVolume();

    // All sound, music too. An effect that is asked for during a pause is missed, but for looping ones.

    void PauseAll();
    void ResumeAll();

private:
    bool TooSoon();

    bool m_isPaused = false;
    float m_musicVolume = 1;
    float m_effectsVolume = 1;
    std::unordered_set<int> m_effects; // playing
    int m_musicId = -1;
    int64_t m_lastEffectTime = 0; // ms, of the last effect that wasn't forced
    std::string m_musicFile;
    std::mutex m_mutex;
};

/// The standard sounds of buttons and popups.
namespace utils::sound
{
void PlayClickSound();
void PlayOpenSound();
void PlayCloseSound();
} // namespace utils::sound
