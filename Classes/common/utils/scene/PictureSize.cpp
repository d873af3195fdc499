#include "common/utils/scene/PictureSize.h"

#include <algorithm>
#include <string_view>

namespace utils::image
{
namespace
{
/// What lies beyond the end counts as zeros.
struct Bytes
{
    bool Has(size_t place, std::string_view text) const
    {
        return std::string_view(file.data(), file.size()).substr(std::min(place, file.size())).starts_with(text);
    }
    uint32_t At(size_t place) const { return place < file.size() ? uint8_t(file[place]) : 0; }
    uint32_t Little(size_t place, size_t bytes) const
    {
        return bytes ? At(place) | Little(place + 1, bytes - 1) << 8 : 0;
    }
    uint32_t Big(size_t place, size_t bytes) const
    {
        return bytes ? Big(place, bytes - 1) << 8 | At(place + bytes - 1) : 0;
    }

    const std::vector<char>& file;
};

PictureSize ReadJpeg(const Bytes& bytes)
{
    for (size_t place = 2; place + 9 <= bytes.file.size() && bytes.At(place) == 0xFF;
         place += 2 + bytes.Big(place + 2, 2))
    {
        const uint32_t kind = bytes.At(place + 1);
        if (kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC)
            return {bytes.Big(place + 7, 2), bytes.Big(place + 5, 2)};
    }
    return {};
}

PictureSize ReadWebP(const Bytes& bytes)
{
    if (bytes.Has(12, "VP8 "))
        return {bytes.Little(26, 2) & 0x3FFF, bytes.Little(28, 2) & 0x3FFF};
    if (bytes.Has(12, "VP8L"))
        return {(bytes.Little(21, 4) & 0x3FFF) + 1, (bytes.Little(21, 4) >> 14 & 0x3FFF) + 1};
    if (bytes.Has(12, "VP8X"))
        return {bytes.Little(24, 3) + 1, bytes.Little(27, 3) + 1};
    return {};
}

/// The canvas, or its first picture where that is larger.
PictureSize ReadGif(const Bytes& bytes)
{
    const auto tableLength = [&](size_t flags) { return bytes.At(flags) & 0x80 ? 6u << (bytes.At(flags) & 7) : 0; };
    size_t place = 13 + tableLength(10);
    while (bytes.At(place) == 0x21) // extensions: a label and blocks, each with its length, up to an empty one
    {
        for (place += 2; bytes.At(place) > 0; place += 1 + bytes.At(place))
        {
        }
        ++place;
    }
    if (bytes.At(place) != 0x2C)
        return {};
    return {std::max(bytes.Little(6, 2), bytes.Little(place + 5, 2)),
            std::max(bytes.Little(8, 2), bytes.Little(place + 7, 2))};
}
} // namespace

PictureSize ReadPictureSize(const std::vector<char>& file)
{
    const Bytes bytes{file};
    if (bytes.Has(0, "\x89PNG"))
        return {bytes.Big(16, 4), bytes.Big(20, 4)};
    if (bytes.Has(0, "\xFF\xD8"))
        return ReadJpeg(bytes);
    if (bytes.Has(0, "GIF8"))
        return ReadGif(bytes);
    return bytes.Has(0, "RIFF") && bytes.Has(8, "WEBP") ? ReadWebP(bytes) : PictureSize();
}
} // namespace utils::image
