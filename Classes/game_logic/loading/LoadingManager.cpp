/*
 * Works through a queue of states, one at a time, with a frame's work in each update(). DoLoading
 * fills the queue with the six steps of a loading, Recover with four checks after a pause; states
 * may add others through the listener methods. When the queue runs dry, EndRun calls the done
 * delegate, whereas an error that counts cuts off the waiting states and, unless it asks for a
 * restart, picks another delegate. Reset and EndCheck swap in a new queue, which may happen while
 * a state of the old one is still running.
 */
#include "game_logic/loading/LoadingManager.h"

#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/IndexStates.h"
#include "game_logic/loading/LoadingStateFactory.h"
#include "game_logic/loading/ServerStates.h"
#include "map_layers/home/HomeScene.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

#include <algorithm>
#include <list>
#include <utility>

namespace
{
constexpr const char* c_category = "LoadingManager";
constexpr int c_updatePriority = 100;
} // namespace

namespace Loading
{
/// The state that runs and those that follow it.
class StateQueue
{
public:
    StateQueue() { LoggerDoLog(ILogger::Critical, c_category, "StateQueue() created"); }
    ~StateQueue()
    {
        LoggerDoLog(ILogger::Critical, c_category, "~StateQueue() destroyed");
        LogStates();
        while (!m_states.empty())
            m_states.pop_front();
    }
    StateQueue(const StateQueue&) = delete;
    StateQueue& operator=(const StateQueue&) = delete;

    bool IsEmpty() const { return m_states.empty(); }
    unsigned long Size() const { return m_states.size(); }
    ILoadingState& Head() const { return *m_states.front(); }

    void AddState(StatePtr state)
    {
        LoggerDoLog(ILogger::Critical, c_category, "StateQueue add %p", static_cast<void*>(state.get()));
        m_states.push_back(std::move(state));
    }

    void AddStateNext(StatePtr state)
    {
        LoggerDoLog(ILogger::Critical, c_category, "StateQueue add next to %s %p", IsEmpty() ? "empty" : "list",
                    static_cast<void*>(state.get()));
        // With A running and B waiting, adding C gives A, C, B; adding D then gives A, D, C, B. An
        // empty queue has no place after its head, so there the state becomes the head.
        m_states.insert(IsEmpty() ? m_states.end() : std::next(m_states.begin()), std::move(state));
    }

    void Drop()
    {
        LoggerDoLog(ILogger::Critical, c_category, "StateQueue drop %p", static_cast<void*>(m_states.front().get()));
        m_states.pop_front();
    }

    /// Deletes all states but the one that runs.
    void DeleteTail()
    {
        LoggerDoLog(ILogger::Critical, c_category, "StateQueue delete tail");
        LogStates();
        // The head stays, since the call that leads here may come from its own Update.
        if (!IsEmpty())
            m_states.erase(std::next(m_states.begin()), m_states.end());
    }

private:
    void LogStates() const
    {
        LoggerDoLog(ILogger::Critical, c_category, "StateQueue %zu states", m_states.size());
        int number = 0;
        for (const StatePtr& state : m_states)
            LoggerDoLog(ILogger::Critical, c_category, "StateQueue %d = %p state", ++number,
                        static_cast<void*>(state.get()));
    }

    std::list<StatePtr> m_states;
};
} // namespace Loading

using Loading::Error;

LoadingManager::LoadingManager(GameProtocol* protocol) : m_protocol(protocol)
{
    Init();
}

LoadingManager::~LoadingManager()
{
    UnscheduleUpdate();
    // m_queue is null while the states go; OnError returns before using it, as DropSilently sets
    // m_errored.
    DropSilently(std::exchange(m_queue, nullptr));
}

void LoadingManager::Init()
{
    // The new queue starts empty, so update() has nothing to do until DoLoading. Recover is
    // ignored until then, as m_scheduled is set.
    ScheduleUpdate();
    DropSilently(std::exchange(m_queue, std::make_shared<Loading::StateQueue>()));
    m_errored = false;
    m_done = false;
    m_headStarted = false;
    m_mostQueued = 0;
    m_protocolStatus = m_protocol->GetProtocolChangedStatusSignal().Connect([this] { OnProtocolStatus(); });
    m_answersLost = m_protocol->GetAnswersLostSignal().Connect([this] { EndCheck(); });
    m_texturesLoaded = false;
    m_localesLoaded = false;
    m_loadedChanged.Call();
}

void LoadingManager::DropSilently(std::shared_ptr<Loading::StateQueue> queue)
{
    // With m_errored set, OnError ignores what dying states report. The old value comes back
    // afterwards, or the next run would begin as failed. If update() still holds the queue, the
    // states live on until it drops them.
    const bool errored = std::exchange(m_errored, true);
    queue.reset();
    m_errored = errored;
}

void LoadingManager::EndCheck()
{
    // A first loading goes on; only a run after a finished one is ended. m_done stays true and no
    // delegate is called.
    if (!IsChecking())
        return;
    UnscheduleUpdate();
    DropSilently(std::exchange(m_queue, std::make_shared<Loading::StateQueue>()));
    m_headStarted = false;
}

void LoadingManager::Reset()
{
    UnscheduleUpdate();
    Init();
}

void LoadingManager::ScheduleUpdate()
{
    if (m_scheduled)
        return;
    LoggerDoLog(ILogger::Debug, c_category, "LoadingManager::ScheduleUpdate()");
    m_scheduled = true;
    engine::Scheduler::instance().scheduleUpdate(this, c_updatePriority, false);
}

