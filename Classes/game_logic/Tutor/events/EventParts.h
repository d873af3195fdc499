#pragma once

#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/Scenario.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/Tutor/events/EventFactory.h"

class IGameMap;

// What the families of events share.
namespace tutor::event
{
// Members of an event's description.

inline std::string Text(const JsonValue& value, std::string_view name)
{
    std::string text;
    JsonHelper::ReadString(value, name, text);
    return text;
}

inline bool Flag(const JsonValue& value, std::string_view name)
{
    return JsonHelper::ReadBool(JsonHelper::GetValue(value, name));
}

template <class T>
T Number(const JsonValue& value, std::string_view name, T whenMissing)
{
    JsonHelper::ReadInt(value, name, whenMissing);
    return whenMissing;
}

inline GuiAccessibilityManager& Gui()
{
    return *Sl::Get<GuiAccessibilityManager>();
}

/// The scene's map when it is of that class; the scene may be null.
template <class Map = IGameMap>
Map* MapOf(auto* scene)
{
    return scene ? dynamic_cast<Map*>(scene->GetMap()) : nullptr;
}

/// An event that does one thing, and is done.
class InstantEvent final : public EventBase
{
public:
    InstantEvent(const JsonValue& value, std::function<void()> act) : EventBase(value), m_act(std::move(act)) {}

    void Perform() override
    {
        m_act();
        NotifyDone();
    }

private:
    std::function<void()> m_act;
};

inline std::unique_ptr<EventBase> Instant(const JsonValue& value, std::function<void()> act)
{
    return std::make_unique<InstantEvent>(value, std::move(act));
}
} // namespace tutor::event
