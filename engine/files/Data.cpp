#include "engine/files/Data.h"

#include <algorithm>
#include <cstring>

namespace engine
{

Data Data::allocate(size_t size)
{
    Data data;
    // At least one byte more than asked for: the zero after the end.
    const size_t words = size / sizeof(uint64_t) + 1;
    data.m_words = std::make_shared_for_overwrite<uint64_t[]>(words);
    data.m_words[words - 1] = 0;
    data.m_size = size;
    return data;
}

Data Data::copy(const void* bytes, size_t size)
{
    Data data = allocate(size);
    if (size > 0)
        std::memcpy(data.mutableBytes(), bytes, size);
    return data;
}

void Data::shorten(size_t size)
{
    if (size >= m_size)
        return;
    m_size = size;
    mutableBytes()[size] = 0;
}

} // namespace engine
