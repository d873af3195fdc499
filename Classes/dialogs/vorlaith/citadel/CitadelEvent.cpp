#include "dialogs/vorlaith/citadel/CitadelEvent.h"

#include "dialogs/vorlaith/citadel/EvilCitadelDialog.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/StatManager.h"

#include <algorithm>

namespace
{
const CitadelPromoEventData* DataOf(const EventScheduleInfo* run)
{
    return run ? PromoCalendar().FindData<CitadelPromoEventData>(run->eventId) : nullptr;
}
} // namespace

const CitadelPromoEventData* citadel::GetEventData()
{
    return DataOf(Citadel().GetCitadelPromoInfo());
}

const citadel::Tourney* citadel::GetTourney()
{
    const CitadelPromoEventData* data = DataOf(Citadel().GetActiveTourneyPromo());
    return data ? data->tourney.get() : nullptr;
}

const citadel::Tourney::TournamentPrizeInfo* citadel::FindPrize(const CitadelPromoEventData* data, int64_t place)
{
    if (!data || !data->tourney)
        return nullptr;
    const auto& prizes = data->tourney->prizes;
    const auto found = std::ranges::find_if(
        prizes, [place](const auto& prize) { return prize.fromPlace <= place && place <= prize.toPlace; });
    return found != prizes.end() ? &*found : nullptr;
}

void citadel::Report(const char* action)
{
    gc()->GetStatManager()->Event("citadelWindow", {{"action", action}});
}

void citadel::GoToBattle()
{
    Report("to_battle");
    EvilCitadelDialog::ShowDialog();
}
