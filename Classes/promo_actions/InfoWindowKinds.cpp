#include "ads/AdController.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/alliance/ClanSplash.h"
#include "dialogs/vorlaith/alliance/DailyMissionsRules.h"
#include "dialogs/vorlaith/attack/UnlockPvpDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/ClanQuestLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/mail/UpdateNewsManager.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/Map.h"
#include "map_layers/home/HomeMapLayer.h"
#include "promo_actions/InfoWindowAction.h"
#include "promo_actions/LoginBundles.h"
#include "promo_actions/PromoActionPresentation.h"
#include "promo_actions/PromoActionsController.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/TopEventManager.h"

#include <algorithm>

namespace
{
using Type = PromoAction::Type;

constexpr int c_rewardCartId = 1002; // on the server

int CastleLevel()
{
    return Sl::Get<BuildingManager>()->GetCastleLevel();
}

UserSettingsManager& Settings()
{
    return *Sl::Get<UserSettingsManager>();
}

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
    return {std::move(holds), [type] { return Present({type}); }};
}

bool IsStoreReady()
{
    return Sl::Get<IStoreController>()->IsPopulated();
}

CCBLayer* ShowRoulette()
{
    const PromoEventBase* event =
        Sl::Get<PromoActionsManager>()->GetEventOf(Sl::Get<rpc::RouletteManager>()->GetPromoInfo());
    return event ? Present({.type = Type::Roulette, .ident = event->Get<RoulettePromoEventData>().GetRouletteType()})
                 : nullptr;
}

/// A big bundle that has no window of its own, else an ordinary one.
CCBLayer* ShowAnyBundle()
{
    const auto ownWindows = GetLoginBundles("BundleWindow");
    SaleBundleManager& bundles = *Sl::Get<SaleBundleManager>();
    for (const auto& [type, bundle] : SaleBundleManager::BigBundles(bundles.GetBigBundles()))
    {
        const auto config = Lib::Loc::Get<Lib::SaleBundleLib>()->GetBigBundle(type);
        if (config && std::ranges::find(ownWindows, config->presentationTag) == ownWindows.end())
            return Present({.type = Type::SaleBundleBig, .ident = type});
    }
    const SaleBundleManager::Bundles& plain = bundles.GetBundles();
    return plain.empty() ? nullptr : Present({.type = Type::SaleBundle, .id = plain.begin()->first});
}

CCBLayer* ShowTaggedBundle(std::string_view tag)
{
    for (const auto& [type, bundle] : SaleBundleManager::BigBundles(Sl::Get<SaleBundleManager>()->GetBigBundles()))
    {
        const auto config = Lib::Loc::Get<Lib::SaleBundleLib>()->GetBigBundle(type);
        if (!config)
            break;
        if (config->presentationTag == tag)
            return Present({.type = Type::SaleBundleBig, .ident = type});
    }
    return nullptr;
}

// Other windows. Whoever fills one in also lists it in the design data's "LoginWindow_Config".

/// The ident of the news to tell now, or an empty text.
std::string FindNews()
{
    const int64_t now = gc()->GetTime(0);
    for (const auto& news : Sl::Get<MessageManager>()->GetNewsMessages())
    {
        if (news->start < now && now < news->end && Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(news->ident))
            return news->ident;
    }
    return {};
}

CCBLayer* ShowNews()
{
    // TODO(NewsScrollDialog): create "news_scroll_dialog.ccbi", send the event "NewsScrollDialog" with news_id (the
    // content's ident) and news_window_shown "auto", SetData(GetNewsInfoByIdent(FindNews())), and return it.
    return nullptr;
}

CCBLayer* ShowGifts()
{
    // TODO(MessageDialog): return "message_dialog.ccbi" on its gifts tab (3).
    return nullptr;
}

/// Asked once in a player's life.
bool WantsPerksWelcome()
{
    constexpr const char* key = "perksWelcomeShown";
    if (Settings().GetBoolSetting(key, false))
        return false;
    Settings().SetSetting(key, true);
    return CastleLevel() >= Lib::Loc::Get<Lib::PerksLib>()->GetMinCastleWelcome();
}

CCBLayer* ShowPerksWelcome()
{
    // TODO(PerksDialog): return GetWelcomeDialog().
    return nullptr;
}

bool WantsTopEventPromo()
{
    const TopEventManager& event = *Sl::Get<TopEventManager>();
    const EventScheduleInfo* run = event.IsEnabled() ? event.GetPromoInfo(true) : nullptr;
    return run && run->eventId > 0 && !event.PromoWindowStop() &&
           (Sl::Get<BuildingManager>()->GetBuildingServerId(event.GetEventBuildingId()) > 0 ||
            gc()->GetTimeLeft(event.GetTopEventInfo().availableTimestamp) <= 0);
}

