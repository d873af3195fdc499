#pragma once

#include "common/utils/Signals.h"

#include <string>

struct EventScheduleInfo;

/// The store's offer of elixir during a top event. A purchase hides it for a while.
class ElixirSaleManager
{
public:
    ElixirSaleManager();

    /// Null when nothing is on offer.
    const EventScheduleInfo* GetActiveSale() const;
    /// A purchase of the offer has ended: whether it succeeded.
    Connectable<bool>& GetTransactionSignal() { return m_transactionSignal; }

private:
    struct Terms
    {
        int32_t billingId = 0;
        int64_t period = 0;
    };

    void RememberTerms() const;
    void OnTransactionComplete(const std::string& storeLot, bool success);

    mutable Terms m_terms; // of the last event seen: its purchase may end after it
    SafeSignal<bool> m_transactionSignal;
    ScopedConnection m_lotBought;
};
