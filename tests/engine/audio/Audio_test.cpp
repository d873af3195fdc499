/*
 * Checks playing, ending, pausing and stopping of sounds in scheduler time, not real time. Sounds
 * started through play get a callback that adds the file's name to m_log when they end, and frames
 * pushes the time on. What m_log holds after a number of frames tells which sounds came to their
 * end and in what order.
 */
#include "engine/audio/Audio.h"
#include "engine/base/Scheduler.h"
#include "support/Complaints.h"
#include "support/Pump.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <thread>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

/// A wave file of silence.
std::string wave(double seconds)
{
    const auto number = [](uint32_t value, int bytes) {
        return std::string(reinterpret_cast<char*>(&value), size_t(bytes));
    };
    constexpr uint32_t Rate = 44100;
    const std::string samples(size_t(seconds * Rate) * 2, '\0');
    // 36 is the 44 byte header less the 8 bytes that RIFF doesn't count. One second gives 44100
    // samples of two bytes, so the data size is 88200 and the RIFF size 88236.
    return "RIFF" + number(uint32_t(36 + samples.size()), 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
           number(1, 2) + number(Rate, 4) + number(Rate * 2, 4) + number(2, 2) + number(16, 2) + "data" +
           number(uint32_t(samples.size()), 4) + samples;
}

class AudioTest : public testing::Test
{
protected:
    int play(const std::string& path, bool loop = false)
    {
        const int id = audio::play2d(path, loop);
        audio::setFinishCallback(
            id, [this, name = path.substr(path.rfind('/') + 1)](int, const std::string&) { m_log.push_back(name); });
        return id;
    }

    void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Scheduler::instance().tick(0.1f);
    }

    TemporaryFolder m_folder;
    // Written while the fixture is built, so m_folder has to be declared above these two.
    std::string m_short = m_folder.write("short.mp3", wave(0.3));
    std::string m_long = m_folder.write("long.wav", wave(1));
    std::vector<std::string> m_log;
};

} // namespace

TEST_F(AudioTest, SoundsReportTheirEndUnlessStopped)
{
    const int first = play(m_short);
    const int music = play(m_long, true);
    const int stopped = play(m_short);
    EXPECT_TRUE(first != music && music != stopped && first != audio::Invalid);
    audio::setVolume(music, 7);
    audio::setVolume(first, -1);
    audio::stop(stopped);
    frames(2);
    EXPECT_THAT(m_log, ElementsAre());
    EXPECT_EQ(audio::playing().size(), 2u);
    // Makes 3.2 seconds in all: the short sound is over, and the loop has passed its end three
    // times without a report.
    frames(30);
    EXPECT_THAT(m_log, ElementsAre("short.mp3"));

    ASSERT_EQ(audio::playing().size(), 1u);
    EXPECT_EQ(audio::playing()[0].volume, 1);
    for (const int id : {first, stopped, audio::Invalid, music, music})
        audio::stop(id);
    EXPECT_TRUE(audio::playing().empty());
    EXPECT_EQ(audio::recentlyPlayed().back(), m_short);
}

TEST_F(AudioTest, PausedSoundsWaitAndSoDoNewOnes)
{
    play(m_short);
    frames(1);
    std::thread(audio::pauseAll).join();
    play(m_long);
    frames(20);
    EXPECT_THAT(m_log, ElementsAre());
    std::thread(audio::resumeAll).join();
    // The short sound had 0.1 of its 0.3 seconds before the pause and ends here. The long one
    // starts to count only now, so it needs these 2 frames and the next 8 for its second.
    frames(2);
    EXPECT_THAT(m_log, ElementsAre("short.mp3"));
    frames(8);
    EXPECT_THAT(m_log, ElementsAre("short.mp3", "long.wav"));
}

TEST_F(AudioTest, AStopBetweenTheEndAndItsReportSilencesIt)
{
    const int id = play(m_short);
    // Fires in the third frame, at 0.3 seconds, just when the sound runs out; the stop has to win
    // over the report.
    Scheduler::instance().schedule([id](float) { audio::stop(id); }, this, 0.3f, 0, 0, false, "stop");
    frames(5);
    EXPECT_THAT(m_log, ElementsAre());
}

TEST_F(AudioTest, WhatIsNoSoundIsNotPlayed)
{
    ExpectComplaint("none.mp3");
    ExpectComplaint("Can't play");
    struct Case
    {
        std::string path;
        const char* fault;
    };
    const Case cases[] = {{"sound/none.mp3", "sound/none.mp3\": missing"},
                          {m_folder.write("text.mp3", "no sound at all"), "text.mp3"},
                          {m_folder.write("empty.mp3", ""), "empty.mp3"}};
    for (const Case& c : cases)
    {
        testing::internal::CaptureStderr();
        EXPECT_EQ(audio::play2d(c.path), audio::Invalid);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(c.fault));
    }
}

TEST_F(AudioTest, LongFilesAreDecodedAside)
{
    ExpectComplaint("damaged.wav");
    const std::string path = m_folder.write("music.wav", wave(20));
    const int id = play(path);
    EXPECT_NE(id, audio::Invalid);
    // A broken file of this size gets a valid id at first, since its fault shows only in decoding.
    // It is then reported like an end.
    const int damaged = play(m_folder.write("damaged.wav", std::string(1 << 20, 'x')));
    EXPECT_NE(damaged, audio::Invalid);
    // The decoder has a thread of its own, so this is the one test here that waits for real.
    PumpUntil([] { Scheduler::instance().tick(0); }, [&] { return !m_log.empty(); });
    // Ticks of 0 seconds move no sound forward, so the 20 second music can't have put its name
    // here.
    EXPECT_THAT(m_log, ElementsAre("damaged.wav"));
    audio::stop(id);
}

TEST_F(AudioTest, AnyNumberAtOnce)
{
    for (int i = 0; i < 100; ++i)
        EXPECT_NE(play(m_short), audio::Invalid);
    EXPECT_EQ(audio::playing().size(), 100u);
    frames(5);
    EXPECT_EQ(m_log.size(), 100u);
}
