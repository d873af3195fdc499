#pragma once

#include "common/utils/Signals.h"
#include "game_logic/controller/RepeatedQuestion.h"

/// Asks the server, soon after each upgrade of the castle, for what a larger one brings. Keep it as a member:
///
///     CastleQuestion m_castleGrew{[this] { RequestOffers(); }};
class CastleQuestion final
{
public:
    explicit CastleQuestion(std::function<void()> ask);

private:
    RepeatedQuestion m_question;
    ScopedConnection m_upgraded;
};
