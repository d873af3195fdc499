#pragma once

#include <optional>
#include <string>
#include <vector>

/// The sounds that wait for their turn. Those that are pushed too far back, or have waited too long, never get it.
class BattleSoundQueue
{
public:
    /// Puts a sound into the queue. One that waits there already is hardly heard twice.
    void SubmitSound(const std::string& name, int priority);
    /// The file whose turn has come in this frame.
    std::optional<std::string> Update(float dt);

private:
    struct SoundItem
    {
        int priority;
        int lifetime; // how far back it may stand
        std::string path;
    };

    std::vector<SoundItem> m_queue;
    float m_elapsedMs = 0;
};
