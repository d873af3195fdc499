#include "engine/text/Ink.h"

#include <algorithm>
#include <cmath>

namespace engine
{

namespace
{

constexpr int Full = 255;

/// What a pixel adds to its own coverage for each one around it: a whole step for each pixel that one is nearer than
/// the radius. So a soft edge moves outwards and stays as soft.
std::vector<int> makeBrush(float radius)
{
    const int reach = Ink::reach(radius);
    std::vector<int> brush;
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x)
            brush.push_back(int(Full * (radius - std::sqrt(float(x * x + y * y)))));
    return brush;
}

/// Whether a pixel's neighbours are all full, so that they reach further than it does.
bool isInterior(const Ink& ink, int x, int y)
{
    return x > 0 && y > 0 && x + 1 < ink.width && y + 1 < ink.height &&
           (ink.row(y)[x - 1] & ink.row(y)[x + 1] & ink.row(y - 1)[x] & ink.row(y + 1)[x]) == Full;
}

} // namespace

Ink::Ink(int width, int height) : width(width), height(height), coverage(size_t(width) * size_t(height)) {}

Ink::Ink(const uint8_t* pixels, int width, int height, int pitch) : Ink(width, height)
{
    for (int y = 0; y < height; ++y)
        std::copy_n(pixels + ptrdiff_t(y) * pitch, width, row(y));
}

int Ink::reach(float radius)
{
    return int(std::ceil(radius));
}

Ink Ink::broadened(float radius) const
{
    const int more = reach(radius);
    const int side = 2 * more + 1;
    const std::vector<int> brush = makeBrush(radius);
    Ink result(width + 2 * more, height + 2 * more);
    const auto dab = [&](int left, int top, int own) {
        for (int y = 0; y < side; ++y)
        {
            uint8_t* to = result.row(top + y) + left;
            const int* added = &brush[size_t(y * side)];
            for (int x = 0; x < side; ++x)
                to[x] = uint8_t(std::clamp(own + added[x], int(to[x]), Full));
        }
    };

    for (int y = 0; y < height; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            if (isInterior(*this, x, y))
                result.row(y + more)[x + more] = Full;
            else if (const int own = row(y)[x])
                dab(x, y, own);
        }
    }
    return result;
}

} // namespace engine
