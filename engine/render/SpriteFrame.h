#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

#include <string>

namespace engine
{

/// A named part of a texture.
class SpriteFrame : public Ref
{
public:
    static SpriteFrame* create(Texture* texture, const Rect& rect, bool rotated = false, const Vec2& offset = {},
                               const Size& originalSize = {-1, -1});
    /// A frame with the same fields, for callers that change some of them.
    SpriteFrame* clone() const;

    /// Loads the texture from `textureFile` on first use when the frame was made from a name alone.
    Texture* texture() const;
    void setTexture(Texture* texture) { m_texture = texture; }
    const std::string& textureFile() const { return m_textureFile; }
    void setTextureFile(std::string file) { m_textureFile = std::move(file); }

    /// In points of the texture, y down. A rotated frame covers (x, y, height, width).
    const Rect& rect() const { return m_rect; }
    void setRect(const Rect& rect) { m_rect = rect; }
    /// Stored turned by a quarter.
    bool isRotated() const { return m_rotated; }
    void setRotated(bool rotated) { m_rotated = rotated; }
    /// From the untrimmed picture's centre to the trimmed one's, y up.
    const Vec2& offset() const { return m_offset; }
    void setOffset(const Vec2& offset) { m_offset = offset; }
    const Size& originalSize() const { return m_originalSize; }
    void setOriginalSize(const Size& size) { m_originalSize = size; }

private:
    mutable RefPtr<Texture> m_texture;
    std::string m_textureFile;
    Rect m_rect;
    Vec2 m_offset;
    Size m_originalSize;
    bool m_rotated = false;
};

} // namespace engine
