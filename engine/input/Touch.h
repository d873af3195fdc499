#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine
{

/// One finger from began to ended: the same object, updated in place, valid while the finger is down.
class Touch : public Ref
{
public:
    int id() const { return m_id; }

    /// World points.
    const Vec2& location() const { return m_location; }
    const Vec2& previousLocation() const { return m_previous; }
    const Vec2& startLocation() const { return m_start; }
    Vec2 delta() const { return m_location - m_previous; }
    /// As the window sends them: y down. The previous one is (0, 0) until the first move.
    const Vec2& locationInView() const { return m_viewLocation; }
    const Vec2& previousLocationInView() const { return m_previousViewLocation; }

    /// Previous location = start: the next handler sees the whole way as one move.
    void restartHere() { m_previous = m_start; }

private:
    friend class TouchDispatcher;
    void moveTo(const Vec2& location, float viewHeight);
    void rest();

    int m_id = 0;
    bool m_hasMoved = false;
    Vec2 m_location;
    Vec2 m_previous;
    Vec2 m_start;
    Vec2 m_viewLocation;
    Vec2 m_previousViewLocation;
};

class Event
{
public:
    /// Ends the round: nobody else hears of this event.
    void stopPropagation() { m_stopped = true; }
    bool isStopped() const { return m_stopped; }

private:
    bool m_stopped = false;
};

} // namespace engine
