#pragma once

#include "common/utils/FunctionRef.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/CloverKind.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "promo_actions/PromoAction.h"

#include <set>
#include <vector>

class PromoActionPresentation;

namespace engine
{
class Sprite;
}

/// Gathers the sales that other managers run into one list, has the promo button show them in turn, and opens the one
/// that the player chooses.
class PromoActionsController final : private GameLibListener
{
public:
    PromoActionsController();
    ~PromoActionsController() override;

    /// No two are equal.
    const std::vector<PromoAction>& GetActions() const { return m_actions; }
    /// Empties the list, and announces nothing.
    void Reset();
    /// The turn goes on from this one; nothing is announced.
    void SetCurrentAction(const PromoAction& action);

    /// Opens the only sale, or the list of all.
    void OnPromoButtonTouch();
    void OnPromoItemTouch(const PromoAction& action);

    /// A clover's sale stays out of the list while the home screen shows it as new.
    void SetNewCloverState(CloverKind kind, bool isNew);
    bool IsCloverNew(CloverKind kind) const { return m_newClovers.contains(kind); }

    /// Null without a picture.
    engine::Sprite* GetActionSprite(const PromoAction& action) const;
    /// Makes the window that presents a sale, without showing it; null when the sale can't be presented now. The turn
    /// rests until OnPresentationClosed.
    PromoActionPresentation* CreatePresentation(const PromoAction& action);
    void OnPresentationClosed(const PromoAction& action);

    /// The sale to show; an empty record when there is none.
    Connectable<const PromoAction&>& GetActionSignal() { return m_actionSignal; }
    /// Fired when a sale was added to the list or removed from it.
    Connectable<>& GetNewActionSignal() { return m_newActionSignal; }

private:
    using Type = PromoAction::Type;
    using Filter = FunctionRef<bool(const PromoAction&)>;

    void OnGotLibData(const JsonValue& root) override;

    // Each lists its sales, or takes them out.
    void OnSaleDay();
    void OnTopEventResourceSale();
    void OnTopEventElixirSale();
    void OnCitadelRunesSale();
    void OnClover();
    void OnBundle();
    void OnPvpEvent();
    void OnRoulette();
    void OnOffer();
    void OnPromoEvent(const std::string& promoType);
    void ReloadAllActions();

    bool AddNewAction(const PromoAction& action);
    bool SetOnlyAction(const PromoAction& action);
    void RemoveActions(Type type);
    void RemoveActions(Filter goes);
    PromoAction GetShownAction() const;
    bool Select(Filter fits);
    void UpdateAction();
    void ScheduleNextUpdate();

    std::vector<PromoAction> m_actions;
    size_t m_currentIndex = 0;
    std::set<CloverKind> m_newClovers;
    PromoAction m_pendingPresentation;
    bool m_waitsForSecondAction = false; // which starts the turn
    bool m_reloading = false;            // the list is announced when it is whole
    float m_changeInterval = 20;         // seconds

    SafeSignal<const PromoAction&> m_actionSignal;
    SafeSignal<> m_newActionSignal;
    ScheduleContainer m_schedule; // the end of a single sale
    ConnectionContainer m_connections;
};
