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

/// Reads a picture's size from the header of a PNG, JPEG, WebP or GIF file; 0 for other files. Ask before anything is
/// decoded: a small file can unfold to gigabytes.
PictureSize ReadPictureSize(const std::vector<char>& file);
} // namespace utils::image
