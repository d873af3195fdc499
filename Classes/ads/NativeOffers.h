#pragma once

#include "ads/Offer.h"
#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"

#include <set>
#include <string>
#include <vector>

struct HttpRequest;
struct HttpResponse;

/// The ad network's offers for the game's own windows. They are fetched once, when the game is ready, and hidden for
/// the session by the first purchase.
class NativeOffers
{
public:
    enum class OfferState
    {
        Present,
        Loading,
        Missing
    };

    NativeOffers();
    ~NativeOffers();

    /// Pages count from 1, and each is asked for only once. The following ones are fetched unasked.
    void RequestOffers(int64_t page);
    void OnResponse(bool ok, const HttpResponse& response, const HttpRequest& request);
    bool IsOffersLoading() const { return m_request != nullptr; }

    /// Whether the citizen with the offers walks the village.
    bool IsSpecialOfferVisible() const;
    size_t GetOffersCount() const { return m_offers.size(); }
    /// The best paid comes first.
    const std::vector<Offer>& GetOffers() const { return m_offers; }
    /// The offer at this place in the list. Past the end: an empty one, and the log tells of it.
    Offer GetOffer(size_t index) const;
    OfferState GetOfferState(size_t index) const;
    const std::string& GetCurrency() const { return m_currency; }
    const std::string& GetSupportUrl() const { return m_supportUrl; }

    /// Notes how far the player has looked through the offers.
    void NotifyShownOfferIndex(size_t index) { m_maxShownIndex = std::max(m_maxShownIndex, index); }
    size_t GetMaxShownOfferIndex() const { return m_maxShownIndex; }

    /// Fired when the list of offers is complete and in order.
    Connectable<>& GetOfferReceivedConnection() { return m_offerReceivedSignal; }
    Connectable<>& GetHideOfferConnection() { return m_hideOfferSignal; }

private:
    void CancelRequest();
    void OnPage(const JsonValue& page);
    void ReadOffers(const JsonValue& page);
    void OnLotBought(bool success);

    std::vector<Offer> m_offers;
    std::string m_supportUrl;
    std::string m_currency;
    bool m_hidden = false;
    size_t m_maxShownIndex = 0;
    std::shared_ptr<HttpRequest> m_request; // on its way
    std::set<int64_t> m_requestedPages;
    Signal<> m_offerReceivedSignal;
    Signal<> m_hideOfferSignal;
    ScopedConnection m_gameReadyConnection;
    ScopedConnection m_lotBoughtConnection;
};

inline NativeOffers& OfferNetwork()
{
    return *Sl::Get<NativeOffers>();
}
