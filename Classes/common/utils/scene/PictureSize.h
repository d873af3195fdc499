#pragma once

#include <cstdint>
#include <vector>

namespace utils::image
{
struct PictureSize
{
    uint32_t width = 0; // pixels
    uint32_t height = 0;
};

/// As the header of a PNG, JPEG, WebP or GIF file says; nothing for other files. A small file can unfold to gigabytes:
/// this tells before anything is decoded.
PictureSize ReadPictureSize(const std::vector<char>& file);
} // namespace utils::image
