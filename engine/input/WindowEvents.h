#pragma once

#include <functional>

namespace engine
{

class View;

/// Hands everything the window has to tell to the dispatcher, the text receiver and the director.
void pollWindowEvents(View& view);

/// Asks this before the window's closing button ends the program. An empty function asks nobody.
void setClosingCheck(std::function<bool()> mayClose);

/// Returns when there is something to poll, or after so many seconds.
void waitForWindowEvent(float seconds);

} // namespace engine