CCBLayer* ShowTopEventPromo()
{
    // TODO(TopEventPromoDialog): send the event "eventPromoWindow" with action "open", from "on_start"; return
    // Create().
    return nullptr;
}

CCBLayer* ShowAllianceSplash()
{
    CCBLayer* splash = ClanSplash::ShowDialog(false);
    Sl::Get<AllianceManager>()->OnSplashShown();
    return splash;
}

bool WantsDailyMissionsPromo()
{
    const auto& rules = Lib::Loc::Get<Lib::ClanQuestLib>()->GetPromoWindowRules();
    return gc()->GetGameInfo().GetRegistrationTime() < rules.updateDate && CastleLevel() >= rules.THlevel;
}

CCBLayer* ShowDailyMissionsPromo()
{
    return Dialogs().Create<DailyMissionsPromo>("DailyMissionsPromo.ccbi");
}

bool CanUnlockPvp()
{
    const BattleDialogShowModeManager& pvp = *Sl::Get<BattleDialogShowModeManager>();
    return !pvp.IsPvpUnlocked() && pvp.GetMissionStars() >= pvp.GetAmountStarUnlockPvp();
}

bool WantsCartHint()
{
    return !Sl::Get<SaleBundleManager>()->IsRewardCartEmpty() &&
           Settings().GetBoolSetting(UserSettingKeys::SandToCartTutor, false);
}

CCBLayer* ShowCartHint()
{
    HomeMapLayer* layer = gc()->GetHomeMapLayer();
    const auto map = gc()->GetHomeMap();
    if (const GameBuilding* cart = layer && map ? map->GetBuildingByServerId(c_rewardCartId) : nullptr)
    {
        layer->ExecuteSelection(cart);
        layer->LookAtIsoAndZoomAction(cart->GetIsoPos(), layer->maxScale(), 0.5f);
    }
    Settings().DeleteSetting(UserSettingKeys::SandToCartTutor);

    AdviserDialogContainer* hint = AdviserDialogContainer::Create();
    if (tutor::AdviserDialog* adviser = hint->GetAdviser())
    {
        adviser->SetAdviser(tutor::AdviserDialog::Image::Orc);
        adviser->SetButtonLabel("");
        adviser->SetText(tr("T_SAND2CART_TUTOR"));
        adviser->SetLockScreen(true);
    }
    return hint;
}
} // namespace

std::optional<InfoWindowKind> InfoWindowKind::Find(const std::string& name)
{
    // TODO(CrusadeTutorStart): the row "CrusadeStart".
    // TODO(CrusadeFarmRewardCart): the row "CrusadeRewardCart".
    static const std::map<std::string, InfoWindowKind> kinds = {
        {"EventCloverWindow", Sale(Type::CloverMass, IsStoreReady)},
        {"NewbieCloverWindow", Sale(Type::CloverNewbie, IsStoreReady)},
        {"EventBuyWindow", Sale(Type::TopEventBilling)},
        {"OfferWindow", Sale(Type::Offer, [] { return Ad::Controller()->IsOfferwallEnabled(); })},
        {"BuilderWindow", Sale(Type::BuilderSale, [] { return Sl::Get<SaleDayManager>()->IsBuilderSaleActive(); })},
        {"CitadelRunesWindow", Sale(Type::CitadelRunesBilling)},
        {"ElixirSaleWindow", Sale(Type::ElixirSale)},
        {"RouletteWindow", {[] { return Sl::Get<rpc::RouletteManager>()->IsFreeSpinAvailable(); }, ShowRoulette}},
        {"BundleWindow", {Always, ShowAnyBundle}},
        {"UpdateWindow", {[] { return !FindNews().empty(); }, ShowNews, FindNews}},
        {"GetGiftWindow",
         {[] { return !tutor::Enabled() && Sl::Get<MessageManager>()->GetGiftMessagesCount() != 0; }, ShowGifts}},
        {"PerksWelcome", {WantsPerksWelcome, ShowPerksWelcome}},
        {"EventPromoWindow", {WantsTopEventPromo, ShowTopEventPromo}},
        {"AllianceSplashWindow", {[] { return gc()->GetAllianceManager()->CanShowSplash(); }, ShowAllianceSplash}},
        {"DailyMissionsPromoWindow", {WantsDailyMissionsPromo, ShowDailyMissionsPromo}},
        {"UnlockPvpWindow", {CanUnlockPvp, UnlockPvpDialog::Create}},
        {UserSettingKeys::SandToCartTutor, {WantsCartHint, ShowCartHint}},
    };
    if (const auto kind = kinds.find(name); kind != kinds.end())
        return kind->second;
    if (const auto tags = GetLoginBundles(name); !tags.empty())
        return InfoWindowKind{Always, [tag = tags.front()] { return ShowTaggedBundle(tag); }};
    return {};
}
