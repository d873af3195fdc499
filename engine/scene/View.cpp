/*
 * Opens an SDL window with an OpenGL ES 2 context and fits a frame of fixed size into it, whatever
 * size the window takes. `open` sets the frame, and `onWindowResized` works out the centred
 * picture, in pixels, that the frame fills. Touch points and scissor rectangles are converted
 * through that picture, so it has to be up to date before they are used. Without a surface the
 * view still keeps its name, frame and scissor state, and drawing calls are skipped.
 */
#include "engine/scene/View.h"

#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/text/GlyphAtlas.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <cmath>
#include <map>
#include <string_view>

namespace engine
{

namespace
{

constexpr float DefaultDotsPerInch = 160.0f;

/// Such a surface has no display around it, and never changes its size.
bool isOffScreen()
{
    // Null until the video subsystem has started, which counts as not off screen.
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "offscreen";
}

bool startVideo()
{
    // Video that is already running is taken as it is; the hints below are meant to be in place
    // before it starts.
    if (SDL_WasInit(SDL_INIT_VIDEO))
        return true;
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // else some desktops switch their effects off
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");           // the click that brings the window forward counts
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return false;
    // SDL_GetHint also reads the environment, so the off-screen driver is accepted when it was
    // asked for by either way.
    if (isOffScreen() && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) // the last resort, which nobody would see
    {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        // Set after the shutdown, so that this is the text `open` logs.
        SDL_SetError("No available video device");
        return false;
    }
    if (SDL_GetNumTouchDevices() > 0)
        SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, "0"); // it would take the fingers away
    return true;
}

/// Smaller where there is no room for the window, and twice as large while there is room for that.
void fitIntoDisplay(SDL_Window* window, int askedWidth, int askedHeight)
{
    SDL_PumpEvents(); // else nothing is known of its title bar yet
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    if (width != askedWidth || height != askedHeight) // the desktop sets its size, and would refuse another unheard
        return;

    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &room) != 0)
        return;
    int top = 0, left = 0, bottom = 0, right = 0;
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    // What is left for the window's contents once title bar and borders are taken off. A room of
    // 1920 x 1040 with a title bar of 30 leaves 1920 x 1010, starting 30 lower.
    room = {room.x + left, room.y + top, room.w - left - right, room.h - top - bottom};

    // A window of 480 x 320 in a room of 1920 x 1010 could grow 3.15 times; doubling stops at 2,
    // giving 960 x 640. One of 1920 x 1080 shrinks by 0.935 to fit the height. Enlarging in
    // doublings keeps whole factors. The test for a positive scale ends the loop when there is no
    // room at all, as doubling 0 would go on for ever.
    const float largest = std::min(float(room.w) / float(width), float(room.h) / float(height));
    float scale = std::min(largest, 1.0f);
    while (2 * scale <= largest && scale > 0)
        scale *= 2;
    width = int(float(width) * scale);
    height = int(float(height) * scale);
    SDL_SetWindowSize(window, width, height);
    SDL_SetWindowPosition(window, room.x + (room.w - width) / 2, room.y + (room.h - height) / 2);
}

} // namespace

bool View::open(const Options& options)
{
    if (m_isOpen)
        return true;
    m_isOpen = true;
    m_name = options.name;
    m_frameSize = {float(options.width), float(options.height)};
    m_picture = {Vec2::Zero, m_frameSize};
    if (!options.surface)
        return true;
    if (openSurface(options))
        return true;

    // Logged before `close`, whose SDL calls could replace the error text.
    logError("View: no surface to draw on: %s", SDL_GetError());
    close();
    // `close` has cleared the flag; the view goes on as one opened without a surface.
    m_isOpen = true;
    return false;
}

bool View::openSurface(const Options& options)
{
    if (!startVideo())
        return false;
    // SDL reads these attributes when it creates the window and the context, so they have to be
    // set before both.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);

    // Held for good: the driver is slow to come back, and leaves memory behind each time it goes.
    static const bool isLoaded = SDL_GL_LoadLibrary(nullptr) == 0;
    if (!isLoaded)
        return false;

    SDL_Window* window = SDL_CreateWindow(options.name.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                          options.width, options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
    // Stored before the check, so that `close` can release a window whose context could not be
    // made.
    m_window = window;
    m_context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!m_context)
        return false;
    // Graphics objects belong to the context they were made in, so the renderer has to learn of
    // the new one before it draws.
    Director::instance().renderer().contextReplaced();
    if (!isOffScreen())
    {
        fitIntoDisplay(window, options.width, options.height);
        onWindowResized();
    }

    SDL_GL_SetSwapInterval(1);
    // SDL starts text input by itself on systems without a screen keyboard.
    SDL_StopTextInput();
    return true;
}

void View::close()
{
    // The context goes first, while the window it draws to still exists.
    if (m_context)
        SDL_GL_DeleteContext(m_context);
    if (m_window)
        SDL_DestroyWindow(static_cast<SDL_Window*>(m_window));
    m_context = nullptr;
    m_window = nullptr;
    // A new context starts with the scissor test off, and the flag has to agree with it.
    m_scissorEnabled = false;
    m_isOpen = false;
}

