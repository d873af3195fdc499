/*
 * Decides what a tap on a building does. SelectOf picks a plain function by type id, then by
 * class, and falls back to SelectCommon; the two Create functions wrap that choice in a callable
 * bound to the building and the listener. The choice is fixed when the selector is made, while
 * conditions such as castle level, a destroyed building or a ready ad are looked up at each tap.
 */
#include "map_layers/editable/MapLayerObjectSelectors.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/windows/CrusadeStub.h"
#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "ads/AdController.h"
#include "common/utils/Assert.h"
#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include "schemas/buildings_generated.h"

using Lib::Buildings::Class;
using Listener = IHomeMapLayerSelectorListener;

namespace
{
using Select = void (*)(const GameBuilding&, Listener&);

constexpr int c_withoutAction = 39;

void SelectCommon(const GameBuilding& building, Listener& listener)
{
    // Landmarks, uneditable types and destroyed buildings do get a selector, but a tap on them
    // ends without a selection.
    if (building.GetTypeId() >= BuildingTypes::c_firstLandmark)
        return;
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building);
    if (!type || !type->editable() || Home().IsDestroyed(building.GetServerId()))
        return;
    listener.SelectBuilding(&building);
    listener.SetMoveArrowsVisible(&building, true);
}

void SelectRegion(const GameBuilding& region, Listener& listener)
{
    listener.SelectBuilding(&region);
    // A locked region is selected all the same and the notice comes on top: needing level 5, a
    // castle of level 4 shows it, one of level 5 does not.
    const int needed = BuildingManager::GetCastleLevelToCleanRegion(region.GetBuildingInfo());
    if (Buildings().GetCastleLevel() < needed)
        gc()->AddNotification(tr("T_LOCKED_REGION_MOBILE", needed));
}

void SelectRubyChest(const GameBuilding& chest, Listener&)
{
    const ChestManager& chests = *Sl::Get<ChestManager>();
    // The ad service may be absent, and then the chest does not react.
    const IRubyChestAds* ads = Sl::TryGet<IRubyChestAds>();
    if (!ads || !chests.IsRubyChestOffered() || !chests.IsRubyChestReady())
        return;
    // Without an ad this tap only starts preparing one; the menu opens on a later tap, once the
    // state is Ready. In other states nothing happens.
    if (ads->GetState() == Ad::State::NoAd)
        Ad::Controller()->PrepareAd();
    else if (ads->GetState() == Ad::State::Ready)
        Sl::Get<GuiSignals>()->m_showPopupMenu.Call(&chest);
}

void SelectRewardCart(const GameBuilding& cart, Listener&)
{
    if (!SaleBundles().IsRewardCartEmpty())
        Sl::Get<GuiSignals>()->m_showPopupMenu.Call(&cart);
}

void SelectCrusadePort(const GameBuilding&, Listener&)
{
    const CrusadeManager& crusade = Voyage();
    // An active crusade with too low a castle level falls through to the stub at the end.
    if (crusade.IsActive() && crusade.CheckTHLevel())
    {
        gc()->GetStatManager()->Event("CrusadeUI", {{"action", "open"}, {"from", "main"}});
        Scenes().OpenCrusadeMap(true, true);
        return;
    }
    const Lib::CrusadeLib& rules = CrusadeTable();
    // Negative time left means that the first event has begun. As none is active now, an earlier
    // one must exist whose result can be shown.
    if (!crusade.IsActive() && gc()->GetTimeLeft(rules.GetFirstEventTS()) < 0)
    {
        const EventScheduleInfo* last = IPromoEvents::Get().GetNearestEvent(PromoTypes::Crusade, false, false);
        // The assertion also serves as the condition, so a missing event leads to the stub and is
        // not dereferenced. The castle level is measured against the rules of that past event.
        if (QX_ASSERT(last, "unexpected GetFirstEventTS rule value, no prev event") &&
            Buildings().GetCastleLevel() >= rules.GetMinTHLevel(last->eventId))
        {
            CrusadeTourneyDialog::ShowResult();
            return;
        }
    }
    CrusadeStub::Show();
}

void OpenCitadel(const GameBuilding&, Listener&)
{
    gc()->GetStatManager()->Event("citadelWindow", {{"action", "open"}, {"from", "home_map"}});
    CitadelDialog::ShowDialog();
}

void OpenRelics(const GameBuilding&, Listener&)
{
    RelicsMainDialog::ShowDialog("", true);
}

/// Null when a tap does nothing.
Select SelectOf(const GameBuilding& building)
{
    // Type ids come before classes, so these buildings keep their own behaviour whatever class
    // they have.
    switch (building.GetTypeId())
    {
    case BuildingTypes::c_artefactsHouse:
        return OpenRelics;
    case BuildingTypes::c_citadel:
        return OpenCitadel;
    case c_withoutAction:
        return nullptr;
    }

    constexpr std::pair<Class, Select> c_byClass[] = {
        {Class::Nature, nullptr},
        {Class::Background, nullptr},
        {Class::Region, SelectRegion},
        {Class::RubyChest, SelectRubyChest},
        {Class::RewardCart, SelectRewardCart},
        {Class::CrusadePort, SelectCrusadePort},
    };
    // The first matching class wins. A null entry ends the search with no selector, whereas a
    // building without any match gets SelectCommon.
    for (const auto& [buildingClass, select] : c_byClass)
        if (GameBuildingHelpers::BuildingHasClass(building, buildingClass))
            return select;
    return SelectCommon;
}
} // namespace

MapLayerObjectSelector CreateHomeSelector(const GameBuilding& building, Listener& listener)
{
    const Select select = SelectOf(building);
    // An empty selector, and not one that does nothing, lets the caller see that there is no
    // action.
    if (!select)
        return nullptr;
    return [select, &building, &listener] { select(building, listener); };
}

MapLayerObjectSelector CreateCommonSelector(const GameBuilding& building, Listener& listener)
{
    // Regions, chests and buildings that open windows have other functions than SelectCommon, so
    // they come out empty here.
    return SelectOf(building) == SelectCommon ? CreateHomeSelector(building, listener) : nullptr;
}
