/*
 * Keeps the list of running sales and gives each its turn on the promo button. Signals from the
 * managers lead to one handler per kind of sale, which reads the manager's present state and adds
 * or removes entries accordingly. UpdateAction drops what has ended, sends the sale at
 * m_currentIndex through m_actionSignal and has the next turn scheduled; m_newActionSignal tells
 * of changes to the list itself. A pending presentation window stops the turns until it reports
 * back. A touch opens the single sale directly, or the list when there are several.
 */
#include "promo_actions/PromoActionsController.h"

#include "ads/AdController.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/citadel/CitadelRunesSaleDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/sales/SaleBundleDialog.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/treasures/RouletteDialog.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "promo_actions/PromoActionsDialog.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/ElixirSaleDialog.h"
#include "top_event/ElixirSaleManager.h"
#include "top_event/TopEventBillingDialog.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

#include "schemas/buildings_generated.h"

namespace
{
constexpr const char* c_category = "PromoActionsController";
constexpr const char* c_turnTimer = "promo_action_wait";

const PromoEventBase* EventOf(const EventScheduleInfo* run)
{
    return PromoCalendar().GetEventOf(run);
}

/// The regular price of the next builder's house; 0 when the player has them all.
int GetBuilderPrice()
{
    const Lib::BuildingLib& buildings = BuildingTable();
    for (const int typeId : Lib::Each(buildings.GetBuilderIds()))
    {
        const Lib::Buildings::Level* level =
            Buildings().CanHaveMoreBuildings(typeId) ? buildings.GetBuildingLevel(typeId, 1) : nullptr;
        // A house without a cost record is passed over and the next one is tried, so 0 can also
        // mean that no price was found.
        if (const Lib::Resources* cost = level ? Lib::AtLevel(level->costs(), 1) : nullptr)
            return int(utils::gift::GetResourceValue(cost, c_resourceStarMoney, true));
    }
    return 0;
}

bool IsOver(const PromoAction& action)
{
    // An end of 0 means that none is known, and such a sale is never dropped for its time.
    return action.timestampEnd > 0 && gc()->GetTimeLeft(action.timestampEnd) <= 0;
}
} // namespace

PromoActionsController::PromoActionsController()
{
    // Whatever arguments a signal has are thrown away: the handlers read the managers afresh, so
    // calling one too often does no harm.
    const auto on = [this](auto& signal, void (PromoActionsController::*handler)()) {
        m_connections.AddConnection(signal.Connect([this, handler](const auto&...) { (this->*handler)(); }));
    };
    using Self = PromoActionsController;
    on(Sl::Get<SaleDayManager>()->GetSaleStartSignal(), &Self::OnSaleDay);
    on(TopEvent().GetUpdateSignal(), &Self::OnTopEventResourceSale);
    on(Citadel().GetUpdateSignal(), &Self::OnCitadelRunesSale);
    on(Clovers().GetNewCloverSignal(), &Self::OnClover);
    on(Clovers().GetGotCloversSignal(), &Self::OnClover);
    on(SaleBundles().GetUpdateBundleConnection(), &Self::OnBundle);
    on(Sl::Get<ElixirSaleManager>()->GetTransactionSignal(), &Self::OnTopEventElixirSale);
    on(EventBus::Instance()->m_tutorialFinished, &Self::ReloadAllActions);
    on(Home().GetGotBuildingsSignal(), &Self::ReloadAllActions);
    on(EventBus::Instance()->m_homeSceneReady, &Self::ReloadAllActions);
    // Here the kind of sale comes as a string, so the signal goes through OnPromoEvent, which
    // picks the handler. Roulette, offer and PvP event have no other signal of their own here.
    m_connections.AddConnection(PromoCalendar().GetNotifySignal().Connect(
        [this](int, const std::string& promoType) { OnPromoEvent(promoType); }));
}

PromoActionsController::~PromoActionsController()
{
    // The timer's callback holds this object, so it must not outlive it.
    Unschedule(c_turnTimer, this);
}

void PromoActionsController::OnGotLibData(const JsonValue& root)
{
    using JsonHelper::GetValue;
    // A timer that is already running keeps its old delay; the new interval counts from the next
    // scheduling on.
    JsonHelper::ReadInt(GetValue(GetValue(root, "rule"), "promoActions"), "changeInterval", m_changeInterval);
}

