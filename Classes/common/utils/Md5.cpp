/*
 * Computes MD5 through OpenSSL and writes digests as hexadecimal text. The one-call functions run
 * init, update and final on a local context, and ToHex turns the 16 bytes into digits. secretmd5
 * mixes configured key bytes into the digest before that step. The macro has to come before Md5.h,
 * which includes OpenSSL's header.
 */
#define OPENSSL_SUPPRESS_DEPRECATED // MD5 is what the server and the resource lists speak

#include "common/utils/Md5.h"

#include "common/utils/Config.h"

#include <charconv>

void MD5Init(MD5Context* context)
{
    MD5_Init(context);
}

void MD5Update(MD5Context* context, const void* bytes, uint32_t length)
{
    MD5_Update(context, bytes, length);
}

void MD5Final(uint8_t* digest, MD5Context* context)
{
    MD5_Final(digest, context);
    *context = {};
}

void vs_md5(uint8_t* digest, const void* bytes, uint32_t length)
{
    MD5Context context;
    MD5Init(&context);
    MD5Update(&context, bytes, length);
    MD5Final(digest, &context);
}

namespace
{
std::string ToHex(const uint8_t* digest, std::string_view digits)
{
    std::string text;
    for (size_t i = 0; i < sizeof(Md5Digest); ++i)
    {
        // The high half comes first: 0x3A gives "3", then "A" or "a" depending on the digits
        // passed in.
        text += digits[digest[i] >> 4];
        text += digits[digest[i] & 15];
    }
    return text;
}
} // namespace

namespace utils::md5
{
std::string GetDataMd5(const void* bytes, uint32_t length)
{
    Md5Digest digest;
    vs_md5(digest, bytes, length);
    return ToHex(digest, "0123456789abcdef");
}

std::string HexDigest(const uint8_t* digest)
{
    return ToHex(digest, "0123456789ABCDEF");
}

void HexDigest(const uint8_t* digest, std::string& text)
{
    text = HexDigest(digest);
}
} // namespace utils::md5

std::string HexDigest(const uint8_t* digest)
{
    return utils::md5::HexDigest(digest);
}

void HexDigest(const uint8_t* digest, std::string& text)
{
    text = HexDigest(digest);
}

std::string secretmd5(std::string_view data)
{
    Md5Digest digest;
    vs_md5(digest, data.data(), uint32_t(data.size()));

    const std::string key = config::Text("digest.fingerprintKey", ""); // 32 hexadecimal digits
    // Two key digits serve one digest byte. The bound keeps from_chars inside the key, so with 10
    // digits only the first 5 bytes change.
    for (size_t i = 0; i < sizeof(digest) && 2 * i + 2 <= key.size(); ++i)
    {
        // Stays 0 when from_chars finds no hexadecimal digit, and XOR with 0 leaves the digest
        // byte as it was.
        uint8_t byte = 0;
        std::from_chars(&key[2 * i], &key[2 * i] + 2, byte, 16);
        digest[i] ^= byte;
    }
    return HexDigest(digest);
}

std::string secretmd5(const std::vector<uint8_t>& data)
{
    return secretmd5(std::string_view(reinterpret_cast<const char*>(data.data()), data.size()));
}
