/*
 * Converts between UTF-8 and code points or UTF-16. Reading goes through `next` and writing UTF-8
 * through `append`, so the two share one rule for what is valid and put the replacement character
 * in place of the rest.
 */
#include "engine/base/Utf8.h"

#include <bit>

namespace engine::utf8
{

namespace
{

// Surrogates, 0xD800 to 0xDFFF, are halves of UTF-16 pairs and no characters of their own.
bool isCharacter(char32_t codePoint)
{
    return codePoint < 0xD800 || (codePoint > 0xDFFF && codePoint <= 0x10FFFF);
}

} // namespace

char32_t next(std::string_view& text)
{
    const auto first = static_cast<unsigned char>(text.front());
    const int ones = std::countl_one(first); // as many bytes, unless there are none or too many
    const size_t size = ones == 0 ? 1 : ones >= 2 && ones <= 4 ? size_t(ones) : 0;
    // The smallest code point that needs as many bytes: longer forms than needed are invalid.
    constexpr char32_t Smallest[] = {0, 0, 0x80, 0x800, 0x10000};

    // The mask strips the length marks from the first byte, and each follower adds six bits: E2 82
    // AC gives 2, then 0x82, then 0x20AC. Reading stops at the end of the text or at a byte that
    // is no follower.
    char32_t codePoint = size == 1 ? first : first & (0x7Fu >> size);
    size_t read = 1;
    while (read < size && read < text.size() && (text[read] & 0xC0) == 0x80)
        codePoint = codePoint << 6 | (text[read++] & 0x3Fu);

    // A bad first byte has size 0 and fails here too, as `read` is at least 1. Dropping a single
    // byte lets a valid character right behind it still be read, and makes sure that loops over
    // `next` end.
    if (read != size || codePoint < Smallest[size] || !isCharacter(codePoint))
    {
        text.remove_prefix(1);
        return Replacement;
    }
    text.remove_prefix(size);
    return codePoint;
}

void append(std::string& text, char32_t codePoint)
{
    if (!isCharacter(codePoint))
        codePoint = Replacement;

    if (codePoint < 0x80)
    {
        text += char(codePoint);
        return;
    }
    const int followers = codePoint < 0x800 ? 1 : codePoint < 0x10000 ? 2 : 3;
    constexpr unsigned Marks[] = {0, 0xC0, 0xE0, 0xF0};
    // The first byte holds the length mark and the top bits, the others six bits each: 0x20AC has
    // two followers and becomes E2 82 AC.
    text += char(Marks[followers] | codePoint >> (6 * followers));
    for (int i = followers - 1; i >= 0; --i)
        text += char(0x80 | (codePoint >> (6 * i) & 0x3F));
}

size_t length(std::string_view text)
{
    size_t count = 0;
    while (!text.empty())
    {
        next(text);
        ++count;
    }
    return count;
}

std::u32string toUtf32(std::string_view text)
{
    std::u32string result;
    // Enough in any case, since each code point takes at least one byte.
    result.reserve(text.size());
    while (!text.empty())
        result += next(text);
    return result;
}

std::string fromUtf32(std::u32string_view text)
{
    std::string result;
    for (const char32_t codePoint : text)
        append(result, codePoint);
    return result;
}

std::u16string toUtf16(std::string_view text)
{
    std::u16string units;
    while (!text.empty())
    {
        const char32_t point = next(text);
        // Above 0xFFFF a pair is needed. 0xD7C0 is 0xD800 less the 0x40 that 0x10000 leaves after
        // the shift: 0x1F600 gives 0xD83D and 0xDE00.
        if (point < 0x10000)
            units += char16_t(point);
        else
            units.append({char16_t(0xD7C0 + (point >> 10)), char16_t(0xDC00 + (point & 0x3FF))});
    }
    return units;
}

std::string fromUtf16(std::u16string_view units)
{
    std::string text;
    for (size_t i = 0; i < units.size(); ++i)
    {
        char32_t point = units[i];
        // A high surrogate counts as half of a pair only with a low one right behind it. A lone
        // half goes to `append` as it is and comes out as the replacement character.
        const bool isPair = (point & 0xFC00) == 0xD800 && i + 1 < units.size() && (units[i + 1] & 0xFC00) == 0xDC00;
        if (isPair)
            point = 0x10000 + ((point & 0x3FF) << 10) + (units[++i] & 0x3FF);
        append(text, point);
    }
    return text;
}

} // namespace engine::utf8
