/*
 * Plays one music track and a set of short effects through the engine's audio, all behind one
 * lock. GetDension takes the lock and the returned handle keeps it, so the methods themselves
 * never lock. Finish callbacks come back through GetDension to forget ids that have ended, which
 * keeps the stored ids in step with what plays.
 */
#include "common/utils/SoundHelper.h"

#include "common/utils/Singleton.h"
#include "common/utils/Time.h"
#include "engine/audio/Audio.h"

namespace audio = engine::audio;

namespace
{
constexpr float c_silence = 0.1f;
constexpr int64_t c_effectPause = 100; // ms
} // namespace

SoundHelper::Handle SoundHelper::GetDension()
{
    return Handle(Singleton<SoundHelper>::instance());
}

void SoundHelper::SetMusic(const std::string& file)
{
    m_musicFile = file;
    StopMusic();
    m_musicId = audio::play2d(file, true, m_musicVolume);
    // The callback takes the lock itself, and the mutex isn't recursive: it must not run while the
    // caller's handle is alive.
    audio::setFinishCallback(m_musicId, [](int id, const std::string&) {
        const Handle helper = GetDension();
        if (helper->m_musicId == id) // a late report of an old track leaves the new one alone
            helper->m_musicId = audio::Invalid;
    });
}

void SoundHelper::StopMusic()
{
    if (m_musicId != audio::Invalid)
        audio::stop(m_musicId);
}

void SoundHelper::MuteMusic()
{
    // m_musicVolume stays as it was, so UnmuteMusic can bring it back.
    audio::setVolume(m_musicId, 0);
}

// Decides and records in one step: after an effect at 1000 ms, one at 1099 is refused and one at
// 1100 plays. A refused effect doesn't move the time, so a rapid series still sounds every 100 ms.
bool SoundHelper::TooSoon()
{
    const int64_t now = utils::time::TimeMilliseconds();
    const int64_t passed = now - m_lastEffectTime;
    if (passed >= 0 && passed < c_effectPause) // negative after the clock was set back
        return true;
    m_lastEffectTime = now;
    return false;
}

int SoundHelper::PlaySound(const std::string& file, bool loop, float factor, bool force)
{
    // TooSoon comes last because it records the time: an effect that is silenced or paused must
    // not block the next one. Forced effects skip it and leave the time alone.
    if (m_effectsVolume <= c_silence || (m_isPaused && !loop) || (!force && TooSoon()))
        return audio::Invalid;

    const int id = audio::play2d(file, loop, m_effectsVolume * factor);
    if (id == audio::Invalid)
        return id;
    m_effects.insert(id);
    audio::setFinishCallback(id, [](int ended, const std::string&) { GetDension()->m_effects.erase(ended); });
    return id;
}

void SoundHelper::StopSound(int id)
{
    if (m_effects.erase(id)) // a stopped sound doesn't report its end
        audio::stop(id);
}

void SoundHelper::StopAllEffects()
{
    for (int id : m_effects)
        audio::stop(id);
    // No finish callback will take these ids out, so the set is emptied here.
    m_effects.clear();
}

void SoundHelper::SetMusicVolume(float volume)
{
    m_musicVolume = volume;
    UpdateMusicVolume();
}

void SoundHelper::UpdateMusicVolume()
{
    audio::setVolume(m_musicId, m_musicVolume);
}

void SoundHelper::SetEffectsVolume(float volume)
{
    m_effectsVolume = volume;
    UpdateEffectsVolume();
}

void SoundHelper::UpdateEffectsVolume()
{
    for (int id : m_effects)
        audio::setVolume(id, m_effectsVolume);
}

void SoundHelper::PauseAll()
{
    m_isPaused = true;
    audio::pauseAll();
}

void SoundHelper::ResumeAll()
{
    m_isPaused = false;
    audio::resumeAll();
}

namespace utils::sound
{
void PlayClickSound()
{
    SoundHelper::GetDension()->PlaySound("sound/ClickMetall.mp3");
}

void PlayOpenSound()
{
    SoundHelper::GetDension()->PlaySound("sound/popup_open.mp3");
}

void PlayCloseSound()
{
    SoundHelper::GetDension()->PlaySound("sound/popup_close.mp3");
}
} // namespace utils::sound
