#pragma once

namespace Loading
{
/// A piece of the way from the splash screen to the village. Runs beside others of its step, frame by frame.
class ILoadingState
{
public:
    virtual void Update(float /*elapsed*/) {}
    virtual bool IsFinished() const = 0;
    /// Once, before the first update.
    virtual void Start() {}
    /// The step ends, whether this was started or not.
    virtual void Finish() {}
    virtual ~ILoadingState() = default;
};
} // namespace Loading
