/*
 * Writes a line with the scene's name when it is constructed, when its transition has finished and
 * when it is destroyed.
 */
#include "game_logic/controller/SceneWatchDog.h"

#include "common/utils/Logger.h"

SceneWatchDog::SceneWatchDog(const std::string& name) : m_name(name)
{
    LoggerDoLogToCL("Scene %s constructed", m_name.c_str());
}

SceneWatchDog::~SceneWatchDog()
{
    LoggerDoLogToCL("Scene %s destroyed", m_name.c_str());
}

void SceneWatchDog::OnTransitionDidFinish()
{
    LoggerDoLogToCL("Scene %s OnTransitionDidFinish", m_name.c_str());
}
