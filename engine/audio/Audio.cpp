/*
 * Plays sound files through SDL_mixer and keeps its own count of when each one ends. `play` takes
 * a decoded sound from the cache, decodes a short file at once, or leaves a long one to a thread
 * whose result returns by `runOnEngineThread`. `start` then gives the sound a mixer channel,
 * `update` counts down its time and `finish` drops it and calls its callback. `m_mutex` guards the
 * sounds and the pause, which may come from other threads; the cache and the history are read
 * without it and belong to the engine thread.
 */
#include "engine/audio/Audio.h"

#include "engine/base/FunctionQueue.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include <SDL.h>
#include <SDL_mixer.h>

namespace engine::audio
{

namespace
{

constexpr int Frequency = 44100;
constexpr int Channels = 2;
// Turns the size of a decoded chunk into its length: 44100 * 2 * 2 = 176400 bytes a second, so
// 352800 bytes last 2 seconds.
constexpr double BytesPerSecond = Frequency * Channels * sizeof(Sint16);
constexpr int None = -1;                  // no mixer channel yet
constexpr size_t LongFile = 512 * 1024;   // bytes; decoding more would be felt as a pause
// 67108864 bytes, enough for about 380 seconds.
constexpr size_t LargestCache = 64 << 20; // bytes of decoded sound
constexpr size_t LongestHistory = 100;

using Chunk = std::shared_ptr<Mix_Chunk>;

// Lives from `play` until it is stopped or finished. Without a chunk it is still being decoded,
// with a chunk but no channel it waits for the end of a pause, and with both it has been started.
// Sharing the chunk keeps the samples alive when the cache drops them.
struct Sound
{
    // As the caller gave it, not the full path, since callbacks and lists hand it back.
    std::string path;
    bool loop;
    float volume;
    Chunk chunk; // none while a long file is still decoded
    float pan = 0;
    int channel = None;
    double left = 0;    // seconds to its end
    bool ended = false; // and not reported yet
    std::function<void(int, const std::string&)> onFinish = {};
};

/// The end of a sound is counted in frame time, with and without a device: so both behave alike, and tests crank it.
class Player
{
public:
    static Player& instance()
    {
        // Never destroyed, so a detached decoding thread that is still running at exit doesn't
        // meet a dead player.
        static Player& player = *new Player;
        return player;
    }

    int play(const std::string& path, bool loop, float volume);
    void stop(int id);
    void setVolume(int id, float volume);
    void setPan(int id, float pan);
    void setFinishCallback(int id, std::function<void(int, const std::string&)> callback);
    void setPaused(bool paused);
    std::vector<Playing> playing();
    std::vector<std::string> recentlyPlayed();

    void update(float dt);

private:
    bool open();
    Chunk cached(const std::string& file);
    void remember(const std::string& file, const Chunk& chunk);
    void decodeAside(int id, const std::string& file, const Data& data);
    void onDecoded(int id, const std::string& file, const Chunk& chunk);
    void start(Sound& sound);
    int freeChannel();
    void finish(int id);

