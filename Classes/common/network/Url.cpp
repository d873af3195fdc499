#include "common/network/Url.h"

#include <cstdint>

std::string UrlEncode(std::string_view text)
{
    static constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    static constexpr char Digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char c : text)
    {
        if (Plain.find(c) != std::string_view::npos)
            encoded += c;
        else
            encoded += {'%', Digits[uint8_t(c) >> 4], Digits[uint8_t(c) & 15]};
    }
    return encoded;
}
