#pragma once

#include "engine/base/Ref.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine
{

/// Four bytes a pixel (red, green, blue, alpha), straight alpha, top row first.
struct Pixels
{
    int width = 0;
    int height = 0;
    std::vector<uint8_t> bytes;

    /// Decodes the bytes of a picture file; empty when they are no picture, with a line in the log. From any thread.
    static Pixels decode(const void* data, size_t size, std::string_view nameForLog);
    /// Decodes a file found through the search paths. From any thread.
    static Pixels read(const std::string& name);
    bool empty() const { return bytes.empty(); }
};

/// A decoded picture in memory.
class Image : public Ref
{
public:
    /// Null when the file is missing or no picture; the log says which.
    static Image* fromFile(const std::string& name);
    static Image* fromBytes(const void* data, size_t size, const std::string& nameForLog = {});
    /// Null when the bytes don't make up that many pixels.
    static Image* fromPixels(int width, int height, std::vector<uint8_t> rgba);
    static Image* fromPixels(Pixels pixels);

    int width() const { return m_pixels.width; }
    int height() const { return m_pixels.height; }
    const uint8_t* pixels() const { return m_pixels.bytes.data(); }

    /// Writes a PNG to an absolute path.
    bool save(const std::string& path) const;

private:
    Pixels m_pixels;
};

} // namespace engine
