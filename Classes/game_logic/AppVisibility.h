#pragma once

#include <functional>

/// What the application object does when the engine tells that the app leaves the screen or returns to it.
namespace AppVisibility
{
/// Silences the game, notes the time and tells the listeners of SystemEvents.
void OnEnteredBackground();

/// Tells the listeners how long the app was away. The recovery is the game controller's; an empty one means that the
/// game hasn't started yet. The engine's frames run again before this.
void OnWillEnterForeground(const std::function<void()>& recover);
} // namespace AppVisibility
