/*
 * Four independent calculations that keep no state between calls: a line on the grid, a fast
 * arctangent, percents and a packed key.
 */
#include "common/utils/MathUtils.h"

#include "common/utils/Assert.h"

#include <cmath>
#include <cstdlib>

using engine::Vec2;

std::vector<Vec2> GetLine(const Vec2& from, const Vec2& to)
{
    int x = int(from.x);
    int y = int(from.y);
    const int endX = int(to.x);
    const int endY = int(to.y);
    const int dx = std::abs(endX - x);
    const int dy = std::abs(endY - y);

    std::vector<Vec2> points;
    // Bresenham's walk: error decides whether x, y or both step. From (0,0) to (3,1) it gives
    // (0,0), (1,0), (2,1), (3,1). Equal ends skip the loop and give one point.
    for (int error = dx - dy; x != endX || y != endY;)
    {
        points.emplace_back(float(x), float(y));
        const int twice = 2 * error;
        if (twice > -dy)
        {
            error -= dy;
            x += endX > x ? 1 : -1;
        }
        if (twice < dx)
        {
            error += dx;
            y += endY > y ? 1 : -1;
        }
    }
    points.emplace_back(float(endX), float(endY));
    return points;
}

float FastArctg(float y, float x)
{
    if (x == 0)
        return y > 0 ? 90 : -90;

    const float tangent = y / x;
    const float size = std::fabs(tangent);
    // The polynomial serves 0 to 1, so steeper slopes use the reciprocal and 90 minus the result:
    // a tangent of 2 gives about 90 - 26.6 = 63.4.
    const float z = size > 1 ? 1 / size : size;
    float degrees = z * (z * z * (z * z * 0.07765096f - 0.2874345f) + 0.9951817f) * 57.29578f;
    if (size > 1)
        degrees = 90 - degrees;
    if (tangent < 0)
        degrees = -degrees;
    return x < 0 ? degrees + 180 : degrees;
}

int FloatToPercents(float part)
{
    // The cast cuts off: 0.456 becomes about 45.7 and gives 45.
    return int((part + 0.001f) * 100);
}

uint64_t SimpleCache(std::initializer_list<std::pair<uint32_t, uint16_t>> values)
{
    uint64_t res = 0;
    uint16_t curShift = 0;
    for (const auto& pair : values)
    {
        // Any 32-bit value fits 32 bits or more; testing that first also avoids an undefined shift
        // by 64.
        const bool fits = pair.second >= 32 || pair.first < (uint64_t(1) << pair.second);
        QX_ASSERT(pair.second > 0, "Single shift cant be 0!");
        QX_ASSERT(pair.second < (sizeof(res) * 8 - 1), "Single shift too large!");
        QX_ASSERT(fits, "Value too large for shift");
        // {5, 4} and {3, 2} give 5 | 3 << 4 = 53.
        res |= uint64_t(pair.first) << (curShift % 64);
        curShift = uint16_t(curShift + pair.second);
        QX_ASSERT(curShift < (sizeof(res) * 8 - 1), "Summary shift too large!");
    }
    return res;
}
