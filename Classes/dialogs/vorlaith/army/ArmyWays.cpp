// What leads to the armies: the menus of barracks, alchemist and staff.
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
/// The source goes to the statistics.
void ShowArmies(const char* source)
{
    ArmyControlDialog::Show(source);
}

/// The menu of the barracks and of the alchemist.
class GuiMenuTrain final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        const char* source = building.GetTypeId() == BuildingTypes::c_spellHouse ? "alchemist" : "barrack";
        AddButton(
            {"T_ARMIES_BTN", "ipad_icon_add_units.png", WithBuilding([source](auto&) { ShowArmies(source); }), true});
    }
};

class GuiMenuArmy final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({"T_EXTRA_ARMY_BTN", "ipad_icon_army_icon.png", ArmyAdditionalUnitsDialog::Show});
        AddButton({"T_ARMIES_BTN", "ipad_icon_add_units.png", [] { ShowArmies("staff"); }, true});
    }
};
} // namespace

BUILDING_MENU(Army, GuiMenuArmy, [](const GameBuilding& building) { return BuildingHasClass(building, Class::Staff); });
BUILDING_MENU(Train, GuiMenuTrain, [](const GameBuilding& building) {
    return building.GetBuildingInfo().IsCompleted() &&
           (building.GetTypeId() == BuildingTypes::c_spellHouse || BuildingHasClass(building, Class::Barracks));
});
