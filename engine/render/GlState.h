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

/// Goes up with each context. What was made in an earlier one is gone, and its names may stand for something else now.
unsigned contextNumber();
void contextReplaced();

/// Deletes an object and forgets that it was in use: names are given out again. Leaves those of earlier contexts alone.
void deleteProgram(uint32_t name, unsigned context);
void deleteTexture(uint32_t name, unsigned context);

/// Forgets all settings. Call it after foreign code has changed them.
void forget();

/// Sets the matrix that leads from the world to the target in use.
void setProjection(const Mat4& projection);
const Mat4& projection();

} // namespace engine::gl
