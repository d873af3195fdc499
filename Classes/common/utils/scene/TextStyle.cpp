/*
 * Packs colours into integers and reads them from hexadecimal text.
 */
#include "common/utils/scene/TextStyle.h"

#include <cstdlib>

int toInt(const engine::Color3B& color)
{
    return color.r << 16 | color.g << 8 | color.b;
}

engine::Color3B GetColorValue(std::string text)
{
    if (text.size() > 2 && text.starts_with("0x"))
        text.erase(0, 2);
    else if (text.size() > 1 && text[0] == '#')
        text.erase(0, 1);
    // Text that doesn't start with a hexadecimal number reads as 0, which is black.
    const long value = std::strtol(text.c_str(), nullptr, 16);
    return {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}
