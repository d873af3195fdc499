/*
 * Creates, fills and refills GL textures, and imitates them by size and name alone when there is
 * no context. Creation from pixels makes an object with name 0 and hands it to the same restore
 * step that later refills it after a lost context. Each texture remembers the number of the
 * context that its name belongs to, and comparing that with the current number tells whether it is
 * still alive.
 */
#include "engine/render/Texture.h"

#include "engine/base/Log.h"
#include "engine/render/GlState.h"
#include "engine/render/Image.h"
#include "engine/render/Program.h"
#include "engine/scene/Director.h"

#include <GLES2/gl2.h>

namespace engine
{

namespace
{

PixelFormat s_defaultFormat = PixelFormat::Automatic;

/// Pictures may be wanted before the game has set up its view.
bool openContext()
{
    if (!gl::hasContext() && !Director::instance().view().isOpen())
        Director::instance().view().open({});
    return gl::hasContext();
}

bool fits(int width, int height)
{
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (width <= largest && height <= largest)
        return true;
    logError("A picture of %d x %d is too large for a texture, whose limit is %d", width, height, largest);
    return false;
}

} // namespace

Texture* Texture::fromImage(const Image& image, PixelFormat)
{
    return fromPixels(image.width(), image.height(), image.pixels());
}

Texture* Texture::fromPixels(int width, int height, const uint8_t* rgba, bool premultiplied)
{
    // The limit can only be asked of a live context, so without one any size passes.
    if (openContext() && !fits(width, height))
        return nullptr;
    Texture* texture = fromName(0, width, height, premultiplied);
    texture->restore(rgba);
    return texture;
}

Texture* Texture::fromName(uint32_t glName, int width, int height, bool premultiplied)
{
    auto* texture = new Texture();
    texture->m_name = glName;
    texture->m_context = gl::contextNumber();
    texture->m_width = width;
    texture->m_height = height;
    texture->m_premultiplied = premultiplied;
    // The caller gets no reference of its own and must take one to keep the texture.
    texture->autorelease();
    return texture;
}

Texture::Texture() = default;

Texture::~Texture()
{
    // The context number goes along because a later context may give the same name to another
    // texture.
    gl::deleteTexture(m_name, m_context);
}

bool Texture::isAlive() const
{
    return m_context == gl::contextNumber();
}

void Texture::restore(const uint8_t* rgba)
{
    static uint32_t lastNameWithoutContext = 0;
    // Must precede the next line, since the old name belongs to the old context.
    gl::deleteTexture(m_name, m_context);
    m_context = gl::contextNumber();
    if (!gl::hasContext())
    {
        // Counts from 1, so these names are distinct and 0 still means none.
        m_name = ++lastNameWithoutContext;
        return;
    }
    glGenTextures(1, &m_name);
    gl::useTexture(m_name);
    // Four bytes a pixel make each row a multiple of 4, as GL's default unpack alignment expects.
    // Null pixels only reserve the storage.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    // A new GL texture starts with a minifying filter that needs mipmaps, and would be incomplete
    // without this. It also brings back the sampling chosen before a context loss.
    setSampling(m_sampling);
}

void Texture::setSampling(Sampling sampling)
{
    // Stored even without a context, so that a later restore can apply it.
    m_sampling = sampling;
    if (!gl::hasContext())
        return;
    gl::useTexture(m_name);
    const GLint filter = sampling.linear ? GL_LINEAR : GL_NEAREST;
    const GLint wrap = sampling.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void Texture::update(int x, int y, int width, int height, const uint8_t* rgba)
{
    if (!gl::hasContext())
        return;
    gl::useTexture(m_name);
    // The part must lie within the texture; otherwise GL reports an error and changes nothing.
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
}

void Texture::setAlphaTexture(Texture* texture)
{
    m_alphaTexture = texture;
}

void Texture::setCachedState(ProgramState* state)
{
    m_cachedState = state;
}

PixelFormat Texture::defaultFormat()
{
    return s_defaultFormat;
}

void Texture::setDefaultFormat(PixelFormat format)
{
    s_defaultFormat = format;
}

} // namespace engine
