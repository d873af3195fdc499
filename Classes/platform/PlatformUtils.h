#pragma once

#include <functional>
#include <memory>
#include <string>
#include <thread>

namespace PlatformUtils
{
/// The way to web pages, the support dialog and the main thread's identity.
class Platform
{
public:
    virtual void OpenUrl(const std::string& url) = 0;
    virtual void OpenUrlInDialog(const std::string& url) = 0;
    /// The game's own page in the store.
    virtual void OpenStorePage() = 0;
    /// Shows the support dialog and keeps what continues the start when the player dismisses it.
    virtual void ShowSupportDialog(std::function<void()> callback) = 0;
    /// Notes the calling thread as the main thread. Call it once, first thing at launch, on the engine thread.
    virtual void SetMainThreadId() = 0;
    /// Whether the calling thread is the main thread. False before that is known.
    virtual bool IsInMainThread() const = 0;
    virtual std::thread::id GetCurrentThreadId() const = 0;
    virtual std::thread::id GetMainThreadId() const = 0;
    virtual ~Platform() = default;

    /// The app's platform; one that only logs until Install.
    static Platform* Instance();
    /// Replaces the instance. Call it at library load, before any other thread asks.
    static void Install(std::unique_ptr<Platform> platform);

    /// Opens a link from news, offers or the design data, but only when it leads to the web or the store. Other schemes
    /// would reach files and apps of the device.
    static void OpenForeignUrl(const std::string& url);

    static std::string GetSupportUrl(const std::string& userId, const std::string& language);
    /// The support page's address for the stored user, in the client's language.
    static std::string GetSupportUrlLocal();
    static std::string GetTermsUrl();
};

/// What all platforms share.
class PlatformUtilsBase : public Platform
{
public:
    void SetMainThreadId() override;
    bool IsInMainThread() const override;
    std::thread::id GetCurrentThreadId() const override;
    std::thread::id GetMainThreadId() const override;

    static std::function<void()>& SupportDialogCb();

private:
    std::thread::id m_mainThreadId;
    bool m_mainThreadIdSet = false;
};
} // namespace PlatformUtils
