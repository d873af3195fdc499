#pragma once

#include <cstddef>
#include <string>
#include <string_view>

/// Code points in and out of UTF-8. What is no valid UTF-8 reads as the replacement character, one for each bad byte.
namespace engine::utf8
{

inline constexpr char32_t Replacement = 0xFFFD;

/// The first code point of a text that isn't empty; moves the text's start behind it.
char32_t next(std::string_view& text);
void append(std::string& text, char32_t codePoint);
/// In code points.
size_t length(std::string_view text);

std::u32string toUtf32(std::string_view text);
std::string fromUtf32(std::u32string_view text);
std::u16string toUtf16(std::string_view text);
std::string fromUtf16(std::u16string_view units);

} // namespace engine::utf8
