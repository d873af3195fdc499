#pragma once

namespace engine
{

class View;

/// Hands everything the window has to tell to the dispatcher, the text receiver and the director.
void pollWindowEvents(View& view);

/// Returns when there is something to poll, or after so many seconds.
void waitForWindowEvent(float seconds);

} // namespace engine
