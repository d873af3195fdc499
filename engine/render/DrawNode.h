#pragma once

#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

namespace engine
{

/// Shapes that accumulate until cleared; one redrawn from a parent's `draw` shows in the same frame.
class DrawNode : public Node, public Blendable
{
public:
    static DrawNode* create();
    DrawNode();

    void drawSegment(const Vec2& from, const Vec2& to, float radius, const Color4F& color);
    /// Fills with an alpha below 1/255 are skipped, never triangulated.
    void drawPolygon(const Vec2* points, size_t count, const Color4F& fill, float borderWidth, const Color4F& border);
    void drawSolidRect(const Vec2& lowerLeft, const Vec2& upperRight, const Color4F& color);
    void drawSolidCircle(const Vec2& centre, float radius, unsigned segments, const Color4F& color);
    void clear();

    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

private:
    void addTriangle(const Vec2& a, const Vec2& b, const Vec2& c, const Color4B& color);

    std::vector<Vertex> m_triangles;
    BlendFunc m_blend;
    CustomCommand m_command;
};

} // namespace engine
