#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"

namespace Lib
{
struct StoreLot;
}

/// What the shop shows of a lot that both the design data and the platform's store know.
struct LotViewData
{
    std::string title;
    std::string price; // as the store writes it
    int64_t bonus = 0;
    std::string storeLot; // the store's id of the product
    int64_t amount = 0;   // premium currency
    float cost = 0;       // the price as a number
    bool bestPrice = false;
    bool bestBuy = false;
    int32_t client = 0;
    std::string currencyCode;
};

/// The premium currency that a lot brings this player.
struct LotAmountData
{
    std::string storeLot;
    int64_t amount = 0; // with everything that raises it
    int64_t baseAmount = 0;
    int64_t amountWithPerk = 0;
};

/// Sells premium currency and offers for real money. Lots go by the store's id of their product.
class IStoreController
{
public:
    using LotViews = std::map<std::string, LotViewData>;
    using LotAmounts = std::map<std::string, LotAmountData>;

    virtual ~IStoreController() = default;

    /// Whether the store has told its prices.
    virtual bool IsPopulated() const = 0;
    /// Tells analytics when the store hasn't told its prices yet.
    virtual void ReportPopulateStatus() const = 0;
    virtual const LotViews& GetLotViewMap() const = 0;
    /// Null when it isn't on sale. Valid until the store tells its prices anew.
    virtual const LotViewData* GetStoreLot(const std::string& storeLot) const = 0;
    /// The lot with this id in the design data; null when it isn't on sale.
    virtual const LotViewData* GetStoreLot(int lotId) const = 0;

    /// Fails, and tells the player why, while the last payment for the same lot is on its way.
    virtual void BuyLot(const std::string& storeLot) = 0;
    /// It is paid for and not delivered yet.
    virtual bool IsOnItsWay(const std::string& storeLot) const = 0;
    virtual Connectable<>& GetOnItsWaySignal() = 0;
    /// A purchase has ended: the lot, whether it was delivered, and what the server gave. Also for one that an earlier
    /// run has paid. Cancelled purchases count as failed; a failure without a lot ends whichever purchase is open.
    virtual Connectable<const std::string&, bool, const GiftReward&>& GetLotBoughtSignal() = 0;
    /// Whether to tell the player of the failure that GetLotBoughtSignal reports at this moment. Not when he has
    /// cancelled, and not while his money is on its way: what he has paid is delivered after the next login.
    virtual bool IsFailureNews() const = 0;
    /// Has the server deliver what is paid and still open.
    virtual void RequestUnfinishedTransactions() = 0;

    virtual void RequestLotAmount(const std::vector<std::string>& storeLots) const = 0;
    virtual Connectable<const LotAmounts&>& GotLotAmountSignal() = 0;

    virtual void RequestPaymentsCount() = 0;
    virtual uint64_t GetPaymentsCount() const = 0;
};

inline IStoreController& Store()
{
    return *Sl::Get<IStoreController>();
}

namespace StoreUtils
{
/// Writes a price as the platform's store would; empty without a store.
std::string FormatPrice(float price, const std::string& currencyCode);
/// The lot's price as the store has told it; until then the list price.
std::string DescribePrice(const Lib::StoreLot& lot);
} // namespace StoreUtils
