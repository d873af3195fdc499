/*
 * Shows a share of a sprite's picture, either as a bar or as a sector around a midpoint. The
 * setters store their value and rebuild the quads at once; `draw` only hands them over. Shapes are
 * worked out in a unit square with y upwards, and the sprite turns its points into vertices. The
 * sprite also lends its texture and blending, but is not drawn itself.
 */
#include "engine/render/ProgressNode.h"

#include "engine/render/Texture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine
{

namespace
{

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

/// Clockwise from the top, 0 to a full turn.
float clockAngle(const Vec2& direction)
{
    // With x as the first argument the angle counts from the top instead of from the right.
    // Pointing left, (-1, 0) gives -90 degrees and becomes 270.
    const float angle = std::atan2(direction.x, direction.y);
    return angle < 0 ? angle + FullTurn : angle;
}

/// Where a ray from inside the unit square leaves it; `size` is what the square stands for.
Vec2 leave(const Vec2& from, float angle, const Size& size)
{
    // Dividing by the size keeps the angle true on a picture that isn't square. Each axis then
    // gives the distance to the side ahead, and the nearer one is where the ray leaves. From (0.5,
    // 0.5) at angle 0 with a size of 100 x 50, y gives 0.5 / 0.02 = 25, and the point is (0.5, 1).
    const Vec2 direction(std::sin(angle) / size.width, std::cos(angle) / size.height);
    const float x = direction.x > 0 ? (1 - from.x) / direction.x : direction.x < 0 ? -from.x / direction.x : 1e30f;
    const float y = direction.y > 0 ? (1 - from.y) / direction.y : direction.y < 0 ? -from.y / direction.y : 1e30f;
    return from + direction * std::min(x, y);
}

} // namespace

ProgressNode* ProgressNode::create(Sprite* sprite)
{
    return makeWith<ProgressNode>([&](ProgressNode& node) { return node.initWithSprite(sprite); });
}

bool ProgressNode::initWithSprite(Sprite* sprite)
{
    if (!sprite || !init())
        return false;
    setAnchor({0.5f, 0.5f});
    setSprite(sprite);
    return true;
}

void ProgressNode::setSprite(Sprite* sprite)
{
    m_sprite = sprite;
    if (sprite)
    {
        setContentSize(sprite->contentSize());
        // Taken over first, because `updateColor` writes the node's displayed colours back to the
        // sprite.
        setColors(sprite->opacity(), sprite->color(), sprite->addedColor());
    }
    updateColor();
}

void ProgressNode::setType(Type type)
{
    m_type = type;
    updateQuads();
}

void ProgressNode::setPercentage(float percentage)
{
    // A NaN fails the comparison and ends as 0.
    m_percentage = percentage > 0 ? std::min(percentage, 100.0f) : 0.0f;
    updateQuads();
}

void ProgressNode::setMidpoint(const Vec2& midpoint)
{
    m_midpoint = {std::clamp(midpoint.x, 0.0f, 1.0f), std::clamp(midpoint.y, 0.0f, 1.0f)};
    updateQuads();
}

void ProgressNode::setBarChangeRate(const Vec2& rate)
{
    m_changeRate = rate;
    updateQuads();
}

void ProgressNode::setReversed(bool reversed)
{
    m_reversed = reversed;
    updateQuads();
}

void ProgressNode::updateColor()
{
    if (m_sprite)
        m_sprite->setColors(displayedOpacity(), displayedColor(), displayedAddedColor());
    // The quads are built from the sprite's vertices, so this follows the change of its colours.
    updateQuads();
}

void ProgressNode::updateQuads()
{
    m_quads.clear();
    if (m_sprite && m_percentage > 0)
    {
        if (m_type == Type::Bar)
            addBar();
        else
            addSector();
    }
    // Adding quads can move the vector's storage, so the command gets the pointer anew.
    m_command.setQuads(m_quads.data(), m_quads.size());
}

void ProgressNode::addBar()
{
    const float share = m_percentage / 100;
    // A rate of 0 keeps an axis at full length, and 1 lets it follow the percentage. At 25 percent
    // with rate (1, 0) and midpoint (0.5, 0.5), the length is (0.25, 1) and the bar runs from x =
    // 0.375 to 0.625.
    const Vec2 length(1 + m_changeRate.x * (share - 1), 1 + m_changeRate.y * (share - 1));
    const Vec2 low(m_midpoint.x * (1 - length.x), m_midpoint.y * (1 - length.y));
    const Vec2 high = low + length;
    m_quads.push_back({m_sprite->vertexAt({low.x, high.y}), m_sprite->vertexAt(low), m_sprite->vertexAt(high),
                       m_sprite->vertexAt({high.x, low.y})});
}

void ProgressNode::addSector()
{
    const Size size = m_sprite->contentSize();
    if (size.width <= 0 || size.height <= 0)
        return;
    // The other way round is the same in a mirror.
    const auto mirrored = [this](const Vec2& place) { return m_reversed ? Vec2(1 - place.x, place.y) : place; };
    // All angles below are clockwise in the mirrored square; points are mirrored back only when
    // they become vertices.
    const Vec2 centre = mirrored(m_midpoint);
    const float end = FullTurn * m_percentage / 100;

    Vec2 last = leave(centre, 0, size);
    const auto extendTo = [&](const Vec2& next) {
        const Vertex middle = m_sprite->vertexAt(m_midpoint);
        m_quads.push_back({middle, m_sprite->vertexAt(mirrored(last)), m_sprite->vertexAt(mirrored(next)), middle});
        last = next;
    };
    // Clockwise from the top right, so the outline grows in order. In a square picture with a
    // central midpoint, 30 percent ends at 108 degrees: only the first corner, at 45, is passed,
    // which makes two quads.
    for (const Vec2 corner : {Vec2(1, 1), Vec2(1, 0), Vec2(0, 0), Vec2(0, 1)})
    {
        const Vec2 direction((corner.x - centre.x) * size.width, (corner.y - centre.y) * size.height);
        if (clockAngle(direction) < end)
            extendTo(corner);
    }
    extendTo(leave(centre, end, size));
}

void ProgressNode::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    // Quads exist only while there is a sprite, so the first test also guards the uses of
    // `m_sprite` after it.
    if (m_quads.empty() || !m_sprite->texture() || !renderer.isVisible(contentSize(), transform))
        return;
    ProgramState* state = programState() ? programState() : m_sprite->programState();
    m_command.init(globalZ(), m_sprite->texture(), state, m_sprite->blendFunc(), m_quads.data(), m_quads.size(),
                   transform, flags);
    renderer.add(&m_command);
}

} // namespace engine
