/*
 * Shapes results of std::rand into ranges, by remainder or by scaling.
 */
#include "common/utils/Random.h"

#include "common/utils/Assert.h"

#include <cstdlib>

int RandRange(int min, int max)
{
    if (!QX_ASSERT(max > min, "max(%d) must be grater than min(%d)", max, min))
        return min;
    // With 3 and 7 the remainder is 0 to 3, so the result is 3 to 6.
    return min + std::rand() % (max - min);
}

float RandF()
{
    return float(std::rand()) * 0x1p-31f;
}

float RandF(float range)
{
    return RandF() * range + range * -0.5f;
}

int ByteRand()
{
    return std::rand() % 254;
}
