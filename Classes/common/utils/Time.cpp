#include "common/utils/Time.h"

#include "engine/base/Clock.h"

int64_t utils::time::TimeSeconds()
{
    return engine::clock::microseconds() / 1000000;
}

int64_t utils::time::TimeMilliseconds()
{
    return engine::clock::microseconds() / 1000;
}
