/*
 * Keeps a queue of actions and advances it by one event per RunActions call: a start or a removal.
 * The walk goes from the oldest entry on and passes those whose Execute returns false, which are
 * asked again at the next call. A started action stays queued as m_current until it no longer
 * reports that it is executing.
 */
#include "common/utils/ConditionalActions.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"

namespace
{
constexpr const char* c_category = "ConditionalActions";
}

bool ConditionalAction::Execute()
{
    // An action without a condition or a function never starts, so it stays in the queue.
    if (!m_condition || !m_action || !m_condition())
        return false;
    m_action();
    return true;
}

void ConditionalActions::AddAction(std::unique_ptr<IConditionalAction> action)
{
    LoggerDoLog(ILogger::Debug, c_category, "Add action %s", action->GetName().c_str());
    const bool othersWait = !m_queue.empty();
    m_queue.push_back(std::move(action));
    if (!othersWait)
        return;
    for (const auto& queued : m_queue)
        LoggerDoLog(ILogger::Debug, c_category, "action: name=%s prior=%d blocker=%s", queued->GetName().c_str(),
                    queued->GetPriority(), queued->IsBlocker() ? "true" : "false");
}

void ConditionalActions::RunActions()
{
    for (auto action = m_queue.begin(); action != m_queue.end(); ++action)
    {
        IConditionalAction* const candidate = action->get();
        if (candidate->IsExecuting())
        {
            QX_ASSERT(candidate == m_current, "Can't be!");
            return;
        }
        // It was started by an earlier call and has stopped executing. A ConditionalAction never
        // reports that it executes, so it can be removed at the call after its start.
        if (candidate == m_current)
        {
            LoggerDoLog(ILogger::Debug, c_category, "Execution finished for action %s", candidate->GetName().c_str());
            m_current = nullptr;
            // Moved out first, so the object is destroyed on return, when the list no longer holds
            // its entry.
            const auto finished = std::move(*action); // its destructor may add others
            m_queue.erase(action);
            return;
        }
        if (candidate->Execute())
        {
            m_current = candidate;
            LoggerDoLog(ILogger::Debug, c_category, "Executed action %s", candidate->GetName().c_str());
            return;
        }
    }
}
