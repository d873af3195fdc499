/*
 * Keeps a copy of the graphics library's settings and skips a call when the wanted value is set
 * already. The `use` functions compare with `s_settings`, call the library and then record the new
 * value; `Unknown` marks a setting that must be sent the next time. The context number tells live
 * object names from those of a replaced context.
 */
#include "engine/render/GlState.h"

#include <GLES2/gl2.h>
#include <SDL.h>

namespace engine::gl
{

namespace
{

constexpr uint32_t Unknown = ~0u;
constexpr unsigned Units = 8;

struct Settings
{
    uint32_t program = Unknown;
    uint32_t textures[Units] = {Unknown, Unknown, Unknown, Unknown, Unknown, Unknown, Unknown, Unknown};
    unsigned activeUnit = Unknown;
    BlendFunc blend{Unknown, Unknown};
};

Settings s_settings;
Mat4 s_projection;
unsigned s_context = 1;

bool isAlive(uint32_t name, unsigned context)
{
    return name != 0 && context == s_context && hasContext();
}

void activate(unsigned unit)
{
    if (s_settings.activeUnit == unit)
        return;
    glActiveTexture(GL_TEXTURE0 + unit);
    s_settings.activeUnit = unit;
}

} // namespace

bool hasContext()
{
    return SDL_GL_GetCurrentContext() != nullptr;
}

void useProgram(uint32_t name)
{
    if (s_settings.program == name)
        return;
    glUseProgram(name);
    s_settings.program = name;
}

void useTexture(uint32_t name, unsigned unit)
{
    if (unit >= Units)
        return;
    if (s_settings.textures[unit] == name)
        return;
    // The library binds to the active unit, so the unit has to be switched first.
    activate(unit);
    glBindTexture(GL_TEXTURE_2D, name);
    s_settings.textures[unit] = name;
}

void useBlend(const BlendFunc& blend)
{
    if (s_settings.blend == blend)
        return;
    glEnable(GL_BLEND);
    glBlendFuncSeparate(blend.src, blend.dst, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    s_settings.blend = blend;
}

unsigned contextNumber()
{
    return s_context;
}

void contextReplaced()
{
    // A new context starts from the library's defaults, so the copied settings no longer hold.
    ++s_context;
    forget();
}

void deleteProgram(uint32_t name, unsigned context)
{
    if (!isAlive(name, context))
        return;
    glDeleteProgram(name);
    if (s_settings.program == name)
        s_settings.program = Unknown;
}

void deleteTexture(uint32_t name, unsigned context)
{
    if (!isAlive(name, context))
        return;
    glDeleteTextures(1, &name);
    // One texture may be bound to several units, and a reused name must not look bound already.
    for (uint32_t& bound : s_settings.textures)
    {
        if (bound == name)
            bound = Unknown;
    }
}

void forget()
{
    s_settings = Settings();
}

void setProjection(const Mat4& projection)
{
    s_projection = projection;
}

const Mat4& projection()
{
    return s_projection;
}

} // namespace engine::gl
