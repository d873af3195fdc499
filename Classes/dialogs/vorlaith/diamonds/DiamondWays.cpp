// What leads to the diamonds: the menu of the jeweler.
#include "dialogs/vorlaith/diamonds/DiamondDialog.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
class GuiMenuJeweler final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        if (!building.IsInConstruction() && DiamondTable().CheckRequirements())
            AddButton({"T_DIAMONDS_MENU", "IconMukations.png", WithBuilding(Open)});
    }
    static void Open(GameBuilding&) { DiamondDialog::Show(true); }
};
} // namespace

BUILDING_MENU(Jeweler, GuiMenuJeweler,
              [](const GameBuilding& building) { return BuildingHasClass(building, Class::Jeweler); });
