/*
 * Keeps a map of text values in step with one small file, and seals secrets with a key of the
 * device. Getting, setting and flushing take the lock of the one Settings object and call load
 * first, so the map has the file's values before it is used. put then writes the whole file anew,
 * but only once the old one was read. protect and unprotect don't touch the map: they turn text
 * into text, with a key kept in a file of its own.
 */
#include "engine/files/Store.h"

#include "engine/base/Log.h"
#include "engine/base/Value.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <map>
#include <memory>
#include <mutex>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <fcntl.h>
#include <unistd.h>

namespace engine::store
{

namespace
{

constexpr const char* FileName = "settings"; // the app's Java side reads "lang" from it
constexpr const char* KeyFileName = "device.key";

struct Settings
{
    std::mutex mutex;
    std::string path; // of the file that the values came from
    std::map<std::string, std::string, std::less<>> values;
    bool isRead = false; // until then the file holds more than `values`, and is not written over
    bool unsaved = false;
};

Settings& settings()
{
    static Settings& settings = *new Settings;
    return settings;
}

/// One line for each value: key, tab, text.
std::string escaped(std::string_view text)
{
    std::string result;
    for (const char c : text)
    {
        if (c == '\\' || c == '\n' || c == '\t')
            result += '\\';
        result += c == '\n' ? 'n' : c == '\t' ? 't' : c;
    }
    return result;
}

std::string unescaped(std::string_view text)
{
    std::string result;
    for (size_t i = 0; i < text.size(); ++i)
    {
        // Two backslashes and an n give a backslash and an n, not a line break: the first takes
        // the second with it. A backslash at the very end stays.
        const bool isEscape = text[i] == '\\' && i + 1 < text.size();
        const char c = text[isEscape ? ++i : i];
        result += isEscape && c == 'n' ? '\n' : isEscape && c == 't' ? '\t' : c;
    }
    return result;
}

/// Reads the file on first use, again when the writable folder has moved, and until it can be read. What was set
/// meanwhile counts.
void load(Settings& s)
{
    // writablePath takes the lock of the files module while this one is held, so code there must
    // never call into the store.
    std::string path = files::writablePath() + FileName;
    if (path == s.path && s.isRead)
        return;
    if (path != s.path)
    {
        s.path = std::move(path);
        s.values.clear();
        s.unsaved = false;
    }

    // isRead follows the pointer, not the length. A missing file is no failure, so it gets an
    // empty copy instead of readData's result.
    const Data data = files::exists(s.path) ? files::readData(s.path) : Data::copy("");
    s.isRead = data.bytes();
    std::string_view rest = data.text();
    while (!rest.empty())
    {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        // Keys are escaped, so the first bare tab is the separator. emplace keeps a value that is
        // already there, which lets newer ones win over the file.
        const size_t tab = line.find('\t');
        if (tab == std::string_view::npos)
            logError("Damaged line in \"%s\" is skipped", s.path.c_str());
        else
            s.values.emplace(unescaped(line.substr(0, tab)), unescaped(line.substr(tab + 1)));
    }
}

void save(Settings& s)
{
    // Set before the early return, so a later put or flush knows that the file lags behind.
    s.unsaved = true;
    if (!s.isRead)
        return;
    std::string text;
    for (const auto& [key, value] : s.values)
        text.append(escaped(key)).append("\t").append(escaped(value)).append("\n");
    s.unsaved = !files::write(s.path, text);
}

void put(std::string_view key, std::string value)
{
    Settings& s = settings();
    std::lock_guard lock(s.mutex);
    load(s);
    const auto found = s.values.find(key);
    // An equal value costs no write, unless an earlier one failed: then setting it again is
    // another try.
    if (found != s.values.end() && found->second == value && !s.unsaved)
        return;
    s.values.insert_or_assign(std::string(key), std::move(value));
    save(s);
}

/// A null value when the key is missing or its text is empty, which says nothing about a number.
Value read(std::string_view key)
{
    Settings& s = settings();
    std::lock_guard lock(s.mutex);
    load(s);
    const auto found = s.values.find(key);
    return found == s.values.end() ? Value() : Value(found->second);
}

// Empty text counts as missing only here; read passes it on to the text getters.
Value readNumber(std::string_view key)
{
    const Value value = read(key);
    return value.asString().empty() ? Value() : value;
}

// Protected text: the mark, then in base 64 the nonce, the tag and the cipher text of AES-256-GCM.
constexpr std::string_view Mark = "protected:";
constexpr size_t NonceSize = 12;
constexpr size_t TagSize = 16;
using Key = std::array<unsigned char, 32>;

/// Made once for each device, readable to its user alone. One that is there and can't be read now is never replaced.
bool deviceKey(Key& key)
{
    // Without it two threads could each make a key at first use, and what was sealed with the
    // replaced one would be unreadable.
    static std::mutex mutex;
    std::lock_guard lock(mutex);
    const std::string path = files::writablePath() + KeyFileName;
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const ssize_t size = file < 0 ? -1 : ::read(file, key.data(), key.size());
    const bool isMissing = file < 0 && errno == ENOENT;
    if (file >= 0)
        ::close(file);
    if (size == ssize_t(key.size()))
        return true;
    if (size < 0 && !isMissing)
    {
        logError("The device's key can't be read now");
        return false;
    }
    // Reached when there is no file or one that is too short. A key that can't be written isn't
    // used, or its texts would be lost at the next start.
    return RAND_bytes(key.data(), int(key.size())) == 1 &&
           files::write(path, {reinterpret_cast<const char*>(key.data()), key.size()});
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher newCipher()
{
    return {EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
}

unsigned char* bytesOf(std::string& text, size_t offset = 0)
{
    return reinterpret_cast<unsigned char*>(text.data()) + offset;
}

std::string toBase64(std::string& bytes)
{
    // 28 bytes make (28 + 2) / 3 * 4 = 40 characters; the one more is for the NUL that
    // EVP_EncodeBlock adds.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(size_t(EVP_EncodeBlock(bytesOf(text), bytesOf(bytes), int(bytes.size()))));
    return text;
}

std::string fromBase64(std::string text)
{
    std::string bytes(text.size(), '\0');
    // Gives -1 for bad input, and else counts padding as bytes: 40 characters ending in "==" give
    // 30, less 2 is 28.
    const int size = EVP_DecodeBlock(bytesOf(bytes), bytesOf(text), int(text.size()));
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(size < int(padding) ? 0 : size_t(size) - padding);
    return bytes;
}

} // namespace

std::string get(std::string_view key, const char* fallback)
{
    const Value value = read(key);
    return value.isNull() ? fallback : value.asString();
}

std::string get(std::string_view key, const std::string& fallback)
{
    return get(key, fallback.c_str());
}

int get(std::string_view key, int fallback)
{
    const Value value = readNumber(key);
    return value.isNull() ? fallback : value.asInt();
}

float get(std::string_view key, float fallback)
{
    const Value value = readNumber(key);
    return value.isNull() ? fallback : value.asFloat();
}

bool get(std::string_view key, bool fallback)
{
    const Value value = readNumber(key);
    return value.isNull() ? fallback : value.asBool();
}

// Without this overload a string literal would go to the bool one: pointer to bool beats a
// conversion to std::string.
void set(std::string_view key, const char* value)
{
    put(key, value);
}

void set(std::string_view key, const std::string& value)
{
    put(key, value);
}

void set(std::string_view key, int value)
{
    put(key, Value(value).asString());
}

void set(std::string_view key, float value)
{
    char text[32];
    // to_chars writes the shortest text that reads back as the same float, 0.1f as "0.1", whatever
    // the locale.
    put(key, {text, std::to_chars(text, text + sizeof text, value).ptr});
}

void set(std::string_view key, bool value)
{
    put(key, Value(value).asString());
}

void flush()
{
    Settings& s = settings();
    std::lock_guard lock(s.mutex);
    load(s);
    if (s.unsaved)
        save(s);
}

bool isReadable()
{
    Settings& s = settings();
    std::lock_guard lock(s.mutex);
    load(s);
    return s.isRead;
}

bool canUnprotect()
{
    Key key;
    return deviceKey(key);
}

std::string protect(std::string_view text)
{
    Key key;
    // For 5 bytes of text: nonce in 0 to 11, tag in 12 to 27, cipher text in 28 to 32. The pointer
    // below leads into this string, so it must not be resized.
    std::string sealed(NonceSize + TagSize + text.size(), '\0');
    unsigned char* nonce = bytesOf(sealed);
    int size = 0;
    const Cipher cipher = newCipher();
    // The order matters: a fresh nonce for each text, as GCM fails if one repeats under the same
    // key, and the tag last, as it exists only after the final step.
    const bool done = deviceKey(key) && RAND_bytes(nonce, NonceSize) == 1 &&
                      EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce) == 1 &&
                      EVP_EncryptUpdate(cipher.get(), bytesOf(sealed, NonceSize + TagSize), &size,
                                        reinterpret_cast<const unsigned char*>(text.data()), int(text.size())) == 1 &&
                      EVP_EncryptFinal_ex(cipher.get(), nullptr, &size) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, nonce + NonceSize) == 1;
    if (done)
        return std::string(Mark) + toBase64(sealed);

    logError("A secret can't be protected and is not kept");
    return "";
}

std::string unprotect(std::string_view text)
{
    if (!text.starts_with(Mark))
        return std::string(text);

    Key key;
    std::string sealed = fromBase64(std::string(text.substr(Mark.size())));
    // Also catches bad base 64, which decodes to nothing, and keeps the subtraction below from
    // wrapping.
    if (sealed.size() < NonceSize + TagSize || !deviceKey(key))
        return "";

    std::string open(sealed.size() - NonceSize - TagSize, '\0');
    int size = 0;
    const Cipher cipher = newCipher();
    // The final step compares the tag, so that must be set before; until it succeeds the decrypted
    // text is unproven and isn't handed out.
    const bool done =
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), bytesOf(sealed)) == 1 &&
        EVP_DecryptUpdate(cipher.get(), bytesOf(open), &size, bytesOf(sealed, NonceSize + TagSize), int(open.size())) ==
            1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, bytesOf(sealed, NonceSize)) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), nullptr, &size) == 1;
    return done ? open : "";
}

} // namespace engine::store
