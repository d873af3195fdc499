#include "game_logic/citadel/CitadelRatingUpdateHelper.h"

#include "common/utils/MasterSLocator.h"
#include "engine/base/Scheduler.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/CitadelTournamentManager.h"

using engine::Scheduler;

namespace
{
constexpr const char* c_timer = "CitadelRatingUpdate";
}

void CitadelRatingUpdateHelper::Start(float interval)
{
    Scheduler::instance().restart([](float) { Refresh(); }, this, interval, Scheduler::Forever, 0, false, c_timer);
    Refresh();
}

void CitadelRatingUpdateHelper::Stop()
{
    Scheduler::instance().unschedule(c_timer, this);
}

void CitadelRatingUpdateHelper::Refresh()
{
    auto* tournament = Sl::Get<CitadelTournamentManager>();
    tournament->RequestTournamentData(0);
    tournament->RequestScoresData();
    if (const auto clan = gc()->GetGameInfo().GetClanInfo())
        Alliance().GetAllianceInfo(clan->id);
}
