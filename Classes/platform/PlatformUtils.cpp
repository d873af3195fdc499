/*
 * Keeps one platform object for the whole process, filters foreign links before they reach it,
 * builds the support addresses and remembers which thread is the main one. Until Install, requests
 * to open something end as warnings in the log. The main thread's id lives inside the platform
 * object, not beside it, so Install has to come before SetMainThreadId.
 */
#include "platform/PlatformUtils.h"

#include "common/network/Url.h"
#include "common/utils/Assert.h"
#include "common/utils/Config.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "engine/files/Store.h"
#include "platform/DeviceInfoManager.h"
#include "utils/Settings.h"

#include <sstream>

namespace PlatformUtils
{
namespace
{
constexpr const char* c_category = "PlatformUtilsBase";

/// Stands in until the app's platform is installed.
class NoPlatform final : public PlatformUtilsBase
{
    void OpenUrl(const std::string& url) override { Report("open", url); }
    void OpenUrlInDialog(const std::string& url) override { Report("open in a dialog", url); }
    void OpenStorePage() override { Report("open", "the store page"); }
    void ShowSupportDialog(std::function<void()> callback) override
    {
        // The callback is kept although no dialog appears, so the start can still be continued
        // through SupportDialogCb().
        SupportDialogCb() = std::move(callback);
        Report("show", "the support dialog");
    }

    static void Report(const char* action, const std::string& what)
    {
        LoggerDoLog(ILogger::Warning, c_category, "no platform to %s %s", action, what.c_str());
    }
};

std::unique_ptr<Platform>& Installed()
{
    // Built on the first call, so Install works even while other files' globals are still being
    // initialized.
    static std::unique_ptr<Platform> platform = std::make_unique<NoPlatform>();
    return platform;
}
} // namespace

Platform* Platform::Instance()
{
    return Installed().get();
}

void Platform::Install(std::unique_ptr<Platform> platform)
{
    Installed() = std::move(platform);
}

void Platform::OpenForeignUrl(const std::string& url)
{
    for (const char* scheme : {"https://", "http://", "market://"})
        if (url.starts_with(scheme))
            return Instance()->OpenUrl(url);
    LoggerDoLog(ILogger::Warning, c_category, "Link of an unknown scheme is not opened");
}

std::string Platform::GetSupportUrl(const std::string& userId, const std::string& language)
{
    const auto& device = DeviceInfoManager::Instance().GetSystemInfo();
    // The values are encoded so that a "&" or "=" inside them cannot split the query.
    return config::Text("support.host", "https://support.localhost") + "/iframe_social/mobile/feedback/form.php" +
           "?platform=_android&uid=" + UrlEncode(userId) +
           "&version=" + UrlEncode(utils::FindOrDefault(device, "package.version")) +
           "&vendor=google&lang=" + UrlEncode(language);
}

std::string Platform::GetSupportUrlLocal()
{
    // Languages other than "ru" get the English page: a client set to "de" asks with lang=en.
    const std::string language = Settings::GetClientLanguage() == "ru" ? "ru" : "en";
    return GetSupportUrl(engine::store::get("user", "none"), language);
}

std::string Platform::GetTermsUrl()
{
    return config::Text("support.terms", "https://support.localhost/terms");
}

std::function<void()>& PlatformUtilsBase::SupportDialogCb()
{
    // One slot serves the whole process, so a later dialog's callback replaces an earlier one that
    // has not run.
    static std::function<void()> callback;
    return callback;
}

void PlatformUtilsBase::SetMainThreadId()
{
    constexpr const char* twice = "PlatformUtilsBase::SetMainThreadId called but m_mainThreadId is set already!";
    // If the run goes on after the report, the second caller's thread replaces the first as the
    // main thread.
    if (!QX_ASSERT(!m_mainThreadIdSet, "%s", twice))
        LoggerDoLog(ILogger::Critical, c_category, "Assert! %s", twice);

    m_mainThreadId = GetCurrentThreadId();
    m_mainThreadIdSet = true;
    std::ostringstream id;
    id << m_mainThreadId;
    LoggerDoLog(ILogger::Debug, c_category, "SetMainThreadId(%s)", id.str().c_str());
}

bool PlatformUtilsBase::IsInMainThread() const
{
    // Before SetMainThreadId the stored id is a default one, which equals that of no running
    // thread, so the answer is false.
    return m_mainThreadId == GetCurrentThreadId();
}

std::thread::id PlatformUtilsBase::GetCurrentThreadId() const
{
    return std::this_thread::get_id();
}

std::thread::id PlatformUtilsBase::GetMainThreadId() const
{
    // An unset id is reported here, unlike in IsInMainThread, because the caller would receive an
    // id that names no thread.
    if (!QX_ASSERT(m_mainThreadIdSet, "PlatformUtilsBase::GetMainThreadId called but m_mainThreadId is not set!"))
        LoggerDoLog(ILogger::Critical, c_category, "Assert! GetMainThreadId called but m_mainThreadId is not set!");
    return m_mainThreadId;
}
} // namespace PlatformUtils
