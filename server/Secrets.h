#pragma once

#include <string>
#include <string_view>

namespace server
{

/// Letters and digits from the system's private random source.
std::string RandomText(size_t length);

/// MD5 in lower-case hexadecimal digits, as indexes and signatures use it.
std::string Md5(std::string_view bytes);

/// HMAC-SHA256 in lower-case hexadecimal digits.
std::string Proof(std::string_view key, std::string_view text);

/// Compares without telling by its duration where the texts differ.
bool SameSecret(std::string_view a, std::string_view b);

} // namespace server
