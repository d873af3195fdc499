// The old sailor's advice before a crusade's first battles.

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/raid/CrusadePreBattleGuiLayer.h"
#include "Crusade/widgets/CrusadeAdviserDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "utils/Localization.h"

using namespace Crusade;

namespace
{
/// He stays until the player has done what he says, and lets all touches through.
bool ShowUntil(CrusadeTutorAction done, TutorStep step, const char* text, bool flipped, const engine::Vec2& offset = {})
{
    auto* adviser = CrusadeAdviserDialog::Show(tr(text), "", {}, flipped);
    if (!adviser)
        return false;
    // The step is completed in this handler and nowhere else here, so an adviser who goes away
    // before the awaited action leaves it open, and the advice can come again. The dialog is given
    // the connection because the handler uses its bare pointer.
    adviser->SetCloseConnection(Voyage().GetCrusadeTutorConnection().Connect([=](CrusadeTutorAction action) {
        if (action != done)
            return;
        SetTutorStepCompleted(step, true);
        adviser->OnButton();
    }));
    adviser->SetOffset(offset);
    adviser->SetSwallowTouches(false);
    adviser->SetCloseOnTouch(false);
    return true;
}

void ShowOnce(TutorStep step, const char* text, const std::string& button, const engine::Vec2& offset)
{
    // The step is completed by the dialog's callback and not by showing it. If no dialog can be
    // made, the step stays open.
    if (auto* adviser = CrusadeAdviserDialog::Show(
            tr(text), button, [step] { SetTutorStepCompleted(step, true); }, false))
        adviser->SetOffset(offset);
}

bool HasLostLastBattle()
{
    int64_t stars = 0;
    // Without a stored result nothing counts as lost. A stored 0 is a loss, a stored 1 is not.
    return GetIntUserSetting("tutor_LastBattleResult", stars) && stars < 1;
}

/// The player has lost so often that a slot would help him.
bool IsSlotAdvised(const char* setting)
{
    bool isAdvised = false;
    return GetBoolUserSetting(setting, isAdvised) && isAdvised;
}
} // namespace

// Gives one piece of advice at most, the first that applies. While UnitSlot is open, HeroSlot is
// never reached: with tutor_gold_slot set but tutor_silver_slot not, nothing is shown.
void CrusadePreBattleGuiLayer::ShowAdviserOnStart()
{
    const bool hasLost = HasLostLastBattle();
    if (!IsTutorStepCompleted(AddUnits))
    {
        ShowUntil(CrusadeTutorAction::PackSelected, AddUnits, "T_CRUSADE_TUTOR_ADD_UNITS", true);
        // Sent even when the adviser could not be made.
        Voyage().CallCrusadeTutor(CrusadeTutorAction::PreBattleAdviser);
    }
    else if (hasLost && !IsTutorStepCompleted(ChangeUnits))
        ShowUntil(CrusadeTutorAction::PackSelected, ChangeUnits, "T_CRUSADE_TUTOR_CHANGE_UNITS", false);
    else if (hasLost && !IsTutorStepCompleted(LoseRetry))
        ShowOnce(LoseRetry, "T_CRUSADE_TUTOR_LOSE_RETRY", "", {0, -175});
    else if (!IsTutorStepCompleted(UnitSlot))
    {
        if (IsSlotAdvised("tutor_silver_slot"))
            ShowOnce(UnitSlot, "T_CRUSADE_TUTOR_UNLOCK_UNIT_SLOT", tr("T_UNDERSTAND"), {0, -100});
    }
    else if (!IsTutorStepCompleted(HeroSlot) && IsSlotAdvised("tutor_gold_slot"))
        ShowOnce(HeroSlot, "T_CRUSADE_TUTOR_UNLOCK_HERO_SLOT", tr("T_UNDERSTAND"), {0, -100});
}

/// From the second battle on, packs with a price are offered.
void CrusadePreBattleGuiLayer::OnTutor(CrusadeTutorAction action)
{
    // The check of the current dialog keeps a second adviser from being put on top of one who is
    // still talking.
    if (action != CrusadeTutorAction::PackSelected || !IsTutorStepCompleted(FirstBattle) ||
        IsTutorStepCompleted(BattleCostRaise) || Dialogs().IsCurrent<CrusadeAdviserDialog>())
        return;
    // The signal sent next lets priced packs in the selector flash. Choosing a pack there sends
    // PackItemRefresh, which completes the step and closes this adviser.
    if (ShowUntil(CrusadeTutorAction::PackItemRefresh, BattleCostRaise, "T_CRUSADE_TUTOR_BATTLE_COST_RAISE", true))
        Voyage().CallCrusadeTutor(CrusadeTutorAction::BattleCostAdviserShown);
}
