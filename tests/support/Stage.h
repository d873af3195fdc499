#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <functional>
#include <string>

namespace engine
{
class Image;
class Node;
class Scene;
} // namespace engine

/// A theatre for tests: an off-screen view, an empty scene on show, a stopped clock, and fingers. One at a time; it
/// leaves the director as it found it. Each test starts at the same moment, and time moves only by `step` and what
/// calls it.
class Stage
{
public:
    enum Surface
    {
        Drawn,
        Undrawn, // nodes are visited, no graphics context is opened: quicker
    };

    explicit Stage(const engine::Size& size = {1280, 720}, Surface surface = Drawn);
    ~Stage();
    Stage(const Stage&) = delete;

    /// The scene that stands on stage at first.
    engine::Scene& scene() const { return *m_scene; }
    /// Adds the node to that scene, in the middle of the view.
    void show(engine::Node* node);

    void step(int frames = 1, double seconds = 1.0 / 60);
    /// Frames of 1/60 s until that much time has passed.
    void run(double seconds);

    // Fingers. `down`, `move` and `up` take effect at the next step, so that several can act in one frame.
    void down(const engine::Vec2& point, int finger = 0);
    void move(const engine::Vec2& point, int finger = 0);
    void up(int finger = 0);
    /// The system takes the touch away, as for a call.
    void cancel(int finger = 0);
    /// Presses, lets go, and steps after each.
    void tap(const engine::Vec2& point);
    void tap(const engine::Node& node) { tap(middleOf(node)); }
    /// Presses, moves in equal steps of a frame each, and lets go.
    void drag(const engine::Vec2& from, const engine::Vec2& to, int steps = 8);
    static engine::Vec2 middleOf(const engine::Node& node);
    void pressBack();

    /// What the last frame shows.
    engine::RefPtr<engine::Image> picture() const;
    engine::Color4B pixel(int x, int y) const;
    /// Writes the last frame to $QZK_SHOTS as "<test>-<number>-<name>.png", to be looked at.
    void shot(const std::string& name) const;

private:
    engine::RefPtr<engine::Scene> m_scene;
    engine::Vec2 m_fingers[10];
};

/// What is written to the platform's log while the function runs. Its complaints are the caller's to judge.
std::string logOf(const std::function<void()>& function);
