/*
 * Builds parts of a texture that hold it by reference, and loads the texture of a frame that has
 * only a file name when it is first asked for.
 */
#include "engine/render/SpriteFrame.h"

#include "engine/render/TextureCache.h"

namespace engine
{

SpriteFrame* SpriteFrame::create(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset,
                                 const Size& originalSize)
{
    auto* frame = new SpriteFrame();
    frame->m_texture = texture;
    frame->m_rect = rect;
    frame->m_rotated = rotated;
    frame->m_offset = offset;
    // A negative width, as in the default argument, means untrimmed: a 30 x 20 rectangle then
    // gives an original size of 30 x 20.
    frame->m_originalSize = originalSize.width < 0 ? rect.size() : originalSize;
    if (texture)
        frame->m_textureFile = texture->fileName();
    frame->autorelease();
    return frame;
}

SpriteFrame* SpriteFrame::clone() const
{
    auto* copy = new SpriteFrame(*this);
    copy->autorelease();
    return copy;
}

Texture* SpriteFrame::texture() const
{
    // A failed load leaves the pointer null, so the next call tries again.
    if (!m_texture && !m_textureFile.empty())
        m_texture = TextureCache::instance().load(m_textureFile);
    return m_texture.get();
}

} // namespace engine
