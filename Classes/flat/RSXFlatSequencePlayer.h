#pragma once

#include "common/RSX/RSXPlayer.h"

namespace engine
{
class Action;
}

namespace RSX
{
class FlatPlayer;

/// Plays clips of one model, one after another.
class FlatSequencePlayer final : public engine::Node
{
public:
    /// Null when the model can't be read.
    static FlatSequencePlayer* Create(const std::string& modelName);
    bool InitWithModel(const std::string& modelName);

    /// The action, or null, runs on this node from the moment the clip starts.
    void AddToPlaylist(const std::string& clipName, engine::Action* action);
    /// Plays the list from its first clip, after a delay in seconds. A looped list waits as long before each round.
    void PlaySequence(Player::PlayMode mode, float delay);
    void PlayNext();

private:
    struct Entry
    {
        std::string clipName;
        engine::RefPtr<engine::Action> action;
    };

    void End();

    std::vector<Entry> m_playlist;
    size_t m_next = 0;
    float m_delay = 0;
    Player::PlayMode m_mode = Player::Once;
    engine::RefPtr<FlatPlayer> m_player;
    ScopedConnection m_finishConnection;
};
} // namespace RSX
