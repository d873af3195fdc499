#pragma once

#include "common/utils/MasterSLocator.h"
#include "engine/files/Data.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "promo_actions/PromoEventData.h"

#include <optional>
#include <unordered_map>

namespace Lib::Schedule
{
struct PromoSchedules;
}

/// The calendar of promo events: which of a type run now, which ran last and which comes next. Its notify signal tells
/// of each start, and of each end one second late. Don't keep what the queries return: it lasts until the next signal.
class PromoActionsManager final : public IPromoEvents, private GameLibListener
{
public:
    PromoActionsManager();
    ~PromoActionsManager() override;

    /// Null when there is none. Valid until the design data is loaded anew.
    const PromoEventBase* GetEvent(int eventId) const;
    /// The event of a run, which may be null.
    const PromoEventBase* GetEventOf(const EventScheduleInfo* run) const
    {
        return run ? GetEvent(run->eventId) : nullptr;
    }

    /// Null for an unknown event and for one of another kind.
    template <class Data>
    const Data* FindData(int eventId) const
    {
        const PromoEventBase* event = GetEvent(eventId);
        return event ? event->Find<Data>() : nullptr;
    }

    const EventScheduleInfo* GetCurrentEvent(const std::string& type) override;
    const std::vector<EventScheduleInfo>* GetCurrentEvents(const std::string& type) override;
    const EventScheduleInfo* GetNearestEvent(const std::string& type, bool next, bool current) override;

    const CitadelEventTerms* GetCitadelTerms(int id) const override { return FindData<CitadelPromoEventData>(id); }
    const GemEventTerms* GetGemTerms(int id) const override { return FindData<PatrickPromoEventData>(id); }
    const RouletteEventTerms* GetRouletteTerms(int id) const override { return FindData<RoulettePromoEventData>(id); }

private:
    /// The runs of one promo type, as they stood when they were last worked out.
    struct TypeEvents
    {
        std::vector<int32_t> eventIds; // in the order of the design data
        bool calculated = false;
        std::vector<EventScheduleInfo> current;
        std::optional<EventScheduleInfo> last;
        std::optional<EventScheduleInfo> next;

        /// Calls back with the id and the moment of each start or end that it knows to be ahead.
        template <class Visit>
        void ForEachChange(Visit visit) const;
    };

    void OnGotLibData(const JsonValue& root) override;
    bool Init();
    TypeEvents* FindType(const std::string& type);
    void CalculateTypeEvents(TypeEvents& events);
    void FireDueEvents();
    void ScheduleNextEvent();

    std::unordered_map<int32_t, PromoEventBase> m_events;
    std::map<std::string, TypeEvents> m_promoByType;
    engine::Data m_scheduleFile;
    const Lib::Schedule::PromoSchedules* m_schedules = nullptr; // in that file
    ScheduleContainer m_nextEventTimer;
    ScopedConnection m_gameReady;
};

inline PromoActionsManager& PromoCalendar()
{
    return *Sl::Get<PromoActionsManager>();
}
