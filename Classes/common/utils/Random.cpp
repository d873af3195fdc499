#include "common/utils/Random.h"

#include "common/utils/Assert.h"

#include <cstdlib>

int RandRange(int min, int max)
{
    if (!QX_ASSERT(max > min, "max(%d) must be grater than min(%d)", max, min))
        return min;
    return min + std::rand() % (max - min);
}
