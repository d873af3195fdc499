/*
 * Collects functions under a mutex and runs them from the scheduler's update, which the
 * constructor registers and the destructor cancels.
 */
#include "common/utils/AsyncFIFO.h"

#include "common/utils/Singleton.h"
#include "engine/base/Scheduler.h"

namespace
{
constexpr int c_priority = 12; // after the game scheduler's pass
}

AsyncFIFO* AsyncFIFO::getInstance()
{
    return Singleton<AsyncFIFO>::instance();
}

AsyncFIFO::AsyncFIFO()
{
    engine::Scheduler::instance().scheduleUpdate(this, c_priority, false);
}

AsyncFIFO::~AsyncFIFO()
{
    engine::Scheduler::instance().unscheduleUpdate(this);
}

void AsyncFIFO::PushBack(std::function<void()> function)
{
    if (!function)
        return;
    std::lock_guard lock(m_mutex);
    m_queue.push_back(std::move(function));
}

void AsyncFIFO::update(float)
{
    // The batch is taken out under the lock and run without it, so a function may push another
    // without a deadlock.
    std::vector<std::function<void()>> functions;
    {
        std::lock_guard lock(m_mutex);
        functions.swap(m_queue);
    }
    for (const auto& function : functions)
        function();
}
