#include "game_logic/perks/PerksManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>
#include <utility>

/// After a restart it begins at what the server knows the player has seen.
void PerksManager::CheckPopup(Lib::PerkTaskState& state, int64_t target)
{
    if (state.nextPopupProgress < 0)
        state.nextPopupProgress = PerksTable().GetPopupNextProgress(state.clientData, target);
    if (std::min(state.progress, target) < state.nextPopupProgress)
        return;
    state.nextPopupProgress = PerksTable().GetPopupNextProgress(state.progress, target);
    m_popupCandidates.push_back(state.status == Status::Done ? -state.id : state.id);
    Defer("PerksManager::AddTempPerkPopups", 0, &PerksManager::AddTempPerkPopups);
}

/// Of too many, finished tasks come first, then higher ids; the progress of the rest counts as seen.
void PerksManager::AddTempPerkPopups()
{
    std::vector<int> candidates = std::exchange(m_popupCandidates, {});
    const int cap = PerksTable().GetPopupTogetherCap();
    if (cap > 0)
        std::ranges::sort(candidates, {}, [](int id) { return std::pair(id > 0, -std::abs(id)); });

    int queued = 0;
    for (const int id : candidates)
    {
        if (cap > 0 && queued >= cap)
        {
            if (const auto task = m_taskStates.find(id); task != m_taskStates.end())
                MarkShown(task->second);
        }
        else if (!ShouldShowPopup(id))
        {
            ++queued;
            m_popupQueue.push_back(id);
            m_taskPopup.Call(id);
        }
    }
    SendTasksPopup();
}

bool PerksManager::ShouldShowPopup(int popupId) const
{
    return std::ranges::find(m_popupQueue, popupId) != m_popupQueue.end();
}

void PerksManager::TaskShown(int taskId, int64_t shownProgress, bool sendNow, bool onlyIfPending)
{
    constexpr float c_sendDelay = 5;
    const bool wasPending = std::erase_if(m_popupQueue, [=](int id) { return id == taskId || id == -taskId; }) > 0;
    const auto task = m_taskStates.find(taskId);
    if ((onlyIfPending && !wasPending) || task == m_taskStates.end() ||
        std::min(shownProgress, task->second.progress) <= task->second.clientData)
        return;
    MarkShown(task->second);
    if (sendNow)
        SendTasksPopup();
    else
        Defer("PerksManager::SendTasksPopup", c_sendDelay, &PerksManager::SendTasksPopup);
}

void PerksManager::MarkShown(Lib::PerkTaskState& state)
{
    if (state.clientData < state.progress)
        m_shownMarks[state.id] = state.clientData = state.progress;
}

void PerksManager::SendTasksPopup()
{
    for (const auto& [id, progress] : std::exchange(m_shownMarks, {}))
        m_protocol->AddRequestToBatch(Args{{"perkTaskId", id}, {"clientData", progress}}, "perkTask_setClientData",
                                      "perkTask_setClientData", false);
}
