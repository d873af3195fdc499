#pragma once

#include <string>
#include <string_view>

/// What differs between installations: hosts, keys, the mixing constants of digests. Read from the app package's
/// "config/settings.json" (the environment's QZK_CONFIG names another file): one object, flat names with dots.
/// The fallbacks given by the callers serve development. Any thread.
namespace config
{
std::string Text(std::string_view key, std::string_view fallback);
double Number(std::string_view key, double fallback);

/// Replaces a value until the process ends; for tests.
void Set(std::string_view key, std::string_view value);
void Set(std::string_view key, double value);
} // namespace config
