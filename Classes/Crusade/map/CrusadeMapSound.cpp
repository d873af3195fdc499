/*
 * Mixes the sea map's four sounds from the camera's scale and its distance to the nearest island.
 * Start sets the music and a self-renewing chain of waves going; each Update then derives a level
 * for the wind and one for the island, and UpdateSoundVolumes turns these two into all the
 * volumes. RestoreSoundLevels locks out further updates and lets both levels sink. The members
 * with the ids are reset when a sound ends or is stopped, which tells the other methods that it
 * may be started anew.
 */
#include "Crusade/map/CrusadeMapSound.h"

#include "Crusade/CrusadeConstants.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "engine/audio/Audio.h"
#include "engine/scene/Node.h"

namespace audio = engine::audio;

namespace
{
constexpr const char* c_winds[] = {"sound/crusade/winds1.mp3", "sound/crusade/winds2.mp3", "sound/crusade/winds3.mp3"};
constexpr const char* c_islands[] = {"sound/crusade/island2.mp3", "sound/crusade/island3.mp3",
                                     "sound/crusade/island4a.mp3", "sound/crusade/island4b.mp3"};
constexpr const char* c_cave = "sound/crusade/portal2.mp3";
constexpr float c_fadeTime = 0.7f;
constexpr float c_mostHaze = 32; // of 255

/// Where a value lies between two others, from 0 to 1.
float Part(float value, float from, float to)
{
    return std::clamp((value - from) / (to - from), 0.0f, 1.0f);
}

template <size_t Count>
const char* AnyOf(const char* const (&files)[Count])
{
    return files[RandRange(0, int(Count))];
}

float MusicVolume()
{
    return SoundHelper::GetDension()->GetMusicVolume();
}
} // namespace

void CrusadeMapSound::Start()
{
    {
        const SoundHelper::Handle sound = SoundHelper::GetDension();
        // Music that already plays goes on without starting over.
        if (sound->GetMusicFilename() != Crusade::c_music)
            sound->SetMusic(Crusade::c_music);
        m_musicId = sound->GetMusicId();
    }
    RunOceanSound();
    UpdateSoundVolumes();
}

void CrusadeMapSound::Update(const View& view)
{
    if (m_isFaded)
        return;
    UpdateWindSound(view);
    UpdateIslandSound(view);
    UpdateSoundVolumes();
}

void CrusadeMapSound::UpdateWindSound(const View& view)
{
    // Full up to 1.1 times the smallest scale, half at 1.3, gone from 1.5.
    m_windLevel = 1 - Part(view.scale, 1.1f * view.minScale, 1.5f * view.minScale);
    // The wind doesn't loop: when one has ended, the next update picks another. At level 0 it
    // isn't stopped, only made silent.
    if (m_windLevel > 0 && m_windId == audio::Invalid)
        PlaySound(m_windId, AnyOf(c_winds), false, m_windLevel);
    m_haze.setVisible(m_windLevel > 0);
    m_haze.setOpacity(uint8_t(m_windLevel * c_mostHaze));
}

void CrusadeMapSound::UpdateIslandSound(const View& view)
{
    const float distance = view.islandOffset.length();
    // Three factors: at a distance of 250 (0.5) and 0.8 of the greatest scale (0.5), an island
    // that is no cave gets 0.5 * 0.5 * 0.75, about 0.19.
    const float level = view.hasIsland ? (1 - Part(distance, 100, 400)) *
                                             Part(view.scale, 0.7f * view.maxScale, 0.9f * view.maxScale) *
                                             (view.isCave ? 0.9f : 0.75f)
                                       : 0;
    if (level == m_islandLevel)
        return;
    m_islandLevel = level;
    // The cave's number is one past the islands' files, so it never equals one of theirs. Island 6
    // gets file 2.
    const int sound = view.isCave ? int(std::size(c_islands)) : view.islandId % int(std::size(c_islands));
    // The right sound is on already, so only its side changes, by at most a half: an island 200 to
    // the left gives -0.25.
    if (m_islandId != audio::Invalid && sound == m_islandSound)
        return audio::setPan(m_islandId, std::copysign(Part(distance, 100, 300) / 2, view.islandOffset.x));
    StopSound(m_islandId);
    m_islandSound = sound;
    // Starts silent; Update sets the real volume right after.
    PlaySound(m_islandId, view.isCave ? c_cave : c_islands[sound], true, 0);
}

/// One stretch of waves after another, with pauses.
void CrusadeMapSound::RunOceanSound()
{
    constexpr const char* c_timer = "crusade_ocean_sound";
    // A waiting timer means that the chain is alive, so a second Start doesn't add another.
    if (m_map.isScheduled(c_timer))
        return;
    const Crusade::OceanSound& waves = Crusade::c_oceanSounds[RandRange(0, int(std::size(Crusade::c_oceanSounds)))];
    PlaySound(m_oceanId, waves.file, false, 0);
    UpdateSoundVolumes();
    const auto next = [this](float) {
        // In the next frame: until then this timer counts as running.
        m_map.scheduleOnce([this](float) { RunOceanSound(); }, 0, "crusade_ocean_sound_next");
    };
    m_map.scheduleOnce(next, float(waves.length + RandRange(5, 10)), c_timer);
}

void CrusadeMapSound::UpdateSoundVolumes()
{
    const auto set = [full = MusicVolume()](int id, float level) { audio::setVolume(id, full * level); };
    // Wind and island push the music back: a wind of 1 alone halves it. After the fade has begun
    // the waves follow this sum down to 0, while the music climbs to full.
    const float others = m_islandLevel + m_windLevel / 2;
    set(m_musicId, 1 - others);
    set(m_oceanId, m_isFaded ? others : 1 - others);
    set(m_islandId, m_islandLevel - m_windLevel / 2);
    set(m_windId, m_windLevel);
}

void CrusadeMapSound::RestoreSoundLevels()
{
    m_isFaded = true;
    const auto fade = [this](float progress) {
        // Only ever lowers: a level of 0.4 stays until the fade is past 0.6.
        m_islandLevel = std::min(m_islandLevel, 1 - progress);
        m_windLevel = std::min(m_windLevel, 1 - progress);
        UpdateSoundVolumes();
    };
    m_map.runAction(FuncAnimation::create(fade, c_fadeTime));
}

void CrusadeMapSound::StopSounds()
{
    for (int* id : {&m_islandId, &m_oceanId, &m_windId})
        StopSound(*id);
}

void CrusadeMapSound::PlaySound(int& id, const std::string& file, bool loop, float volume)
{
    StopSound(id); // one that was late to start may still play, and would end after this object
    id = audio::play2d(file, loop, MusicVolume() * volume);
    // The callback writes to the member itself, so the sound must be stopped before this object
    // goes, as the destructor does.
    audio::setFinishCallback(id, [&id](int, const std::string&) { id = audio::Invalid; });
}

void CrusadeMapSound::StopSound(int& id)
{
    audio::stop(id);
    id = audio::Invalid;
}
