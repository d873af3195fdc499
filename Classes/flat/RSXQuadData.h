#pragma once

#include "engine/base/Geometry.h"

#include <array>

namespace engine
{
class SpriteFrame;
}

namespace RSX
{
/// The shape of a sprite frame, ready to be written into quads.
struct QuadData
{
    engine::Size size;
    engine::Vec2 offset;            // of the lower left corner, from that of the untrimmed picture
    std::array<engine::Vec2, 4> uv; // top left, bottom left, top right, bottom right
    bool isValid = false;

    /// False for a frame without a texture.
    bool FromSpriteFrame(const engine::SpriteFrame& frame);
};
} // namespace RSX
