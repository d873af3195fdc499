#pragma once

#include <functional>
#include <string>

/// Sounds and music. From any thread; nothing calls back inside these calls.
namespace engine::audio
{

/// The id of a sound that isn't playing. Ids are never used again; calls with this or an ended one do nothing.
inline constexpr int Invalid = -1;

/// Starts a sound, volume 0 to 1. `Invalid` when the file is missing or no sound. While all is paused it waits.
int play2d(const std::string& path, bool loop = false, float volume = 1);
void stop(int id);
void setVolume(int id, float volume);

/// Called on the engine thread when the sound ends by itself. A stopped sound reports nothing.
void setFinishCallback(int id, std::function<void(int id, const std::string& path)> callback);

void pauseAll();
void resumeAll();

} // namespace engine::audio