void PromoActionsController::Reset()
{
    // No signal is sent and the timers stay. If one fires before the list is filled again,
    // UpdateAction finds it empty and hides the button.
    m_actions.clear();
    m_currentIndex = 0;
}

// The sales

void PromoActionsController::OnPromoEvent(const std::string& promoType)
{
    // Both kinds of PvP event share one handler and thus one entry in the list. Types not named
    // here are ignored.
    if (promoType == PromoTypes::Roulette)
        OnRoulette();
    else if (promoType == PromoTypes::HeroShard || promoType == PromoTypes::PatrickGem)
        OnPvpEvent();
    else if (promoType == PromoTypes::ElixirSale)
        OnTopEventElixirSale();
    else if (promoType == PromoTypes::TopEvent)
        OnTopEventResourceSale();
    else if (promoType == PromoTypes::Offer)
        OnOffer();
}

void PromoActionsController::OnSaleDay()
{
    SaleDayManager& sales = *Sl::Get<SaleDayManager>();
    const int64_t timeLeft = sales.IsBuilderSaleActive() ? sales.GetBuilderSaleTime() : 0;
    const int fullPrice = timeLeft >= 1 ? GetBuilderPrice() : 0;
    // The price is 0 when the sale has less than a second left, and also when there is no
    // builder's house left to buy. Either way there is nothing to offer.
    if (fullPrice == 0)
        return RemoveActions(Type::BuilderSale);

    const BuilderSalePromoEventData* event = sales.GetActiveBuilderSaleData();
    // Without an event, or with a price in another resource, the price is set equal to the full
    // one. PromoActionView then shows the plain sale badge instead of a percentage.
    const bool hasPrice = event && event->upgradeCost.resourceId == c_resourceStarMoney;
    SetOnlyAction({.type = Type::BuilderSale,
                   .timestampEnd = gc()->GetTime(int(timeLeft)),
                   .fullPrice = fullPrice,
                   .price = hasPrice ? int(event->upgradeCost.amount) : fullPrice});
}

void PromoActionsController::OnTopEventResourceSale()
{
    const TopEventManager& event = TopEvent();
    if (event.IsEventBillingAvailable())
        SetOnlyAction({Type::TopEventBilling, event.GetTopEventInfo().billingTo});
    else
        RemoveActions(Type::TopEventBilling);
}

void PromoActionsController::OnTopEventElixirSale()
{
    if (const EventScheduleInfo* run = Sl::Get<ElixirSaleManager>()->GetActiveSale())
        SetOnlyAction({.type = Type::ElixirSale, .timestampEnd = run->end, .ident = EventOf(run)->GetIdent()});
    else
        RemoveActions(Type::ElixirSale);
}

void PromoActionsController::OnCitadelRunesSale()
{
    const CitadelBillingInfo& offer = Citadel().GetBillingInfo();
    if (offer.CanShow())
        SetOnlyAction({Type::CitadelRunesBilling, offer.availableTo});
    else
        RemoveActions(Type::CitadelRunesBilling);
}

void PromoActionsController::OnClover()
{
    const CloverManager& clovers = Clovers();
    // A clover still marked as new is treated as not on offer. It enters the list when
    // SetNewCloverState takes the mark away.
    const auto onOffer = [&](CloverKind kind) { return IsCloverNew(kind) ? nullptr : clovers.GetActiveClover(kind); };

    if (const CloverData* clover = onOffer(CloverKind::NewbieBilling))
    {
        const Type type = clovers.IsPseudoNewbie(clover->typeId) ? Type::Clover44 : Type::CloverNewbie;
        SetOnlyAction({type, clover->endTime, clover->typeId});
    }
    else
    {
        // The clover that is gone may have been listed under either type, so both are cleared.
        RemoveActions(Type::CloverNewbie);
        RemoveActions(Type::Clover44);
    }

    if (const CloverData* clover = onOffer(CloverKind::EventBilling))
        SetOnlyAction({Type::CloverMass, clover->endTime, clover->typeId});
    else
        RemoveActions(Type::CloverMass);
}

