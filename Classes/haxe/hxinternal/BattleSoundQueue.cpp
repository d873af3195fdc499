#include "haxe/hxinternal/BattleSoundQueue.h"

#include <algorithm>

namespace
{
constexpr int c_length = 5;
constexpr float c_intervalMs = 101; // just above the pause that the sound helper keeps between effects
} // namespace

void BattleSoundQueue::SubmitSound(const std::string& name, int priority)
{
    const size_t at = std::ranges::find_if(m_queue, [&](const SoundItem& item) { return item.priority < priority; }) -
                      m_queue.begin();
    if (name.empty() || (at == m_queue.size() && at >= c_length))
        return;

    const std::string path = "sound/" + name;
    m_queue.insert(m_queue.begin() + at, {priority, c_length, path});
    for (size_t i = at + 1; i < m_queue.size();)
    {
        if (m_queue[i].lifetime <= int(i))
            m_queue.erase(m_queue.begin() + i);
        else
            ++i;
    }
    if (std::ranges::count(m_queue, path, &SoundItem::path) > 1)
        m_queue[at].priority = -1;
}

std::optional<std::string> BattleSoundQueue::Update(float dt)
{
    m_elapsedMs += dt * 1000;
    if (m_elapsedMs < c_intervalMs)
        return {};
    if (m_queue.empty())
    {
        m_elapsedMs = c_intervalMs; // silence doesn't pile up
        return {};
    }
    m_elapsedMs = 0; // a surplus would bring the next one too soon, and the sound helper would refuse it
    std::string path = std::move(m_queue.front().path);
    m_queue.erase(m_queue.begin());
    for (SoundItem& item : m_queue)
    {
        --item.priority;
        --item.lifetime;
    }
    return path;
}
