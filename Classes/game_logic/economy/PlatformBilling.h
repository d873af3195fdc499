#pragma once

#include "common/utils/Signals.h"

#include <map>
#include <string>

/// Something that the platform's store sells.
struct IapProduct
{
    std::string id;
    std::string title;
    std::string price; // ready to show
    std::string currencyCode;
    float cost = 0;         // the price as a number
    std::string skuDetails; // the store's own description, for the server
};

/// How a purchase has ended on the platform.
struct PurchaseResult
{
    bool ok = false;
    std::string receipt; // empty unless it was paid
    const IapProduct& product;
    std::string transactionId;
    bool cancelled = false; // by the player
};

/// The platform's store. It answers in later frames, on the engine thread.
class IPlatformBilling
{
public:
    using Products = std::map<std::string, IapProduct>;
    using ProductsDelegate = std::function<void(const Products&)>;

    virtual ~IPlatformBilling() = default;
    /// The platform's store. It sells nothing until Install, which comes at library load.
    static IPlatformBilling* Instance();
    static void Install(IPlatformBilling* billing);

    /// Asks for these products. The delegate is called each time the store's list is complete, until another one takes
    /// its place.
    virtual void GetProductsWithDoneDelegate(const std::vector<std::string>& ids, ProductsDelegate delegate) = 0;
    /// Fired when the store's list is complete, after the delegate was called.
    virtual Connectable<const Products&>& GetGotProductsSignal() = 0;
    /// All that the store has ever listed.
    virtual const Products& GetProducts() const = 0;
    /// Null when the store hasn't listed it.
    virtual const IapProduct* GetProductById(const std::string& id) const = 0;

    virtual void PurchaseProduct(const std::string& id) = 0;
    /// Fired when a purchase has ended. One that wasn't paid may lack its product.
    virtual Connectable<const PurchaseResult&>& GetTransactionSignal() = 0;
    /// The game has taken a paid purchase over.
    virtual void FinalizeTransaction(const std::string& transactionId) = 0;
    /// Has every purchase reported again that is paid and not finalized.
    virtual void FireAllPurchases() = 0;

    virtual std::string FormatPrice(float price, const std::string& currencyCode) const = 0;
    /// Forgets the products and the delegate, whose owner goes.
    virtual void Reset() = 0;
};

/// What the stores of all platforms share: it keeps the products and turns the platform's reports into signals.
class PlatformBillingBase : public IPlatformBilling
{
public:
    void GetProductsWithDoneDelegate(const std::vector<std::string>& ids, ProductsDelegate delegate) override;
    Connectable<const Products&>& GetGotProductsSignal() override { return m_gotProductsSignal; }
    const Products& GetProducts() const override { return m_products; }
    const IapProduct* GetProductById(const std::string& id) const override;
    Connectable<const PurchaseResult&>& GetTransactionSignal() override { return m_transactionSignal; }
    void Reset() override;

    // What the platform reports

    void AddProduct(IapProduct product);
    void OnGotProducts();
    /// Reports a paid purchase. Drops it while its product isn't listed; FireAllPurchases brings it back.
    void FireProductPurchased(const std::string& receipt, const std::string& transactionId,
                              const std::string& productId);
    void OnPurchaseFailed(const std::string& transactionId, const std::string& productId);
    /// Reports a purchase that the player has cancelled. The game takes it for failed: then windows unlock.
    void OnPurchaseCanceled(const std::string& transactionId, const std::string& productId);

protected:
    virtual void RequestProducts(const std::vector<std::string>& ids) = 0;

private:
    void ReportUnpaid(const std::string& transactionId, const std::string& productId, bool cancelled);

    ProductsDelegate m_productsDoneDelegate;
    Products m_products;
    Signal<const PurchaseResult&> m_transactionSignal;
    Signal<const Products&> m_gotProductsSignal;
};
