#include "game_logic/controller/ScheduleContainer.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/TimeManager.h"

#include <algorithm>
#include <map>
#include <new>
#include <utility>
#include <vector>

/// Keeps the waiting containers by due time and calls them, once a frame.
class SchedulerQX
{
public:
    /// Null only when memory has run out.
    static SchedulerQX* GetInstance()
    {
        static SchedulerQX* s_scheduler = nullptr;
        if (s_scheduler)
            return s_scheduler;
        s_scheduler = new (std::nothrow) SchedulerQX;
        if (QX_ASSERT(s_scheduler != nullptr, "FATAL: Not enough memory"))
            engine::Scheduler::instance().scheduleUpdate(s_scheduler, 0, false);
        return s_scheduler;
    }

    void Schedule(ScheduleContainer* container, int64_t time) { m_schedule[time].push_back(container); }

    void Unschedule(ScheduleContainer* container)
    {
        for (auto slot = m_schedule.begin(); slot != m_schedule.end(); ++slot)
        {
            if (!std::erase(slot->second, container))
                continue;
            if (slot->second.empty())
                m_schedule.erase(slot);
            break;
        }
        std::replace(m_due.begin(), m_due.end(), container, static_cast<ScheduleContainer*>(nullptr));
    }

    void update(float)
    {
        const TimeManager* clock = m_schedule.empty() ? nullptr : Sl::TryGet<TimeManager>();
        if (!clock)
            return;

        const int64_t now = clock->GetTime(0);
        const auto firstLater = m_schedule.upper_bound(now);
        for (auto slot = m_schedule.begin(); slot != firstLater; ++slot)
            m_due.insert(m_due.end(), slot->second.begin(), slot->second.end());
        m_schedule.erase(m_schedule.begin(), firstLater);

        for (ScheduleContainer* const& container : m_due) // a call may cancel those behind it
        {
            if (container)
                container->Call();
        }
        m_due.clear();
    }

private:
    std::map<int64_t, std::vector<ScheduleContainer*>> m_schedule; // none of the lists is empty
    std::vector<ScheduleContainer*> m_due;                         // in the running pass; null once cancelled
};

void ScheduleContainer::Schedule(const std::function<void()>& function, int64_t time)
{
    auto copy = function; // it may be the one that waits here
    Unschedule();
    SchedulerQX* scheduler = copy ? SchedulerQX::GetInstance() : nullptr;
    if (!scheduler)
        return;
    scheduler->Schedule(this, time);
    m_function = std::move(copy);
}

void ScheduleContainer::Unschedule()
{
    if (!m_function)
        return;
    SchedulerQX::GetInstance()->Unschedule(this);
    m_function = nullptr;
}

void ScheduleContainer::Call()
{
    const auto function = std::exchange(m_function, nullptr); // it may destroy this container
    if (function)
        function();
}
