/*
 * Runs the actions: each DoAction finds a target in the village or a window, reports the step to
 * analytics and opens it. Targets are looked up at the moment of running, since the village may
 * have changed after the action was loaded. Where a window needs a building, Require stands in
 * front: it lets a completed one through and otherwise leads the player to the building on the map
 * or to the shop. FindBuildingOfType and FindBest make the choice among several buildings, and the
 * actions supply the rule.
 */
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "platform/PlatformUtils.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

#include "schemas/buildings_generated.h"

using Lib::Buildings::Class;
using std::to_string;
using namespace gui_action;

namespace
{
/// Whether a candidate is better than the choice so far, which may be null.
using Preference = FunctionRef<bool(const BuildingInfo* choice, const BuildingInfo& candidate)>;

const GameCore::Map* HomeMap()
{
    return Home().GetHomeMap().get();
}

// Goes through the records of a type and lets the preference replace the choice. The preference
// must accept a null choice, or nothing is ever picked.
GameBuilding* FindBuildingOfType(int typeId, Preference prefers)
{
    const BuildingInfo* choice = nullptr;
    for (const BuildingInfo& record : Buildings().GetBuildingsOfType(typeId))
    {
        if (prefers(choice, record))
            choice = &record;
    }
    // The records and the map are separate, so the result can be null although a record was
    // chosen.
    return choice && HomeMap() ? HomeMap()->GetBuildingByServerId(choice->GetId()) : nullptr;
}

// The cap itself is excluded: with a cap of 5 and levels 3, 5 and 4 the result is the building of
// level 4. A cap of 0 or less means no cap, and the first of equal levels stays.
GameBuilding* FindHighestBelow(int typeId, int levelCap)
{
    return FindBuildingOfType(typeId, [levelCap](const BuildingInfo* choice, const BuildingInfo& candidate) {
        return (levelCap <= 0 || candidate.GetLevel() < levelCap) &&
               (!choice || choice->GetLevel() < candidate.GetLevel());
    });
}

/// The building on the home map with the lowest rank; those without a rank don't qualify.
GameBuilding* FindBest(FunctionRef<std::optional<int>(const GameBuilding&)> rankOf)
{
    GameBuilding* best = nullptr;
    int bestRank = 0;
    if (!HomeMap())
        return nullptr;
    for (const auto& [serverId, building] : HomeMap()->GetBuildings())
    {
        const std::optional<int> rank = building ? rankOf(*building) : std::nullopt;
        // The test of best comes first because bestRank means nothing until a building is chosen.
        // Equal ranks keep the earlier building.
        if (rank && (!best || *rank < bestRank))
        {
            best = building.get();
            bestRank = *rank;
        }
    }
    return best;
}

void Select(GameBuilding& building)
{
    Sl::Get<GuiSignals>()->m_lookAtCell.Call(building.GetFootprint().center());
    EventBus::Instance()->m_selectBuilding.Call(&building); // only a map on show listens
}

void ShowBuildingOrShop(const GuiAction& action, GameBuilding* building, int typeId, int tab = -1)
{
    // The id is the type that was asked for, not that of the building found, so an action without
    // a type doesn't report which building it chose.
    Report(building ? "selectMapBuilding" : "shopBuilding", {{"buildingId", to_string(typeId)}});
    if (building)
        return Select(*building);
    // A type goes before a tab. Without a type, a tab from 1 up to the one before Main is opened;
    // -1, 0 and anything higher give Main.
    if (typeId >= 1)
        Shop2Dialog::ShowShopFind(action.GetSource(), typeId);
    else
        Shop2Dialog::ShowShopDialog(action.GetSource(),
                                    tab >= 1 && tab < int(ShopTab::Main) ? ShopTab(tab) : ShopTab::Main);
}
} // namespace

void gui_action::Report(const char* what, StatManager::Parameters parameters)
{
    // The parameters are a copy, so adding the key doesn't touch the caller's. All steps share one
    // event name and differ in this value.
    parameters["info_action"] = what;
    gc()->GetStatManager()->Event("GuiAction", parameters);
}

GameBuilding* gui_action::FindFirst(int typeId)
{
    // The first record is taken whatever its level, because the choice isn't null after it.
    return FindBuildingOfType(typeId, [](const BuildingInfo* choice, const BuildingInfo&) { return !choice; });
}

// True means that the caller may open its window. On false the player has already been led
// elsewhere, so the caller must just return.
bool gui_action::Require(const GuiAction& action, GameBuilding* building, int typeId)
{
    if (building && building->GetBuildingInfo().IsCompleted())
        return true;
    // A building that exists but isn't completed gets the notice and is then selected on the map.
    // With no building there is nothing to wait for, and the shop opens without a notice.
    if (building)
        gc()->AddNotification(tr("T_ACCELERATE_OR_WAIT"));
    ShowBuildingOrShop(action, building, typeId);
    return false;
}

