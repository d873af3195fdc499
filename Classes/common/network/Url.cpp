/*
 * Turns each byte outside the unreserved set into a percent sign and two hex digits.
 */
#include "common/network/Url.h"

#include <cstdint>

std::string UrlEncode(std::string_view text)
{
    static constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char c : text)
    {
        // The byte 0xC3 gives 12 and 3, hence "%C3"; without the unsigned cast it could index
        // before the digits.
        if (plain.find(c) != std::string_view::npos)
            encoded += c;
        else
            encoded += {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
    }
    return encoded;
}
