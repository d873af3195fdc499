/*
 * Links the game's billing with the Java helper for Google Play, in both directions.
 * IapManagerAndroid turns the game's requests into calls on the Java object, and the exported j2n
 * functions bring the results back later, not as return values. Those functions turn Java strings
 * into native ones at once and pass the work on through JniUtils::Post to the single Billing()
 * object. j2nSafeOnCreate supplies the Java object that the outgoing calls go to.
 */
#include "android/JniUtils.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/economy/PlatformBilling.h"

#include <rapidjson/document.h>

namespace jni = engine::jni;

namespace
{
constexpr const char* c_category = "Billing:Platform(JNI)";
// Also part of the exported function names below, so a move of the Java class has to change both.
constexpr const char* c_helperClass = "com/zandorav/qzk/GooglePlayHelper";

JniUtils::JavaObject& Helper()
{
    // Created on first use, so it doesn't depend on the order in which static objects are set up.
    static auto* helper = new JniUtils::JavaObject(c_helperClass); // outlives all threads
    return *helper;
}

class IapManagerAndroid final : public PlatformBillingBase
{
public:
    void PurchaseProduct(const std::string& id) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "PurchaseProduct id=%s", id.c_str());
        // The signature has to match the Java method exactly: one string in, nothing back.
        Helper().Call("n2jPurchaseProduct", "(Ljava/lang/String;)V", id);
    }

    void FireAllPurchases() override
    {
        LoggerDoLog(ILogger::Debug, c_category, "FireAllPurchases");
        Helper().Call("n2jFireAllPurchases", "()V");
    }

    void FinalizeTransaction(const std::string& transactionId) override
    {
        LoggerDoLog(ILogger::Info, c_category, "FinalizeTransaction id=%s", transactionId.c_str());
        Helper().Call("n2jFinalizeTransaction", "(Ljava/lang/String;)V", transactionId);
    }

    // Leaves the formatting to a static Java method, so it doesn't need the helper object. The
    // result is empty if the method isn't found or throws.
    std::string FormatPrice(float price, const std::string& currencyCode) const override
    {
        const jni::Method format =
            jni::findStaticMethod(c_helperClass, "FormatPrice", "(FLjava/lang/String;)Ljava/lang/String;");
        if (!format)
            return {};
        JNIEnv* env = format.env;
        // A float passed through variadic arguments travels as a double, and JNI expects that for
        // an F parameter. The temporary Java string lives until the end of this statement, long
        // enough for the call.
        const jni::Local<jobject> text(env, env->CallStaticObjectMethod(format.classId, format.id, double(price),
                                                                        jni::fromText(env, currencyCode).get()));
        // The exception is checked first, since the result of a call that threw must not be used.
        return jni::clearException(env) ? std::string() : JniUtils::FromJava<std::string>(env, text);
    }

private:
    // The ids go over as one string array. Products come back through j2nSafeAddPurchase, and
    // j2nSafeGotProducts reports to OnGotProducts.
    void RequestProducts(const std::vector<std::string>& ids) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "GetProducts");
        Helper().Call("n2jRequestProducts", "([Ljava/lang/String;)V", ids);
    }
};

IapManagerAndroid& Billing()
{
    static auto* billing = new IapManagerAndroid; // outlives the store controller
    return *billing;
}

// Exists for its side effect: the comma expression installs the billing while static objects are
// being initialised, and then yields true.
[[maybe_unused]] const bool s_installed = (IPlatformBilling::Install(&Billing()), true);