void PromoActionsController::OnBundle()
{
    SaleBundleManager& manager = SaleBundles();
    std::vector<PromoAction> offered;
    // Big bundles are told apart by their ident, ordinary ones by their id. Several of each may be
    // listed at once, which is why SetOnlyAction doesn't fit here.
    for (const auto& [type, bundle] : manager.GetBigBundles())
        offered.push_back({.type = Type::SaleBundleBig, .timestampEnd = bundle->endTime, .ident = type});
    for (const auto& [id, bundle] : manager.GetBundles())
        offered.push_back({Type::SaleBundle, bundle->endTime, id});

    // Adding comes before removing. When one bundle replaces the only other, the list is thus
    // never empty in between, and the button doesn't hide and pop up again.
    for (const PromoAction& action : offered)
        AddNewAction(action);
    RemoveActions([&](const PromoAction& action) {
        return (action.type == Type::SaleBundle || action.type == Type::SaleBundleBig) &&
               std::ranges::find(offered, action) == offered.end();
    });
}

void PromoActionsController::OnPvpEvent()
{
    const EventScheduleInfo* run = Heroes().GetPvpEventInfo();
    if (const PromoEventBase* event = EventOf(run))
        SetOnlyAction({.type = Type::PvpEvent, .timestampEnd = run->end, .ident = event->GetIdent()});
    else
        RemoveActions(Type::PvpEvent);
}

void PromoActionsController::OnRoulette()
{
    const EventScheduleInfo* run = Roulette().GetPromoInfo();
    const PromoEventBase* event = EventOf(run);
    if (!event)
        return RemoveActions(Type::Roulette);
    // The ident is the roulette's type, by which its own pictures and texts are found later.
    SetOnlyAction({.type = Type::Roulette,
                   .timestampEnd = run->end,
                   .ident = event->Get<RoulettePromoEventData>().GetRouletteType()});
}

void PromoActionsController::OnOffer()
{
    const EventScheduleInfo* run = PromoCalendar().GetCurrentEvent(PromoTypes::Offer);
    if (!run || !run->IsActive() || !EventOf(run)->GetData()->MeetsRequirements())
        return RemoveActions(Type::Offer);
    // The impression is logged when the offer enters the list; a further notice about an offer
    // still listed sends none.
    if (SetOnlyAction({Type::Offer, run->end}))
        Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::Offerwall, "promoGUI");
}

void PromoActionsController::SetNewCloverState(CloverKind kind, bool isNew)
{
    if (isNew)
        m_newClovers.insert(kind);
    else
        m_newClovers.erase(kind);
    // The mark alone changes nothing in the list, so the clovers are read again, and this one is
    // listed or taken out.
    OnClover();
}

// The list

void PromoActionsController::ReloadAllActions()
{
    LoggerDoLog(ILogger::Info, c_category, "reload all actions");
    // Both copies must be taken before Reset, which clears the list and the index.
    const PromoAction shown = GetShownAction();
    const std::vector<PromoAction> before = m_actions;
    Reset();
    // While this is set, adding and removing send no signals and start no timers, so nobody sees a
    // half-built list. The order of the calls below is also the order in which the sales take
    // their turns.
    m_reloading = true;
    OnBundle();
    OnPvpEvent();
    OnSaleDay();
    OnTopEventResourceSale();
    OnTopEventElixirSale();
    OnCitadelRunesSale();
    OnClover();
    OnRoulette();
    OnOffer();
    m_reloading = false;

    for (const PromoAction& action : m_actions)
        LoggerDoLog(ILogger::Debug, c_category, "%s", toString(action).c_str());
    // The sale on show keeps its turn at its new place in the list, or the turn starts from the
    // first if it is gone.
    SetCurrentAction(shown);
    // Listeners of the list hear of it only if its entries or their order differ. The button is
    // updated in any case, which also sets the timers afresh.
    if (m_actions != before)
        m_newActionSignal.Call();
    UpdateAction();
}

bool PromoActionsController::AddNewAction(const PromoAction& action)
{
    if (std::ranges::find(m_actions, action) != m_actions.end())
        return false;
    m_actions.push_back(action);
    if (m_reloading)
        return true;
    m_newActionSignal.Call();
    // The first sale is shown at once. The second one starts the turns, because a single sale runs
    // without a turn timer. Later ones just wait until the running turns reach them.
    if (m_actions.size() == 1)
        UpdateAction();
    else if (m_waitsForSecondAction)
        ScheduleNextUpdate();
    return true;
}

