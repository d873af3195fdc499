#include "game_logic/Tutor/events/EventParts.h"

namespace tutor::event
{
std::unique_ptr<EventBase> CreateBattleEvent(Type, const JsonValue&)
{
    // TODO(BattleMapLayer): the events "battle", "spawn", "battle_res", "battle_end" and "mission" (the lead does it).
    return nullptr;
}
} // namespace tutor::event