void View::resize(int width, int height)
{
    m_frameSize = {float(width), float(height)};
    m_picture = {Vec2::Zero, m_frameSize};
    if (!m_window)
        return;

    // Off screen the context, with all it holds, moves to another surface.
    auto* window = static_cast<SDL_Window*>(m_window);
    if (!isOffScreen())
    {
        SDL_SetWindowSize(window, width, height);
        return;
    }
    // The old window is destroyed only once the context is current on the new one; on failure it
    // stays in use.
    SDL_Window* next = SDL_CreateWindow(m_name.c_str(), 0, 0, width, height, SDL_WINDOW_OPENGL);
    if (!next || SDL_GL_MakeCurrent(next, m_context) != 0)
    {
        logError("View: no surface of %d x %d: %s", width, height, SDL_GetError());
        return;
    }
    SDL_DestroyWindow(window);
    m_window = next;
}

void View::onWindowResized()
{
    int width = 0, height = 0;
    // Asks for pixels, which can outnumber the window's own units on dense displays.
    SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(m_window), &width, &height);
    // The smaller ratio keeps the whole frame visible. A frame of 480 x 320 in 1000 x 640 pixels
    // gets scale 2, so the picture is 960 x 640 with a margin of 20 on the left and right.
    const float scale = std::min(float(width) / m_frameSize.width, float(height) / m_frameSize.height);
    // A window without area keeps the last picture, so that nothing is later divided by a zero
    // scale.
    if (scale <= 0)
        return;
    const Size size = m_frameSize * scale;
    m_picture = {(float(width) - size.width) / 2, (float(height) - size.height) / 2, size.width, size.height};
    GlyphAtlas::setScreenScale(scale);
}

void View::toggleFullScreen()
{
    auto* window = static_cast<SDL_Window*>(m_window);
    // The desktop flag includes the bit of plain full screen, so either kind counts as full and is
    // left.
    const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void View::bringToFront()
{
    auto* window = static_cast<SDL_Window*>(m_window);
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED)
        SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

// Takes pixels counted from the top left and gives frame units counted from the lower left. With a
// picture of 960 x 640 at (20, 0) and scale 2, the point (500, 160) becomes (240, 240). Points in
// the margins fall outside the frame and are not clamped.
Vec2 View::toFrame(float x, float y) const
{
    const float height = m_picture.height + 2 * m_picture.y; // of the window, around whose middle the frame lies
    return (Vec2(x, height - y) - m_picture.origin()) / pictureScale();
}

void View::setName(const std::string& name)
{
    // Kept even without a window: `resize` names its new off-screen window by it.
    m_name = name;
    if (m_window)
        SDL_SetWindowTitle(static_cast<SDL_Window*>(m_window), name.c_str());
}

float View::dotsPerInch() const
{
    // Stays 0 when the display can't tell, which leads to the default just as a missing window
    // does.
    float diagonal = 0.0f;
    const bool known = m_window && SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(static_cast<SDL_Window*>(m_window)),
                                                     &diagonal, nullptr, nullptr) == 0;
    return known && diagonal > 0.0f ? diagonal : DefaultDotsPerInch;
}

void View::setScissorEnabled(bool enabled)
{
    m_scissorEnabled = enabled;
    if (!m_context)
        return;
    if (enabled)
        glEnable(GL_SCISSOR_TEST);
    else
        glDisable(GL_SCISSOR_TEST);
}

void View::setScissorRect(const Rect& rect)
{
    m_scissor = rect;
    if (!m_context)
        return;
    GLint target = 0; // has no window around it
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    // The window's framebuffer shows the frame scaled and shifted by the margins; another target
    // takes the rectangle's units as pixels.
    const float scale = target ? 1 : pictureScale();
    const Vec2 corner = target ? Vec2::Zero : m_picture.origin();
    // Edges are rounded outwards, so pixels covered in part are kept. With scale 2 and a margin of
    // 20, x from 10.3 to 20.3 covers 40.6 to 60.6, giving pixels 40 to 61.
    const int x = int(std::floor(corner.x + rect.x * scale));
    const int y = int(std::floor(corner.y + rect.y * scale));
    const int right = int(std::ceil(corner.x + rect.maxX() * scale));
    const int top = int(std::ceil(corner.y + rect.maxY() * scale));
    // OpenGL refuses a negative width or height, so an inverted rectangle becomes an empty one.
    glScissor(x, y, std::max(0, right - x), std::max(0, top - y));
}

std::string View::graphicsText(const std::string& name) const
{
    static const std::map<std::string, GLenum> Names = {{"GL_VENDOR", GL_VENDOR},
                                                        {"GL_RENDERER", GL_RENDERER},
                                                        {"GL_VERSION", GL_VERSION},
                                                        {"GL_EXTENSIONS", GL_EXTENSIONS}};
    const auto found = Names.find(name);
    // The driver can be asked only while there is a context; without one, or for a name not
    // listed, the answer is "none".
    const GLubyte* text = m_context && found != Names.end() ? glGetString(found->second) : nullptr;
    return text && *text ? reinterpret_cast<const char*>(text) : "none";
}

void View::swap()
{
    if (!m_window)
        return;
    if (m_context)
        glFlush(); // an off-screen window's swap doesn't, and the driver would keep every frame's data
    SDL_GL_SwapWindow(static_cast<SDL_Window*>(m_window));
}

} // namespace engine
