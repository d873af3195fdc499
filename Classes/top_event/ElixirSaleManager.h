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
    void OnTransactionComplete(const std::string& storeLot, bool success);

    SafeSignal<bool> m_transactionSignal;
    ScopedConnection m_lotBought;
};
