/*
 * Takes typed values one after another from bytes held in memory, moving m_pos forward. m_pos
 * stays within the size, which the subtractions for the bytes left rely on. The error flag is
 * never cleared, so a caller can read a whole record and ask HasError once at the end.
 */
#include "common/utils/files/StreamReader.h"

#include "common/utils/Assert.h"

#include <algorithm>
#include <bit>

namespace utils
{
StreamReader::StreamReader(engine::Data data) : m_data(std::move(data))
{
    QX_ASSERT(!m_data.empty(), "nothing to read");
}

void StreamReader::Fail()
{
    m_hasError = true;
    QX_ASSERT(false, "end of stream");
}

uint8_t StreamReader::NextByte()
{
    if (!IsEnded())
        return m_data.bytes()[m_pos++];
    Fail();
    return 0;
}

void StreamReader::Read(char& value)
{
    value = char(NextByte());
}

void StreamReader::Read(unsigned char& value)
{
    value = NextByte();
}

void StreamReader::Read(bool& value)
{
    value = NextByte() == 1;
}

void StreamReader::Read(int16_t& value)
{
    value = 0;
    if (m_data.size() - m_pos < 2)
    {
        // Uses up a single leftover byte, so that the stream is ended. A 32-bit read that falls
        // short stays where it was.
        m_pos = uint32_t(m_data.size());
        Fail();
        return;
    }
    // Read in a statement of its own, because the operands of | have no fixed order of evaluation.
    const int high = NextByte();
    value = int16_t(high << 8 | NextByte());
}

void StreamReader::Read(uint32_t& value)
{
    const size_t start = m_pos;
    Skip(4);
    // Skip moves by 4 or not at all, so an unchanged position means a failure that it has already
    // reported.
    if (m_pos == start)
    {
        value = 0;
        return;
    }
    const uint8_t* bytes = m_data.bytes() + start;
    value = uint32_t(bytes[0]) << 24 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 8 | bytes[3];
}

void StreamReader::Read(float& value)
{
    uint32_t bits = 0;
    Read(bits);
    value = std::bit_cast<float>(bits);
}

void StreamReader::Read(std::string& value)
{
    value.clear();
    int16_t length = 0;
    Read(length);
    if (length < 0)
    {
        m_hasError = true;
        QX_ASSERT(length >= 0, "bad text length %d", length);
        return;
    }

    // A text that is cut off keeps its beginning: with length 10 and 4 bytes left, the value gets
    // those 4 and Fail follows.
    const size_t count = std::min(size_t(length), m_data.size() - m_pos);
    value.assign(reinterpret_cast<const char*>(m_data.bytes()) + m_pos, count);
    m_pos += uint32_t(count);
    if (count < size_t(length))
        Fail();
}

void StreamReader::Skip(size_t count)
{
    // Compared with what is left, because m_pos + count could overflow.
    if (count > m_data.size() - m_pos)
        Fail();
    else
        m_pos += uint32_t(count);
}
} // namespace utils
