#pragma once

#include <cstdint>
#include <memory>

namespace Loading
{
class ILoadingState;
struct DownloadInfo;

using StatePtr = std::unique_ptr<ILoadingState>;

/// A piece of the loading that takes some frames. Its owner starts it once, updates it every frame and destroys it as
/// soon as it is finished.
class ILoadingState
{
public:
    virtual ~ILoadingState() = default;

    virtual void Start() {}
    virtual void Update(float /*seconds*/) {}
    virtual bool IsFinished() const = 0;
    /// Ends the state early, started or not.
    virtual void Finish() {}
};

/// Hears from the states: failures, progress, and the states that are to follow.
class ILoadingListener
{
public:
    enum class Error : int32_t
    {
        Delete,     // a file that nobody needs could not be deleted
        GameLib,    // the design data is damaged
        Unknown,    // raised by nobody
        Connection, // the index, the design data or the player's data did not come
        Restart,    // event files are due or the clock is off: only a restart of the app helps
        Index,      // the resource index can't be used
        TempIndex,  // the list of event files can't be used
        Resource,   // a file did not come
        FlatFiles,  // a model could not be converted
        Unpack,     // a pack could not be unpacked
        Banned
    };

    /// Called by a state when something has failed. The state decides by itself whether it goes on.
    virtual void OnError(Error error) = 0;
    /// Takes over a state that runs after all others. Within a step it runs beside them.
    virtual void AddState(StatePtr state) = 0;
    /// Takes over a state that runs right after the present one. Within a step it runs beside it.
    virtual void AddNextState(StatePtr state) = 0;
    /// Every frame while files are downloaded. Valid only during the call.
    virtual void OnDLInfo(const DownloadInfo& info) = 0;
    virtual void OnTexturesLoaded() = 0;
    virtual void OnLocalesLoaded() = 0;
    /// The second of server time at which other event files are needed.
    virtual void SetNextTempUpdateTs(long timestamp) = 0;

protected:
    ~ILoadingListener() = default;
};

using Error = ILoadingListener::Error;

/// A state that knows how long it has run.
class AbstractLoadingState : public ILoadingState
{
public:
    void Update(float seconds) override
    {
        UpdateImpl(seconds);
        m_elapsed += seconds;
    }

protected:
    virtual void UpdateImpl(float seconds) = 0;

    float m_elapsed = 0; // seconds before this frame
};

/// How far a group of downloads has come.
struct DownloadInfo
{
    int64_t filesTotal = 0;
    int64_t filesFinished = 0;
    int64_t bytesTotal = 0;      // as the index announced them
    int64_t bytesFinished = 0;   // of the finished files
    int64_t bytesInProgress = 0; // of the others
    int64_t time = 0;            // milliseconds, of this report
};
} // namespace Loading
