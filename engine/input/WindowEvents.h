#pragma once

namespace engine
{

class View;

/// Hands everything the window has to tell to the dispatcher, the text receiver and the director.
void pollWindowEvents(const View& view);

} // namespace engine
