#include "dialogs/vorlaith/alliance/ClanSettingsDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/input/Listener.h"
#include "game_logic/alliance/AllianceManager.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

#include <algorithm>

CCB_CLASS(ClanSettingsDialog);

namespace
{
constexpr const char* c_cooldownTimer = "clan_dialog_update_time";
constexpr int64_t c_day = 86400;

int64_t CooldownLeft()
{
    return Sl::Get<AllianceManager>()->GetCooldownLeft();
}
} // namespace

ClanSettingsDialog* ClanSettingsDialog::ShowDialog()
{
    auto* dialog = Dialogs().CreateUnlessCurrent<ClanSettingsDialog>("clan_settings_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->StandAlone();
    return Dialogs().PushDialog(dialog);
}

void ClanSettingsDialog::OnAdded()
{
    m_labelCaption->setString(tr("T_ALLIANCE_EDITOR"));
    m_nodeCost->setVisible(!IsWindow());
    UpdateLabel(m_labelGreen, tr(IsWindow() ? "T_SAVE" : "T_CREATE_ALLIANCE"));
    if (IsWindow())
        Layout::CenterInParent(m_labelGreen.GetNode());
    else
        ShowPrice();

    m_scrollCreate->setContentOffset(m_scrollCreate->minOffset());
    m_settings->SetButtonGreen(m_buttonGreen.GetNode());
    for (engine::Node* node : {m_nodeHeadLock.GetNode(), m_nodeBottomLock.GetNode()})
        if (node)
            m_locks.Add(*node, true).began = [node](engine::Touch* touch, engine::Event*) {
                return node->isVisibleOnStage() && NodeTouches::IsInside(node, touch);
            };

    ShowForm(CooldownLeft() < 1);
    if (CooldownLeft() < 1)
        return;
    UpdateCooldown();
    schedule([this](float) { UpdateCooldown(); }, c_cooldownTimer, 1);
}

/// The name has to be accepted anew each time.
void ClanSettingsDialog::ShowPrice()
{
    CostGuiHelper{.m_node = m_nodeCost.GetNode(),
                  .m_cost = &Sl::Get<AllianceManager>()->GetAllianceCreateCost(),
                  .m_spriteSize = ResourceSpriteSize::Small,
                  .m_available = PlayerResources(),
                  .m_fontSize = 24,
                  .m_formatter = FormatGrouped}
        .CreateAndLayoutCostData();
    CentreRow(m_labelGreen.GetNode(), m_nodeCost.GetNode(), 10);
    m_buttonGreen->setEnabled(false);
    renderGrey(m_buttonGreen->backgroundForState(engine::ControlState::Disabled));
}

void ClanSettingsDialog::ShowForm(bool show)
{
    m_nodeBottom->setVisible(show);
    m_scrollCreate->setVisible(show);
    m_labelCooldown->setVisible(!show);
}

void ClanSettingsDialog::UpdateCooldown()
{
    const int64_t left = std::max<int64_t>(CooldownLeft(), 0);
    const std::string time = left < c_day ? utils::timeFormat::formatTimeHMS(left) : utils::timeFormat::formatTime(left);
    m_labelCooldown->setString(utils::string::replace(tr("T_ALLIANCE_NOT_AVAILABLE_TIMER"), "%param1%", time));
    if (left > 0)
        return;
    unschedule(c_cooldownTimer);
    ShowForm(true);
}

void ClanSettingsDialog::OnButtonGreen()
{
    m_settings->OnButtonGreen(!IsWindow());
}
