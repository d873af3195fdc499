#include "dialogs/vorlaith/shop/CompleteBuilderDialog.h"

#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/BuilderDialogController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/map/Map.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

CCB_CLASS(CompleteBuilderDialog);

namespace
{
const BuildingInfo* SoonestJob()
{
    return Buildings().GetBuildingInfoToAccelerate();
}
} // namespace

CompleteBuilderDialog* CompleteBuilderDialog::Show(Action onBuy, Action onBuilderFree, int buildingId)
{
    if (auto* current = dynamic_cast<CompleteBuilderDialog*>(Dialogs().GetCurrentDialog()))
        return current;
    auto* dialog = Dialogs().Create<CompleteBuilderDialog>("free_builder.ccbi");
    if (!dialog)
        return nullptr;
    dialog->m_onBuy = std::move(onBuy);
    dialog->m_onBuilderFree = std::move(onBuilderFree);
    dialog->m_buildingId = buildingId;
    return Dialogs().PushDialog(dialog);
}

void CompleteBuilderDialog::OnLoaded()
{
    UpdateLabel(m_labelCaption, tr("T_YOUR_BUILDERS_BUSY"));
    UpdateLabel(m_labelComplete, tr("T_FINISH_NOW_BUILDER_BTN"));
    m_labelTimerDescription->setString(tr("T_BUILDER_WILL_BE_FREE"));
    ReplaceWithRichText(m_labelBubbleText.GetNode())->SetText(tr("T_HIT_FINISH_TO_FREE_BUILDER_ALL"));
    utils::image::StretchImageIntoNode(m_nodeSpriteBuilder.GetNode(), "hire_builder_pic_2.png");
    AdjustGlobalSize();
    UpdateCost();
    schedule([this](float) { OnTick(); }, "UpdateCost", 1);
}

/// Enlarges the window until its frame fills most of the screen's width or height.
void CompleteBuilderDialog::AdjustGlobalSize()
{
    const engine::Size frame = m_spriteBorder->boundingBox().size() * m_nodeCenter->scale();
    const float across = frame.width / contentSize().width, up = frame.height / contentSize().height;
    if (across > 0 && across < 0.85f && up < 0.8f)
        m_nodeCenter->setScale(m_nodeCenter->scale() * (up > across ? 0.8f / up : 0.85f / across));
}

bool CompleteBuilderDialog::UpdateCost()
{
    const BuildingInfo* job = SoonestJob();
    if (!job || job->GetId() != m_jobId.value_or(job->GetId()))
        return false;
    m_jobId = job->GetId();
    const int64_t left = gc()->GetTimeLeft(job->GetCompleteTime());
    m_price = ShopController::TimeToStarmoney(left);
    UpdateLabel(m_labelTimer, utils::timeFormat::formatTimeHMS(left));
    UpdateLabel(m_labelCost, FormatGrouped(m_price));
    CentreRow(m_spriteRuby.GetNode(), m_labelCost.GetNode());
    return true;
}

void CompleteBuilderDialog::OnTick()
{
    if (!UpdateCost())
        Close();
}

/// Lets the player's action follow when the job has ended by itself. The window that announces its end may have closed
/// this one.
void CompleteBuilderDialog::OnCloseInternal()
{
    if (m_isAnswered || UpdateCost())
        return;
    Report("close", {{"cause", "timeout"}});
    gc()->GetBuilderDialogController()->ScheduleActionOnFreeBuilder(m_onBuilderFree);
}

void CompleteBuilderDialog::OnBuy()
{
    if (!UpdateCost()) // the price on show was that of another job
        return Close();
    Report("finish", {{"cost", std::to_string(m_price)},
                      {"info_result", gc()->GetGameInfo().GetStarMoney() < m_price ? "hit_error" : "hit_success"}});
    m_isAnswered = true;
    if (m_onBuy)
        m_onBuy();
    else if (const GameBuilding* building = gc()->GetHomeMap()->GetBuildingByServerId(SoonestJob()->GetId()))
        Shop().AccelerateItem(building);
    Close();
}

void CompleteBuilderDialog::OnClose()
{
    Report("close", {{"cause", "user"}});
    onKeyBackPressed();
}

void CompleteBuilderDialog::onKeyBackPressed()
{
    m_isAnswered = true;
    Close();
}

void CompleteBuilderDialog::Report(const char* action, StatManager::Parameters parameters) const
{
    const bool single = Shop().CanUpgradeBuildersHouse();
    parameters.insert({{"info_action", action},
                       {"info_window", single ? "singleBuilderBusy" : "allBuildersBusy"},
                       {"info_buildingId", m_buildingId < 1 ? "null" : std::to_string(m_buildingId)},
                       {"info_srcType", "AccelerateDialog"},
                       {"source_button", m_sourceButton}});
    gc()->GetStatManager()->Event(BuilderDialogController::m_fbEventName, parameters);
}
