#pragma once

#include "haxe/Simulation.h"

#include <functional>

/// The way of the simulation's answers to their listeners. From any thread: the function runs later on the engine
/// thread, for the listener that is there then, or not at all.
namespace hx::jni
{
void TellSimulationListener(std::function<void(IHaxeWrapperImpl&)> tell);
void TellBattle(std::function<void(IBattleWrapperImpl&)> tell);
/// Hands a battle the answer to its configuration: its data or an error. Answers to earlier battles are dropped.
void AnswerConfiguration(std::function<void(IBattleWrapperImpl&)> tell);
} // namespace hx::jni