    std::mutex m_mutex; // pausing comes from other threads
    std::map<int, Sound> m_sounds;
    std::deque<std::pair<std::string, Chunk>> m_cache; // the last used one at the end
    std::deque<std::string> m_history;
    // Counts up and is never set back, so a late result for an old id can't hit a newer sound.
    int m_lastId = 0;
    bool m_paused = false;
    bool m_opened = false;
    bool m_works = false;
};

/// The far side grows quieter, the near one keeps its volume.
void pan(const Sound& sound)
{
    // Example: pan 0.5 leaves the left side at 127 and the right at 255, where 1.5 is cut to 1.
    const auto side = [](float away) { return Uint8(255 * std::min(1 - away, 1.0f)); };
    if (sound.channel != None)
        Mix_SetPanning(sound.channel, side(sound.pan), side(-sound.pan));
}

float clamped(float volume)
{
    // Written so that NaN fails the comparison and becomes 0.
    return volume > 0 ? std::min(volume, 1.0f) : 0;
}

/// Null when the bytes are no sound. The kind of file is told by its content, whatever its name says.
Chunk decode(const std::string& file, const Data& data)
{
    // SDL reads straight from the bytes of `data`, which must therefore outlive this call. The 1
    // makes the mixer close the stream, also on failure.
    Mix_Chunk* chunk = Mix_LoadWAV_RW(SDL_RWFromConstMem(data.bytes(), int(data.size())), 1);
    if (chunk)
        return {chunk, Mix_FreeChunk};
    logError("Can't play \"%s\": %s", file.c_str(), Mix_GetError());
    return nullptr;
}

bool openDevice()
{
    constexpr int SamplesAtOnce = 1024;
    Mix_Init(MIX_INIT_MP3 | MIX_INIT_OGG);
    if (Mix_OpenAudio(Frequency, MIX_DEFAULT_FORMAT, Channels, SamplesAtOnce) == 0)
        return true;

    logInfo("No sound: %s", Mix_GetError());
    // The dummy driver plays into nothing, so without a device decoding and channels still work
    // and the rest needs no special case.
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    return Mix_OpenAudio(Frequency, MIX_DEFAULT_FORMAT, Channels, SamplesAtOnce) == 0;
}

/// With the first sound, not before: the first to come here may be another thread that pauses.
bool Player::open()
{
    if (!m_opened)
    {
        // Set before the attempt, so that a failure is remembered and not tried again with every
        // sound.
        m_opened = true;
        m_works = openDevice();
        Scheduler::instance().scheduleUpdate(this, 0, false);
    }
    return m_works;
}

// Returns `Invalid` when the file can't be read, a short one can't be decoded or no device opens.
// A long file gets its id before it is decoded, so a failure there shows only as an early finish.
int Player::play(const std::string& path, bool loop, float volume)
{
    const std::string file = files::fullPath(path);
    Chunk chunk = cached(file);
    Data data;
    if (!chunk)
    {
        data = files::readData(path);
        // The device must be open before anything is decoded, as the mixer converts to its format.
        // Reading comes first, so a missing file doesn't open it.
        if (!data.bytes() || !open())
            return Invalid;
        // Compares the size of the file as stored, not of the decoded sound.
        if (data.size() < LongFile)
        {
            chunk = decode(path, data);
            if (!chunk)
                return Invalid;
            remember(file, chunk);
        }
    }

    // Taken only now, so that a thread that wants to pause needn't wait for reading and decoding.
    std::lock_guard lock(m_mutex);
    const int id = ++m_lastId;
    Sound& sound = m_sounds.emplace(id, Sound{path, loop, clamped(volume), chunk}).first->second;
    m_history.push_back(path);
    if (m_history.size() > LongestHistory)
        m_history.pop_front();

    if (chunk)
        start(sound);
    else
        decodeAside(id, file, data);
    return id;
}

Chunk Player::cached(const std::string& file)
{
    const auto found =
        std::find_if(m_cache.begin(), m_cache.end(), [&](const auto& entry) { return entry.first == file; });
    if (found == m_cache.end())
        return nullptr;
    // Moves the entry to the end and keeps the others in order: with a found, a b c becomes b c a.
    // The front is thus the one unused for longest.
    std::rotate(found, found + 1, m_cache.end());
    return m_cache.back().second;
}

void Player::remember(const std::string& file, const Chunk& chunk)
{
    m_cache.emplace_back(file, chunk);
    size_t size = 0;
    for (const auto& entry : m_cache)
        size += entry.second->alen;
    // The newest entry stays even if it alone is over the limit. Sounds that still play a dropped
    // chunk hold it themselves.
    while (size > LargestCache && m_cache.size() > 1)
    {
        size -= m_cache.front().second->alen;
        m_cache.pop_front();
    }
}

void Player::decodeAside(int id, const std::string& file, const Data& data)
{
    std::thread([this, id, file, data] {
        // The capture is evaluated here, so `decode` runs on this thread; only `onDecoded` goes to
        // the engine thread.
        runOnEngineThread([this, id, file, chunk = decode(file, data)] { onDecoded(id, file, chunk); });
        SDL_TLSCleanup(); // which only threads of its own making get by themselves
    }).detach();
}

void Player::onDecoded(int id, const std::string& file, const Chunk& chunk)
{
    // Kept even when the sound has been stopped meanwhile, so the next `play` of the file starts
    // at once.
    if (chunk)
        remember(file, chunk);

    std::unique_lock lock(m_mutex);
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    if (chunk)
    {
        found->second.chunk = chunk;
        start(found->second);
        return;
    }
    // `finish` takes the same mutex, which can't be locked twice by one thread. Going through it
    // calls the callback, so a caller that waits for the end isn't left waiting.
    lock.unlock();
    finish(id);
}

// The caller must hold `m_mutex`, and the sound must have its chunk. During a pause only the
// length is worked out; `setPaused` calls again afterwards.
void Player::start(Sound& sound)
{
    if (sound.left <= 0)
        sound.left = sound.chunk->alen / BytesPerSecond;
    if (m_paused)
        return;

    sound.channel = freeChannel();
    // A channel keeps the volume of its last sound, so the new one is set before playing.
    Mix_Volume(sound.channel, int(sound.volume * MIX_MAX_VOLUME));
    Mix_PlayChannel(sound.channel, sound.chunk.get(), sound.loop ? -1 : 0);
    pan(sound); // each start forgets it
}

int Player::freeChannel()
{
    const int count = Mix_AllocateChannels(-1);
    for (int channel = 0; channel < count; ++channel)
    {
        // A sound owns its channel until it is erased, even if the mixer has run out of samples a
        // little earlier. Otherwise a `stop` for the old sound would silence the new one.
        const bool isOurs = std::any_of(m_sounds.begin(), m_sounds.end(),
                                        [channel](const auto& entry) { return entry.second.channel == channel; });
        if (!isOurs && !Mix_Playing(channel))
            return channel;
    }
    // Channels count from 0, so the old count is the number of the first new one: 8 grow to 16,
    // and 8 is free.
    Mix_AllocateChannels(count * 2);
    return count;
}

void Player::stop(int id)
{
    std::function<void(int, const std::string&)> last; // what it holds may come back here when it dies
    // Declared after `last` and so released before it is destroyed; a destructor that calls in
    // here finds the mutex free.
    std::lock_guard lock(m_mutex);
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    if (found->second.channel != None)
        Mix_HaltChannel(found->second.channel);
    // Taken out but not called: a stopped sound doesn't report an end.
    last = std::move(found->second.onFinish);
    m_sounds.erase(found);
}

void Player::setVolume(int id, float volume)
{
    std::lock_guard lock(m_mutex);
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    found->second.volume = clamped(volume);
    if (found->second.channel != None)
        Mix_Volume(found->second.channel, int(found->second.volume * MIX_MAX_VOLUME));
}

void Player::setPan(int id, float value)
{
    std::lock_guard lock(m_mutex);
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    found->second.pan = std::clamp(value, -1.0f, 1.0f);
    pan(found->second);
}

void Player::setFinishCallback(int id, std::function<void(int, const std::string&)> callback)
{
    std::lock_guard lock(m_mutex);
    const auto found = m_sounds.find(id);
    // The swap leaves the old callback in the parameter, which dies only after the lock is
    // released.
    if (found != m_sounds.end())
        found->second.onFinish.swap(callback);
}

void Player::setPaused(bool paused)
{
    std::lock_guard lock(m_mutex);
    // Pauses aren't counted; one resume ends any number of them.
    if (m_paused == paused)
        return;

    m_paused = paused;
    paused ? Mix_Pause(-1) : Mix_Resume(-1);
    // The mixer resumes the sounds that have a channel. Those that were played or decoded during
    // the pause have none yet and start here.
    for (auto& [id, sound] : m_sounds)
        if (!paused && sound.chunk && sound.channel == None)
            start(sound);
}

void Player::update(float dt)
{
    std::lock_guard lock(m_mutex);
    if (m_paused)
        return;

    // Summed frame times carry rounding errors, which could otherwise put off the end by a whole
    // frame.
    constexpr double Tolerance = 1e-5;
    for (auto& [id, sound] : m_sounds)
    {
        if (sound.loop || !sound.chunk || sound.ended)
            continue;
        sound.left -= dt;
        if (sound.left > Tolerance)
            continue;
        // The queued `finish` may run after the next frame's `update`, which must not queue a
        // second one.
        sound.ended = true;
        // Not called directly, because it erases from the map this loop walks through and takes
        // the mutex held here.
        runOnEngineThread([this, id = id] { finish(id); });
    }
}

/// Does nothing when the sound was stopped after its end: whoever stopped it has moved on.
void Player::finish(int id)
{
    std::unique_lock lock(m_mutex);
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end())
        return;
    // Moved out and erased before the callback runs without the lock, so the callback may play or
    // stop sounds and no longer finds this one in the list.
    const Sound sound = std::move(found->second);
    m_sounds.erase(found);
    lock.unlock();

