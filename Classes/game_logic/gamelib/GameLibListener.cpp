/*
 * Connects OnGotLibData to m_libLoaded, which GameLib::Load calls after filling the tables.
 */
#include "game_logic/gamelib/GameLibListener.h"

#include "utils/EventBus.h"

GameLibListener::GameLibListener()
    : m_libConnection(EventBus::Instance()->m_libLoaded.Connect([this](const JsonValue& root) { OnGotLibData(root); }))
{
}
