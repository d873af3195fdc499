#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <vector>

namespace engine
{

class Listener;
class Node;

/// Brings touches and keys to listeners: fixed priorities below 0, then listeners of nodes (drawn last, asked first),
/// then fixed priorities above 0.
class TouchDispatcher
{
public:
    static TouchDispatcher& instance();

    /// Adds a listener that sleeps while the node is off stage and goes with it. Null or removed ones never do harm.
    void addWithNode(Listener* listener, Node* node);
    void addWithPriority(Listener* listener, int priority);
    void remove(Listener* listener);
    void removeAllOf(Node* node);
    void pauseFor(Node* node);
    void resumeFor(Node* node);

    // What happened since the last frame; from the window, or injected by tests. World points.
    void fingerDown(int finger, const Vec2& location);
    void fingerMoved(int finger, const Vec2& location);
    void fingerUp(int finger, const Vec2& location);
    void wheelTurned(const Vec2& location, float notches);
    void keyReleased(int code);

    /// Delivers what was collected; the director calls it once a frame.
    void dispatch(bool inputEnabled);
    /// Everyone who follows a finger is told that it's over, as when the game leaves the screen.
    void cancelAll();

    /// Hides new touches at the place of the last one from everybody for a moment. For when something has appeared or
    /// gone there: the second tap of a double tap was meant for what was there before.
    void breakDoubleTap();
    /// The same until the taps there are no longer quick. For what is tapped many times, like a minus.
    void breakQuickTaps();
    /// Whether touches at this spot are hidden from everybody now, by one of these.
    bool isDoubleTapBroken(const Vec2& location) const;

    /// The nodes whose listeners follow a finger that is down, in the order they were asked.
    std::vector<Node*> nodesFollowing(int finger) const;

private:
    TouchDispatcher();
    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