void LoadingManager::UnscheduleUpdate()
{
    if (!m_scheduled)
        return;
    LoggerDoLog(ILogger::Debug, c_category, "LoadingManager::UnscheduleUpdate()");
    m_scheduled = false;
    engine::Scheduler::instance().unscheduleUpdate(this);
}

void LoadingManager::DoLoading(const LoaderDelegates& delegates)
{
    using Loading::LoadingStateFactory::GlobalStep;
    LoggerDoLog(ILogger::Info, c_category, "DoLoading");
    // 0 counts as due until ProcessIndexState sets the real time.
    m_nextTempUpdate = 0;
    m_delegates = delegates;
    for (const GlobalStep step : {GlobalStep::Index, GlobalStep::Downloads, GlobalStep::Data, GlobalStep::Consent,
                                  GlobalStep::Sync, GlobalStep::Home})
        AddState(Loading::LoadingStateFactory::CreateState(this, m_protocol, step));
    ScheduleUpdate();
}

void LoadingManager::Recover(const LoaderDelegates& delegates)
{
    if (m_scheduled)
        return;
    LoggerDoLog(ILogger::Info, c_category, "CheckVersions");
    // m_done is left as it is: together with m_scheduled it marks the run as a check.
    m_errored = false;
    m_delegates = delegates;
    AddState(std::make_unique<Loading::CheckIndexVersionState>(m_protocol, this));
    AddState(std::make_unique<Loading::SimpleProcessIndexState>(this));
    AddState(std::make_unique<Loading::RecoverState>());
    AddState(std::make_unique<Loading::CheckTimeState>(this));
    // The first check starts at once instead of in the next frame, and m_headStarted keeps
    // update() from starting it again.
    if (!std::exchange(m_headStarted, true))
        m_queue->Head().Start();
    ScheduleUpdate();
}

void LoadingManager::update(float seconds)
{
    if (m_queue->IsEmpty())
        return;
    std::shared_ptr<Loading::StateQueue> queue = m_queue; // the state may have the game loaded anew
    Loading::ILoadingState& state = queue->Head();
    if (!std::exchange(m_headStarted, true))
        state.Start();
    if (queue == m_queue)
        state.Update(seconds);
    // The flags belong to the new queue by now, so only the old one is dropped.
    if (queue != m_queue)
        return DropSilently(std::move(queue));
    if (!state.IsFinished())
        return;

    // The signal comes before Drop, while the state still exists. With six states queued and none
    // added, the first to end gives 5 and 6, the last 0 and 6.
    if (!m_errored) // or it would look like the last step
        m_stateChanged.Call(&state, m_queue->Size() - 1, m_mostQueued);
    m_queue->Drop();
    m_headStarted = false;
    if (m_queue->IsEmpty())
        EndRun();
}

void LoadingManager::EndRun()
{
    m_done = true;
    // Unscheduled before the delegate is called, or a Recover from there would be ignored.
    UnscheduleUpdate();
    if (!m_errored && m_delegates.done)
        m_delegates.done();
}

void LoadingManager::OnProtocolStatus()
{
    if (m_protocol->GetStatus().code != GameProtocol::StatusCode::Failed)
        return;
    // No delegate is called here. The running state may still end, and errors it reports are
    // ignored.
    m_queue->DeleteTail();
    m_errored = true;
}

void LoadingManager::OnError(Error error)
{
    if (m_errored || error == Error::Delete)
        return;
    // While the player is elsewhere m_errored stays false, so the remaining checks still run.
    if (IsChecking() && !MayLoadAnew())
    {
        m_nextTempUpdate = 0; // the way home loads anew
        return;
    }
    // Set before the tail is deleted, so that errors from states destroyed there are ignored.
    m_errored = true;
    m_queue->DeleteTail();
    if (error == Error::Restart)
    {
        UnscheduleUpdate();
        return EventBus::Instance()->m_restartRequired.Call();
    }

    const bool hasFailedToCome = error == Error::Connection || error == Error::Resource;
    const std::function<void()>& delegate = error == Error::Banned ? m_delegates.banned
                                            : hasFailedToCome      ? m_delegates.connectionFailed
                                                                   : m_delegates.failed;
    if (delegate)
        delegate();
}

void LoadingManager::AddState(Loading::StatePtr state)
{
    m_queue->AddState(std::move(state));
    m_mostQueued = std::max(m_mostQueued, m_queue->Size());
}

void LoadingManager::AddNextState(Loading::StatePtr state)
{
    m_queue->AddStateNext(std::move(state));
}

void LoadingManager::OnTexturesLoaded()
{
    m_texturesLoaded = true;
    m_loadedChanged.Call();
}

void LoadingManager::OnLocalesLoaded()
{
    m_localesLoaded = true;
    m_loadedChanged.Call();
}

void LoadingManager::LoadErrorTextures()
{
    if (!m_texturesLoaded)
        Loading::LoadingStateFactory::LoadInterfaceTextures(this);
}

bool LoadingManager::TempUpdateReady() const
{
    return Sl::Get<TimeManager>()->GetTimeLeft(m_nextTempUpdate) <= 0;
}

bool LoadingManager::MayLoadAnew()
{
    return dynamic_cast<HomeScene*>(gc()->GetActiveScene()) && !Scenes().IsWaitingForData();
}

void LoadingManager::ScheduleTempIndexUpdate(int64_t timestamp)
{
    m_tempUpdate.Schedule(
        [] {
            // Asked when the time comes, not when it is set. Away from the village the moment
            // passes unused; m_nextTempUpdate was set no later than the due time, so
            // TempUpdateReady brings the new loading on the way home.
            if (!MayLoadAnew())
                return;
            gc()->GetStatManager()->Event("TempUpdate", {{"info_action", "update temp assets"}});
            gc()->CustomError();
        },
        timestamp);
}
