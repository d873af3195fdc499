/*
 * Keeps a list of quads cut from one picture and draws them with a single command. Changes of
 * size, quad or colour only mark the list as outdated; `draw` has the subclass fill it again
 * through `AddPieces` when it is next visible.
 */
#include "common/engine_extras/PiecedSprite.h"

#include "engine/render/SpriteFrameCache.h"
#include "engine/render/Texture.h"

using engine::Rect;
using engine::Vec2;

bool PiecedSprite::init(const std::string& name)
{
    engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().get(name);
    return frame ? initWithFrame(frame) : initWithFile(name);
}

void PiecedSprite::setContentSize(const engine::Size& size)
{
    Sprite::setContentSize(size);
    m_dirty = true;
}

void PiecedSprite::updateQuad()
{
    Sprite::updateQuad();
    m_dirty = true;
}

void PiecedSprite::updateColor()
{
    Sprite::updateColor();
    m_dirty = true;
}

void PiecedSprite::AddPiece(const Vec2& from, const Vec2& to, const Rect& place)
{
    // The vertex comes from the sprite's own picture at that point, and only its position is
    // replaced. When `from` lies beyond `to`, the piece appears turned round.
    const auto corner = [this](float u, float v, float x, float y) {
        engine::Vertex vertex = vertexAt({u, v});
        vertex.position = {x, y, 0};
        return vertex;
    };
    m_pieces.push_back(
        {corner(from.x, to.y, place.minX(), place.maxY()), corner(from.x, from.y, place.minX(), place.minY()),
         corner(to.x, to.y, place.maxX(), place.maxY()), corner(to.x, from.y, place.maxX(), place.minY())});
}

void PiecedSprite::draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags)
{
    if (!texture() || !renderer.isVisible(contentSize(), transform))
        return;
    if (m_dirty)
    {
        // Cleared first, so that a change made within `AddPieces` marks the list again.
        m_dirty = false;
        m_pieces.clear();
        // Subclasses may divide by the picture's size, so an empty picture gets no pieces.
        if (textureRect().width > 0 && textureRect().height > 0)
            AddPieces();
    }
    if (m_pieces.empty())
        return;
    m_command.init(globalZ(), texture(), programState(), blendFunc(), m_pieces.data(), m_pieces.size(), transform,
                   flags);
    renderer.add(&m_command);
}
