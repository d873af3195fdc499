#pragma once

#include "engine/base/Geometry.h"
#include "engine/render/Blend.h"

#include <cstdint>

/// What the graphics library is set to. All engine code changes these through here, so that equal settings cost
/// nothing.
namespace engine::gl
{

/// Whether this thread has a context to draw with.
bool hasContext();

void useProgram(uint32_t name);
void useTexture(uint32_t name, unsigned unit = 0);
/// Alpha is blended apart, so that render targets come out properly premultiplied.
void useBlend(const BlendFunc& blend);

/// Deletes and forgets: the library gives names out again.
void deleteProgram(uint32_t name);
void deleteTexture(uint32_t name);

/// After foreign code has changed the settings, or the context is a new one.
void forget();

/// From the world to the target in use.
void setProjection(const Mat4& projection);
const Mat4& projection();

} // namespace engine::gl
