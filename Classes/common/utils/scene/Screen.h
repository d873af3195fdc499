#pragma once

#include <cstdint>
#include <map>
#include <string>

template <class... Args>
class Connectable;

/// The two ways to hold the device; also names a side edge of the screen.
enum class Orientation : int32_t
{
    Left, // cut-out zone 0 lies at the left edge
    Right // turned by 180 degrees: zone 0 lies at the right edge
};

/// The two events of one turn of the device.
enum class OrientationEventOrder : int32_t
{
    Before, // the screen starts to turn
    After   // it has turned
};

/// What the GUI must keep clear of, in points, y up. Zones are measured inwards from their edge.
struct ScreenOffset
{
    float zone0Depth = 0;
    float zone0Top = 0;
    float zone0Bottom = 0;
    float zone1Depth = 0;
    float zone1Top = 0;
    float zone1Bottom = 0;
    float bottomInset = 0;
    float minSideInset = 0;
    int32_t state = -1; // the insets apply only while it is above 0
};

namespace utils::screen
{
/// Fired for the two events of each turn.
Connectable<OrientationEventOrder, Orientation, ScreenOffset const&>& GetOrientationSignal();
Orientation GetOrientation();
/// The one record. Who learns of the screen's cut-outs fills it before the GUI is built; all others only read.
ScreenOffset& GetOffset();
} // namespace utils::screen

namespace utils
{
/// Sets the frame's height in pixels, divided by 768. 1 until start-up code sets it. Layouts are read with it.
void SetResolutionScale(float scale);
float GetResolutionScale();

/// Whether the screen is about as wide as high (4:3).
bool IsSquareDevice();
} // namespace utils

/// The graphics driver's words about itself and the visible size, for crash reports.
std::map<std::string, std::string> GetGLSystemInfo();
