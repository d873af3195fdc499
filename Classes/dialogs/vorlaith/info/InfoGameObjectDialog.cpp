/*
 * Opens the info window for a building, a unit, a spell or a trap's charge. Each of the Show
 * methods goes the same way: CreateTitled makes the window with its title and empty body, the body
 * and the bonus panel are filled, and PushDialog puts the window on screen. Any of these steps may
 * yield null, which ends the call. Statistics run alongside: Report sends an opening event and
 * stores the closing one, which OnCloseInternal sends later.
 */
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"

#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ChargeInfoNode.h"
#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(InfoGameObjectDialog);

namespace
{
std::string TitleOf(const GameBuilding& building)
{
    // The level is added to the name only where it tells something: the building has more than one
    // level or is the event building, and its level is above 0. A building with a single level, or
    // one at level 0, shows its bare name.
    const int typeId = building.GetTypeId();
    const auto* levels = BuildingTable().GetBuildingLevels(typeId);
    const bool grows = (levels && levels->size() > 1) || typeId == TopEvent().GetEventBuildingId();
    const std::string name = TextFor("T_BUILDING_", typeId);
    return grows && building.GetLevel() > 0 ? WithLevel(name, building.GetLevel()) : name;
}
} // namespace

InfoGameObjectDialog* InfoGameObjectDialog::CreateTitled(const std::string& title)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<InfoGameObjectDialog>("info_game_object_dialog.ccbi");
    if (!dialog)
        return nullptr;
    UpdateLabel(dialog->m_labelTitle, title, c_objectTitleConfig);
    dialog->m_body = InfoDialogObject::CreateInside(dialog->m_nodeForDialogObject.GetNode());
    return dialog;
}

InfoGameObjectDialog* InfoGameObjectDialog::ShowBuildingInfo(const GameBuilding* building, bool showBoosts)
{
    // The null check comes before TitleOf, which dereferences the building.
    InfoGameObjectDialog* dialog = building ? CreateTitled(TitleOf(*building)) : nullptr;
    if (!dialog)
        return nullptr;
    // The connection is a member, so it is cut when the dialog is destroyed and cannot call into a
    // dead window.
    dialog->m_buildingConnection = CloseWhenOutdated(*dialog, *building);
    if (showBoosts)
        dialog->m_infoBonusPanel->SetBuilding(building->GetServerId(), building->GetTypeId(), building->GetLevel());
    // SetBuilding answers false for a building that is expired or lacks its data, and the window
    // is then never pushed. The order matters: the body has to be filled before the push.
    if ((dialog->m_body && !dialog->m_body->SetBuilding(*building, dialog)) || !Dialogs().PushDialog(dialog))
        return nullptr;
    // Sent after the push, so a building that was turned down reports neither opening nor closing.
    if (GameBuildingHelpers::BuildingHasClass(*building, Lib::Buildings::Class::Trap))
        dialog->Report("TrapInfoDialog", {{"info_action", "open"}}, {{"info_action", "close"}});
    return dialog;
}

InfoGameObjectDialog* InfoGameObjectDialog::ShowUnitInfo(int unitId, int level, bool withStatistics, bool showBoosts,
                                                         bool hideArmyInfo)
{
    // Raised before the title is made, so that title and body name the same level: 0 is shown as 1
    // in both.
    level = std::max(level, 1);
    InfoGameObjectDialog* dialog = CreateTitled(WithLevel(TextFor("T_UNIT_", unitId), level));
    if (!dialog)
        return nullptr;
    if (withStatistics)
        dialog->ReportArmyItem("unit", unitId);
    if (InfoDialogObject* body = dialog->m_body)
    {
        // Set first, so that the flag already stands when SetUnit fills the body.
        body->SetArmyInfoHidden(hideArmyInfo);
        body->SetUnit(unitId, level, false, dialog);
    }
    if (showBoosts)
        dialog->m_infoBonusPanel->SetUnit(unitId);
    return Dialogs().PushDialog(dialog);
}

InfoGameObjectDialog* InfoGameObjectDialog::ShowSpellInfo(int spellId, int level, bool withStatistics, bool showBoosts,
                                                          bool hideArmyInfo)
{
    level = std::max(level, 1);
    InfoGameObjectDialog* dialog = CreateTitled(WithLevel(TextFor("T_SPELL_", spellId), level));
    if (!dialog)
        return nullptr;
    if (withStatistics)
        dialog->ReportArmyItem("spell", spellId);
    // As for units, the flag precedes the filling. SetSpell gets no dialog to hold on to, unlike
    // SetUnit.
    if (InfoDialogObject* body = dialog->m_body)
    {
        body->SetArmyInfoHidden(hideArmyInfo);
        body->SetSpell(spellId, level, false);
    }
    if (showBoosts)
        dialog->m_infoBonusPanel->SetSpell(spellId);
    return Dialogs().PushDialog(dialog);
}

InfoGameObjectDialog* InfoGameObjectDialog::ShowTrapChargeInfo(int chargeId)
{
    InfoGameObjectDialog* dialog = CreateTitled(TextFor("T_TRAP_CHARGE_", chargeId));
    if (!dialog)
        return nullptr;
    // The charge's id goes with the opening event alone; the closing one carries just the action.
    dialog->Report("TrapChargeInfoDialog", {{"info_action", "open"}, {"info_object", std::to_string(chargeId)}},
                   {{"info_action", "close"}});
    if (dialog->m_body)
        dialog->m_body->SetTrapCharge(chargeId);
    // The charge's words are a separate node beside the body. If it cannot be made, the window
    // opens without it.
    if (auto* words = Dialogs().Create<ChargeInfoNode>("trap_charge_info_node.ccbi"))
    {
        words->SetChargeId(chargeId);
        dialog->m_nodeForChargeInfo->addChild(words);
    }
    return Dialogs().PushDialog(dialog);
}

void InfoGameObjectDialog::Report(const char* event, const Parameters& opening, Parameters closing)
{
    // The name is kept as a bare pointer until the window closes, so it must outlive the dialog,
    // as a string literal does. There is room for one closing event: a second call would replace
    // the first.
    gc()->GetStatManager()->Event(event, opening);
    m_closeEvent = event;
    m_closeParameters = std::move(closing);
}

void InfoGameObjectDialog::ReportArmyItem(const char* kind, int id)
{
    // The kind is itself the parameter's name, so unit 7 is sent as "unit" with the value "7", in
    // both events.
    Report("ReplenishDialog", {{"action", "show_info"}, {kind, std::to_string(id)}},
           {{"action", "close_info"}, {kind, std::to_string(id)}});
}

void InfoGameObjectDialog::AddTouchDelegate()
{
    AddDelegateWithClose(m_nodeCloseBlock.GetNode(), true, 15 * utils::GetResolutionScale());
}

void InfoGameObjectDialog::OnCloseInternal()
{
    // The name stays null where Report was not called, as for a building that is no trap or for a
    // unit shown without statistics. Nothing is sent then.
    if (m_closeEvent)
        gc()->GetStatManager()->Event(m_closeEvent, m_closeParameters);
}
