// What leads to the forge: the menus of the buildings that research.
#include "common/utils/MasterSLocator.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;

namespace
{
// Adds one button to the menu of a research building, which opens the forge for it. The icon is
// chosen when the button is added.
class GuiMenuResearch final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override { AddButton({"T_RESEARCH", ChooseIcon(), WithBuilding(Open)}); }
    static void Open(GameBuilding& building) { ForgeDialog::ShowDialog(&building); }

    /// The icon tells of an item that would finish the research, or pay for the next.
    const char* ChooseIcon() const
    {
        constexpr const char* c_plain = "ipad_icon_upgrade_units.png";
        const auto& research = *Sl::Get<ResearchManager>();
        // The info is read only while time is left, so this test has to stay ahead of it. An item
        // for the other type of research doesn't change the icon.
        if (research.GetTimeLeft(GetServerId()) > 0)
            return Consumable::HaveConsumableToFinishResearch(research.GetResearchInfo(GetServerId())->type)
                       ? "consumable_skip_upgrade.png"
                       : c_plain;
        const auto& buildings = Buildings();
        const bool units = buildings.IsUnitsUpgradeAvailable();
        // Units go before spells: when both can be upgraded, only an item for units counts, even
        // if one for spells is held. When neither can, no item is looked for and the icon stays
        // plain.
        const bool free = (units || buildings.IsSpellsUpgradeAvailable()) &&
                          Consumable::HaveConsumableForResearch(units ? ResearchType::Unit : ResearchType::Spell);
        return free ? "consumable_upgrade_units.png" : c_plain;
    }
};
} // namespace

// A lab that isn't completed doesn't match, so it gets no research button from here.
BUILDING_MENU(Research, GuiMenuResearch, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Lab) && building.GetBuildingInfo().IsCompleted();
});
