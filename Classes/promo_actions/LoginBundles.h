#pragma once

#include <span>
#include <string_view>

/// The bundles that an info window offers at the login: "BundleWindow" all of them, "BundleWindowHero16" that one.
/// Empty for other windows.
std::span<const std::string_view> GetLoginBundles(std::string_view window);
