/*
 * Registers the windows that may greet the player, each with a test and a maker under its name
 * from the design data. The GREETING rows fill the table in Kinds(), and InfoWindowKind::Find
 * reads it, falling back to the bundle names for windows that have no row. Sales describe
 * themselves as a PromoAction and let the promo controller make the window, while the hints and
 * the PvP window make their own dialogs.
 */
#include "Crusade/CrusadeUtils.h"
#include "ads/AdController.h"
#include "common/utils/Find.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/attack/UnlockPvpDialog.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "map_layers/home/HomeMapLayer.h"
#include "promo_actions/InfoWindowAction.h"
#include "promo_actions/LoginBundles.h"
#include "promo_actions/PromoActionPresentation.h"
#include "promo_actions/PromoActionsController.h"
#include "promo_actions/PromoActionsManager.h"

#include <algorithm>

namespace
{
using Type = PromoAction::Type;

// Sales. One that doesn't run gets no presentation, so only what must hold besides is asked here.

CCBLayer* Present(const PromoAction& action)
{
    return Sl::Get<PromoActionsController>()->CreatePresentation(action);
}

bool Always()
{
    return true;
}

InfoWindowKind Sale(Type type, std::function<bool()> holds = Always)
{
    // The type is captured by value because the maker runs long after this call has returned. Only
    // the type is filled in, so id stays 0 and ident empty.
    return {std::move(holds), [type] { return Present({type}); }};
}

bool IsStoreReady()
{
    return Store().IsPopulated();
}

CCBLayer* ShowRoulette()
{
    // A free spin alone is not enough: without a calendar event there is no roulette type to
    // present, and the result is null.
    const PromoEventBase* event = PromoCalendar().GetEventOf(Roulette().GetPromoInfo());
    return event ? Present({.type = Type::Roulette, .ident = event->Get<RoulettePromoEventData>().GetRouletteType()})
                 : nullptr;
}

/// A big bundle that has no window of its own, else an ordinary one.
CCBLayer* ShowAnyBundle()
{
    // The full list of tags is fetched to leave those bundles out: one tagged "Hero16" is left to
    // "BundleWindowHero16" and is not offered here too.
    const auto ownWindows = GetLoginBundles("BundleWindow");
    SaleBundleManager& bundles = SaleBundles();
    for (const auto& [type, bundle] : SaleBundleManager::BigBundles(bundles.GetBigBundles()))
    {
        const auto config = SaleBundleTable().GetBigBundle(type);
        if (config && std::ranges::find(ownWindows, config->presentationTag) == ownWindows.end())
            return Present({.type = Type::SaleBundleBig, .ident = type});
    }
    const SaleBundleManager::Bundles& plain = bundles.GetBundles();
    // An ordinary bundle is named by its number in id, a big one by its type in ident, which is
    // also how PromoAction's comparison tells them apart.
    return plain.empty() ? nullptr : Present({.type = Type::SaleBundle, .id = plain.begin()->first});
}

CCBLayer* ShowTaggedBundle(std::string_view tag)
{
    for (const auto& [type, bundle] : SaleBundleManager::BigBundles(SaleBundles().GetBigBundles()))
    {
        const auto config = SaleBundleTable().GetBigBundle(type);
        if (!config)
            break;
        // The tag only selects the bundle; what goes into the action is the bundle's type. The
        // first match wins.
        if (config->presentationTag == tag)
            return Present({.type = Type::SaleBundleBig, .ident = type});
    }
    return nullptr;
}

// Other windows

bool CanUnlockPvp()
{
    const BattleDialogShowModeManager& pvp = BattleDialogMode();
    // Exactly the needed number is enough: with 10 stars required, 10 unlock it.
    return !pvp.IsPvpUnlocked() && pvp.GetMissionStars() >= pvp.GetAmountStarUnlockPvp();
}

bool WantsCartHint()
{
    // A missing setting reads as false, so the hint waits until the setting has been stored as
    // true.
    return !SaleBundles().IsRewardCartEmpty() && UserSettings().GetBoolSetting(UserSettingKeys::SandToCartTutor, false);
}

CCBLayer* PointToCart(const char* text, tutor::AdviserDialog::Image image)
{
    HomeMapLayer* layer = gc()->GetHomeMapLayer();
    const auto map = gc()->GetHomeMap();
    // The map is searched only when both the layer and the map exist. Without a cart the view
    // stays where it is, but the hint still appears.
    if (const GameBuilding* cart =
            layer && map ? map->GetBuildingByServerId(HomeMapController::c_rewardCartId) : nullptr)
    {
        layer->ExecuteSelection(cart);
        layer->LookAtIsoAndZoomAction(cart->GetIsoPos(), layer->maxScale(), 0.5f);
    }
    AdviserDialogContainer* hint = AdviserDialogContainer::Create();
    if (tutor::AdviserDialog* adviser = hint->GetAdviser())
    {
        adviser->SetAdviser(image);
        adviser->SetButtonLabel("");
        adviser->SetText(tr(text));
        adviser->SetLockScreen(true);
    }
    return hint;
}

CCBLayer* ShowCartHint()
{
    // Deleting the setting uses the hint up: even after ResetFrequency clears the window's mark,
    // WantsCartHint stays false until the setting is stored again.
    UserSettings().DeleteSetting(UserSettingKeys::SandToCartTutor);
    return PointToCart("T_SAND2CART_TUTOR", tutor::AdviserDialog::Image::Orc);
}

bool WantsCrusadeCartHint()
{
    return !SaleBundles().IsRewardCartEmpty() && !Crusade::IsTutorStepCompleted(Crusade::RewardCart);
}

CCBLayer* ShowCrusadeCartHint()
{
    // The step counts as done when the hint is made, not when the player closes it.
    Crusade::SetTutorStepCompleted(Crusade::RewardCart, true);
    return PointToCart("T_CRUSADE_TUTOR_FARM_REWARD_CART", tutor::AdviserDialog::Image::WizardSmile);
}

auto& Kinds()
{
    // Local to the function so that the map exists before the first row is added, whichever file's
    // rows are initialized first.
    static std::map<std::string, InfoWindowKind> kinds;
    return kinds;
}
} // namespace

