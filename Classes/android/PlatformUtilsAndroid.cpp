/*
 * Opens pages and the support dialog by calling the main activity, and takes the user's answer to
 * that dialog. ShowSupportDialog stores a callback and returns without waiting; later Java calls
 * one of the two exported functions, and the answer is handled on the engine thread. Only the
 * choice to continue loading runs the callback, while the choice of support ends in finishing the
 * app.
 */
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "platform/PlatformUtils.h"

using JniUtils::MainActivity;

namespace PlatformUtils
{
namespace
{
constexpr const char* c_entryCategory = "PlatformUtilsJNI";

class PlatformUtilsAndroid final : public PlatformUtilsBase
{
public:
    void OpenUrl(const std::string& url) override { MainActivity().Call("openUrl", "(Ljava/lang/String;)V", url); }
    void OpenUrlInDialog(const std::string& url) override
    {
        MainActivity().Call("openUrlInDialog", "(Ljava/lang/String;)V", url);
    }
    void OpenStorePage() override { MainActivity().Call("n2jOpenStorePage", "()V"); }

    void ShowSupportDialog(std::function<void()> callback) override
    {
        // Stored before the dialog is shown, so that an answer finds it. A later dialog replaces
        // it.
        SupportDialogCb() = std::move(callback);
        LoggerDoLog(ILogger::Info, "PlatformUtils", "showSupportDialog");
        MainActivity().Call(
            "showSupportDialog", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
            std::string(LoginErrorManager::GetHeaderText()), std::string(LoginErrorManager::GetMsgText()),
            std::string(LoginErrorManager::GetTryButtonText()), std::string(LoginErrorManager::GetSupportButtonText()));
    }
};

[[maybe_unused]] const bool s_installed = (Platform::Install(std::make_unique<PlatformUtilsAndroid>()), true);
} // namespace
} // namespace PlatformUtils

using PlatformUtils::c_entryCategory;

extern "C"
{
    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nSafeContinueLoading(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Debug, c_entryCategory, "j2nSafeContinueLoading");
        JniUtils::Post([] {
            LoginErrorManager::RememberAnswer(false);
            // The callback is copied first, so it may itself show another dialog and replace the
            // stored one while it runs.
            if (const auto callback = PlatformUtils::PlatformUtilsBase::SupportDialogCb())
                callback();
        });
    }

    JNIEXPORT void JNICALL Java_com_zandorav_qzk_Vorlaith_j2nSafeShowSupport(JNIEnv*, jobject)
    {
        LoggerDoLog(ILogger::Debug, c_entryCategory, "j2nSafeShowSupport");
        JniUtils::Post([] {
            // The answer is remembered and the page opened before the activity is told to finish,
            // as nothing after that can be relied on to run.
            LoginErrorManager::RememberAnswer(true);
            PlatformUtils::Platform::Instance()->OpenUrl(PlatformUtils::Platform::GetSupportUrlLocal());
            MainActivity().Call("finishApp", "()V");
        });
    }
}
