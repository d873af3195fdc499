#pragma once

#include <array>
#include <cstdint>
#include <string>

/// The last purchases that were started on this device, kept over restarts. What the store and the server report is
/// held against them; anything unexpected goes to analytics, and nothing is ever refused.
class PaymentPredictions
{
public:
    /// Reads what earlier runs have left.
    PaymentPredictions();

    /// The player starts a purchase. It takes the place of the oldest one.
    void Expect(const std::string& lot, int64_t time);
    /// Checks a purchase whose end the store has reported. A paid one is kept, with its transaction.
    void CheckLot(const std::string& lot, const std::string& transactionId, bool paid);
    /// The server has saved the transaction.
    void CheckTransaction(const std::string& transactionId);

private:
    struct Prediction
    {
        std::string user;
        std::string lot;
        std::string ts; // server time
        std::string transaction;
    };
    struct Search;

    static const std::array<std::pair<const char*, std::string Prediction::*>, 4> c_storeKeys;

    /// The user's own prediction; null after a report to analytics.
    Prediction* Find(const Search& search, const std::string& value, const std::string& transactionId);
    void Save(Prediction& slot, Prediction value);

    std::array<Prediction, 5> m_slots;
};