    if (sound.onFinish)
        sound.onFinish(id, sound.path);
}

std::vector<Playing> Player::playing()
{
    std::lock_guard lock(m_mutex);
    std::vector<Playing> result;
    // Includes sounds that are still being decoded or wait for the end of a pause.
    for (const auto& [id, sound] : m_sounds)
        result.push_back({id, sound.path, sound.loop, sound.volume});
    return result;
}

// Oldest first, at most 100, with a path repeated for each time it was played.
std::vector<std::string> Player::recentlyPlayed()
{
    return {m_history.begin(), m_history.end()};
}

} // namespace

int play2d(const std::string& path, bool loop, float volume)
{
    return Player::instance().play(path, loop, volume);
}

void stop(int id)
{
    Player::instance().stop(id);
}

void setVolume(int id, float volume)
{
    Player::instance().setVolume(id, volume);
}

void setPan(int id, float pan)
{
    Player::instance().setPan(id, pan);
}

void setFinishCallback(int id, std::function<void(int, const std::string&)> callback)
{
    Player::instance().setFinishCallback(id, std::move(callback));
}

// Holds back later sounds as well: one played during the pause gets its id at once but is heard
// only after `resumeAll`.
void pauseAll()
{
    Player::instance().setPaused(true);
}

void resumeAll()
{
    Player::instance().setPaused(false);
}

std::vector<Playing> playing()
{
    return Player::instance().playing();
}

std::vector<std::string> recentlyPlayed()
{
    return Player::instance().recentlyPlayed();
}

} // namespace engine::audio
