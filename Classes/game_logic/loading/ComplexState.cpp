#include "game_logic/loading/ComplexState.h"

#include "common/utils/Assert.h"
#include "common/utils/Time.h"
#include "game_logic/loading/ResourceLoadState.h"

#include <utility>

namespace Loading
{
void ComplexState::Start()
{
    m_started = true;
    for (const StatePtr& state : m_running)
        state->Start();
}

void ComplexState::Update(float seconds)
{
    for (size_t i = 0; i < m_running.size();)
    {
        m_running[i]->Update(seconds);
        if (m_running[i]->IsFinished())
            m_running.erase(m_running.begin() + long(i));
        else
            ++i;
    }
    StartPending();
    if (m_running.empty())
        ReportLostFiles();
}

void ComplexState::StartPending()
{
    for (size_t i = 0; i < m_pending.size(); ++i) // a start may add more
    {
        m_running.push_back(std::move(m_pending[i]));
        m_running.back()->Start();
    }
    m_pending.clear();
}

void ComplexState::Finish()
{
    for (const StatePtr& state : m_running)
        state->Finish();
    m_pending.clear();
    m_running.clear();
    m_started = false;
    ReportLostFiles();
}

void ComplexState::OnError(Error error)
{
    if (error == Error::Resource)
        m_filesLost = true;
    else
        m_listener->OnError(error);
}

void ComplexState::ReportLostFiles()
{
    if (std::exchange(m_filesLost, false))
        m_listener->OnError(Error::Resource);
}

void ComplexState::AddState(StatePtr state)
{
    if (QX_ASSERT(state, "Wrong type added!"))
        (m_started ? m_pending : m_running).push_back(std::move(state));
}

MultipleResourceLoadState::~MultipleResourceLoadState() = default;

void MultipleResourceLoadState::Add(std::unique_ptr<AbstractResourceLoadState> download)
{
    ++m_info.filesTotal;
    m_info.bytesTotal += int64_t(download->GetExpectedSize());
    m_downloads.push_back(std::move(download));
}

void MultipleResourceLoadState::Start()
{
    for (const auto& download : m_downloads)
        download->Start();
}

void MultipleResourceLoadState::Update(float seconds)
{
    m_info.time = TimeMilliseconds();
    m_info.bytesInProgress = 0;
    std::erase_if(m_downloads, [&](const auto& download) {
        download->Update(seconds);
        const auto received = int64_t(download->GetReceivedBytes());
        if (!download->IsFinished())
        {
            m_info.bytesInProgress += received;
            return false;
        }
        ++m_info.filesFinished;
        m_info.bytesFinished += received;
        return true;
    });
    m_listener->OnDLInfo(m_info);
}
} // namespace Loading
