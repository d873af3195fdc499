#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine::utf8
{

/// Damaged bytes are left out.
std::u32string decode(std::string_view text);
void append(std::string& text, char32_t codePoint);
std::string encode(std::u32string_view text);
/// In characters.
size_t length(std::string_view text);
/// The first characters of a text.
std::string_view prefix(std::string_view text, size_t characters);

} // namespace engine::utf8
