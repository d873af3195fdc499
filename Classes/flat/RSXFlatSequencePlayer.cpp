/*
 * Plays a list of clips on one child player: a timer starts the first, and the player's finish
 * signal calls PlayNext() for each that follows, until End() repeats the list, removes the node or
 * does nothing.
 */
#include "flat/RSXFlatSequencePlayer.h"

#include "common/utils/Assert.h"
#include "engine/action/Actions.h"
#include "flat/RSXFlatPlayer.h"

namespace
{
constexpr const char* c_timer = "PlaySequence";
}

namespace RSX
{
FlatSequencePlayer* FlatSequencePlayer::Create(const std::string& modelName)
{
    return engine::makeWith<FlatSequencePlayer>(
        [&](FlatSequencePlayer& player) { return player.InitWithModel(modelName); });
}

bool FlatSequencePlayer::InitWithModel(const std::string& modelName)
{
    // A later call keeps the player and its signal connection; a second connection would skip
    // clips.
    if (m_player)
        return m_player->InitWithModel(modelName);
    m_player = FlatPlayer::Create(modelName);
    if (!m_player)
        return false;
    addChild(m_player.get());
    m_finishConnection = m_player->GetFinishAnimationSignal().Connect([this] { PlayNext(); });
    return true;
}

void FlatSequencePlayer::AddToPlaylist(const std::string& clipName, engine::Action* action)
{
    m_playlist.push_back({clipName, action});
}

void FlatSequencePlayer::PlaySequence(Player::PlayMode mode, float delay)
{
    m_next = 0;
    m_delay = delay;
    m_mode = mode;
    unschedule(c_timer); // one that waits would keep its own delay
    scheduleOnce([this](float) { PlayNext(); }, delay, c_timer);
}

void FlatSequencePlayer::PlayNext()
{
    while (m_next < m_playlist.size())
    {
        // Copied, and the index moved on, before playing, since that can run code that changes the
        // list.
        const Entry entry = m_playlist[m_next++];
        if (!QX_ASSERT(m_player->PlayAnimation(entry.clipName, Player::Once, 0), "anim failed %s",
                       entry.clipName.c_str()))
            continue;
        if (entry.action)
            runAction(entry.action.get());
        return;
    }
    End();
}

void FlatSequencePlayer::End()
{
    // The new round goes through the timer, so a looped list with nothing playable doesn't recurse
    // endlessly.
    if (m_mode == Player::Looped)
        PlaySequence(m_mode, m_delay);
    else if (m_mode == Player::OnceThenRemove)
        runAction(engine::RemoveSelf::create());
}
} // namespace RSX
