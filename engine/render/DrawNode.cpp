/*
 * Builds lines, polygons and circles from quads; soft edges are quads whose outer corners have
 * zero alpha, so they need no texture. Shapes end in `addQuad`, which stores the tinted quad in
 * `m_quads` and its untinted corner colours in `m_colors`; `updateColor` works out the tint again
 * from the latter. `quadsMoved` has to follow a change of `m_quads`, since a growing vector can
 * move the memory that a queued command points to.
 */
#include "engine/render/DrawNode.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine
{

namespace
{

/// Half the width of the band in which an edge fades out.
constexpr float Softness = 0.5f;
constexpr float FaintestAlpha = 1.0f / 255.0f;

// Keeps the colour and drops just the alpha, so that a fading edge doesn't darken while it is
// interpolated.
Color4B faded(const Color4B& color)
{
    return {color.r, color.g, color.b, 0};
}

} // namespace

DrawNode* DrawNode::create()
{
    return make<DrawNode>();
}

void DrawNode::drawSegment(const Vec2& from, const Vec2& to, float radius, const Color4F& color)
{
    // The negated comparisons also turn away NaN, which `radius <= 0` would let through.
    if (!(radius > 0) || !(color.a >= FaintestAlpha))
        return;
    // Thinner lines than the soft edge keep its width and grow fainter.
    const float inner = std::max(0.0f, radius - Softness);
    // A radius of 3 puts the edges of the band at 2.5 and 3.5. A radius of 0.25 puts them at 0 and
    // 1 and halves the alpha.
    const float outer = inner + 2 * Softness;
    const Color4B full(Color4F(color.r, color.g, color.b, color.a * std::min(1.0f, radius / Softness)));
    const Color4B none = faded(full);

    // Two equal points have no direction to normalise. With a fixed one the two half discs form a
    // dot.
    const Vec2 along = to == from ? Vec2(1, 0) : (to - from).normalized();
    const Vec2 across(-along.y, along.x);
    const Vec2 in = across * inner;
    const Vec2 out = across * outer;
    if (inner > 0)
        addQuad({from + in, from - in, to - in, to + in}, {full, full, full, full});
    addQuad({from + out, from + in, to + in, to + out}, {none, full, full, none});
    addQuad({from - in, from - out, to - out, to - in}, {full, none, none, full});
    addHalfDisc(from, -along, inner, outer, full);
    addHalfDisc(to, along, inner, outer, full);
    quadsMoved();
}

void DrawNode::addHalfDisc(const Vec2& centre, const Vec2& towards, float inner, float outer, const Color4B& color)
{
    // Larger arcs get more steps: an outer radius of 3.5 gives ceil(5.25) = 6, and 24 is the
    // limit.
    const int steps = std::clamp(int(std::ceil(outer * 1.5f)), 2, 24);
    const Color4B none = faded(color);
    // The arc starts a quarter turn before `towards` and ends a quarter turn after it.
    Vec2 last = towards.rotated(-std::numbers::pi_v<float> / 2);
    for (int i = 1; i <= steps; ++i)
    {
        const Vec2 next = towards.rotated(std::numbers::pi_v<float> * (float(i) / float(steps) - 0.5f));
        if (inner > 0)
            addQuad({centre, centre + last * inner, centre + next * inner, centre}, {color, color, color, color});
        addQuad({centre + last * inner, centre + last * outer, centre + next * outer, centre + next * inner},
                {color, none, none, color});
        last = next;
    }
}

void DrawNode::drawPolygon(const Vec2* points, size_t count, const Color4F& fill, float borderWidth,
                           const Color4F& border)
{
    if (fill.a >= FaintestAlpha)
    {
        const Color4B color(fill);
        // A fan from the first point: four points give the triangles 0-1-2 and 0-2-3, and fewer
        // than three give none.
        for (size_t i = 2; i < count; ++i)
            addQuad({points[0], points[i - 1], points[i], points[0]}, {color, color, color, color});
        quadsMoved();
    }
    if (borderWidth <= 0)
        return;
    // The modulo leads from the last point back to the first, which closes the border.
    for (size_t i = 0; i < count; ++i)
        drawSegment(points[i], points[(i + 1) % count], borderWidth / 2, border);
}

void DrawNode::drawSolidRect(const Vec2& lowerLeft, const Vec2& upperRight, const Color4F& color)
{
    const Vec2 corners[] = {lowerLeft, {upperRight.x, lowerLeft.y}, upperRight, {lowerLeft.x, upperRight.y}};
    drawPolygon(corners, 4, color, 0, {});
}

void DrawNode::drawSolidCircle(const Vec2& centre, float radius, unsigned segments, const Color4F& color)
{
    const Color4B full(color);
    const Color4B none = faded(full);
    const float inner = std::max(0.0f, radius - Softness);
    const float outer = radius + Softness;
    Vec2 last(1, 0);
    for (unsigned i = 1; i <= segments; ++i)
    {
        const Vec2 next = Vec2(1, 0).rotated(2 * std::numbers::pi_v<float> * float(i) / float(segments));
        addQuad({centre, centre + last * inner, centre + next * inner, centre}, {full, full, full, full});
        addQuad({centre + last * inner, centre + last * outer, centre + next * outer, centre + next * inner},
                {full, none, none, full});
        last = next;
    }
    quadsMoved();
}

void DrawNode::clear()
{
    m_quads.clear();
    m_colors.clear();
    quadsMoved();
}

void DrawNode::addQuad(const Vec2 (&corners)[4], const Color4B (&colors)[4])
{
    Quad quad{};
    Vertex* const around[] = {&quad.topLeft, &quad.bottomLeft, &quad.bottomRight, &quad.topRight};
    for (size_t i = 0; i < 4; ++i)
    {
        around[i]->position = {corners[i].x, corners[i].y, 0};
        around[i]->color = shown(colors[i]);
        m_colors.push_back(colors[i]);
    }
    m_quads.push_back(quad);
}

// The products are computed as int, so they don't overflow a byte before the division: alpha 200
// at opacity 128 gives 100.
Color4B DrawNode::shown(const Color4B& color) const
{
    const Color3B& tint = displayedColor();
    return {uint8_t(color.r * tint.r / 255), uint8_t(color.g * tint.g / 255), uint8_t(color.b * tint.b / 255),
            uint8_t(color.a * displayedOpacity() / 255)};
}

void DrawNode::updateColor()
{
    // Each quad owns four colours in the order in which `addQuad` went round it, so those of quad
    // 2 start at index 8.
    for (size_t i = 0; i < m_quads.size(); ++i)
    {
        Quad& quad = m_quads[i];
        quad.topLeft.color = shown(m_colors[i * 4]);
        quad.bottomLeft.color = shown(m_colors[i * 4 + 1]);
        quad.bottomRight.color = shown(m_colors[i * 4 + 2]);
        quad.topRight.color = shown(m_colors[i * 4 + 3]);
    }
}

void DrawNode::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    // Queued even while empty: a parent may draw on it later in this visit.
    m_command.init(globalZ(), nullptr, nullptr, m_blend, m_quads.data(), m_quads.size(), transform, flags);
    renderer.add(&m_command);
}

} // namespace engine