void SelectBuildingAction::DoAction()
{
    // Used when no type is named. Without a rank the building is passed over: at or above the cap,
    // a wall under the "noWall" flag, of a class that isn't meant, or already at its highest
    // available level when upgradable is set.
    const auto rank = [this](const GameBuilding& building) -> std::optional<int> {
        using namespace GameBuildingHelpers;
        const int level = building.GetLevel();
        if (BuildingIsOffset(building) || level >= levelCap || (building.IsWall() && HasCommonParam("noWall")) ||
            BuildingHasOneOfClasses(building, {Class::Decor, Class::Background, Class::Nature, Class::Region}) ||
            (upgradable && level >= Buildings().GetMaxAvailableBuildingLevel(building.GetTypeId())))
            return std::nullopt;
        // FindBest takes the lowest rank, so the sign is turned to get the highest level: levels 2
        // and 4 give -2 and -4, and -4 wins.
        return -level;
    };

    // The dialogs must close before the next step, which may open the shop; closing afterwards
    // would take the shop away too.
    gc()->GetDialogManager()->CloseAllDialogs();
    // A named type is searched by level alone, without the flags or upgradable. Without a type a
    // cap of at least 2 is needed, as a cap of 1 would leave no building of level 1 or more.
    // Otherwise the shop opens.
    GameBuilding* building = buildingId >= 1 ? FindHighestBelow(buildingId, levelCap)
                             : levelCap >= 2 ? FindBest(rank)
                                             : nullptr;
    ShowBuildingOrShop(*this, building, buildingId);
}

void ShopAction::DoAction()
{
    ShowBuildingOrShop(*this, nullptr, buildingId, tab);
}

void RegionAction::DoAction()
{
    gc()->GetDialogManager()->CloseAllDialogs();
    // The rank is the castle level needed to clean the region, so the one that needs the lowest
    // level is picked.
    GameBuilding* region = FindBest([](const GameBuilding& building) -> std::optional<int> {
        if (!GameBuildingHelpers::BuildingHasClass(building, Class::Region))
            return std::nullopt;
        return BuildingManager::GetCastleLevelToCleanRegion(building.GetBuildingInfo());
    });
    // Regions aren't bought, so there is no way on to the shop; the dialogs stay closed.
    if (!region)
        return;
    Report("selectRegion", {{"buildingId", to_string(region->GetTypeId())}});
    Select(*region);
}

void UpgradeBuildingAction::DoAction()
{
    // Null also when every building of the type has reached the cap, in which case Require opens
    // the shop.
    GameBuilding* building = FindHighestBelow(buildingId, levelCap);
    if (!Require(*this, building, buildingId))
        return;
    Report("upgradeBuilding", {{"buildingId", to_string(buildingId)}});
    UpgradeDialog::ShowUpgradeDialog(building, DialogAction::CloseCurrent, -1, false);
}

void BarracksAction::DoAction()
{
    // The level at which this barracks type trains the unit; a lower barracks is of no use for it.
    const int needed = ResearchManager::GetLevelThatTrains(buildingId, unitId);
    GameBuilding* barracks =
        FindBuildingOfType(buildingId, [needed](const BuildingInfo* choice, const BuildingInfo& candidate) {
            return !choice || (candidate.GetLevel() >= needed && candidate.IsCompleted()) ||
                   candidate.GetLevel() > choice->GetLevel();
        });
    // Require checks completion but not the level, so without this test a finished barracks that
    // is too low would open the army window. It is selected on the map instead. A missing barracks
    // goes on to Require, which opens the shop.
    if (barracks && barracks->GetLevel() < needed)
        return ShowBuildingOrShop(*this, barracks, buildingId);
    if (!Require(*this, barracks, buildingId))
        return;
    Report("barracks", {{"unitId", to_string(unitId)}, {"buildingId", to_string(buildingId)}});
    ArmyControlDialog::Show("gui_action");
}

void UpgradeUnitAction::DoAction()
{
    // The forge depends on the unit. If there is none, Require needs a type to look for in the
    // shop, hence the constant.
    GameBuilding* forge = ResearchManager::GetForgeByUnitId(unitId);
    if (!Require(*this, forge, BuildingTypes::c_forge))
        return;
    Report("upgradeUnit", {{"unitId", to_string(unitId)}});
    ForgeDialog::ShowDialog(forge);
}

void SpellUpgradeAction::DoAction()
{
    GameBuilding* spellHouse = FindFirst(BuildingTypes::c_spellHouse);
    // The first spell house is enough, whatever its level. If it is missing or unfinished, the
    // report comes from ShowBuildingOrShop.
    if (!Require(*this, spellHouse, BuildingTypes::c_spellHouse))
        return;
    ForgeDialog::ShowDialog(spellHouse);
}

void StarmoneyAction::DoAction()
{
    Report("starmoneyShop");
    StarmoneyShop2::ShowDialog(true);
}

void BattleAction::DoAction()
{
    Report("battle");
    // The source set by the fabric goes along, so analytics can tell a perk task from other ways
    // into the battle window.
    PvpPveDialog::ShowDialog(GetSource());
}

void UrlAction::DoAction()
{
    PlatformUtils::Platform::OpenForeignUrl(url);
}

void OpenInfoDialogAction::DoAction()
{
    // The action holds an id rather than a pointer, because the building may have left the map by
    // now. The window then gets null.
    InfoGameObjectDialog::ShowBuildingInfo(HomeMap() ? HomeMap()->GetBuildingByServerId(serverId) : nullptr, true);
}

void CrusadeEndAction::DoAction()
{
    constexpr int c_touchPriority = -80000;
    auto* dialog = DisconnectedDialog::CreateForMessage(tr("T_CRUSADE_IS_ENDED"));
    // The dialog may not be created; then there is nothing to set up or push.
    if (!dialog)
        return;
    dialog->SetPicture("crusade_over.png");
    dialog->SetManualPriority(c_touchPriority);
    Dialogs().PushDialog(dialog, DialogAction::None, DialogManager::Top);
}
