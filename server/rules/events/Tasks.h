#pragma once

#include <cstdint>
#include <string_view>

#include "server/calls/Calls.h"
#include "server/rules/Training.h"

namespace server
{

/// Counts something that has happened for the tasks about it. Event names and ids are those of the game data. Tasks
/// that the game counts by itself are left alone.
void Count(Turn& turn, std::string_view event, int64_t id, int64_t amount);

/// Counts a value, as a level, for tasks about the highest one ever reached.
void CountHighest(Turn& turn, std::string_view event, int64_t id, int64_t value);

/// The units that a training has finished.
void CountTrained(Turn& turn, const Training& training);

/// Sets a task's progress; battle pass points come with the step that finishes it.
void SetTaskProgress(Turn& turn, int taskId, int64_t progress);

} // namespace server
