/*
 * Reads an event's type from its JSON and offers it to one family after another until one of them
 * makes the event.
 */
#include "game_logic/Tutor/events/EventFactory.h"

#include "game_logic/Tutor/events/EventParts.h"

namespace tutor::event
{
std::unique_ptr<EventBase> CreateEvent(const JsonValue& value)
{
    const std::optional<Type> type = ParseType(Text(value, "type"));
    if (!type)
        return nullptr;
    for (const auto create :
         {CreateFlowEvent, CreatePointingEvent, CreateWindowEvent, CreateMapEvent, CreateBattleEvent, CreateStateEvent})
    {
        // The first event made settles the result; if it is turned down for lack of parents, no
        // other family is asked.
        if (std::unique_ptr<EventBase> event = create(*type, value))
            return type == Type::Start || !event->GetParents().empty() ? std::move(event) : nullptr;
    }
    return nullptr;
}
} // namespace tutor::event
