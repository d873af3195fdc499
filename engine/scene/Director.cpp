#include "engine/scene/Director.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/input/WindowEvents.h"
#include "engine/render/Image.h"
#include "engine/render/Program.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Scene.h"

#include <GLES2/gl2.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <cstring>
#include <mutex>
#include <thread>
#include <utility>

namespace engine
{

namespace
{

constexpr float DefaultInterval = 1.0f / 60.0f;
constexpr float BackgroundRest = 0.1f;
constexpr double LongestNap = 60; // seconds that the computer may sleep before the game must hear of it
using Moment = std::chrono::steady_clock::time_point;
Application* s_application = nullptr;

} // namespace

Application::Application()
{
    s_application = this;
}

Application::~Application()
{
    if (s_application == this)
        s_application = nullptr;
}

Application* Application::current()
{
    return s_application;
}

struct Director::State
{
    View view;
    Renderer renderer;

    RefPtr<Scene> running;
    RefPtr<Scene> next;
    bool cleansUp = true;

    std::atomic<std::thread::id> engineThread; // any thread asks which it is
    std::mutex mutex;
    std::vector<bool> moves; // to the foreground (true) or the background, asked for by other threads

    bool inputEnabled = true;
    bool animating = true;
    bool justStarted = false;
    bool ending = false;
    bool drawing = false;
    bool drawsFrames = true;
    bool keepsPicture = false;
    float interval = DefaultInterval;
    Moment lastFrame;       // when it began
    int64_t wallAtLast = 0; // microseconds
    float lastFrameTime = 0.0f;
};

Director::Director() : m_state(new State) {}

Director& Director::instance()
{
    static Director& director = *new Director;
    return director;
}

// The loop

void Director::step(double seconds)
{
    State& s = *m_state;
    s.engineThread = std::this_thread::get_id();
    launch();

    clock::advance(seconds);
    pollWindowEvents(s.view);
    followMoves();
    if (!s.animating)
        return;

    s.lastFrameTime = s.justStarted ? 0.0f : float(seconds);
    s.justStarted = false;

    Scheduler& scheduler = Scheduler::instance();
    scheduler.beginFrame(s.lastFrameTime);
    TouchDispatcher::instance().dispatch(s.inputEnabled);
    scheduler.tick(s.lastFrameTime);
    installScene();
    draw(s.drawsFrames && s.view.hasSurface());
    if (!std::exchange(s.keepsPicture, false) && s.drawsFrames)
        s.view.swap();
    ReleasePool::drain();
}

void Director::launch()
{
    Application* application = Application::current();
    if (!application || application->m_launched)
        return;
    application->m_launched = true;
    if (!application->onLaunched())
        end();
}

void Director::frame()
{
    State& s = *m_state;
    const Moment now = std::chrono::steady_clock::now();
    const int64_t wall = clock::microseconds();
    const bool isFirst = s.lastFrame == Moment();
    const double passed = isFirst ? 0 : std::chrono::duration<double>(now - s.lastFrame).count();
    const double slept = isFirst ? 0 : double(wall - s.wallAtLast) / 1e6 - passed;
    s.lastFrame = now;
    s.wallAtLast = wall;
    if (slept > LongestNap && s.animating)
    {
        enterBackground();
        enterForeground();
    }
    step(passed);

    if (!s.animating && !s.ending)
        waitForWindowEvent(BackgroundRest);
    else
        std::this_thread::sleep_until(
            now + std::chrono::duration_cast<Moment::duration>(std::chrono::duration<float>(s.interval)));
}

void Director::run()
{
    do
        frame();
    while (!isEnding());
    close();
}

void Director::end()
{
    m_state->ending = true;
}

bool Director::isEnding() const
{
    return m_state->ending;
}

void Director::close()
{
    State& s = *m_state;
    s.next.reset();
    if (const RefPtr<Scene> last = std::move(s.running))
    {
        last->onExitTransitionDidStart();
        last->onExit();
        last->cleanup();
    }
    ReleasePool::drain();
    TouchDispatcher::instance().cancelAll();
    s.ending = false;
    s.inputEnabled = true;
    s.cleansUp = true;
    s.drawsFrames = true;
    s.lastFrame = Moment();
    startAnimation();
}

// Scenes

void Director::replaceScene(Scene* scene)
{
    if (ENGINE_ASSERT(scene != nullptr, "the scene should not be null"))
        m_state->next = scene;
}

void Director::installScene()
{
    State& s = *m_state;
    const RefPtr<Scene> next = std::move(s.next);
    if (!next || next == s.running)
        return;
    if (!s.view.isOpen())
        s.view.open({});

    // A transition takes its outgoing scene off the stage itself, later.
    const bool isTransition = dynamic_cast<TransitionScene*>(next.get()) != nullptr;
    if (s.running && !isTransition)
    {
        s.running->onExitTransitionDidStart();
        s.running->onExit();
        if (s.cleansUp)
            s.running->cleanup();
    }

    s.running = next;
    if (next->isRunning())
        return;
    next->onEnter();
    next->onEnterTransitionDidFinish();
}

Scene* Director::runningScene() const
{
    return m_state->running.get();
}

bool Director::cleansUpReplacedScene() const
{
    return m_state->cleansUp;
}

void Director::setCleansUpReplacedScene(bool cleansUp)
{
    m_state->cleansUp = cleansUp;
}

// Background and foreground

void Director::enterBackground()
{
    move(false);
}

void Director::enterForeground()
{
    move(true);
}

void Director::move(bool toForeground)
{
    State& s = *m_state;
    if (s.engineThread != std::thread::id() && s.engineThread != std::this_thread::get_id())
    {
        const std::lock_guard lock(s.mutex);
        s.moves.push_back(toForeground);
        return;
    }

    if (toForeground)
        startAnimation();
    else
        TouchDispatcher::instance().cancelAll();
    Application* application = Application::current();
    if (!application)
        return;
    if (toForeground)
        application->onWillEnterForeground();
    else
        application->onEnteredBackground();
}

void Director::followMoves()
{
    std::vector<bool> moves;
    {
        const std::lock_guard lock(m_state->mutex);
        moves.swap(m_state->moves);
    }
    for (const bool toForeground : moves)
        move(toForeground);
}

void Director::stopAnimation()
{
    m_state->animating = false;
}

void Director::startAnimation()
{
    State& s = *m_state;
    s.justStarted = s.justStarted || !s.animating;
    s.animating = true;
}

bool Director::isAnimating() const
{
    return m_state->animating;
}

void Director::setAnimationInterval(float seconds)
{
    m_state->interval = seconds;
}

void Director::setInputEnabled(bool enabled)
{
    m_state->inputEnabled = enabled;
}

bool Director::isInputEnabled() const
{
    return m_state->inputEnabled;
}

// Drawing

View& Director::view()
{
    return m_state->view;
}

Renderer& Director::renderer()
{
    return m_state->renderer;
}

float Director::lastFrameTime() const
{
    return m_state->lastFrameTime;
}

void Director::setProjection2D()
{
    const Size size = winSize();
    m_state->renderer.setProjection(Mat4::orthographic(0.0f, size.width, 0.0f, size.height, -1024.0f, 1024.0f));
    m_state->renderer.setVisibleRect({Vec2::Zero, size});
}

bool Director::isDrawing() const
{
    return m_state->drawing;
}

void Director::keepPicture()
{
    m_state->keepsPicture = true;
}

void Director::setDrawsFrames(bool draws)
{
    m_state->drawsFrames = draws;
}

void Director::draw(bool toSurface)
{
    State& s = *m_state;
    s.drawing = true;
    s.renderer.beginFrame();
    setProjection2D();
    if (toSurface)
    {
        const Rect& picture = s.view.picture();
        s.view.setScissorEnabled(false);
        const auto whole = [](float pixels) { return int(std::lround(pixels)); }; // else letters fall between pixels
        glViewport(whole(picture.x), whole(picture.y), whole(picture.width), whole(picture.height));
        glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
        glClear(GL_COLOR_BUFFER_BIT);
    }

    // Without a surface nodes are visited all the same: some of them make others appear there.
    if (const RefPtr<Scene> scene = s.running)
        scene->visit(s.renderer, Mat4::Identity, 0);
    if (toSurface)
        s.renderer.endFrame();
    s.drawing = false;
}

Image* Director::capture()
{
    State& s = *m_state;
    if (!s.view.hasSurface())
        return nullptr;

    // Again, since a window may have lost the last picture when it swapped.
    draw(true);
    const int width = int(winSize().width);
    const int height = int(winSize().height);
    const size_t row = size_t(width) * 4;
    std::vector<uint8_t> upsideDown(row * size_t(height));
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.data());

    std::vector<uint8_t> pixels(upsideDown.size());
    for (size_t y = 0; y < size_t(height); ++y)
        std::memcpy(&pixels[y * row], &upsideDown[(size_t(height) - 1 - y) * row], row);
    for (size_t alpha = 3; alpha < pixels.size(); alpha += 4)
        pixels[alpha] = 255;
    return Image::fromPixels(width, height, std::move(pixels));
}

void Director::resetGraphics()
{
    m_state->renderer.forgetState();
    ProgramCache::instance().reload();
    SpriteFrameCache::instance().removeAll();
    AnimationCache::instance().removeAll();
}

} // namespace engine