/// In place of an earlier sale of its type. False when it is listed already.
bool PromoActionsController::SetOnlyAction(const PromoAction& action)
{
    // The new sale goes in before the old one goes out, so that replacing the only entry doesn't
    // pass through an empty list and hide the button.
    const bool added = AddNewAction(action);
    RemoveActions([&](const PromoAction& other) { return other.type == action.type && other != action; });
    return added;
}

void PromoActionsController::RemoveActions(Type type)
{
    RemoveActions([type](const PromoAction& action) { return action.type == type; });
}

void PromoActionsController::RemoveActions(Filter goes)
{
    // Remembered by value, as erasing shifts the entries. With A, B, C and B on show at index 1,
    // removing A would leave the index on C; SetCurrentAction finds B again at 0.
    const PromoAction shown = GetShownAction();
    if (std::erase_if(m_actions, goes) == 0 || m_reloading)
        return;
    // If the shown sale itself goes, the index stays and the next one has moved into its place:
    // without B, index 1 is C. If it was the last, UpdateAction starts again from the first.
    if (goes(shown))
        UpdateAction();
    else
        SetCurrentAction(shown);
    m_newActionSignal.Call();
}

// The turn

PromoAction PromoActionsController::GetShownAction() const
{
    // The index may stand past the end, after the last turn or a removal. The result is then an
    // action of type Undefined.
    return m_currentIndex < m_actions.size() ? m_actions[m_currentIndex] : PromoAction();
}

bool PromoActionsController::Select(Filter fits)
{
    const auto found = std::ranges::find_if(m_actions, fits);
    // When nothing fits, the index is left alone and the caller decides what to do.
    if (found != m_actions.end())
        m_currentIndex = size_t(found - m_actions.begin());
    return found != m_actions.end();
}

void PromoActionsController::SetCurrentAction(const PromoAction& action)
{
    // An Undefined action means that no sale was on show, and then the index is kept as it is.
    if (action.type != Type::Undefined && !Select([&](const PromoAction& listed) { return listed == action; }))
        m_currentIndex = 0;
}

void PromoActionsController::OnPresentationClosed(const PromoAction& action)
{
    // The sale just presented is put on the button next. The window's action need not equal the
    // listed one, so the type is enough to match; only big bundles, of which several may be
    // listed, are compared by ident too.
    Select([&](const PromoAction& listed) {
        return listed.type == action.type && (action.type != Type::SaleBundleBig || listed.ident == action.ident);
    });
    // This must be cleared first, or UpdateAction would still find a presentation pending and send
    // nothing.
    m_pendingPresentation = {};
    UpdateAction();
}

/// Without the sales that have ended: not each manager tells of that.
void PromoActionsController::UpdateAction()
{
    const PromoAction shown = GetShownAction();
    if (std::erase_if(m_actions, IsOver) > 0)
    {
        // If the sale on show has ended itself, the turn goes to the first in the list; otherwise
        // it stays with the same sale at its new index.
        SetCurrentAction(shown);
        m_newActionSignal.Call();
    }
    // Checked before the pending presentation, so the button is told to hide even while a window
    // is open. No timer is set here: the next sale to be added calls this again.
    if (m_actions.empty())
    {
        LoggerDoLog(ILogger::Info, c_category, "update action - actions empty");
        return m_actionSignal.Call({});
    }
    // The turns stop here, since nothing is scheduled. OnPresentationClosed sets them going again.
    if (m_pendingPresentation.type != Type::Undefined)
        return LoggerDoLog(ILogger::Info, c_category, "update action - presentation pending");

    // A turn only counts the index up. With three sales it goes from 2 to 3 and is brought back to
    // 0 here.
    if (m_currentIndex >= m_actions.size())
        m_currentIndex = 0;
    const PromoAction action = GetShownAction();
    LoggerDoLog(ILogger::Info, c_category, "update action to %s", toString(action).c_str());
    m_actionSignal.Call(action);
    ScheduleNextUpdate();
}

