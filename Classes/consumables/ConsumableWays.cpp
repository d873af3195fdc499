// What leads to the storage of items: the menu of the castle.
#include "consumables/ConsumablesManager.h"
#include "consumables/ConsumablesStorageDialog.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;
using Lib::Consumable::Effect;

namespace
{
class GuiMenuTownhall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        if (!tutor::Enabled() &&
            (Lib::Loc::Get<Lib::Consumables>()->IsAvailable() || Consumables().HaveConsumable(Effect::None)))
            AddButton({"T_CONSUMABLES_STORAGE", "MenuConsumables.png", ConsumablesStorageDialog::Show});
    }
};
} // namespace

BUILDING_MENU(Townhall, GuiMenuTownhall,
              [](const GameBuilding& building) { return BuildingHasClass(building, Class::Townhall); });
