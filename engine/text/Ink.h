#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine
{

/// How much of each pixel a letter covers; rows from the top.
struct Ink
{
    /// A picture without ink.
    Ink(int width, int height);
    /// A copy of rows that begin `pitch` bytes apart.
    Ink(const uint8_t* pixels, int width, int height, int pitch);

    uint8_t* row(int y) { return coverage.data() + ptrdiff_t(y) * width; }
    const uint8_t* row(int y) const { return coverage.data() + ptrdiff_t(y) * width; }

    /// The letter as if traced with a round brush of this radius, and larger by `reach` on all four sides. Many times
    /// quicker than stroking the letter's curves.
    Ink broadened(float radius) const;
    /// What `broadened` adds on each side.
    static int reach(float radius);

    int width;
    int height;
    std::vector<uint8_t> coverage;
};

} // namespace engine
