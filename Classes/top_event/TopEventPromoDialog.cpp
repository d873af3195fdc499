/*
 * Fills the event's promo window and decides what its single button does. A first press claims the
 * reward if the event is enabled and its building stands, opens the shop if the building is
 * missing, and just closes the window if the event is off. The back key takes the same path as the
 * button.
 */
#include "top_event/TopEventPromoDialog.h"

#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

CCB_CLASS(TopEventPromoDialog);

namespace
{
constexpr int c_grownLevel = 10;    // of the building as it is praised
constexpr float c_claimSeconds = 1; // the gifts open meanwhile

bool HasBuilding()
{
    return Buildings().GetBuildingServerId(TopEvent().GetEventBuildingId()) > 0;
}
} // namespace

TopEventPromoDialog* TopEventPromoDialog::Create()
{
    return CreateTopEventWindow<TopEventPromoDialog>("TopEventPromoDialog");
}

void TopEventPromoDialog::OnLoaded()
{
    const EventScheduleInfo* run = TopEvent().GetPromoInfo(true);
    // The later of the two ends counts, so the days shown cover the building's own time if it
    // outlasts the event.
    const int64_t end = std::max(TopEvent().GetEventBuildingShiftedDeathTime(), run ? run->end : 0);
    m_labelDesc2->SetText(tr("T_EVENT_NEWS_DESC_2", utils::timeFormat::formatDays(gc()->GetTimeLeft(end))));
    CompositeViewFactory::CreateForGUI(TopEvent().GetEventBuildingId(), c_grownLevel, m_nodeBuilding.GetNode());
    m_labelButtonText->SetText(tr(HasBuilding() ? "T_EVENT_NEWS_BTN" : "T_EVENT_NEWS_BUILD"));
}

void TopEventPromoDialog::OnButton()
{
    // The flag is set by the first press. The window stays open for a moment after a claim, and a
    // second press then closes it at once without claiming or reporting again.
    if (std::exchange(m_isDone, true))
        return Close();
    gc()->GetStatManager()->Event("eventPromoWindow", {{"action", "close"}});
    if (TopEvent().IsEnabled() && HasBuilding())
    {
        TopEvent().GetPromoReward();
        return scheduleOnce([this](float) { Close(); }, c_claimSeconds, "Close");
    }
    // Reached with the event enabled only if the building is missing, as the branch above returns.
    if (TopEvent().IsEnabled())
        Shop2Dialog::ShowShopFind("eventPromo", TopEvent().GetEventBuildingId());
    Close();
}
