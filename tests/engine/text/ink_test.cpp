#include "engine/text/Ink.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace engine;

namespace
{

Ink disc(int side, float radius)
{
    Ink ink(side, side);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
        {
            const float distance = std::hypot(float(x - side / 2), float(y - side / 2));
            ink.row(y)[x] = uint8_t(255 * std::clamp(radius + 0.5f - distance, 0.0f, 1.0f));
        }
    return ink;
}

TEST(Ink, AnOutlineIsEquallyWideAllRoundAndKeepsItsSoftEdge)
{
    for (const int width : {1, 2, 5})
    {
        const Ink broad = disc(21, 9.6f).broadened(width);
        const Ink wanted = disc(21 + 2 * width, 9.6f + float(width));
        ASSERT_EQ(broad.width, wanted.width);
        ASSERT_EQ(broad.height, wanted.height);
        for (size_t i = 0; i < wanted.coverage.size(); ++i)
            ASSERT_NEAR(broad.coverage[i], wanted.coverage[i], 45) << "width " << width << ", pixel " << i;
    }
}

} // namespace
