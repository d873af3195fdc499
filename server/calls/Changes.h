#pragma once

#include <initializer_list>
#include <string_view>

#include "server/calls/Calls.h"

namespace server
{

/// Which members of the player's state changed since the game was told last, with their values.
Json Changes(Turn& turn);

/// The value of one member for another answer, which thereby tells it.
Json StateMember(Turn& turn, std::string_view name);

/// Another answer has just told the whole village.
void MarkVillageTold(Turn& turn);

/// The game believes in something that did not happen: the next state tells everything.
Json Refused(Turn& turn, Json answer = Json(false));

/// The game may have booked this member by itself: the next state tells it in any case.
void MarkUnsure(Turn& turn, std::initializer_list<std::string_view> members);

} // namespace server
