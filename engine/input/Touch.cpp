/*
 * Shifts a touch's current location into its previous one before storing the new, alongside a
 * second pair with y flipped.
 */
#include "engine/input/Touch.h"

namespace engine
{

void Touch::moveTo(const Vec2& location, float viewHeight)
{
    m_previous = m_location;
    m_previousViewLocation = m_viewLocation;
    m_location = location;
    m_viewLocation = {location.x, viewHeight - location.y};
    m_hasMoved = true;
}

void Touch::rest()
{
    m_previous = m_location;
    if (m_hasMoved)
        m_previousViewLocation = m_viewLocation;
}

} // namespace engine
