#include "dialogs/vorlaith/shop/EventNeedResources.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/controller/GameController.h"
#include "top_event/TopEventBillingDialog.h"
#include "top_event/TopEventManager.h"
#include "utils/StatManager.h"

CCB_CLASS(EventNeedResources);

namespace
{
void Report(const char* action)
{
    gc()->GetStatManager()->Event("eventNeedResources", {{"action", action}});
}

void GoToCitadel()
{
    Dialogs().CloseAllDialogs();
    Report("portal");
    CitadelDialog::ShowDialog();
}

void GoToBattle()
{
    Dialogs().CloseAllDialogs();
    Report("battle");
    PvpPveDialog::ShowDialog("EventNeedResources");
}
} // namespace

EventNeedResources* EventNeedResources::Show(const CostPair& missing)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<EventNeedResources>("event_need_resources.ccbi");
    if (dialog)
        dialog->SetCost(missing);
    return Dialogs().PushDialog(dialog);
}

void EventNeedResources::OnLoaded()
{
    UpdateLabel(m_labelCaption, tr("T_BUY_RESOURCES_HEADER"));
    UpdateLabel(m_labelBattle, tr("T_FREE_STUDENTS"));
    UpdateLabel(m_labelBuy, tr("T_BUY"));
    if (!TopEvent().IsEventBillingAvailable())
        HideBuyButton();
}

void EventNeedResources::OnAdded()
{
    Report("open");
}

void EventNeedResources::SetCost(const CostPair& missing)
{
    m_labelCost->setString(FormatGrouped(missing.amount));
    const TopEventInfo& event = TopEvent().GetTopEventInfo();
    const bool forChance = missing.resourceId == event.chanceCost.resourceId;
    if (!missing.HasCost() || (!forChance && missing.resourceId != event.upgradeCost.resourceId))
        return;

    utils::image::StretchIntoNode(m_spriteCostHolder.GetNode(),
                                  getResourceSprite(missing.resourceId, ResourceSpriteSize::Big));
    m_battleCallback = forChance ? GoToCitadel : GoToBattle;
    if (!forChance)
        return;
    UpdateLabel(m_labelCaption, tr("T_ELIXIR_AT_CITADEL"));
    UpdateLabel(m_labelBattle, tr("T_BUILDING_147"));
    HideBuyButton();
}

void EventNeedResources::HideBuyButton()
{
    m_buttonBuy->setVisible(false);
    Layout::CenterInParent(m_buttonBattle.GetNode());
}

void EventNeedResources::OnClose()
{
    Report("close");
    Close();
}

void EventNeedResources::OnBuy()
{
    Report("buy");
    if (!TopEventBillingDialog::ShowDialog(true)) // the offer has ended meanwhile
        HideBuyButton();
}

void EventNeedResources::OnBattle()
{
    if (m_battleCallback)
        m_battleCallback();
}
