/*
 * Turns what a platform's store reports into signals for the game, and stands in for the store
 * until one is installed. Products come in one by one through AddProduct, then OnGotProducts
 * announces the full list. Ends of purchases are looked up in that list and leave through the one
 * transaction signal, whether paid, failed or cancelled, so products have to be listed before a
 * paid purchase can pass.
 */
#include "game_logic/economy/PlatformBilling.h"

#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "platform/FBEvents.h"

namespace
{
constexpr const char* c_category = "Billing:Platform";
constexpr const char* c_markerCategory = "Billing:Platform:Marker";

class NoStore final : public PlatformBillingBase
{
    void RequestProducts(const std::vector<std::string>&) override {}
    void PurchaseProduct(const std::string&) override {}
    void FinalizeTransaction(const std::string&) override {}
    void FireAllPurchases() override {}
    std::string FormatPrice(float, const std::string&) const override { return {}; }
};

IPlatformBilling* s_billing = nullptr; // once there is a store; never deleted, since it outlives the store controller
} // namespace

IPlatformBilling* IPlatformBilling::Instance()
{
    // Made on the first call and kept, so callers get an object that does nothing rather than
    // null. Installing null brings it back.
    static IPlatformBilling* const none = new NoStore;
    return s_billing ? s_billing : none;
}

void IPlatformBilling::Install(IPlatformBilling* billing)
{
    s_billing = billing;
}

void PlatformBillingBase::GetProductsWithDoneDelegate(const std::vector<std::string>& ids, ProductsDelegate delegate)
{
    // Stored before the request, so that the delegate is in place however soon the answer comes.
    m_productsDoneDelegate = std::move(delegate);
    RequestProducts(ids);
}

const IapProduct* PlatformBillingBase::GetProductById(const std::string& id) const
{
    const IapProduct* product = utils::Find(m_products, id);
    LoggerDoLog(ILogger::Debug, c_category, "GetProductById(%s)=%x", id.c_str(), unsigned(uintptr_t(product)));
    return product;
}

void PlatformBillingBase::Reset()
{
    // The signals keep their listeners. Pointers got from GetProductById dangle after this.
    m_productsDoneDelegate = nullptr;
    m_products.clear();
}

void PlatformBillingBase::AddProduct(IapProduct product)
{
    LoggerDoLog(ILogger::Debug, c_category, "AddProduct \"%s\" \"%s\" currency %s cost %.2f", product.title.c_str(),
                product.price.c_str(), product.currencyCode.c_str(), double(product.cost));
    // An id that is listed again is overwritten in place: pointers from GetProductById stay valid
    // and show the new data.
    IapProduct& stored = m_products[product.id];
    stored = std::move(product);
}

void PlatformBillingBase::OnGotProducts()
{
    LoggerDoLog(ILogger::Info, c_category, "OnGotProducts");
    if (m_productsDoneDelegate)
        m_productsDoneDelegate(m_products);
    m_gotProductsSignal.Call(m_products);
}

void PlatformBillingBase::FireProductPurchased(const std::string& receipt, const std::string& transactionId,
                                               const std::string& productId)
{
    LoggerDoLog(ILogger::Info, c_category, "FireProductPurchased(transactionId=%s, productId=%s)",
                transactionId.c_str(), productId.c_str());
    const IapProduct* product = GetProductById(productId);
    if (!product)
        return;
    LoggerDoLog(ILogger::Info, c_markerCategory, "Product purchased");
    // The result refers to the product in m_products instead of holding a copy, so a listener that
    // needs it later has to copy it.
    m_transactionSignal.Call({true, receipt, *product, transactionId});
}

void PlatformBillingBase::OnPurchaseFailed(const std::string& transactionId, const std::string& productId)
{
    ReportUnpaid(transactionId, productId, false);
}

void PlatformBillingBase::ReportUnpaid(const std::string& transactionId, const std::string& productId, bool cancelled)
{
    LoggerDoLog(ILogger::Info, c_category, "OnPurchaseFailed(transactionId=%s, productId=%s)", transactionId.c_str(),
                productId.c_str());
    const IapProduct* product = GetProductById(productId); // without one, whoever waits has to hear of it all the same
    // An unlisted product is replaced by a temporary empty one that lives only until Call returns.
    // Cancelled purchases pass here too and differ from failed ones just by the last flag.
    m_transactionSignal.Call({false, {}, product ? *product : IapProduct(), transactionId, cancelled});
}

void PlatformBillingBase::OnPurchaseCanceled(const std::string& transactionId, const std::string& productId)
{
    IFBEvents::Instance()->PurchaseCanceled(productId);
    ReportUnpaid(transactionId, productId, true);
}
