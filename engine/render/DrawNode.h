#pragma once

#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

namespace engine
{

/// Shapes with soft edges that accumulate until cleared; one redrawn from a parent's `draw` shows in the same frame.
class DrawNode : public Node, public Blendable
{
public:
    static DrawNode* create();

    /// A line with round ends, `radius` to each side.
    void drawSegment(const Vec2& from, const Vec2& to, float radius, const Color4F& color);
    /// Draws a closed border and its fill, which needs a convex outline. A fill with an alpha below 1/255 is skipped.
    void drawPolygon(const Vec2* points, size_t count, const Color4F& fill, float borderWidth, const Color4F& border);
    void drawSolidRect(const Vec2& lowerLeft, const Vec2& upperRight, const Color4F& color);
    void drawSolidCircle(const Vec2& centre, float radius, unsigned segments, const Color4F& color);
    void clear();

    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    void updateColor() override;

private:
    /// Corners in order around the shape; a triangle repeats one.
    void addQuad(const Vec2 (&corners)[4], const Color4B (&colors)[4]);
    void addHalfDisc(const Vec2& centre, const Vec2& towards, float inner, float outer, const Color4B& color);
    Color4B shown(const Color4B& color) const;
    /// A command that is queued already must follow the buffer.
    void quadsMoved() { m_command.setQuads(m_quads.data(), m_quads.size()); }

    std::vector<Quad> m_quads;
    std::vector<Color4B> m_colors; // as drawn, before the node's own colour; four for each quad
    BlendFunc m_blend;
    QuadCommand m_command;
};

} // namespace engine
