#include "engine/base/Random.h"

#include <random>

namespace engine::random
{

static std::minstd_rand& generator()
{
    static std::minstd_rand instance(1);
    return instance;
}

void seed(uint32_t value)
{
    generator().seed(value);
}

float unit()
{
    // 24 bits are what a float holds exactly.
    return float(generator()() & 0xFFFFFF) / float(0x1000000);
}

float spread()
{
    return unit() * 2.0f - 1.0f;
}

} // namespace engine::random
