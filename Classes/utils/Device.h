#pragma once

#include <cstdint>
#include <string>

/// A value of the engine's key-value store as an unsigned number; 0 when it is missing or no number.
uint64_t ReadPropertyFromUserDefaults(const std::string& key);

inline std::string GetPlatformName()
{
    return "Android";
}
