/*
 * Drives the sound helper against a stopped clock and reads back from the audio engine what plays
 * and how loud. The helper is one shared object whose volumes, effects and music last from test to
 * test, so the fixture stops the sounds and restores the effects volume after each one.
 */
#include "common/utils/SoundHelper.h"

#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/base/Scheduler.h"
#include "tests/support/Complaints.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace audio = engine::audio;

namespace
{
constexpr const char* c_click = "sound/ClickMetall.mp3";

class Sounds : public testing::Test
{
protected:
    // From here on time moves just by the steps a test asks for.
    Sounds() { engine::clock::stopAt(1'700'000'000'000'000); }
    ~Sounds() override
    {
        SoundHelper::GetDension()->StopAllEffects();
        SoundHelper::GetDension()->SetEffectsVolume(1);
        SoundHelper::GetDension()->StopMusic();
        engine::clock::use({});
    }

    static bool Plays(bool force = false)
    {
        return SoundHelper::GetDension()->PlaySound(c_click, false, 1, force) != audio::Invalid;
    }

    // Gives -1, which is no volume, when the id doesn't play any more.
    static float VolumeOf(int id)
    {
        const auto playing = audio::playing();
        const auto found = std::ranges::find(playing, id, &audio::Playing::id);
        return found != playing.end() ? found->volume : -1;
    }
};
} // namespace

TEST_F(Sounds, EffectsKeepADistanceUnlessForced)
{
    EXPECT_TRUE(Plays());
    engine::clock::advance(0.05);
    EXPECT_FALSE(Plays());
    EXPECT_TRUE(Plays(true));
    engine::clock::advance(0.05);
    // A forced sound played 0.05 s ago, a gap that was refused above. It passes now because the
    // distance counts from the last unforced one, 0.1 s ago.
    EXPECT_TRUE(Plays());
    engine::clock::advance(-3600); // the player set the clock back
    // A gap of minus an hour must not silence effects until the clock has caught up.
    EXPECT_TRUE(Plays());
}

TEST_F(Sounds, VolumesReachWhatPlays)
{
    const int id = SoundHelper::GetDension()->PlaySoundForce(c_click, true, 0.5f);
    EXPECT_EQ(VolumeOf(id), 0.5f);
    SoundHelper::GetDension()->SetEffectsVolume(0.25f);
    // The new volume replaces the sound's own 0.5; it isn't multiplied to 0.125.
    EXPECT_EQ(VolumeOf(id), 0.25f);
    // An id that doesn't play is ignored.
    SoundHelper::GetDension()->StopSound(id + 100);
    SoundHelper::GetDension()->StopSound(id);
    EXPECT_EQ(VolumeOf(id), -1);
    SoundHelper::GetDension()->SetEffectsVolume(0.1f);
    // At a volume as low as 0.1 even a forced effect isn't started.
    EXPECT_FALSE(Plays(true));
}

TEST_F(Sounds, OneMusicTrackThatMutesAndRestarts)
{
    ExpectComplaint("none.mp3");
    SoundHelper::GetDension()->SetMusicVolume(0.75f);
    SoundHelper::GetDension()->SetMusic(c_click);
    const int first = SoundHelper::GetDension()->GetMusicId();
    SoundHelper::GetDension()->MuteMusic();
    EXPECT_EQ(VolumeOf(first), 0);
    SoundHelper::GetDension()->UnmuteMusic();
    EXPECT_EQ(VolumeOf(first), 0.75f);

    // Setting the same track again starts it anew under another id and ends the old one.
    SoundHelper::GetDension()->SetMusic(c_click);
    const int second = SoundHelper::GetDension()->GetMusicId();
    EXPECT_NE(second, first);
    EXPECT_EQ(VolumeOf(first), -1);
    EXPECT_EQ(SoundHelper::GetDension()->GetMusicFilename(), c_click);
    SoundHelper::GetDension()->SetMusic("none.mp3");
    EXPECT_EQ(SoundHelper::GetDension()->GetMusicId(), audio::Invalid);
}

TEST_F(Sounds, EffectsOfAPauseAreMissed)
{
    SoundHelper::GetDension()->PauseAll();
    EXPECT_FALSE(Plays(true));
    // Unlike the single effect above, a looping one started in the pause is kept and heard after
    // it.
    const int looping = SoundHelper::GetDension()->PlaySoundForce(c_click, true);
    SoundHelper::GetDension()->ResumeAll();
    EXPECT_EQ(VolumeOf(looping), 1);
    EXPECT_TRUE(Plays(true));
}

TEST_F(Sounds, EndedEffectsAreForgotten)
{
    utils::sound::PlayClickSound();
    ASSERT_EQ(audio::recentlyPlayed().back(), c_click);
    const int id = audio::playing().back().id;
    // At most 600 * 0.1 = 60 s, so an effect that never ends fails the test instead of hanging it.
    for (int i = 0; i < 600 && VolumeOf(id) >= 0; ++i)
    {
        engine::clock::advance(0.1);
        engine::Scheduler::instance().tick(0.1f);
    }
    EXPECT_EQ(VolumeOf(id), -1);
    engine::Scheduler::instance().tick(0.1f); // the report
    SoundHelper::GetDension()->StopAllEffects();
}
