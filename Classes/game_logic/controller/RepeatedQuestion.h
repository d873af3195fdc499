#pragma once

#include "game_logic/controller/ScheduleContainer.h"

/// Asks the server for what comes next, such as a new day or season, until it knows of it. The pauses grow from seconds
/// to minutes, and while the game isn't synced nothing is asked. Keep it as a member, and say after each answer when
/// the next one is due:
///
///     RepeatedQuestion m_nextSeason{[this] { RequestSeason(); }};
///
///     m_nextSeason.AskFrom(m_season.end); // has passed when it is still the last season's
class RepeatedQuestion final
{
public:
    explicit RepeatedQuestion(std::function<void()> ask) : m_ask(std::move(ask)) {}

    /// Server time. When it has passed, the questions under way go on with their pauses.
    void AskFrom(int64_t time);
    void Stop();

private:
    void Ask();

    std::function<void()> m_ask;
    ScheduleContainer m_schedule;
    bool m_isOverdue = false;
    int64_t m_pause = 0; // seconds until the next question
};
