#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

namespace engine
{

/// A block of bytes that copies share. It starts on an 8-byte boundary, never moves, and a zero byte follows its end.
class Data
{
public:
    Data() = default;
    /// A block to be filled through `mutableBytes`.
    static Data allocate(size_t size);
    static Data copy(const void* bytes, size_t size);
    static Data copy(std::string_view text) { return copy(text.data(), text.size()); }

    const uint8_t* bytes() const { return reinterpret_cast<const uint8_t*>(m_words.get()); }
    uint8_t* mutableBytes() { return reinterpret_cast<uint8_t*>(m_words.get()); }
    size_t size() const { return m_size; }
    bool empty() const { return m_size == 0; }
    std::string_view text() const { return {reinterpret_cast<const char*>(bytes()), m_size}; }

    /// Ends the block earlier, in place.
    void shorten(size_t size);

private:
    std::shared_ptr<uint64_t[]> m_words;
    size_t m_size = 0;
};

} // namespace engine
