// What leads to the traps and their charges: the menus of the arsenal and of each trap.
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/traps/ChargesInventoryDialog.h"
#include "dialogs/vorlaith/traps/CreateChargesDialog.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
void ShowTraps()
{
    Home().SetTrapsOverlayActive(true);
}

/// The source goes to the statistics.
void ShowCreateCharges(const char* source)
{
    CreateChargesDialog::Show(source);
}

class GuiMenuArsenal final : public GuiMenuBasic
{
public:
    explicit GuiMenuArsenal(const GameBuilding& building) : GuiMenuBasic(building)
    {
        AddConnection(Traps().GetAmountChangedConnection().Connect(RequestMenuRefresh));
    }

private:
    void AppendFunctional(const GameBuilding&) override
    {
        const auto& traps = Traps();
        if (GuiMenuButton* button = AddButton({"T_MENU_MANAGE_CHARGES", "ipad_icon_charges.png", ShowCharges}))
            button->SetTopLabel(std::to_string(traps.GetUsedSlots()) + "/" + std::to_string(traps.GetMaxSlots()));
        AddButton({"T_MENU_CREATE_CHARGES", "ipad_icon_recharge.png", [] { ShowCreateCharges("GuiMenu_Arsenal"); }});
        AddButton({"T_MENU_SHOW_TRAPS_OVERLAY", "ipad_icon_show_traps.png", ShowOrOfferTraps, true});
    }

    static void ShowOrOfferTraps()
    {
        const auto& buildings = Buildings();
        if (buildings.GetBuildingsCountOfClass(Class::Trap) > 0)
            return ShowTraps();
        const std::vector<uint16_t> types = BuildingTable().BuildingTypeIdsFromClass(Class::Trap);
        if (!QX_ASSERT(!types.empty(), "No buildings of class trap found in lib"))
            return;
        const auto allowed =
            std::ranges::find_if(types, [&](int type) { return buildings.CanHaveMoreBuildings(type); });
        Shop2Dialog::ShowShopFind("GuiMenuArsenal", allowed != types.end() ? *allowed : types.front());
    }
};

class GuiMenuTrap final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        if (Traps().GetTrapCharge(GetServerId()) < 1)
            AddButton({"T_MENU_RECHARGE_TRAP", "ipad_icon_recharge.png", Recharge});
        AddButton({"T_MENU_SHOW_TRAPS_OVERLAY", "ipad_icon_show_traps.png", ShowTraps, true});
    }
    static void Recharge()
    {
        if (Traps().GetMaxSlots() > 0)
            return ShowCreateCharges("GuiMenu_ChargeTrap");
        Shop2Dialog::ShowArsenal("GuiMenu_ChargeTrap");
    }
};
} // namespace

BUILDING_MENU(Trap, GuiMenuTrap, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Trap) && building.GetBuildingInfo().IsCompleted();
});
BUILDING_MENU(Arsenal, GuiMenuArsenal, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Arsenal) && building.GetBuildingInfo().IsCompleted();
});
