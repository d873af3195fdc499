#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Percent-encodes a text that becomes part of a URL: only letters, digits and "-._~" stay.
std::string UrlEncode(std::string_view text);
