#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

/// Runs functions on the engine thread, once a frame, in the order in which any threads pushed them.
class AsyncFIFO
{
public:
    /// The process-wide queue. The first call comes from the engine thread.
    static AsyncFIFO* getInstance();

    AsyncFIFO();
    ~AsyncFIFO();

    /// The function runs in the next pass. Any thread, also from inside a function that the queue is running.
    void PushBack(std::function<void()> function);

    /// Runs the functions that wait. Called once a frame.
    void update(float);

private:
    std::mutex m_mutex;
    std::vector<std::function<void()>> m_queue;
};

namespace Async
{
class QueueStub
{
public:
    /// The record by which whoever queues a call learns that it has run.
    template <class T>
    class Result
    {
    public:
        virtual ~Result() = default;
        virtual bool IsReady() const = 0;
        virtual void OnComplete() = 0;
    };

    /// A function that runs the given one and then tells the result record.
    template <class T>
    static std::function<void()> CreateWrapperFn(const std::shared_ptr<Result<T>>& result,
                                                 const std::function<void()>& function)
    {
        return [result, function] {
            function();
            result->OnComplete();
        };
    }
};
} // namespace Async