void PromoActionsController::ScheduleNextUpdate()
{
    // Both timers are dropped first, because the list may have changed between one sale and
    // several, and each case uses a different one.
    Unschedule(c_turnTimer, this);
    m_schedule.Unschedule();
    // Tells AddNewAction that no turns are running and that it has to start them when a second
    // sale arrives.
    m_waitsForSecondAction = m_actions.size() == 1;
    if (m_actions.size() > 1)
    {
        LoggerDoLog(ILogger::Info, c_category, "schedule action update in %.2f sec - %s", double(m_changeInterval),
                    toString(m_actions[(m_currentIndex + 1) % m_actions.size()]).c_str());
        const auto turn = [this](float) {
            ++m_currentIndex;
            UpdateAction();
        };
        // The timer fires once; UpdateAction then schedules the next turn, so each turn gets its
        // full interval.
        ScheduleOnce(turn, this, m_changeInterval, c_turnTimer);
    }
    else if (const PromoAction only = GetShownAction();
             m_waitsForSecondAction && gc()->GetTimeLeft(only.timestampEnd) > 0)
    {
        LoggerDoLog(ILogger::Info, c_category, "schedule single action update in %d sec - %s",
                    int(gc()->GetTimeLeft(only.timestampEnd)), toString(only).c_str());
        // A single sale needs no turns, only a call at its end, when UpdateAction drops it and the
        // button hides.
        m_schedule.Schedule([this] { UpdateAction(); }, only.timestampEnd);
    }
}

// Touches

void PromoActionsController::OnPromoButtonTouch()
{
    // A copy is passed, because handling the touch may change the list and take the entry away
    // while it is in use.
    if (m_actions.size() == 1)
        return OnPromoItemTouch(PromoAction(m_actions.front()));
    if (m_actions.empty())
        return;

    // The current action is counted from 0, but the parameters with the sales are numbered from 1:
    // index 0 belongs to "action1".
    StatManager::Parameters parameters{{"currentAction", std::to_string(m_currentIndex)}, {"whatHappens", "open"}};
    for (size_t i = 0; i < m_actions.size(); ++i)
        parameters["action" + std::to_string(i + 1)] = toString(m_actions[i]);
    gc()->GetStatManager()->Event("promoActions", parameters);
    if (auto* dialog = Dialogs().Create<PromoActionsDialog>("promo_actions_dialog.ccbi"))
    {
        dialog->SetData(m_actions, GetShownAction());
        Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
    }
}

void PromoActionsController::OnPromoItemTouch(const PromoAction& action)
{
    // A sale that ended in the meantime opens no dialog; the update takes it off the list and
    // moves the button on.
    if (IsOver(action)) // while the player was away
        return UpdateAction();
    switch (action.type)
    {
    case Type::BuilderSale:
        Shop2Dialog::ShowShopFind("PromoActions controller", 8); // the first builder's house
        break;
    case Type::CitadelRunesBilling:
        CitadelRunesSaleDialog::ShowDialog(true);
        break;
    case Type::TopEventBilling:
        TopEventBillingDialog::ShowDialog(true);
        break;
    case Type::CloverNewbie:
        SaleDialog::ShowDialog();
        break;
    // The clover of a pseudo newbie is sold in the shop like that of an event, not in the newbie's
    // sale dialog.
    case Type::Clover44:
    case Type::CloverMass:
        StarmoneyShop2::ShowDialog(true);
        break;
    case Type::SaleBundle:
        SaleBundleDialog::ShowBundleDialog(action.id, "promo_action_controller");
        break;
    case Type::SaleBundleBig:
        SaleBundleDialog::ShowBigBundleDialog(action.ident, "promo_action_controller");
        break;
    case Type::Offer:
        // With the offerwall switched off, the touch has no effect and no click is logged.
        if (AdController& ads = *Ad::Controller(); ads.IsOfferwallEnabled())
        {
            ads.SendLog(Ad::Log::Click, Ad::Format::Offerwall, "promoGUI");
            ads.ShowOffers(Ad::Placement::PromoIcon);
        }
        break;
    case Type::Roulette:
        RouletteDialog::Show("PromoActionsDialog");
        break;
    case Type::PvpEvent:
        PvpPveDialog::ShowDialog("PvpEvent promo");
        break;
    case Type::ElixirSale:
        ElixirSaleDialog::Show(true);
        break;
    case Type::Undefined:
        break;
    }
}

GAME_MANAGER(PromoActionsController);
GAME_SYNC(PromoActions, [] { Sl::Get<PromoActionsController>()->Reset(); });
