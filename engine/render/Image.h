#pragma once

#include "engine/base/Ref.h"
#include "engine/files/Data.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine
{

/// A decoded picture in memory: RGBA, 8 bits each, straight alpha, top row first.
class Image : public Ref
{
public:
    /// Null when the file is missing or no picture; the log says which.
    static Image* fromFile(const std::string& name);
    static Image* fromBytes(const void* bytes, size_t size, const std::string& nameForLog = {});
    static Image* fromPixels(int width, int height, std::vector<uint8_t> rgba);

    int width() const { return m_width; }
    int height() const { return m_height; }
    const uint8_t* pixels() const { return m_pixels.data(); }

    /// Writes a PNG to an absolute path.
    bool save(const std::string& path) const;

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<uint8_t> m_pixels;
};

} // namespace engine
