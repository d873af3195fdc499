/*
 * Answers the game's questions about promo events from public fields, which a test can change at
 * will. It is lent to the service locator while it lives, and the game gets pointers to the
 * fields, so a later change shows through them.
 */
#pragma once

#include "game_logic/player/PromoEvents.h"
#include "server/Calendar.h"
#include "tests/support/driver/Driver.h"

/// Stands in the door of the promo events: every event has one run, by default the server's. Make it before the game.
class Events final : public IPromoEvents
{
public:
    Events()
    {
        const server::Interval interval = server::CurrentEventInterval(Driver::Options().time);
        run = {1, interval.start, interval.end};
        Sl::Lend<IPromoEvents>(this);
    }
    ~Events() override { Sl::Lend<IPromoEvents>(nullptr); }

    const EventScheduleInfo* GetCurrentEvent(const std::string&) override
    {
        // The start belongs to the run and the end doesn't: zero time left counts as reached for
        // both.
        return gc()->GetTimeLeft(run.start) <= 0 && gc()->GetTimeLeft(run.end) > 0 ? &run : nullptr;
    }
    const EventScheduleInfo* GetNearestEvent(const std::string& type, bool next, bool current) override
    {
        // A run between its start and end fits neither question, so it is given just when the
        // caller also accepts the current one.
        const bool fits = next ? gc()->GetTimeLeft(run.start) > 0 : gc()->GetTimeLeft(run.end) <= 0;
        return fits ? &run : current ? GetCurrentEvent(type) : nullptr;
    }
    const CitadelEventTerms* GetCitadelTerms(int) const override { return &citadel; }
    const GemEventTerms* GetGemTerms(int) const override { return &gem; }
    const RouletteEventTerms* GetRouletteTerms(int) const override { return &roulette; }

    void Notify(const std::string& type) { m_notifySignal.Call(run.eventId, type); }

    EventScheduleInfo run;
    GemEventTerms gem;
    // As in the design data.
    CitadelEventTerms citadel{3, {50, 25}, {}, {}};
    RouletteEventTerms roulette{30, 1, "harvest", "harvest", {}};
};
