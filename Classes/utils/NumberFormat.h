#pragma once

#include <cstdint>
#include <string>

// Numbers as the player reads them, in his language.

/// In full: "4 200", "170 000".
std::string FormatGrouped(int64_t amount);
/// In full below 10 000, then shortened: "4 200", "170k", "1.2M".
std::string FormatShort(int64_t amount);
/// Shortened from 1000 on: "4.2k".
std::string FormatShortK(int64_t amount);
/// With at most that many decimals: "1.5", "2".
std::string FormatDecimal(double value, int decimals = 1);
/// "Level 3"
std::string FormatLevel(int level);