// Turns the store's JSON for one product into an IapProduct. The full text is kept in skuDetails
// as well.
void AddProduct(const std::string& id, const std::string& details)
{
    const JsonDocument value = JsonHelper::FromString(details);
    // The type is tested first, because HasMember may be called on JSON objects only.
    const auto has = [&](const char* name) { return value.IsObject() && value.HasMember(name); };
    // With one of the four fields absent the whole product is dropped. This also covers the direct
    // access to price_amount_micros below, which needs the member to exist.
    if (!QX_ASSERT(has("title") && has("price") && has("price_currency_code") && has("price_amount_micros"),
                   "Wrong JSON format from GooglePlay billing!"))
        return;

    IapProduct product;
    product.id = id;
    product.skuDetails = details;
    JsonHelper::ReadString(value, "title", product.title);
    // "Coin pack (My Game)" becomes "Coin pack ", with the space kept. A title without a bracket
    // stays whole, as find then gives npos.
    product.title = product.title.substr(0, product.title.find('(')); // the store adds the app's name there
    JsonHelper::ReadString(value, "price", product.price);
    JsonHelper::ReadString(value, "price_currency_code", product.currencyCode);
    // The store counts in millionths: 4990000 becomes 4.99. The division is done in double and
    // narrowed to float at the end.
    product.cost = float(double(JsonHelper::ReadInt<int64_t>(value["price_amount_micros"])) / 1'000'000);

    LoggerDoLog(ILogger::Debug, c_category, "added product \"%s\" \"%s\" currency %s cost %.2f", product.title.c_str(),
                product.price.c_str(), product.currencyCode.c_str(), double(product.cost));
    // Has to stay last, since the product is moved away here and the log line above still reads
    // it.
    Billing().AddProduct(std::move(product));
}

/// Hands on a purchase that has ended without a payment.
void PostUnpaid(const char* entry, void (PlatformBillingBase::*report)(const std::string&, const std::string&),
                const std::string& transactionId, const std::string& productId)
{
    LoggerDoLog(ILogger::Debug, c_category, "%s, transactionId=%s, productId=%s", entry, transactionId.c_str(),
                productId.c_str());
    // The capture copies both ids, although they are references here, so the posted work doesn't
    // depend on the caller's strings.
    JniUtils::Post([=] { (Billing().*report)(transactionId, productId); });
}
} // namespace

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeOnCreate(JNIEnv* env, jobject helper)
    {
        LoggerDoLog(ILogger::Debug, c_category, "onCreate");
        Helper().Set(env, helper);
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeAddPurchase(JNIEnv* env, jobject,
                                                                                     jstring productId, jstring details)
    {
        LoggerDoLog(ILogger::Info, c_category, "j2nSafeAddPurchase");
        // The captures are evaluated right here, before Post. The Java strings are valid only
        // during this call and must not be used in the posted work.
        JniUtils::Post([id = jni::toText(env, productId), text = jni::toText(env, details)] { AddProduct(id, text); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeGotProducts(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Info, c_category, "j2nSafeGotProducts");
        JniUtils::Post([] { Billing().OnGotProducts(); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeOnProductPurchased(JNIEnv* env, jobject,
                                                                                            jstring receipt,
                                                                                            jstring transactionId,
                                                                                            jstring productId, jstring)
    {
        const std::string transaction = jni::toText(env, transactionId);
        const std::string product = jni::toText(env, productId);
        LoggerDoLog(ILogger::Info, c_category, "j2nSafeOnProductPurchased, transactionId=%s, productId=%s",
                    transaction.c_str(), product.c_str());
        // The receipt is converted while the lambda is built, like the two ids above. The last
        // Java argument is ignored.
        JniUtils::Post(
            [=, text = jni::toText(env, receipt)] { Billing().FireProductPurchased(text, transaction, product); });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeOnProductPurchaseFailed(JNIEnv* env, jobject,
                                                                                                 jstring transactionId,
                                                                                                 jstring productId)
    {
        // Failure and cancellation share one path; the member function passed here decides which
        // of them is reported.
        PostUnpaid("j2nSafeOnProductPurchaseFailed", &PlatformBillingBase::OnPurchaseFailed,
                   jni::toText(env, transactionId), jni::toText(env, productId));
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_GooglePlayHelper_j2nSafeOnProductPurchaseCancelled(
        JNIEnv* env, jobject, jstring transactionId, jstring productId)
    {
        PostUnpaid("j2nSafeOnProductPurchaseCancelled", &PlatformBillingBase::OnPurchaseCanceled,
                   jni::toText(env, transactionId), jni::toText(env, productId));
    }
}
