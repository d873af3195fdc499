/*
 * Turns a sprite frame into what a quad needs: size, offset and texture coordinates. Size and
 * offset are set even when there is no texture.
 */
#include "flat/RSXQuadData.h"

#include "engine/render/SpriteFrame.h"

namespace RSX
{
bool QuadData::FromSpriteFrame(const engine::SpriteFrame& frame)
{
    const engine::Rect& rect = frame.rect();
    size = rect.size();
    // Half of what trimming took off plus the frame's own shift: 100 wide cut to 60 with a shift
    // of 5 gives 25.
    offset = engine::Vec2(frame.originalSize() - size) * 0.5f + frame.offset();
    const engine::Texture* texture = frame.texture();
    isValid = texture != nullptr;
    if (!texture)
        return false;

    const float width = float(texture->pixelWidth());
    const float height = float(texture->pixelHeight());
    const float left = rect.x / width;
    const float top = rect.y / height;
    if (frame.isRotated())
    {
        // The picture lies turned in the texture, so its height runs across and its upper left
        // corner is at the top right.
        const float right = (rect.x + rect.height) / width;
        const float bottom = (rect.y + rect.width) / height;
        uv = {{{right, top}, {left, top}, {right, bottom}, {left, bottom}}};
    }
    else
    {
        const float right = (rect.x + rect.width) / width;
        const float bottom = (rect.y + rect.height) / height;
        uv = {{{left, top}, {left, bottom}, {right, top}, {right, bottom}}};
    }
    return true;
}
} // namespace RSX
