// What leads to the top event: the menu of its building, and a greeting after login.
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "promo_actions/InfoWindowAction.h"
#include "schemas/buildings_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventPromoDialog.h"
#include "top_event/TopEventStub.h"
#include "top_event/TopEventTournament.h"
#include "top_event/gifts/TopEventGifts.h"
#include "utils/StatManager.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
class GuiMenuTopEvent final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({"T_HERO_BUTTON", "ipad_icon_add_heroes.png", OpenHero});
        if (!TopEvent().IsEnabled())
            return;
        AddButton({"T_UPGRADE", "ipad_icon_build.png", WithBuilding([](GameBuilding& found) { ShowUpgrade(found); })});
        AddButton({"T_GIFTS", "ipad_icon_event_gift.png", OpenGifts});
        AddButton({"T_TOURNAMENT", "ipad_icon_event_tournament.png", OpenTournament});
    }
    static void OpenHero() { TavernHeroInfo::Show(TopEvent().GetTopEventInfo().heroId, false, nullptr); }
    static void OpenGifts() { TopEventGifts::Show(false); }
    static void OpenTournament()
    {
        const TopEventManager& event = TopEvent();
        if (event.IsTournamentActive() && event.CanParticipateInTournament())
            TopEventTournamentDialog::Show();
        else
            TopEventStub::Show();
    }
};

bool WantsTopEventPromo()
{
    const TopEventManager& event = TopEvent();
    const EventScheduleInfo* run = event.IsEnabled() ? event.GetPromoInfo(true) : nullptr;
    return run && run->eventId > 0 && !event.PromoWindowStop() &&
           (Buildings().GetBuildingServerId(event.GetEventBuildingId()) > 0 ||
            gc()->GetTimeLeft(event.GetTopEventInfo().availableTimestamp) <= 0);
}

CCBLayer* ShowTopEventPromo()
{
    gc()->GetStatManager()->Event("eventPromoWindow", {{"action", "open"}, {"from", "on_start"}});
    return TopEventPromoDialog::Create();
}
} // namespace

BUILDING_MENU(TopEvent, GuiMenuTopEvent, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::TopEvent) && building.GetLevel() > 0;
});
GREETING("EventPromoWindow", {WantsTopEventPromo, ShowTopEventPromo});
