#pragma once

#include "game_logic/loading/LoadingState.h"
#include "game_logic/loading/ResourceLoadState.h"

#include <memory>
#include <vector>

namespace Loading
{
/// States that run side by side, and the listener of each: it passes on what they report. Finished when all are.
class ComplexState : public ILoadingState, public ILoadingListener
{
public:
    explicit ComplexState(ILoadingListener* listener) : m_listener(listener) {}
    ~ComplexState() override { ComplexState::Finish(); }
    ComplexState(const ComplexState&) = delete;
    ComplexState& operator=(const ComplexState&) = delete;

    void Start() override;
    void Update(float seconds) override;
    bool IsFinished() const override { return m_running.empty() && m_pending.empty(); }
    void Finish() override;

    /// The loss of single files is told once, when the last state has ended. Other errors pass at once.
    void OnError(Error error) override;
    /// What comes while this runs is started at the end of a frame.
    void AddState(StatePtr state) override;
    void AddNextState(StatePtr state) override { AddState(std::move(state)); }
    void OnDLInfo(const DownloadInfo& info) override { m_listener->OnDLInfo(info); }
    void OnTexturesLoaded() override { m_listener->OnTexturesLoaded(); }
    void OnLocalesLoaded() override { m_listener->OnLocalesLoaded(); }
    void SetNextTempUpdateTs(long timestamp) override { m_listener->SetNextTempUpdateTs(timestamp); }

private:
    void StartPending();
    void ReportLostFiles();

    ILoadingListener* m_listener;
    std::vector<StatePtr> m_running;
    std::vector<StatePtr> m_pending; // came after the start, not started yet
    bool m_started = false;
    bool m_filesLost = false;
};

/// Downloads that run side by side. Reports their progress every frame.
class MultipleResourceLoadState final : public ILoadingState
{
public:
    explicit MultipleResourceLoadState(ILoadingListener* listener) : m_listener(listener) {}
    ~MultipleResourceLoadState() override;

    void Add(std::unique_ptr<AbstractResourceLoadState> download);

    void Start() override;
    void Update(float seconds) override;
    bool IsFinished() const override { return m_downloads.empty(); }
    void Finish() override { m_downloads.clear(); }

private:
    ILoadingListener* m_listener;
    std::vector<std::unique_ptr<AbstractResourceLoadState>> m_downloads; // not finished yet
    DownloadInfo m_info;
};
} // namespace Loading
