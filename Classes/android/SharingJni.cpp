/*
 * Passes sharing requests straight to the main activity and registers itself as the Sharing
 * implementation when the library is loaded.
 */
#include "android/JniUtils.h"
#include "platform/Sharing.h"

using JniUtils::MainActivity;

namespace
{
class SharingAndroid final : public Sharing
{
public:
    bool CanOpenWhatsappWithText(const std::string& text) override
    {
        // No activity, no such method or a Java exception all count as "can't open", so the caller
        // needs no error handling of its own.
        return MainActivity().Ask<bool>("n2jCanOpenWhatsappWithText", "(Ljava/lang/String;)Z", text).value_or(false);
    }

    void OpenWhatsappWithText(const std::string& text) override
    {
        MainActivity().Call("n2jOpenWhatsappWithText", "(Ljava/lang/String;)V", text);
    }

    void Share(const std::string& title, const std::string& subject, const std::string& message) override
    {
        MainActivity().Call("n2jActivateShareIntent", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
                            title, subject, message);
    }
};

[[maybe_unused]] const bool s_installed = (Sharing::Install(std::make_unique<SharingAndroid>()), true);
} // namespace
