/*
 * Fills the menus of buildings where the player spends or collects something: regions to clear,
 * mines, stores, a reward cart and a ruby chest. The Append methods run during a fill and choose
 * the buttons from the present state. Using an item or clearing a region at once goes through a
 * Question first. Actions keep a server id or go through WithBuilding instead of holding a
 * building, since it may be gone by the time of the press or the answer. RequestMenuRefresh brings
 * the open menu up to date after a change.
 */
#include "dialogs/vorlaith/menus/SpendingMenus.h"

#include "ads/AdController.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "consumables/Consumable.h"
#include "consumables/ConsumableUse.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/menus/CleanDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleRewardCartDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"

using Lib::Consumable::Effect;

namespace
{
/// Asks whether to spend an item of that effect. Nothing without one.
void AskToUse(Effect effect, const std::string& title, const std::string& question, std::function<void(int item)> use)
{
    const int item = Consumables().GetConsumable(effect);
    if (item <= 0)
        return;
    // The answer comes after this function has returned, so the item and the callback are moved or
    // copied into the lambda. The refresh follows the use, so that the buttons show its result.
    const auto spend = [item, use = std::move(use)] {
        use(item);
        RequestMenuRefresh();
    };
    Question{.title = title, .message = question, .yes = tr("T_USE_CONSUMABLE"), .consumableId = item, .onYes = spend}
        .Ask();
}

void AskToClearAtOnce(const GameBuilding& region)
{
    const auto clear = [id = region.GetServerId()] {
        // Looked up again at the answer, because the region may have left the map while the
        // question was open.
        const GameBuilding* found = gc()->GetHomeMap()->GetBuildingByServerId(id);
        if (!found)
            return;
        LoggerDoLog(ILogger::Info, "GuiMenuRegion", "Pressed with sid=%d typeid=%d", id, found->GetTypeId());
        Buildings().CleanRegion(found, true);
    };
    // The question closes when the region's work begins or ends, so the player doesn't answer an
    // offer that no longer applies.
    CloseWithWork(Question{.title = tr("T_CONFIRMATION_TITLE_CLEANUP_RUBY"),
                           .message = tr("T_CONFIRMATION_CLEANUP_RUBY"),
                           .yes = tr("T_CLEAR_REGION_FREE"),
                           .price = {{c_resourceStarMoney, ClearingTerms(region).price}},
                           .onYes = clear}
                      .Ask(),
                  region);
}

/// 0 when no boost of the mines has time left.
int64_t MinesBoostEnd()
{
    if (const auto effects = Consumables().GetActiveEffects(Effect::MinesBoost))
    {
        for (const ActiveConsumableEffect& effect : *effects)
        {
            // Effects that have run out can still be in the list, so they are skipped; the first
            // with time left decides.
            if (gc()->GetTimeLeft(effect.endTimestamp) > 0)
                return effect.endTimestamp;
        }
    }
    return 0;
}

void BoostMines(const GameBuilding& mine)
{
    // A boosted button is only grey and can still be pressed, so the press ends here with a notice
    // instead of spending a second item.
    if (MinesBoostEnd() > 0)
        return gc()->AddNotification(tr("T_FARM_BOOSTED_ALREADY"));
    AskToUse(Effect::MinesBoost, tr("T_TITLE_BOOST_PRODUCTION"), tr("T_CONFIRM_BOOST_PRODUCTION"),
             [id = mine.GetServerId()](int item) { Consumables().UseConsumable(item, id, false); });
}

void AskToFill(int storeId, int resource)
{
    // Measured at the press, not at the fill, since the stores may have filled up meanwhile. A
    // room of 0 gives the notice, a room of 1 already asks.
    const int64_t room = Consumable::GetRoomFor(resource);
    if (room < 1)
        return gc()->AddNotification(tr("T_STORAGE_FULL_ALREADY"));
    AskToUse(Consumable::GetEffectByTargetResourceId(resource), tr("T_TITLE_FILL_STORAGE"),
             tr("T_CONFIRM_REFILL_RESOURCE", "%param1%", FormatGrouped(room), std::to_string(resource)),
             [storeId, resource](int item) { Consumable::FillStores(item, storeId, resource); });
}

bool IsCartEmpty()
{
    // The cart's information, collect button and title all depend on this, so they appear and
    // vanish together.
    return SaleBundles().IsRewardCartEmpty();
}

void LogRubyAd(Ad::Log what)
{
    AdController& ads = *Ad::Controller();
    // The menu's opening and the press are logged under the same placement and format, so the two
    // can be compared.
    ads.SendLog(what, Ad::Format::RewardedVideo, Ad::GetPlacementName(ads.GetRubyPlacement()));
}
} // namespace

void GuiMenuRegion::AppendFunctional(const GameBuilding& region)
{
    // Any answer but CleanNow leaves the region without clearing buttons.
    if (Buildings().CanCleanRegion(region.GetBuildingInfo()) != BuildingManager::CleanNow)
        return;
    const ClearingTerms terms(region);
    // An idle region offers both ways to clear it. Once a process runs, only the instant one is
    // left.
    if (region.GetBuildingInfo().GetProcessType() == BuildingInfo::NoProcess)
    {
        if (auto* button =
                AddButton({"T_CLEAR_REGION_FREE", "ipad_icon_clear_ground.png", WithBuilding(CleanDialog::Show)}))
            button->SetCost(terms.cost);
    }
    // The cost is set after each fill, even on a button kept from the last one, as the price may
    // have changed.
    if (auto* button = AddButton({"T_INSTANT", "ipad_icon_clear_accel.png", WithBuilding(AskToClearAtOnce)}))
        button->SetCost({{c_resourceStarMoney, terms.price}});
}

