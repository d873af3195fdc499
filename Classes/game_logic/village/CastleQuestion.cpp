#include "game_logic/village/CastleQuestion.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"

/// Not at once: the game ends the upgrade by its own clock, and the server's may be behind.
CastleQuestion::CastleQuestion(std::function<void()> ask)
    : m_question([this, ask = std::move(ask)] {
          m_question.Stop(); // one answer will do
          ask();
      }),
      m_upgraded(
          BuildingManager::GetCastleUpgradedSignal().Connect([this](int) { m_question.AskFrom(gc()->GetTime(0)); }))
{
}
