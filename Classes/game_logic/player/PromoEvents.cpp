/*
 * Compares an event's run with the current time and finds the registered events, falling back to
 * an object that knows none.
 */
#include "game_logic/player/PromoEvents.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/TimeManager.h"

namespace
{
int64_t NowFor(int eventId)
{
    QX_ASSERT(eventId > 0, "Don't check schedule time without event");
    return Sl::Get<TimeManager>()->GetTime(0);
}
} // namespace

bool EventScheduleInfo::IsUpcoming() const
{
    // With start 100 and end 200, 99 is upcoming, 100 to 199 active and 200 ended.
    return NowFor(eventId) < std::min(start, end);
}

bool EventScheduleInfo::IsActive() const
{
    const int64_t now = NowFor(eventId);
    return start <= now && now < end;
}

bool EventScheduleInfo::IsEnded() const
{
    return NowFor(eventId) >= std::max(start, end);
}

IPromoEvents& IPromoEvents::Get()
{
    static IPromoEvents none;
    IPromoEvents* events = Sl::TryGet<IPromoEvents>();
    return events ? *events : none;
}