void GuiMenuCollectable::AppendFunctional(const GameBuilding& mine)
{
    // A mine without production at its level gets no collect button, but may still get the boost.
    // The final true lets the button give way in a row that is too long.
    if (const auto* production = BuildingManager::GetResourceProduction(mine.GetTypeId(), mine.GetLevel()))
        AddButton({"T_COLLECT", "icon_resource_" + std::to_string(production->resource()) + "_medium.png",
                   [id = GetServerId()] { gc()->CollectResourceFromBuilding(id); }, true});
    AppendBoostConsumable(mine);
}

void GuiMenuCollectable::AppendBoostConsumable(const GameBuilding& mine)
{
    const int64_t end = MinesBoostEnd();
    // A running boost keeps its button even when the last item is spent; without a boost, an item
    // must be at hand.
    if (!mine.GetBuildingInfo().IsCompleted() || (end == 0 && !Consumables().HaveConsumable(Effect::MinesBoost)))
        return;
    // Buttons are kept by caption and icon, so the two captions force a new button when a boost
    // starts or ends. A kept one would carry over the grey look and the countdown.
    GuiMenuButton* button =
        AddButton({end > 0 ? "T_BOOSTED" : "T_BOOST_PRODUCTION",
                   Consumable::GetIconNameByEffect(Effect::MinesBoost, Consumable::Menu), WithBuilding(BoostMines)});
    if (!button || end == 0)
        return;

    button->SetGrey(true);
    // When the time is up, the refresh fills the menu again, and MinesBoostEnd then decides
    // whether the offer returns. The "0" only stands there until the countdown writes its text.
    Countdown{.end = end, .onEnd = RequestMenuRefresh, .format = Countdown::ClockUpToADay}.Run(
        button->SetTopLabel("0"));
}

void GuiMenuWarehouse::AppendFunctional(const GameBuilding& store)
{
    const int resource = BuildingTable().GetResourceProduction(store.GetTypeId());
    const Effect effect = Consumable::GetEffectByTargetResourceId(resource);
    // A store under construction, a resource that no item fills, or a lack of such items means no
    // button.
    if (!store.GetBuildingInfo().IsCompleted() || effect == Effect::None || !Consumables().HaveConsumable(effect))
        return;
    // The button is kept between fills, so the look is set both ways: no room makes it grey, and
    // room of 1 or more makes it normal again. A grey press still reaches AskToFill, which
    // explains why.
    if (auto* button = AddButton({"T_FILL_STORAGE", Consumable::GetIconNameByEffect(effect, Consumable::Menu),
                                  [id = GetServerId(), resource] { AskToFill(id, resource); }}))
        button->SetGrey(Consumable::GetRoomFor(resource) < 1);
}

GuiMenuRewardCart::GuiMenuRewardCart(const GameBuilding& cart) : GuiMenuBasic(cart)
{
    // The cart can fill or empty while its menu is open; the refresh runs the Append methods
    // again, and each checks the cart anew.
    AddConnection(SaleBundles().GetBundleCartUpdateConnection().Connect(RequestMenuRefresh));
}

void GuiMenuRewardCart::AppendInfo(const GameBuilding&)
{
    // The dialog doesn't need the building, but WithBuilding keeps it from opening once the cart
    // is gone from the map.
    const auto show = [](GameBuilding&) { SaleBundleRewardCartDialog::ShowDialog(); };
    if (!IsCartEmpty())
        AddButton({"T_INFORMATION", "ipad_icon_info.png", WithBuilding(show)});
}

void GuiMenuRewardCart::AppendFunctional(const GameBuilding&)
{
    if (!IsCartEmpty())
        AddButton(
            {"T_COLLECT", "gui_menu_collect_resources_icon.png", [] { SaleBundles().FarmRewardCartResources(); }});
}

void GuiMenuRewardCart::AppendLabels(const GameBuilding&)
{
    if (!IsCartEmpty())
        AddTitle(tr("T_BUNDLE_REWARD_CART"));
}

void GuiMenuRubyChest::Show(IMenuPresenter& presenter)
{
    // Logged when the menu is shown, so an opening counts even if the player never presses the
    // button.
    LogRubyAd(Ad::Log::Open);
    GuiMenuBasic::Show(presenter);
}

void GuiMenuRubyChest::AppendFunctional(const GameBuilding&)
{
    const auto play = [id = GetServerId()] {
        // Logged before the ad is requested, so the press is recorded whatever becomes of the
        // video.
        LogRubyAd(Ad::Log::Click);
        Sl::Get<ChestManager>()->PlayAd(id);
    };
    AddButton({"T_OPEN_UP", "ipad_icon_youtube.png", play});
}

void GuiMenuRubyChest::AppendLabels(const GameBuilding&)
{
    const auto* chest = gc()->GetGameLib()->GetChestInfo(ChestManager::c_rubyChestId);
    // A reward of 5 in star money gives 5 in the title. A missing chest, or one that rewards
    // another resource, gives 1.
    const int64_t rubies = chest && chest->reward.resourceId == c_resourceStarMoney ? chest->reward.amount : 1;
    AddTitle(tr("T_BE_ADVERTISED_AND_GET_NN_RUBINES", rubies));
}
