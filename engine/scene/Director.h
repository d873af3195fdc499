#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/scene/View.h"

#include <cstdint>
#include <vector>

namespace engine
{

class Image;
class Renderer;
class Scene;

/// What the game derives from to hear of the process's life.
class Application
{
public:
    Application();
    virtual ~Application();
    static Application* current();

    /// Runs first on the engine thread. False ends the loop.
    virtual bool onLaunched() { return true; }
    virtual void onEnteredBackground() {}
    virtual void onWillEnterForeground() {}

private:
    friend class Director;
    bool m_launched = false;
};

/// The frame loop and the scene on show. The thread that calls `step` or `run` is the engine thread.
class Director
{
public:
    static Director& instance();

    /// One frame: clock, input, timers, scene change, drawing, release pool. Tests crank it by hand; a settable clock
    /// moves by the same amount.
    void step(double seconds);
    /// `step` with the time measured since the last one, then rest until the next is due. In the background the rest
    /// lasts up to a tenth of a second, or until the window has something to tell.
    void frame();
    /// Calls `frame` until `end`.
    void run();
    /// Leaves the loop after this frame and closes the application.
    void end();
    bool isEnding() const;

    /// Takes effect in this frame, or in the next when called while drawing. Starts the first scene too.
    void replaceScene(Scene* scene);
    Scene* runningScene() const;
    /// Whether the next replaced scene is cleaned up.
    bool cleansUpReplacedScene() const;
    void setCleansUpReplacedScene(bool cleansUp);

    /// Takes the last scene off the stage, forgets the next one and resets all switches. `run` ends with this.
    void close();

    /// The application's way to the background and back, from the window, Java or a test. From any thread; other
    /// threads than the engine's are heard at the next frame.
    void enterBackground();
    void enterForeground();
    /// While stopped nothing runs or accumulates; the first elapsed time afterwards is 0.
    void stopAnimation();
    void startAnimation();
    bool isAnimating() const;
    void setAnimationInterval(float seconds);
    void setProjection2D();

    /// A plain switch, no counter.
    void setInputEnabled(bool enabled);
    bool isInputEnabled() const;

    /// The game opens it; when a scene is to be shown before that, the director does, with default options.
    View& view();
    Size winSize() { return view().frameSize(); }
    Size visibleSize() { return winSize(); }

    Renderer& renderer();
    /// Whether a frame is being drawn. Nodes that leave their parent meanwhile live to the end of the frame.
    bool isDrawing() const;
    float lastFrameTime() const;

    /// Converts a touch's place in the view to world points.
    Vec2 toWorld(const Vec2& viewPoint) { return {viewPoint.x, winSize().height - viewPoint.y}; }

    /// After a recovery: forgets cached GL state, reloads the programs, drops sprite frames, animations, program
    /// states.
    void resetGraphics();

    /// The last frame's picture; null without a surface.
    Image* capture();
    /// This frame isn't shown: the last picture stays until the next one.
    void keepPicture();
    /// Switched off, frames visit their nodes and only `capture` draws them.
    void setDrawsFrames(bool draws);

private:
    Director();
    void launch();
    void installScene();
    void draw(bool toSurface);
    void move(bool toForeground);
    void followMoves();

    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
