#pragma once

#include <functional>

namespace engine
{

/// Runs a function on the engine thread, in posting order, at the end of a scheduler tick. From any thread; never
/// inside this call.
void runOnEngineThread(std::function<void()> function);

/// Runs what is waiting now; what is posted meanwhile waits for the next call. The scheduler's tick does this.
void runPostedFunctions();

} // namespace engine
