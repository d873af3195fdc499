#pragma once

#include <cstddef>
#include <cstdint>
#include <openssl/md5.h>
#include <string>
#include <string_view>
#include <vector>

/// A digest in progress: MD5Init, any number of MD5Update, MD5Final.
using MD5Context = MD5_CTX;
using Md5Digest = uint8_t[16];

extern "C"
{
    void MD5Init(MD5Context* context);
    void MD5Update(MD5Context* context, const void* bytes, uint32_t length);
    /// Clears the context, too.
    void MD5Final(uint8_t* digest, MD5Context* context);
    /// The digest of one block.
    void vs_md5(uint8_t* digest, const void* bytes, uint32_t length);
}

namespace utils::md5
{
/// 32 lower-case hexadecimal characters.
std::string GetDataMd5(const void* bytes, uint32_t length);
inline std::string GetMd5(std::string_view text)
{
    return GetDataMd5(text.data(), uint32_t(text.size()));
}

/// 32 upper-case hexadecimal characters.
std::string HexDigest(const uint8_t* digest);
void HexDigest(const uint8_t* digest, std::string& text);
} // namespace utils::md5

std::string HexDigest(const uint8_t* digest);
void HexDigest(const uint8_t* digest, std::string& text);

/// The digest mixed with the installation's own bytes, in upper case. A fingerprint only: it proves nothing about who
/// made it, for everybody who has the app has those bytes.
std::string secretmd5(std::string_view data);
std::string secretmd5(const std::vector<uint8_t>& data);
