#pragma once

#include "common/utils/Json.h"

#include <memory>

namespace tutor
{
class EventBase;

namespace event
{
enum class Type; // ScenarioWords.h

/// Null for an unknown "type", and for any event but the start that has no parent.
std::unique_ptr<EventBase> CreateEvent(const JsonValue& value);

// Each family makes the types that are its own, and gives null for others.
std::unique_ptr<EventBase> CreateFlowEvent(Type type, const JsonValue& value);
std::unique_ptr<EventBase> CreatePointingEvent(Type type, const JsonValue& value);
std::unique_ptr<EventBase> CreateWindowEvent(Type type, const JsonValue& value);
std::unique_ptr<EventBase> CreateMapEvent(Type type, const JsonValue& value);
std::unique_ptr<EventBase> CreateBattleEvent(Type type, const JsonValue& value);
std::unique_ptr<EventBase> CreateStateEvent(Type type, const JsonValue& value);
} // namespace event
} // namespace tutor
