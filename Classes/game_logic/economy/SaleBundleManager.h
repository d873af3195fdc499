#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

#include <optional>

class GameProtocol;

namespace Lib
{
struct StoreLot;
}

namespace network
{
class IPushClient;
}

/// An offer of the design data that runs for the player.
struct BundleData
{
    int32_t bundleId = 0;
    int64_t endTime = 0; // server time; 0 for a record that can't be read

    void FromJson(const JsonValue& value);
    bool operator==(const BundleData&) const = default;
};

/// An offer that the server has put together.
struct BigBundleData
{
    std::string type;
    std::shared_ptr<Lib::StoreLot> billing; // may be missing
    int64_t endTime = 0;                    // server time; 0 for a record that can't be read
    std::vector<Gift> rewards;

    void FromJson(const JsonValue& value);
    /// Whether it gives an event's building that the player has already.
    bool IsHidden() const;
    /// Whether both sell the same lot until the same time, and this offer has all rewards of the other.
    bool operator==(const BigBundleData& other) const;
};

/// Offers that are there for a while and cost real money: which are running, how they look, their purchase, and the
/// cart in which their resources wait for room in the stores.
class SaleBundleManager
{
public:
    using Bundles = std::map<int, std::shared_ptr<const BundleData>>;
    using BigBundles = std::map<std::string, std::shared_ptr<const BigBundleData>>;

    SaleBundleManager(GameProtocol* protocol, network::IPushClient* pushClient);
    ~SaleBundleManager();

    // The running offers. Each getter first ends those whose time is up; one that is being bought stays.

    void RequestBundles();
    const Bundles& GetBundles();
    const BigBundles& GetBigBundles();
    /// Null when the offer isn't running, like the next.
    std::shared_ptr<const BundleData> GetBundle(int bundleId);
    std::shared_ptr<const BigBundleData> GetBigBundle(const std::string& type);

    /// Fired when the running offers have changed, after the signals of those that have ended.
    Connectable<>& GetUpdateBundleConnection() { return m_updated; }
    Connectable<int>& GetBundleEndedConnection() { return m_bundleEnded; }
    Connectable<const std::string&>& GetBigBundleEndedConnection() { return m_bigBundleEnded; }

    // How the offers look: chosen at random when first asked for, and kept in the player's settings.

    int GetBundleDecorElementIndex(int bundleId);
    int GetBigBundleBeneficium(const std::string& type);
    int GetBigBundleTitleId(const std::string& type);
    int GetBigBundleDecorElementIndex(const std::string& type);
    int GetBigBundleColorIndex(const std::string& type);

    // Buying, one at a time. False when nothing was started.

    bool BuyBundle(int bundleId);
    bool BuyBigBundle(const std::string& type);
    bool IsTransactionInProgress() const { return m_purchase.has_value(); }
    /// The server time until which a purchase that was begun locks the offer, even after a restart.
    int64_t GetBundleUnlockTimestamp(int bundleId);
    int64_t GetBigBundleUnlockTimestamp(const std::string& type);

    // The reward cart

    void RequestRewardCartResources();
    /// Empty before the first answer; later answers refill the same list.
    std::shared_ptr<const std::vector<Gift>> GetRewardCartResources() const { return m_cart; }
    bool IsRewardCartEmpty() const { return !m_cart || m_cart->empty(); }
    /// Asks for what the stores have room for and names the full ones. False when nothing was sent.
    bool FarmRewardCartResources();
    /// Stops waiting for an answer that was lost with the line.
    void Reset() { m_farmInProgress = false; }

    Connectable<>& GetBundleCartUpdateConnection() { return m_cartUpdated; }
    /// The resources that were taken.
    Connectable<const std::vector<Gift>&>& GetBundleCartFarmConnection() { return m_cartFarmed; }

private:
    /// Where the looks of one offer stand in the player's settings.
    struct OptionsPlace
    {
        const char* setting;
        std::string member;
    };

    /// All that it takes to settle a purchase, whatever becomes of the lists meanwhile.
    struct Purchase
    {
        std::optional<int> bundleId; // this or the next is set
        std::optional<std::string> bigBundleType;
        std::string storeLot;
        std::vector<Gift> rewards;
        OptionsPlace options;
    };

    void OnGotBundles(const JsonValue& result);
    void OnGotBigBundles(const JsonValue& result);
    void OnBundleGiven(const JsonValue& body);
    void EndExpired();
    void Announce(const std::vector<int>& ended, const std::vector<std::string>& endedBig);
    bool IsBeingBought(int bundleId) const { return m_purchase && m_purchase->bundleId == bundleId; }
    bool IsBeingBought(const std::string& type) const { return m_purchase && m_purchase->bigBundleType == type; }

    static OptionsPlace GetOptionsPlace(int bundleId);
    static OptionsPlace GetOptionsPlace(const BigBundleData& bundle);
    int64_t GetBundleIntParam(int bundleId, const char* option);
    int64_t GetBigBundleIntParam(const std::string& type, const char* option, int64_t fallback = 0);
    void TryRegenerateOldBigBundleSettings();

    bool StartPurchase(const Purchase& purchase);
    void OnPurchaseComplete(const std::string& storeLot, bool success);
    void ClientFarmReward(const std::vector<Gift>& gifts);

    void OnGotRewardCart(const JsonValue& result);
    void OnRewardCartFarmed(const JsonValue& result);

    GameProtocol* m_protocol;
    Bundles m_bundles;
    BigBundles m_bigBundles;
    std::optional<Purchase> m_purchase;
    std::shared_ptr<std::vector<Gift>> m_cart;
    bool m_farmInProgress = false;

    // Their listeners call the getters, which may signal again.
    SafeSignal<> m_updated;
    SafeSignal<int> m_bundleEnded;
    SafeSignal<const std::string&> m_bigBundleEnded;
    Signal<> m_cartUpdated;
    Signal<const std::vector<Gift>&> m_cartFarmed;
    ScopedConnection m_answersLost;
    ScopedConnection m_pushConnection;
    ScopedConnection m_purchaseConnection;
    ScopedConnection m_deliveryConnection;
    ScopedConnection m_settingsSyncConnection;
    Subscriptions m_subscriptions;
};

inline SaleBundleManager& SaleBundles()
{
    return *Sl::Get<SaleBundleManager>();
}
