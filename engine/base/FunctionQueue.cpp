/*
 * Functions from any thread gather in one locked list; the runner swaps that list for an empty one
 * and calls its functions without the lock, so that a function may itself post.
 */
#include "engine/base/FunctionQueue.h"

#include <mutex>
#include <vector>

namespace engine
{

namespace
{

struct Queue
{
    std::mutex mutex;
    std::vector<std::function<void()>> functions;
};

Queue& queue()
{
    // Never deleted, so posts made while statics are destroyed still find it.
    static Queue& queue = *new Queue;
    return queue;
}

} // namespace

void runOnEngineThread(std::function<void()> function)
{
    Queue& q = queue();
    std::lock_guard lock(q.mutex);
    q.functions.push_back(std::move(function));
}

void runPostedFunctions()
{
    std::vector<std::function<void()>> functions;
    {
        Queue& q = queue();
        std::lock_guard lock(q.mutex);
        functions.swap(q.functions);
    }
    for (std::function<void()>& function : functions)
    {
        if (function)
            function();
        function = nullptr; // what it holds goes now, not with the last one
    }
}

} // namespace engine
