/*
 * Remembers started purchases in a few slots, mirrored in the engine's key-value store, and
 * compares later reports with them. Expect fills a slot, CheckLot notes the transaction once the
 * lot is paid, and CheckTransaction empties the slot. Both checks look their slot up through Find,
 * which reports a mismatch to analytics and returns null, and changes go through Save, which
 * writes the slot out at once.
 */
#include "game_logic/economy/PaymentPredictions.h"

#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "utils/StatManager.h"

#include <algorithm>

/// By which field a prediction is looked for, and what analytics call it.
struct PaymentPredictions::Search
{
    std::string Prediction::*field;
    const char* name;
    const char* unexpected;
    const char* expected;
};

const decltype(PaymentPredictions::c_storeKeys) PaymentPredictions::c_storeKeys{{
    {"predictPaymentUser", &Prediction::user},
    {"predictPaymentLot", &Prediction::lot},
    {"predictPaymentTs", &Prediction::ts},
    {"predictPaymentTransaction", &Prediction::transaction},
}};

PaymentPredictions::PaymentPredictions()
{
    for (size_t i = 0; i < m_slots.size(); ++i)
    {
        for (const auto& [prefix, field] : c_storeKeys)
            m_slots[i].*field = engine::store::get(prefix + std::to_string(i), "");
    }
}

void PaymentPredictions::Expect(const std::string& lot, int64_t time)
{
    // Times are compared as text. An empty one sorts before any digits, so free slots are used
    // before a pending prediction is overwritten; filled ones sort by age as long as their numbers
    // have equally many digits.
    Prediction& oldest = *std::ranges::min_element(m_slots, {}, &Prediction::ts);
    Save(oldest, {CredentialsManager::Instance()->GetUserId(), lot, std::to_string(time), oldest.transaction});
}

void PaymentPredictions::CheckLot(const std::string& lot, const std::string& transactionId, bool paid)
{
    Prediction* slot = Find({&Prediction::lot, "lot", "unexpectedLot", "expectedLot"}, lot, transactionId);
    if (!slot)
        return;
    // Only a paid lot with a transaction id has a further step to wait for, CheckTransaction.
    // Otherwise the slot is emptied, and its empty time makes it the next that Expect takes.
    const bool keep = paid && !transactionId.empty();
    Save(*slot, keep ? Prediction{slot->user, slot->lot, slot->ts, transactionId} : Prediction{});
}

void PaymentPredictions::CheckTransaction(const std::string& transactionId)
{
    const Search search{&Prediction::transaction, "transaction", "unexpectedTransaction", "expectedTransaction"};
    if (Prediction* slot = Find(search, transactionId, transactionId))
        Save(*slot, {});
}

PaymentPredictions::Prediction* PaymentPredictions::Find(const Search& search, const std::string& value,
                                                         const std::string& transactionId)
{
    const std::string& user = CredentialsManager::Instance()->GetUserId();
    Prediction* own = nullptr;
    const Prediction* foreign = nullptr;
    const Prediction* newest = &m_slots.front();
    for (Prediction& slot : m_slots)
    {
        // A match of the current user wins over one of another account, whatever their order; the
        // latter only feeds the badUser report.
        if (slot.*search.field == value && slot.user == user)
            own = &slot;
        else if (slot.*search.field == value)
            foreign = &slot;
        if (!(newest->*search.field).empty() && slot.ts > newest->ts)
            newest = &slot;
    }
    if (own)
        return own;

    StatManager::Parameters report;
    if (foreign)
    {
        report = {{"type", "badUser"},
                  {"expectedUser", foreign->user},
                  {"currentUser", user},
                  {search.name, value},
                  {"ts", foreign->ts}};
    }
    else
    {
        report = {{"type", search.unexpected}, {"transactionId", transactionId}};
        if (search.field == &Prediction::lot)
            report[search.name] = value;
        if (!(newest->*search.field).empty())
            report.insert({{search.expected, newest->*search.field}, {"ts", newest->ts}});
    }
    gc()->GetStatManager()->Event("billingExpectation", report);
    return nullptr;
}

void PaymentPredictions::Save(Prediction& slot, Prediction value)
{
    slot = std::move(value);
    // The slot must be an element of m_slots, since its address gives its index: the third one
    // yields 2 and keys such as predictPaymentLot2.
    const std::string number = std::to_string(&slot - m_slots.data());
    for (const auto& [prefix, field] : c_storeKeys)
        engine::store::set(prefix + number, slot.*field);
    engine::store::flush();
}
