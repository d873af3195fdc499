/*
 * Passes analytics events and purchase results on to a Java helper, which registers itself through
 * j2nSafeHelperCreated. Event parameters are packed into an Android Bundle first, and purchases
 * are looked up in the store for their price and currency. Until the helper is set, events get no
 * further than the base class, and purchases are just logged.
 */
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/economy/IStoreController.h"
#include "platform/FBEvents.h"

namespace jni = engine::jni;

namespace
{
constexpr const char* c_category = "FBEventsJni";

JniUtils::JavaObject& Helper()
{
    static auto* helper = new JniUtils::JavaObject("com/zandorav/qzkfb/FBEventsHelper"); // outlives all threads
    return *helper;
}

/// Null when the class isn't as expected.
jni::Local<jobject> BundleFromStringMap(const IFBEvents::Parameters& parameters)
{
    constexpr const char* Bundle = "android/os/Bundle";
    const jni::Method create = jni::findMethod(Bundle, "<init>", "()V");
    const jni::Method put = jni::findMethod(Bundle, "putString", "(Ljava/lang/String;Ljava/lang/String;)V");
    // Both methods are looked up before an object is made, so a failed lookup leaves nothing half
    // built.
    if (!create || !put)
        return {};
    JNIEnv* env = create.env;
    jni::Local<jobject> bundle(env, env->NewObject(create.classId, create.id));
    for (const auto& [key, value] : parameters)
    {
        // Covers the creation on the first round and the previous putString on later ones. JNI
        // allows hardly any calls while an exception is pending, so one failure gives up the whole
        // bundle.
        if (jni::clearException(env) || !bundle)
            return {};
        env->CallVoidMethod(bundle, put.id, jni::fromText(env, key).get(), jni::fromText(env, value).get());
    }
    // Checks the last putString, which the loop no longer sees. Without the move, the conditional
    // expression would try to copy the bundle.
    return jni::clearException(env) ? jni::Local<jobject>() : std::move(bundle);
}

/// Null when the store doesn't sell it, or nobody is there to tell.
const LotViewData* FindLotToReport(const std::string& productId)
{
    const IStoreController* store = Sl::TryGet<IStoreController>();
    // The helper is checked here, so callers that get a lot can call Java straight away.
    return store && Helper().IsSet() ? store->GetStoreLot(productId) : nullptr;
}

class FBEventsAndroid final : public IFBEvents
{
public:
    void SendEvent(const std::string& name, const Parameters& parameters) override
    {
        IFBEvents::SendEvent(name, parameters);
        if (Helper().IsSet())
            Helper().Call("n2jSendEvent", "(Ljava/lang/String;Landroid/os/Bundle;)V", name,
                          BundleFromStringMap(parameters).get());
    }

    void SendEvent(const std::string& name, double value, const Parameters& parameters) override
    {
        IFBEvents::SendEvent(name, value, parameters);
        // The D in the signature stands for the value, which is what tells this Java overload from
        // the one above.
        if (Helper().IsSet())
            Helper().Call("n2jSendEvent", "(Ljava/lang/String;DLandroid/os/Bundle;)V", name, value,
                          BundleFromStringMap(parameters).get());
    }

    void PurchaseCompleted(const std::string& productId) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "Purchase completed: %s", productId.c_str());
        const LotViewData* lot = FindLotToReport(productId);
        if (!lot)
            return;
        const double cost = lot->cost;
        Helper().Call("n2jPurchaseCompleted", "(FLjava/lang/String;Ljava/lang/String;)V", cost, lot->currencyCode,
                      productId);
        // The first two payments get an event of their own: a count of 0 sends PAYMENT_1ST, 1
        // sends PAYMENT_2ND, and from 2 on nothing is added.
        if (const uint64_t earlier = Store().GetPaymentsCount(); earlier < 2)
            SendEvent(earlier == 0 ? "PAYMENT_1ST" : "PAYMENT_2ND", cost, {{"billing", productId}});
    }

    void PurchaseCanceled(const std::string& productId) override
    {
        LoggerDoLog(ILogger::Debug, c_category, "Purchase canceled: %s", productId.c_str());
        if (const LotViewData* lot = FindLotToReport(productId))
            Helper().Call("n2jPurchaseCanceled", "(FLjava/lang/String;)V", double(lot->cost), productId);
    }
};

// Runs while static objects are initialised, before Java has handed over the helper, hence the
// IsSet checks above.
[[maybe_unused]] const bool s_installed = (IFBEvents::Install(std::make_unique<FBEventsAndroid>()), true);
} // namespace

extern "C" JNIEXPORT void JNICALL Java_com_zandorav_qzkfb_FBEventsHelper_j2nSafeHelperCreated(JNIEnv* env,
                                                                                              jobject helper)
{
    Helper().Set(env, helper);
    LoggerDoLog(ILogger::Debug, c_category, "Helper created");
}
