#pragma once

#include "haxe/Simulation.h"

#include <functional>

/// The way of the simulation's answers to their listeners. From any thread: the function runs later on the engine
/// thread, for the listener that is there then, or not at all.
namespace hx::jni
{
void TellSimulationListener(std::function<void(IHaxeWrapperImpl&)> tell);
void TellBattle(std::function<void(IBattleWrapperImpl&)> tell);
/// For battle data and errors, one of which answers each configuration: a battle gets only the answer to its own.
void AnswerConfiguration(std::function<void(IBattleWrapperImpl&)> tell);
} // namespace hx::jni
