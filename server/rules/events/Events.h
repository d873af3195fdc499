#pragma once

#include <string_view>

#include "server/Calendar.h"
#include "server/data/GameData.h"

namespace server
{

/// The first event of a kind that the game data lists, as "bastion" or "roulette"; null when there is none.
inline const Json& EventOfType(const GameData& data, std::string_view type)
{
    static const Json none;
    for (const Json& event : Items(data.library, "promoEvent"))
        if (Text(event, "promoType") == type)
            return event;
    return none;
}

/// The event of a kind whose turn it is at this time; null when there is none.
inline const Json& EventOfType(const GameData& data, std::string_view type, int64_t time)
{
    static const Json none;
    const Json& events = Get(data.library, "promoEvent");
    for (const Json& event : Items(events))
        if (Text(event, "promoType") == type && HasTurn(events, event, time))
            return event;
    return none;
}

inline bool IsRunning(const Interval& interval, int64_t now)
{
    return interval.start <= now && now < interval.end;
}

} // namespace server
