#include "engine/base/Clock.h"

#include <chrono>
#include <memory>
#include <mutex>

namespace engine::clock
{

namespace
{

using Source = std::function<int64_t()>;

struct State
{
    std::mutex mutex;
    std::shared_ptr<const Source> source; // none: the system's clock
    bool stopped = false;
    int64_t now = 0;     // of the stopped clock
    double fraction = 0; // microseconds that `advance` still owes, so that many small steps don't drift
};

State& state()
{
    static State& state = *new State;
    return state;
}

int64_t systemTime()
{
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::microseconds>(now).count();
}

} // namespace

int64_t microseconds()
{
    std::shared_ptr<const Source> source;
    {
        State& s = state();
        std::lock_guard lock(s.mutex);
        if (s.stopped)
            return s.now;
        source = s.source;
    }
    return source ? (*source)() : systemTime();
}

void use(std::function<int64_t()> source)
{
    State& s = state();
    std::lock_guard lock(s.mutex);
    s.stopped = false;
    s.source = source ? std::make_shared<const Source>(std::move(source)) : nullptr;
}

void stopAt(int64_t microseconds)
{
    State& s = state();
    std::lock_guard lock(s.mutex);
    s.stopped = true;
    s.now = microseconds;
    s.fraction = 0;
}

void advance(double seconds)
{
    State& s = state();
    std::lock_guard lock(s.mutex);
    if (!s.stopped)
        return;

    s.fraction += seconds * 1e6;
    // A step of 0.1 is a hair less than itself in binary; without the tolerance ten of them would miss the second.
    const auto whole = int64_t(s.fraction + 1e-3);
    s.now += whole;
    s.fraction -= double(whole);
}

} // namespace engine::clock
