#pragma once

#include <functional>
#include <memory>

class TouchTicker;

/// Repeats a step, ever faster, while a finger stays on a button.
class HoldRepeat
{
public:
    HoldRepeat() = default;
    HoldRepeat(const HoldRepeat&) = delete;
    ~HoldRepeat() { Stop(); }

    /// The steps come in bursts, one every interval; the first after one interval. A step may call Stop.
    void Start(float interval, std::function<void()> step);
    void Stop();
    bool IsRunning() const { return m_ticker != nullptr; }

private:
    std::shared_ptr<TouchTicker> m_ticker;
};
