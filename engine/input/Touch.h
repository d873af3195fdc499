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

    /// Sets the previous location back to the start, so that the next handler sees the whole way as one move.
    void restartHere() { m_previous = m_start; }

private:
    friend class TouchDispatcher;
    void moveTo(const Vec2& location)
    {
        m_previous = m_location;
        m_location = location;
    }
    void rest() { m_previous = m_location; }

    int m_id = 0;
    Vec2 m_location;
    Vec2 m_previous;
    Vec2 m_start;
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
