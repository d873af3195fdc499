#include "engine/input/WindowEvents.h"

#include "engine/input/Listener.h"
#include "engine/input/TextInput.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

#include <algorithm>
#include <climits>
#include <set>
#include <utility>

#include <SDL.h>

namespace engine
{

namespace
{

constexpr int MouseFinger = 0;
std::function<bool()> s_mayClose;

/// The fingers on a touch screen. Under X11 each comes a second time, as a press of the mouse.
struct TouchScreen
{
    std::set<SDL_FingerID> down;
    bool wasTouched = false; // in this frame

    bool isInUse() const { return wasTouched || !down.empty() || SDL_HasEvent(SDL_FINGERDOWN); }
};
TouchScreen s_touchScreen;

/// Nobody hears of a finger that comes down on the black bars beside the picture; one that leaves it stays at its edge.
void tellOfFinger(uint32_t event, int finger, const Vec2& location, const View& view)
{
    constexpr float Tolerance = 0.5f; // points, as the picture seldom begins at a whole pixel
    const Size frame = view.frameSize();
    const Vec2 place(std::clamp(location.x, 0.0f, frame.width), std::clamp(location.y, 0.0f, frame.height));
    TouchDispatcher& dispatcher = TouchDispatcher::instance();
    if (event == SDL_MOUSEMOTION || event == SDL_FINGERMOTION)
        dispatcher.fingerMoved(finger, place);
    else if (event == SDL_MOUSEBUTTONUP || event == SDL_FINGERUP)
        dispatcher.fingerUp(finger, place);
    else if (place.distance(location) < Tolerance)
        dispatcher.fingerDown(finger, place);
}

void onMouse(const SDL_Event& event, const View& view)
{
    if (event.type == SDL_MOUSEMOTION)
    {
        if (event.motion.which != SDL_TOUCH_MOUSEID && (event.motion.state & SDL_BUTTON_LMASK))
            tellOfFinger(event.type, MouseFinger, view.toFrame(float(event.motion.x), float(event.motion.y)), view);
        return;
    }

    if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT)
        return;
    if (event.type == SDL_MOUSEBUTTONDOWN && s_touchScreen.isInUse())
        return;
    tellOfFinger(event.type, MouseFinger, view.toFrame(float(event.button.x), float(event.button.y)), view);
}

void onFinger(const SDL_TouchFingerEvent& event, const View& view)
{
    s_touchScreen.wasTouched = true;
    if (event.type == SDL_FINGERDOWN)
        s_touchScreen.down.insert(event.fingerId);
    else if (event.type == SDL_FINGERUP)
        s_touchScreen.down.erase(event.fingerId);

    const Rect& picture = view.picture(); // the window reaches as far on its other side
    const Vec2 location =
        view.toFrame(event.x * (picture.width + 2 * picture.x), event.y * (picture.height + 2 * picture.y));
    tellOfFinger(event.type, MouseFinger + 1 + int(event.fingerId), location, view);
}

/// Several lines become one.
void paste(TextReceiver& receiver)
{
    char* copied = SDL_GetClipboardText();
    std::string text = copied ? copied : "";
    SDL_free(copied);
    text.erase(text.find_last_not_of("\r\n") + 1);
    std::replace(text.begin(), text.end(), '\n', ' ');
    receiver.insertText(text);
}

void onKeyDown(const SDL_Keysym& key)
{
    TextReceiver* receiver = textinput::receiver();
    if (!receiver)
        return;
    switch (key.sym)
    {
    case SDLK_BACKSPACE:
        receiver->deleteBackward();
        break;
    case SDLK_DELETE:
        if (receiver->moveCaret(1))
            receiver->deleteBackward();
        break;
    case SDLK_LEFT:
        receiver->moveCaret(-1);
        break;
    case SDLK_RIGHT:
        receiver->moveCaret(1);
        break;
    case SDLK_HOME:
        receiver->moveCaret(INT_MIN);
        break;
    case SDLK_END:
        receiver->moveCaret(INT_MAX);
        break;
    case SDLK_v:
        if (key.mod & KMOD_CTRL)
            paste(*receiver);
        break;
    default:
        break;
    }
}

void onKeyUp(SDL_Keycode key, View& view)
{
    if (key == SDLK_F11)
        view.toggleFullScreen();
    const bool isBack = key == SDLK_ESCAPE || key == SDLK_AC_BACK;
    const bool isReturn = key == SDLK_RETURN || key == SDLK_KP_ENTER;
    if (TextReceiver* receiver = textinput::receiver())
    {
        if (isReturn)
            receiver->confirmText();
        else if (isBack)
            receiver->finishText();
    }
    else if (isBack)
    {
        TouchDispatcher::instance().keyReleased(Keys::Back);
    }
}

void onWindow(uint8_t event, View& view)
{
    static bool isMinimized = false; // a maximised window that is made smaller is "restored" too
    if (event == SDL_WINDOWEVENT_SIZE_CHANGED)
        view.onWindowResized();
    // Who has taken the focus may hear of their end instead.
    if (event == SDL_WINDOWEVENT_FOCUS_LOST && !std::exchange(s_touchScreen.down, {}).empty())
        TouchDispatcher::instance().cancelAll();
    if (event == SDL_WINDOWEVENT_MINIMIZED && !std::exchange(isMinimized, true))
        Director::instance().enterBackground();
    else if (event == SDL_WINDOWEVENT_RESTORED && std::exchange(isMinimized, false))
        Director::instance().enterForeground();
}

} // namespace

void pollWindowEvents(View& view)
{
    if (!view.hasSurface())
        return;

    s_touchScreen.wasTouched = false;
    SDL_Event event;
    while (SDL_PollEvent(&event))
    {
        switch (event.type)
        {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_MOUSEMOTION:
            onMouse(event, view);
            break;
        case SDL_MOUSEWHEEL:
            TouchDispatcher::instance().wheelTurned(view.toFrame(float(event.wheel.mouseX), float(event.wheel.mouseY)),
                                                    event.wheel.preciseY);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            onFinger(event.tfinger, view);
            break;
        case SDL_KEYDOWN:
            onKeyDown(event.key.keysym);
            break;
        case SDL_KEYUP:
            onKeyUp(event.key.keysym.sym, view);
            break;
        case SDL_TEXTINPUT:
            if (TextReceiver* receiver = textinput::receiver())
                receiver->insertText(event.text.text);
            break;
        case SDL_WINDOWEVENT:
            onWindow(event.window.event, view);
            break;
        case SDL_RENDER_DEVICE_RESET:
            Director::instance().renderer().contextReplaced();
            break;
        case SDL_QUIT:
            if (!s_mayClose || s_mayClose())
                Director::instance().end();
            else
                view.bringToFront(); // to be asked
            break;
        default:
            break;
        }
    }
}

void setClosingCheck(std::function<bool()> mayClose)
{
    s_mayClose = std::move(mayClose);
}

void waitForWindowEvent(float seconds)
{
    const int milliseconds = int(seconds * 1000.0f);
    if (SDL_WasInit(SDL_INIT_EVENTS))
        SDL_WaitEventTimeout(nullptr, milliseconds);
    else
        SDL_Delay(Uint32(milliseconds));
}

} // namespace engine
