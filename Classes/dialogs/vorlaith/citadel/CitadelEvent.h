#pragma once

#include "promo_actions/PromoEventData.h"

/// What the citadel's windows ask of its event, and tell the statistics.
namespace citadel
{
using Tourney = CitadelPromoEventData::TourneyScheduleEntry;

/// The data of the running event, else of the next one, else of the last one. Null when there is none.
const CitadelPromoEventData* GetEventData();
/// The rules of the running tournament. Null when none runs.
const Tourney* GetTourney();
/// What a place gives; null for nothing. The first range that holds the place counts.
const Tourney::TournamentPrizeInfo* FindPrize(const CitadelPromoEventData* data, int64_t place);

void Report(const char* action);
/// Opens the window that starts the next battle.
void GoToBattle();
} // namespace citadel
