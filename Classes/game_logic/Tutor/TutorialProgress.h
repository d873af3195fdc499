#pragma once

namespace tutor
{
/// The progress of a player who has finished the tutorial.
inline constexpr int c_lastStep = 999;

/// Whether the player is still in the tutorial, also while the server hasn't told yet.
bool Enabled();

/// Pauses the tutorial while a window of the system is up. On resuming, the step begins anew. Does nothing when there
/// is no tutorial.
void Pause();
void Resume();
} // namespace tutor
