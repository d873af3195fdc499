/*
 * Builds small pictures from a colour function and compares colours with a little tolerance. The
 * texture helpers all go through paint, which lays out the raw bytes. EXPECT_COLOR joins isNear
 * with the stream operator, so a failure prints both colours as numbers.
 */
#pragma once

#include "engine/render/Image.h"
#include "engine/render/Texture.h"

#include <functional>
#include <ostream>

namespace engine
{

inline std::ostream& operator<<(std::ostream& out, const Color4B& c)
{
    // Without the casts the byte channels would be streamed as characters.
    return out << '(' << int(c.r) << ", " << int(c.g) << ", " << int(c.b) << ", " << int(c.a) << ')';
}

} // namespace engine

/// A picture painted pixel by pixel, y down.
inline engine::Image* paint(int width, int height, const std::function<engine::Color4B(int x, int y)>& colorAt)
{
    // Four bytes a pixel, row by row from the top: in a picture 4 wide, pixel (1, 2) starts at
    // byte (2 * 4 + 1) * 4 = 36.
    std::vector<uint8_t> bytes;
    for (int y = 0; y < height; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            const engine::Color4B c = colorAt(x, y);
            bytes.insert(bytes.end(), {c.r, c.g, c.b, c.a});
        }
    }
    return engine::Image::fromPixels(width, height, std::move(bytes));
}

/// Sharp-edged, so that tests can ask for exact pixels.
inline engine::Texture* paintTexture(int width, int height, const std::function<engine::Color4B(int x, int y)>& colorAt)
{
    engine::Texture* texture = engine::Texture::fromImage(*paint(width, height, colorAt));
    texture->setSampling({.linear = false});
    return texture;
}

inline engine::Texture* plainTexture(int width, int height, const engine::Color4B& color = engine::Color4B::White)
{
    return paintTexture(width, height, [&](int, int) { return color; });
}

/// Whether each channel is within a step of rounding.
inline bool isNear(const engine::Color4B& a, const engine::Color4B& b, int tolerance = 1)
{
    // The channels widen to int, so a difference below zero doesn't wrap round.
    const auto near = [tolerance](int x, int y) { return x - y <= tolerance && y - x <= tolerance; };
    return near(a.r, b.r) && near(a.g, b.g) && near(a.b, b.b) && near(a.a, b.a);
}

// The arguments after the first go to Color4B's constructor. Don't pass an expression that uses a
// variable called seen: it would name the macro's own.
#define EXPECT_COLOR(actual, ...)                                                                                      \
    do                                                                                                                 \
    {                                                                                                                  \
        const engine::Color4B seen = (actual);                                                                         \
        const engine::Color4B wanted(__VA_ARGS__);                                                                     \
        EXPECT_TRUE(isNear(seen, wanted)) << "seen " << seen << ", wanted " << wanted;                                 \
    } while (false)
