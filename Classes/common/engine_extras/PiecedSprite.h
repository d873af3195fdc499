#pragma once

#include "engine/render/Sprite.h"

#include <vector>

/// A sprite that is drawn as many pieces of its picture, in one go.
class PiecedSprite : public engine::Sprite
{
public:
    using Sprite::init;
    /// With the cached frame of that name, else with the picture file.
    bool init(const std::string& name);
    bool init(engine::SpriteFrame* frame) { return initWithFrame(frame); }

    void setContentSize(const engine::Size& size) override;
    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

    /// The pieces as last drawn.
    const std::vector<engine::Quad>& GetPieces() const { return m_pieces; }

protected:
    /// Adds the pieces that fill the content size. Runs before drawing, when something changed.
    virtual void AddPieces() = 0;
    /// Shows the picture between two points of it, each from (0, 0) lower left to (1, 1), in a place of the node.
    void AddPiece(const engine::Vec2& from, const engine::Vec2& to, const engine::Rect& place);

    void updateQuad() override;
    void updateColor() override;

private:
    std::vector<engine::Quad> m_pieces;
    bool m_dirty = true;
};
