#pragma once

#include "platform/PlatformUtils.h"

#include <vector>

/// Keeps the pages that the game opens.
struct Browser final : PlatformUtils::PlatformUtilsBase
{
    /// Becomes the platform, with no page opened yet.
    static void Install()
    {
        PlatformUtils::Platform::Install(std::make_unique<Browser>());
        PlatformUtils::Platform::Instance()->SetMainThreadId();
        pages.clear();
    }

    void OpenUrl(const std::string& url) override { pages.push_back(url); }
    void OpenUrlInDialog(const std::string&) override {}
    void OpenStorePage() override {}
    void ShowSupportDialog(std::function<void()>) override {}

    static inline std::vector<std::string> pages;
};
