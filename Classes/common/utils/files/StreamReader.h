#pragma once

#include "engine/files/Data.h"

#include <cstdint>
#include <string>

namespace utils
{
/// Reads the game's own binary files: big-endian numbers, texts behind a 16-bit length. What lies past the end is
/// reported once for each read, reads as 0 or "", and sets the error flag.
class StreamReader
{
public:
    explicit StreamReader(engine::Data data);

    void Read(char& value);
    void Read(unsigned char& value);
    void Read(int16_t& value);
    void Read(uint32_t& value);
    void Read(float& value);
    void Read(std::string& value);
    void Read(bool& value); // true only for 1

    /// Moves on; stays when fewer bytes are left.
    void Skip(size_t count);

    uint32_t GetPos() const { return m_pos; }
    size_t GetSize() const { return m_data.size(); }
    bool HasError() const { return m_hasError; }
    bool IsEnded() const { return m_pos == m_data.size(); }

private:
    uint8_t NextByte();
    void Fail();

    uint32_t m_pos = 0;
    bool m_hasError = false;
    engine::Data m_data;
};
} // namespace utils