GREETING("EventCloverWindow", Sale(Type::CloverMass, IsStoreReady));
GREETING("NewbieCloverWindow", Sale(Type::CloverNewbie, IsStoreReady));
GREETING("EventBuyWindow", Sale(Type::TopEventBilling));
// The services are looked up inside the lambdas, when the question is asked, and not while the
// rows are being registered.
GREETING("OfferWindow", Sale(Type::Offer, [] { return Ad::Controller()->IsOfferwallEnabled(); }));
GREETING("BuilderWindow", Sale(Type::BuilderSale, [] { return Sl::Get<SaleDayManager>()->IsBuilderSaleActive(); }));
GREETING("CitadelRunesWindow", Sale(Type::CitadelRunesBilling));
GREETING("ElixirSaleWindow", Sale(Type::ElixirSale));
GREETING("RouletteWindow", {[] { return Roulette().IsFreeSpinAvailable(); }, ShowRoulette});
GREETING("BundleWindow", {Always, ShowAnyBundle});
GREETING("UnlockPvpWindow", {CanUnlockPvp, UnlockPvpDialog::Create});
GREETING(UserSettingKeys::SandToCartTutor, {WantsCartHint, ShowCartHint});
GREETING("CrusadeRewardCart", {WantsCrusadeCartHint, ShowCrusadeCartHint});

bool InfoWindowKind::Set(const char* name, const InfoWindowKind& kind)
{
    // The first entry for a name stays; a second one is dropped and gives false.
    return Kinds().emplace(name, kind).second;
}

std::optional<InfoWindowKind> InfoWindowKind::Find(const std::string& name)
{
    if (const InfoWindowKind* kind = utils::Find(Kinds(), name))
        return *kind;
    // "BundleWindowHero16" has no row, so its tag "Hero16" goes into the maker. The tag is a view
    // into a static table and stays valid there. Plain "BundleWindow" does have a row and never
    // gets this far.
    if (const auto tags = GetLoginBundles(name); !tags.empty())
        return InfoWindowKind{Always, [tag = tags.front()] { return ShowTaggedBundle(tag); }};
    return {};
}
