// What leads to the tavern: the menu of its building, news and perk tasks.
#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"
#include "game_logic/village/GameBuilding.h"

using namespace gui_action;

namespace
{
class GuiMenuTavern final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override { AddButton({"T_HEROES", "ipad_icon_add_heroes.png", Open}); }
    // Static, so the button holds on to nothing of the menu that made it.
    static void Open() { TavernDialog::Show(true); }
};
} // namespace

BUILDING_MENU(Tavern, GuiMenuTavern, [](const GameBuilding& building) {
    // A tavern of level 0 doesn't get this menu.
    return building.GetTypeId() == BuildingTypes::c_tavern && building.GetLevel() > 0;
});

// Goes on only if Require accepts the first tavern that is found. A heroId above 0 then opens that
// hero's page, with no tavern window behind it as parent; any other value opens the tavern itself.
void TavernAction::DoAction()
{
    if (!Require(*this, FindFirst(BuildingTypes::c_tavern), BuildingTypes::c_tavern))
        return;
    // Comes after the check, so a task that stops there isn't reported here.
    Report("tavern", {{"heroId", std::to_string(heroId)}});
    if (heroId > 0)
        TavernHeroInfo::Show(heroId, true, nullptr);
    else
        TavernDialog::Show(true);
}
