#pragma once

#include "engine/base/Geometry.h"

namespace engine
{

/// What the built-in programs read. Pixel = texture x color + added.
struct Vertex
{
    Vec3 position;
    Color4B color;
    Color4B added;
    Vec2 uv;
};
static_assert(sizeof(Vertex) == 28);

struct Quad
{
    Vertex topLeft;
    Vertex bottomLeft;
    Vertex topRight;
    Vertex bottomRight;
};

} // namespace engine
