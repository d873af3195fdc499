/*
 * Wraps the settings form in a page or a window and lends it the green button. As a page it founds
 * a clan and shows the price; as a window it saves changes and closes once the player has no clan.
 * While a cooldown runs, the form gives way to the time left. A tap on the button is passed to the
 * form, which checks and sends the values.
 */
#include "dialogs/vorlaith/alliance/ClanSettingsDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/input/Listener.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

CCB_CLASS(ClanSettingsDialog);

ClanSettingsDialog* ClanSettingsDialog::ShowDialog()
{
    auto* dialog = Dialogs().CreateUnlessCurrent<ClanSettingsDialog>("clan_settings_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->StandAlone();
    // The handler keeps a bare pointer to the dialog; this is sound because the connection is a
    // member of that same dialog and ends with it.
    dialog->m_clanChanged = Alliance().GetClanChangedConnection().Connect([dialog] {
        if (!gc()->GetGameInfo().IsInClan())
            dialog->Close();
    });
    return Dialogs().PushDialog(dialog);
}

void ClanSettingsDialog::OnAdded()
{
    m_labelCaption->setString(tr("T_ALLIANCE_EDITOR"));
    m_nodeCost->setVisible(!IsWindow());
    m_nodeHeadLock->setVisible(IsWindow()); // on a page, the tabs are there
    UpdateLabel(m_labelGreen, tr(IsWindow() ? "T_SAVE" : "T_CREATE_ALLIANCE"));
    if (IsWindow())
        Layout::CenterInParent(m_labelGreen.GetNode());
    else
        ShowPrice();

    m_scrollCreate->setContentOffset(m_scrollCreate->minOffset());
    // From here on the form switches the button whenever the state of the name changes.
    m_settings->SetButtonGreen(m_buttonGreen.GetNode());
    // A lock may be absent from the layout. It claims a touch only while visible, so the head
    // lock, hidden on a page, leaves the tabs free.
    for (engine::Node* node : {m_nodeHeadLock.GetNode(), m_nodeBottomLock.GetNode()})
        if (node)
            m_locks.Add(*node, true).began = [node](engine::Touch* touch, engine::Event*) {
                return node->isVisibleOnStage() && NodeTouches::IsInside(node, touch);
            };

    ShowForm(true);
    if (Alliance().GetCooldownLeft() > 0)
        AwaitCooldown();
}

/// Each question about it counts as the longest wait until it is answered, so the end may come nearer.
void ClanSettingsDialog::AwaitCooldown()
{
    // Returns true once no time is left, which ends the schedule. With 90 left, the form is hidden
    // and the time shown; at 0, the form comes back.
    const auto tell = [this](float) {
        const int64_t left = Alliance().GetCooldownLeft();
        ShowForm(left < 1);
        m_labelCooldown->setString(tr("T_ALLIANCE_NOT_AVAILABLE_TIMER", Countdown::Format(left)));
        return left < 1;
    };
    // Called once directly, so that the form isn't seen before the schedule's first turn.
    tell(0);
    ScheduleUntil(tell, static_cast<engine::Node*>(this), 0.5f, 0, "ClanSettingsDialog::AwaitCooldown");
}

/// Shows the price on the button, which rests until the name is accepted anew.
void ClanSettingsDialog::ShowPrice()
{
    CostGuiHelper{.m_node = m_nodeCost.GetNode(),
                  .m_cost = &Alliance().GetAllianceCreateCost(),
                  .m_spriteSize = ResourceSpriteSize::Small,
                  .m_available = PlayerResources(),
                  .m_fontSize = 24,
                  .m_formatter = FormatGrouped,
                  .m_parentScale = utils::GetResolutionScale()}
        .CreateAndLayoutCostData();
    CentreRow(m_labelGreen.GetNode(), m_nodeCost.GetNode(), 10);
    // Done by hand, as the form doesn't have the button yet when OnAdded calls this.
    m_buttonGreen->setEnabled(false);
    renderGrey(m_buttonGreen->backgroundForState(engine::ControlState::Disabled));
}

void ClanSettingsDialog::ShowForm(bool show)
{
    m_nodeBottom->setVisible(show);
    m_scrollCreate->setVisible(show);
    m_labelCooldown->setVisible(!show);
}

void ClanSettingsDialog::OnButtonGreen()
{
    // Outside a window the page founds a clan, so the form is told to create one.
    m_settings->OnButtonGreen(!IsWindow());
}
