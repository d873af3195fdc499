/*
 * Decides whether the elixir offer is on, and turns the store's general news of purchases into a
 * signal about this offer alone. A sale needs an enabled top event, a current run in the calendar,
 * met requirements and a waiting time that has passed. A successful purchase starts that waiting
 * time anew.
 */
#include "top_event/ElixirSaleManager.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/TopEventManager.h"

namespace
{
const ElixirSalePromoEventData* TermsOf(const EventScheduleInfo* run)
{
    return run ? PromoCalendar().FindData<ElixirSalePromoEventData>(run->eventId) : nullptr;
}

const EventScheduleInfo* GetCurrentRun()
{
    return PromoCalendar().GetCurrentEvent(PromoTypes::ElixirSale);
}
} // namespace

ElixirSaleManager::ElixirSaleManager()
    : m_lotBought(Store().GetLotBoughtSignal().Connect(
          [this](const std::string& lot, bool success, const GiftReward&) { OnTransactionComplete(lot, success); }))
{
}

const EventScheduleInfo* ElixirSaleManager::GetActiveSale() const
{
    const EventScheduleInfo* run = TopEvent().IsEnabled() ? GetCurrentRun() : nullptr;
    if (!run || !TermsOf(run)->requirements.MeetsRequirements())
        return nullptr;
    const int64_t ready = UserSettings().GetIntSetting(UserSettingKeys::ElixirSaleReady, 0);
    // Without a purchase the setting is 0, long past. After one at 1000 with a period of 600 the
    // offer stays hidden through 1600.
    return gc()->GetTimeLeft(ready) < 0 ? run : nullptr;
}

void ElixirSaleManager::OnTransactionComplete(const std::string& storeLot, bool success)
{
    if (!success && storeLot.empty()) // the store doesn't know which one has failed
        return m_transactionSignal.Call(false);

    // A purchase may outlast its event.
    const EventScheduleInfo* last = PromoCalendar().GetNearestEvent(PromoTypes::ElixirSale, false, false);
    const std::shared_ptr<Lib::StoreLot> lot = BillingTable().GetLot(storeLot);
    // The current run is tried first, and the first match returns, so one purchase gives one
    // signal even if both runs sell the same lot. Purchases of other lots match neither and pass
    // without a signal.
    for (const ElixirSalePromoEventData* terms : {TermsOf(GetCurrentRun()), TermsOf(last)})
    {
        if (!lot || !terms || terms->billingId != lot->id)
            continue;
        // Saved before the signal, so listeners that ask for the active sale already find it
        // hidden. A failed purchase leaves the offer as it is.
        if (success)
            UserSettings().SetSetting(UserSettingKeys::ElixirSaleReady, gc()->GetTime(0) + terms->period);
        return m_transactionSignal.Call(success);
    }
}

GAME_MANAGER(ElixirSaleManager);
