#pragma once

#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/loading/LoadingState.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class GameProtocol;

namespace Loading
{
class StateQueue;
}

/// Brings the game from its start to the home scene, in six steps one after another, and back after a pause. Engine
/// thread only.
class LoadingManager final : public Loading::ILoadingListener
{
public:
    /// Any of them may be empty. At most one is called for each run.
    struct LoaderDelegates
    {
        std::function<void()> connectionFailed;
        std::function<void()> done;
        std::function<void()> failed; // whatever came is of no use
        std::function<void()> banned;
    };

    explicit LoadingManager(GameProtocol* protocol);
    ~LoadingManager();
    LoadingManager(const LoadingManager&) = delete;
    LoadingManager& operator=(const LoadingManager&) = delete;

    /// Loads everything. Reset comes first when something was loaded before.
    void DoLoading(const LoaderDelegates& delegates);
    /// Checks after a pause whether what was loaded still holds. Ignored while a run is on.
    void Recover(const LoaderDelegates& delegates);
    /// Drops what runs.
    void Reset();
    bool IsRunning() const { return m_scheduled; }
    /// The run has ended, well or not.
    bool IsReady() const { return m_done || m_errored; }
    /// For the scheduler: one frame of work.
    void update(float seconds);

    /// A state has ended: which, how many are to follow, and the most there were.
    Connectable<Loading::ILoadingState*, unsigned long, unsigned long>& GetSignalLoadingStateChanged()
    {
        return m_stateChanged;
    }
    Connectable<const Loading::DownloadInfo&>& GetSignalDlInfo() { return m_downloadInfo; }
    Connectable<const std::string&>& GetSignalProgressDescriptionUpdated() { return m_progressDescription; }
    void ReportProgress(const std::string& text) { m_progressDescription.Call(text); }

    /// The textures or locales have come, or are gone for a new run.
    Connectable<>& GetSignalLoadedStateChanged() { return m_loadedChanged; }
    bool GetTexturesLoaded() const { return m_texturesLoaded; }
    bool GetLocalesLoaded() const { return m_localesLoaded; }
    /// Loads the interface's textures now, unless they are there. For dialogs that tell of an error.
    void LoadErrorTextures();

    /// Whether other event files are needed by now. The way home asks, and loads anew.
    bool TempUpdateReady() const;
    /// Whether the player is in his village, and not about to leave it. Anywhere else a new loading would cost him a
    /// battle, and waits for his way home.
    static bool MayLoadAnew();
    /// Ends the session at this second of server time, so that the next one has the event's files.
    void ScheduleTempIndexUpdate(int64_t timestamp);

    void OnError(Loading::Error error) override;
    void AddState(Loading::StatePtr state) override;
    void AddNextState(Loading::StatePtr state) override;
    void OnDLInfo(const Loading::DownloadInfo& info) override { m_downloadInfo.Call(info); }
    void OnTexturesLoaded() override;
    void OnLocalesLoaded() override;
    void SetNextTempUpdateTs(long timestamp) override { m_nextTempUpdate = timestamp; }

private:
    void Init();
    /// Destroys the states, and ignores what they report as they go.
    void DropSilently(std::shared_ptr<Loading::StateQueue> queue);
    /// Ends a check after a pause that can't go on. The next pause brings another one.
    void EndCheck();
    bool IsChecking() const { return m_done && m_scheduled; }
    void ScheduleUpdate();
    void UnscheduleUpdate();
    void OnProtocolStatus();
    void EndRun();

    GameProtocol* m_protocol;
    LoaderDelegates m_delegates;
    std::shared_ptr<Loading::StateQueue> m_queue;
    bool m_scheduled = false;
    bool m_headStarted = false;
    bool m_errored = false; // one error was handled; later ones are ignored
    bool m_done = false;
    bool m_texturesLoaded = false;
    bool m_localesLoaded = false;
    unsigned long m_mostQueued = 0;
    int64_t m_nextTempUpdate = 0; // server time
    ScheduleContainer m_tempUpdate;
    ScopedConnection m_protocolStatus;
    ScopedConnection m_answersLost;

    Signal<const Loading::DownloadInfo&> m_downloadInfo;
    Signal<> m_loadedChanged;
    Signal<const std::string&> m_progressDescription;
    Signal<Loading::ILoadingState*, unsigned long, unsigned long> m_stateChanged;
};
