#pragma once

#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace utils::string
{
namespace detail
{
std::string FromSigned(long long value);
std::string FromUnsigned(unsigned long long value);
std::string FromDouble(double value);
} // namespace detail

/// Decimal text of a number; char counts as a signed number, fractions keep six significant digits.
template <class T>
requires std::is_arithmetic_v<T> std::string toString(T value)
{
    if constexpr (std::is_floating_point_v<T>)
        return detail::FromDouble(double(value));
    else if constexpr (std::is_same_v<T, char>)
        return detail::FromSigned(static_cast<signed char>(value));
    else if constexpr (std::is_signed_v<T>)
        return detail::FromSigned(value);
    else
        return detail::FromUnsigned(value);
}

/// The number at the start of a text, 0 without one; beyond the range of T its nearest limit.
template <class T>
T toNumber(std::string_view text);

/// Decimal with a space between groups of three digits.
template <class T>
std::string toStringGrouped(T value);

/// Rounded to at most that many decimals (0 to 9), without trailing zeros.
std::string FloatToString(float value, int decimals);

std::string replace(std::string text, std::string_view pattern, std::string_view replacement);
std::string innerReplace(std::string text, std::string_view pattern, std::string_view replacement, size_t start);

/// The parts between separators; empty parts count.
std::vector<std::string> split(std::string_view text, char separator);

std::string& ltrim(std::string& text);
std::string& rtrim(std::string& text);
std::string& trim(std::string& text);

std::string ToUpper(std::string text);
std::string Capitalize(std::string text);
bool StringEndsWith(std::string_view text, std::string_view suffix);

/// Orders texts by the number at their start: "9" before "10".
struct StringWithNumbersComparator
{
    bool operator()(std::string_view left, std::string_view right) const;
};

/// Digits and ASCII letters from the C library's generator: fine for names, never for secrets.
std::string GenerateRandomString(int length);

/// A map as one line for the log.
std::string ToString(const std::map<std::string, std::string>& values);
} // namespace utils::string

/// A count shortened for counters and prices: 10500 is "10k", 1250000 is "1.2M".
std::string formatNumberFunc(long value, bool shortK);
inline std::string formatNumber(long value)
{
    return formatNumberFunc(value, false);
}
/// A count as formatNumber shortens it, but already from 1000 on: 4200 is "4.2k".
inline std::string formatNumberShortK(long value)
{
    return formatNumberFunc(value, true);
}

/// Replaces the first "$m(one|few|many)" or "$m(one|other)" by the form for a count.
std::string replace3End(std::string text, long count);
