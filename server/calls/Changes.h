#pragma once

#include <initializer_list>
#include <string_view>

#include "server/calls/Calls.h"

namespace server
{

/// Which members of the player's state changed since the game was told last, with their values.
Json Changes(Turn& turn);

/// One member of the player's state, for another answer. It counts as told from now on.
Json StateMember(Turn& turn, std::string_view name);

/// Notes that another answer has just told the game the whole village.
void MarkVillageTold(Turn& turn);

/// Refuses a call whose effect the game shows already: the next state tells everything. Returns `answer`.
Json Refused(Turn& turn, Json answer = Json(false));

/// Makes the next state tell these members in any case: the game may have booked them by itself.
void MarkUnsure(Turn& turn, std::initializer_list<std::string_view> members);

} // namespace server
