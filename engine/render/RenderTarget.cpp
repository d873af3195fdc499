/*
 * Draws nodes into a texture through a frame buffer and shows that texture with a child sprite.
 * `begin` opens a separate queue in the renderer and puts the target's own projection and visible
 * part in place, so nodes visited next are culled and queued for it. Nothing reaches the texture
 * until `end` binds the frame buffer, runs that queue and puts the outer values back. Those are
 * kept in single members, so a target can't be begun again before its `end`.
 */
#include "engine/render/RenderTarget.h"

#include "engine/base/Log.h"
#include "engine/render/GlState.h"
#include "engine/render/Image.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <vector>

namespace engine
{

namespace
{

/// Draws into a frame buffer for as long as it lives, unclipped.
class Redirection
{
public:
    Redirection(uint32_t frameBuffer, int width, int height)
        : m_view(Director::instance().view()),
          m_isClipped(m_view.isScissorEnabled())
    {
        // Asked for rather than assumed to be 0, so that a target can be drawn while another one
        // is bound.
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &m_outer);
        glGetIntegerv(GL_VIEWPORT, m_viewport);
        // The scissor limits `glClear` as well as drawing.
        m_view.setScissorEnabled(false);
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
        glViewport(0, 0, width, height);
    }

    ~Redirection()
    {
        glBindFramebuffer(GL_FRAMEBUFFER, uint32_t(m_outer));
        glViewport(m_viewport[0], m_viewport[1], m_viewport[2], m_viewport[3]);
        m_view.setScissorEnabled(m_isClipped);
    }

private:
    // Must stay declared before `m_isClipped`, whose initialiser reads through it.
    View& m_view;
    bool m_isClipped;
    GLint m_outer = 0;
    GLint m_viewport[4] = {};
};

/// Turns a target's pixels, bottom row first and premultiplied, into a picture's: top row first, straight alpha.
std::vector<uint8_t> toPicture(const std::vector<uint8_t>& rows, size_t width, size_t height)
{
    std::vector<uint8_t> picture(rows.size());
    for (size_t y = 0; y < height; ++y)
        std::copy_n(&rows[(height - 1 - y) * width * 4], width * 4, &picture[y * width * 4]);
    for (size_t i = 0; i < picture.size(); i += 4)
    {
        // Colour 64 at alpha 128 gives (64 * 255 + 64) / 128 = 128. Pixels of alpha 0 stay as they
        // are, which avoids dividing by zero, and a colour above its alpha is capped at 255.
        const int alpha = picture[i + 3];
        for (size_t channel = i; alpha > 0 && channel < i + 3; ++channel)
            picture[channel] = uint8_t(std::min(255, (picture[channel] * 255 + alpha / 2) / alpha));
    }
    return picture;
}

} // namespace

RenderTarget* RenderTarget::create(int width, int height)
{
    return makeWith<RenderTarget>([&](RenderTarget& target) { return target.init(width, height); });
}

bool RenderTarget::init(int width, int height)
{
    if (width <= 0 || height <= 0 || !Node::init())
        return false;
    m_texture = Texture::fromPixels(width, height, nullptr, true);
    if (!m_texture || !makeFrameBuffer())
        return false;

    m_shown = {Vec2(), m_texture->size()};
    setContentSize(m_texture->size());
    Sprite* sprite = Sprite::create(m_texture.get());
    sprite->setAnchor({0, 0});
    // Row 0 of the texture is the bottom of the drawn picture.
    sprite->setFlippedY(true);
    addChild(sprite);
    setCascadeOpacity(true);
    setCascadeColor(true);
    return true;
}

bool RenderTarget::makeFrameBuffer()
{
    if (!gl::hasContext())
        return false;
    // Frame buffer names mean nothing in another context, so the destructor compares this number
    // before it deletes.
    m_context = gl::contextNumber();
    GLint outer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &outer);
    glGenFramebuffers(1, &m_frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture->name(), 0);
    const bool isComplete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    glBindFramebuffer(GL_FRAMEBUFFER, uint32_t(outer));
    if (!isComplete)
        logError("No render target of %d x %d", m_texture->pixelWidth(), m_texture->pixelHeight());
    return isComplete;
}

RenderTarget::~RenderTarget()
{
    if (m_frameBuffer && gl::hasContext() && m_context == gl::contextNumber())
        glDeleteFramebuffers(1, &m_frameBuffer);
}

// Takes effect at the next `begin`. With `full` 1000 x 500, `viewport` 500 x 250 and a texture of
// 200 x 100, both scales are 2 and 400 x 200 of the world is shown. A viewport side of 0 counts as
// scale 1.
void RenderTarget::setVirtualViewport(const Vec2& origin, const Rect& full, const Rect& viewport)
{
    const Size size = m_texture->size();
    const float x = viewport.width != 0 ? full.width / viewport.width : 1.0f;
    const float y = viewport.height != 0 ? full.height / viewport.height : 1.0f;
    m_shown = {origin.x, origin.y, size.width * x, size.height * y};
}

void RenderTarget::begin()
{
    if (!m_texture->isAlive())
    {
        m_texture->restore(nullptr);
        // Comes after `restore`, because it attaches the texture by name.
        makeFrameBuffer();
    }
    Renderer& renderer = Director::instance().renderer();
    m_outerProjection = renderer.projection();
    m_outerVisible = renderer.visibleRect();
    m_clears = false;
    renderer.beginQueue();
    renderer.setProjection(
        Mat4::orthographic(m_shown.minX(), m_shown.maxX(), m_shown.minY(), m_shown.maxY(), -1024, 1024));
    renderer.setVisibleRect(m_shown);
}

void RenderTarget::beginWithClear(float r, float g, float b, float a)
{
    // Comes first, since `begin` resets `m_clears`.
    begin();
    m_clears = true;
    m_clearColor = {r, g, b, a};
}

void RenderTarget::end()
{
    Renderer& renderer = Director::instance().renderer();
    {
        const Redirection redirection(m_frameBuffer, m_texture->pixelWidth(), m_texture->pixelHeight());
        if (m_clears)
        {
            glClearColor(m_clearColor.r, m_clearColor.g, m_clearColor.b, m_clearColor.a);
            glClear(GL_COLOR_BUFFER_BIT);
        }
        renderer.endQueue();
    }
    // Only now, as the queue has to be drawn with the target's projection.
    renderer.setProjection(m_outerProjection);
    renderer.setVisibleRect(m_outerVisible);
}

void RenderTarget::smoothenWhenSmall()
{
    if (!gl::hasContext())
        return;
    gl::useTexture(m_texture->name());
    // Made from the present picture: after further drawing this has to be called again.
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
}

Image* RenderTarget::image() const
{
    const int width = m_texture->pixelWidth();
    const int height = m_texture->pixelHeight();
    std::vector<uint8_t> rows(size_t(width) * size_t(height) * 4);
    const Redirection redirection(m_frameBuffer, width, height);
    // Four bytes per pixel fit the default pack alignment, so rows have no padding.
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    return Image::fromPixels(width, height, toPicture(rows, size_t(width), size_t(height)));
}

} // namespace engine
