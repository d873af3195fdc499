/*
 * Holds the current text receiver and switches SDL's text input with it; a late stop from a
 * replaced receiver leaves the new one's input running.
 */
#include "engine/input/TextInput.h"

#include <SDL.h>

namespace engine::textinput
{

namespace
{
TextReceiver* s_receiver = nullptr;
}

void start(TextReceiver* receiver)
{
    s_receiver = receiver;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_StartTextInput();
}

void stop(TextReceiver* receiver)
{
    if (receiver != s_receiver)
        return;
    s_receiver = nullptr;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_StopTextInput();
}

TextReceiver* receiver()
{
    return s_receiver;
}

} // namespace engine::textinput
