/*
 * Plans one question for a moment of server time and, once that has come, repeats it with growing
 * pauses until AskFrom names a later time or Stop is called.
 */
#include "game_logic/controller/RepeatedQuestion.h"

#include "game_logic/controller/GameController.h"

#include <algorithm>

namespace
{
// Seconds
constexpr int64_t c_firstPause = 5;
constexpr int64_t c_longestPause = 300;
constexpr int c_syncPause = 1;
} // namespace

void RepeatedQuestion::AskFrom(int64_t time)
{
    const int64_t now = gc()->GetTime(0);
    const bool isOverdue = time <= now;
    if (isOverdue && m_isOverdue)
        return;
    m_isOverdue = isOverdue;
    m_pause = c_firstPause;
    m_schedule.Schedule([this] { Ask(); }, isOverdue ? now + c_firstPause : time);
}

void RepeatedQuestion::Stop()
{
    m_schedule.Unschedule();
    m_isOverdue = false;
}

/// An answer that never comes needs no care: the next question is planned already.
void RepeatedQuestion::Ask()
{
    m_isOverdue = true;
    if (!gc()->IsSynced())
        return m_schedule.Schedule([this] { Ask(); }, gc()->GetTime(c_syncPause));
    // Planned before the call, so that an AskFrom or Stop from within m_ask has the last word.
    m_schedule.Schedule([this] { Ask(); }, gc()->GetTime(int(m_pause)));
    // Unanswered, the pauses run 5, 10, 20, 40, 80, 160 and then 300 seconds.
    m_pause = std::min(2 * m_pause, c_longestPause);
    m_ask();
}
