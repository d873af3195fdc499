/*
 * Converts between UTF-8 bytes and whole code points. Reading goes through one step function that
 * advances a byte position, so decoding, counting and cutting agree on what is a character and
 * what is damage. Writing is the reverse, one code point at a time.
 */
#include "engine/text/Utf8.h"

namespace engine::utf8
{

namespace
{

constexpr char32_t None = 0xFFFFFFFF;

bool isContinuation(char byte)
{
    return (uint8_t(byte) & 0xC0) == 0x80;
}

/// Reads one character and moves on behind it; `None` for a damaged byte.
char32_t next(std::string_view text, size_t& at)
{
    const auto first = uint8_t(text[at++]);
    if (first < 0x80)
        return first;

    const size_t more = first >= 0xF0 && first < 0xF8 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    // Only the first byte has been passed here, so after damage reading resumes at the very next
    // byte. A stray continuation byte also ends here, as its count is 0.
    if (more == 0 || first >= 0xF8 || at + more > text.size())
        return None;
    // The mask keeps the payload bits of the first byte: for C3 A9, 0xC3 & 0x1F is 3, and 3 << 6 |
    // 0x29 gives 0xE9.
    char32_t result = first & (0x3F >> more);
    for (size_t i = 0; i < more; ++i)
    {
        if (!isContinuation(text[at + i]))
            return None;
        result = result << 6 | (uint8_t(text[at + i]) & 0x3F);
    }
    at += more;
    return result;
}

} // namespace

std::u32string decode(std::string_view text)
{
    std::u32string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();)
    {
        const char32_t character = next(text, at);
        if (character != None)
            result.push_back(character);
    }
    return result;
}

void append(std::string& text, char32_t c)
{
    if (c < 0x80)
    {
        text += char(c);
        return;
    }
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    constexpr uint8_t Marks[] = {0, 0xC0, 0xE0, 0xF0};
    text += char(Marks[more] | c >> 6 * more);
    for (int i = more - 1; i >= 0; --i)
        text += char(0x80 | (c >> 6 * i & 0x3F));
}

std::string encode(std::u32string_view text)
{
    std::string result;
    for (const char32_t character : text)
        append(result, character);
    return result;
}

size_t length(std::string_view text)
{
    return decode(text).size();
}

std::string_view prefix(std::string_view text, size_t characters)
{
    size_t at = 0;
    // Damaged bytes are passed without being counted and stay in the returned part.
    while (at < text.size() && characters > 0)
        characters -= next(text, at) != None;
    return text.substr(0, at);
}

} // namespace engine::utf8
