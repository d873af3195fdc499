/*
 * Picks and opens the dialog offered when no builder is free, and keeps one postponed action.
 * ShowReassign chooses between the new and the old dialog by a flag read from the library data;
 * the old one reports its steps as statistics events, while the new one gets just the callbacks
 * and the building's type. ScheduleActionOnFreeBuilder stores an action and requests the
 * buildings; ProcessDelayedActions has to be called once they have come, or the action stays
 * stored.
 */
#include "game_logic/village/BuilderDialogController.h"

#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/shop/CompleteBuilderDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "utils/StatManager.h"

void BuilderDialogController::OnGotLibData(const JsonValue& root)
{
    // Data without this section leaves the flag as it was, true at first. With it, only the number
    // 1 chooses the new dialogs.
    if (const JsonValue* rules = JsonHelper::TryGetValue(root, "rule"))
        m_useNewDialogs = JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(*rules, "NewBuilderDialogs")) == 1;
}

void BuilderDialogController::ShowReassign(const Action& acceptAction, const Action& freeBuilderAction, int cost,
                                           const std::string& title, const std::string& message,
                                           const std::shared_ptr<WantedContentPacker>& packer)
{
    if (!HomeGuiInterface::GetInterface())
        return;
    if (m_useNewDialogs)
        ShowReassignNew(acceptAction, freeBuilderAction, packer ? packer->GetParamInt(WantedParamType::Id) : -1);
    else
        ShowReassignOld(acceptAction, cost, title, message, packer);
}

void BuilderDialogController::ShowReassignNew(const Action& acceptAction, const Action& freeBuilderAction,
                                              int buildingType)
{
    CompleteBuilderDialog::Show(acceptAction, freeBuilderAction, buildingType);
}

void BuilderDialogController::ShowReassignOld(const Action& acceptAction, int cost, const std::string& title,
                                              const std::string& message,
                                              const std::shared_ptr<WantedContentPacker>& packer)
{
    DialogManager& dialogs = *gc()->GetDialogManager();
    // An open SmallDialog is left alone: a second request while it shows ends here, without a new
    // dialog or an event.
    SmallDialog* dialog = dialogs.IsCurrent<SmallDialog>() ? nullptr : SmallDialog::Create();
    if (!dialog)
        return;

    const std::string buildingId = packer ? packer->GetParamString(WantedParamType::Id) : "";
    // The values are captured by copy because the dialog calls this after the method has returned.
    const auto report = [cost, buildingId](const char* action) {
        gc()->GetStatManager()->Event(m_fbEventName, {{"info_window", "allBuildersBusy"},
                                                      {"info_amount", std::to_string(cost)},
                                                      {"info_buildingId", buildingId},
                                                      {"info_action", action}});
    };
    dialog->ShowBackground(false);
    dialog->SetTitleAndMessage(title, message);
    dialog->SetRuby(cost);
    dialog->SetCancelCallback([report] { report("close"); });
    dialog->SetCallback([report, acceptAction] {
        report("finish");
        if (acceptAction)
            acceptAction();
    });
    report("open");
    dialogs.PushDialog(dialog);
}

int BuilderDialogController::GetAccelerateCost() const
{
    const BuildingInfo* soonest = Buildings().GetBuildingInfoToAccelerate();
    return soonest ? ShopController::TimeToStarmoney(gc()->GetTimeLeft(soonest->GetCompleteTime())) : -1;
}

void BuilderDialogController::ScheduleActionOnFreeBuilder(Action action)
{
    if (!action)
        return;
    m_delayedAction = std::move(action);
    Home().RpcRequestBuildings();
}

// The slot is emptied before the action runs. Were it emptied afterwards, an action that schedules
// a follow-up through ScheduleActionOnFreeBuilder would lose it. With nothing stored, the call
// does nothing.
void BuilderDialogController::ProcessDelayedActions()
{
    // It may leave the next one.
    if (const Action action = std::exchange(m_delayedAction, nullptr))
        action();
}

GAME_MANAGER(BuilderDialogController);
