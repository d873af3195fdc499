/*
 * Decides which menu a tapped building gets. Each BUILDING_MENU line ties a menu class to a test;
 * Create takes the first row whose test the building passes, or the basic menu when none fits.
 * CreatePtr also gives the menu its map and fills it.
 */
#include "dialogs/vorlaith/menus/SpendingMenus.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "map_layers/home/HomeMapLayer.h"

#include "schemas/buildings_generated.h"

#include <map>

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
/// Of one wall, or of a row that is selected as a whole.
class GuiMenuWall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    // A selected row shares one reserved server id instead of a building's own.
    bool IsRow() const { return GetServerId() == GameBuildingGroup::c_serverId; }

    void AppendInfo(const GameBuilding& wall) override
    {
        if (!IsRow())
            GuiMenuBasic::AppendInfo(wall);
    }
    void AppendUpgrade(const GameBuilding& wall) override
    {
        // Unlike in the basic menu, a wall under construction gets no button to speed it up.
        if (!IsRow() && !wall.IsInConstruction())
            AppendUpgradeButton(wall);
    }
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({IsRow() ? "T_SELECT_ROW2" : "T_SELECT_ROW", "select_row.png", OnMap(&HomeMapLayer::SelectGroup)});
        if (IsRow())
            AddButton({"T_ROTATE", "rotate_row.png", OnMap(&HomeMapLayer::RotateGroup)});
    }
    void AppendAdvertise(const GameBuilding&) override {}
    void AppendLabels(const GameBuilding& wall) override
    {
        if (!IsRow())
            GuiMenuBasic::AppendLabels(wall);
    }

    // The layer is looked up at the press, so the button does nothing once the home map is gone.
    static Action OnMap(void (CustomizableMapLayer::*command)())
    {
        return [command] {
            if (HomeMapLayer* layer = gc()->GetHomeMapLayer())
                (layer->*command)();
        };
    }
};

std::map<MenuKind, MenuRow>& Rows()
{
    // Created on first use, so that rows can be added during static initialisation, whatever the
    // order of the source files.
    static std::map<MenuKind, MenuRow> rows;
    return rows;
}
} // namespace

BUILDING_MENU(Wall, GuiMenuWall,
              [](const GameBuilding& building) { return building.GetTypeId() == BuildingTypes::c_wall; });
BUILDING_MENU(RubyChest, GuiMenuRubyChest,
              [](const GameBuilding& building) { return BuildingHasClass(building, Class::RubyChest); });
BUILDING_MENU(RewardCart, GuiMenuRewardCart,
              [](const GameBuilding& building) { return BuildingHasClass(building, Class::RewardCart); });
// A producer that is unfinished or holds nothing fails this test and goes on to the later rows.
BUILDING_MENU(Collectable, GuiMenuCollectable, [](const GameBuilding& building) {
    return building.GetBuildingInfo().IsCompleted() && building.GetBuildingInfo().GetVolume() > 0 &&
           BuildingManager::GetResourceProduction(building.GetTypeId(), building.GetLevel());
});
BUILDING_MENU(Region, GuiMenuRegion, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Region) && building.GetTypeId() < BuildingTypes::c_firstLandmark;
});
BUILDING_MENU(Warehouse, GuiMenuWarehouse,
              [](const GameBuilding& building) { return BuildingHasClass(building, Class::Warehouse); });

bool MenuRow::Set(MenuKind kind, const MenuRow& row)
{
    // A kind that is already there keeps its first row, and the result is false.
    return Rows().emplace(kind, row).second;
}

std::unique_ptr<IGuiMenu> GuiLayerMenus::Create(const GameBuilding& building)
{
    // Goes by the order of the MenuKind values, not of the lines above: a building that suits two
    // rows gets the kind with the smaller value.
    for (const auto& [kind, row] : Rows())
    {
        if (row.suits(building))
            return row.make(building);
    }
    return std::make_unique<GuiMenuBasic>(building);
}

std::unique_ptr<IGuiMenu> GuiLayerMenus::CreatePtr(const GameBuilding& building, std::shared_ptr<GameCore::Map> map)
{
    std::unique_ptr<IGuiMenu> menu = Create(building);
    // Must precede Fill, because the buttons copy the map into their actions when they are made.
    menu->SetMap(std::move(map));
    menu->Fill(building);
    return menu;
}
