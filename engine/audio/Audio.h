#pragma once

#include <functional>
#include <string>
#include <vector>

/// Sounds and music, which is a looping sound. Any number plays at once. For the engine thread, where nothing else is
/// said; nothing calls back inside these calls. Without an audio device sounds last as long as they would with one.
namespace engine::audio
{

/// The id of a sound that isn't playing. Ids are never used again; calls with this or an ended one do nothing.
inline constexpr int Invalid = -1;

/// Starts a sound, volume 0 to 1. `Invalid` when the file is missing or no sound. While all is paused it waits.
int play2d(const std::string& path, bool loop = false, float volume = 1);
void stop(int id);
void setVolume(int id, float volume);
/// Places a sound between the left speaker, -1, and the right one, 1.
void setPan(int id, float pan);

/// Called when the sound has ended by itself. A stopped sound reports nothing.
void setFinishCallback(int id, std::function<void(int id, const std::string& path)> callback);

/// From any thread.
void pauseAll();
void resumeAll();

struct Playing
{
    int id;
    std::string path;
    bool loop;
    float volume;
};
/// What plays or waits now, the oldest first.
std::vector<Playing> playing();
/// The files of the last hundred sounds that were started, the oldest first.
std::vector<std::string> recentlyPlayed();

} // namespace engine::audio
