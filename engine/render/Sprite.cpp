/*
 * Keeps a single quad ready for drawing, so that `draw` only has to queue it. Changes of texture,
 * rectangle or flipping recompute places and texture coordinates at once, and changes of colour
 * rewrite the four corners. Setting a frame goes through the setters for texture and rectangle,
 * which both drop the remembered frame. A texture with a separate alpha texture needs a program
 * state of the sprite's own that carries the mask, and the setters for texture, program and state
 * all see to that.
 */
#include "engine/render/Sprite.h"

#include "engine/render/Program.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/Texture.h"
#include "engine/render/TextureCache.h"

#include <utility>

namespace engine
{

namespace
{

// Whether `setTexture` may replace the blend to suit the new texture; another one set by hand
// stays.
bool isDefault(const BlendFunc& blend)
{
    return blend == BlendFunc::Alpha || blend == BlendFunc::PremultipliedAlpha;
}

} // namespace

Sprite* Sprite::create()
{
    return make<Sprite>();
}

Sprite* Sprite::create(const std::string& file)
{
    return makeWith<Sprite>([&](Sprite& sprite) { return sprite.initWithFile(file); });
}

Sprite* Sprite::create(Texture* texture)
{
    return create(texture, texture ? Rect(Vec2(), texture->size()) : Rect());
}

Sprite* Sprite::create(Texture* texture, const Rect& rect)
{
    return makeWith<Sprite>([&](Sprite& sprite) { return sprite.initWithTexture(texture, rect); });
}

Sprite* Sprite::createWithFrame(SpriteFrame* frame)
{
    return makeWith<Sprite>([&](Sprite& sprite) { return sprite.initWithFrame(frame); });
}

Sprite* Sprite::createWithFrameName(const std::string& name)
{
    return createWithFrame(SpriteFrameCache::instance().require(name));
}

Sprite::Sprite()
{
    Node::setAnchor({0.5f, 0.5f});
    // There is no texture yet, so no mask to care for.
    Node::setProgramState(ProgramCache::instance().spriteState());
    Sprite::updateColor();
}

bool Sprite::init()
{
    return Node::init();
}

bool Sprite::initWithFile(const std::string& file)
{
    Texture* texture = TextureCache::instance().load(file);
    return texture && initWithTexture(texture, {Vec2(), texture->size()});
}

bool Sprite::initWithTexture(Texture* texture, const Rect& rect)
{
    if (!texture || !init())
        return false;
    setTexture(texture);
    // After `setTexture`, which makes an empty sprite show the whole texture.
    setTextureRect(rect, false, rect.size(), {});
    return true;
}

bool Sprite::initWithFrame(SpriteFrame* frame)
{
    if (!frame || !frame->texture() || !init())
        return false;
    setFrame(frame);
    return true;
}

void Sprite::setTexture(Texture* texture)
{
    if (m_texture == texture)
        return;
    const bool wasEmpty = !m_texture;
    m_texture = texture;
    m_frame.reset();
    // Without a texture the size and quad stay as they were, and `draw` does nothing.
    if (!texture)
        return;

    if (isDefault(m_blend))
        m_blend = texture->isPremultiplied() ? BlendFunc::PremultipliedAlpha : BlendFunc::Alpha;
    followAlphaTexture();
    // A sprite that had a texture keeps its rectangle, but texture coordinates are fractions of
    // the texture's size and must be computed again.
    if (wasEmpty)
        setTextureRect({Vec2(), texture->size()}, false, texture->size(), {});
    else
        updateQuad();
    // The new texture may differ in being premultiplied.
    updateColor();
}

// With a mask, the plain program gives way to the masked one, while a program of the sprite's own
// is set again so that its state receives the new mask. Without one, only the masked program is
// taken back, to the shared state.
void Sprite::followAlphaTexture()
{
    const ProgramCache& cache = ProgramCache::instance();
    const bool isPlain = programState() == cache.spriteState();
    const bool hasMask = m_texture->alphaTexture() != nullptr;
    if (isPlain && !hasMask)
        return;

    Program* masked = cache.get(programs::AlphaTextureNoMv);
    if (hasMask)
        setProgram(isPlain ? masked : program());
    else if (program() == masked)
        setProgramState(cache.spriteState());
}

void Sprite::setTexture(const std::string& file)
{
    Texture* texture = TextureCache::instance().load(file);
    // On failure the old picture stays.
    if (!texture)
        return;
    setTexture(texture);
    setTextureRect({Vec2(), texture->size()}, false, texture->size(), {});
}

SpriteFrame* Sprite::frame() const
{
    if (m_frame || !m_texture)
        return m_frame.get();
    // Describes the present rectangle; it isn't remembered, so each such call makes a new frame.
    return SpriteFrame::create(m_texture.get(), m_rect, m_rotated, m_trimOffset, m_untrimmedSize);
}

void Sprite::setFrame(SpriteFrame* frame)
{
    if (!frame || m_frame == frame)
        return;
    // Keeps the frame alive through the next two calls. It is stored after them because both reset
    // `m_frame`.
    const RefPtr<SpriteFrame> kept = frame;
    setTexture(frame->texture());
    setTextureRect(frame->rect(), frame->isRotated(), frame->originalSize(), frame->offset());
    m_frame = kept;
}

void Sprite::setFrame(const std::string& name)
{
    setFrame(SpriteFrameCache::instance().require(name));
}

// The sides of `rect` are those of the upright picture, even if it lies rotated in the texture.
// The node's size is the untrimmed one, so trimming doesn't shift anchors or layout.
void Sprite::setTextureRect(const Rect& rect, bool rotated, const Size& untrimmedSize, const Vec2& offset)
{
    m_frame.reset();
    m_rect = rect;
    m_rotated = rotated;
    m_untrimmedSize = untrimmedSize;
    m_trimOffset = offset;
    setContentSize(untrimmedSize);
    updateQuad();
}

void Sprite::setFlippedX(bool flip)
{
    if (std::exchange(m_flipX, flip) != flip)
        updateQuad();
}

void Sprite::setFlippedY(bool flip)
{
    if (std::exchange(m_flipY, flip) != flip)
        updateQuad();
}

void Sprite::setProgram(Program* program)
{
    Texture* mask = m_texture ? m_texture->alphaTexture() : nullptr;
    if (!program || !mask)
    {
        Node::setProgram(program);
        return;
    }
    setProgramState(ProgramState::create(program));
}

void Sprite::setProgramState(ProgramState* state)
{
    Texture* mask = m_texture ? m_texture->alphaTexture() : nullptr;
    if (state && mask)
    {
        // Setting the mask on a shared state would change every sprite that uses it.
        if (state->isShared())
            state = ProgramState::create(state->program());
        state->set("maskTex", RefPtr<Texture>(mask));
    }
    Node::setProgramState(state);
}

// Where the trimmed picture's lower left corner lies within the untrimmed size. For 60 x 40 out of
// 100 x 100 with offset (10, -5) it is (20, 30) + (10, -5) = (30, 25); flipped in x it is (10,
// 25), the mirror image.
Vec2 Sprite::trimOrigin() const
{
    const Vec2 offset(m_flipX ? -m_trimOffset.x : m_trimOffset.x, m_flipY ? -m_trimOffset.y : m_trimOffset.y);
    return Vec2(m_untrimmedSize - m_rect.size()) * 0.5f + offset;
}

void Sprite::updateQuad()
{
    const Vec2 low = trimOrigin();
    const Vec2 high = low + Vec2(m_rect.size());
    m_quad.topLeft.position = {low.x, high.y, 0};
    m_quad.bottomLeft.position = {low.x, low.y, 0};
    m_quad.topRight.position = {high.x, high.y, 0};
    m_quad.bottomRight.position = {high.x, low.y, 0};
    // Places are set even so; the coordinates below divide by these sizes.
    if (!m_texture || !m_texture->pixelWidth() || !m_texture->pixelHeight())
        return;

    const float width = float(m_texture->pixelWidth());
    const float height = float(m_texture->pixelHeight());
    const float left = m_rect.x / width;
    const float top = m_rect.y / height;
    // A rotated picture was turned clockwise by a quarter, so its sides change roles: 60 x 40
    // covers 40 across and 60 down, and its top left corner is found at the top right of that
    // area.
    const float right = (m_rect.x + (m_rotated ? m_rect.height : m_rect.width)) / width;
    const float bottom = (m_rect.y + (m_rotated ? m_rect.width : m_rect.height)) / height;
    m_quad.topLeft.uv = m_rotated ? Vec2(right, top) : Vec2(left, top);
    m_quad.bottomLeft.uv = m_rotated ? Vec2(left, top) : Vec2(left, bottom);
    m_quad.topRight.uv = m_rotated ? Vec2(right, bottom) : Vec2(right, top);
    m_quad.bottomRight.uv = m_rotated ? Vec2(left, bottom) : Vec2(right, bottom);
    // Exchanging whole corners after the rotation is resolved makes flipping work for rotated
    // pictures too.
    if (m_flipX)
    {
        std::swap(m_quad.topLeft.uv, m_quad.topRight.uv);
        std::swap(m_quad.bottomLeft.uv, m_quad.bottomRight.uv);
    }
    if (m_flipY)
    {
        std::swap(m_quad.topLeft.uv, m_quad.bottomLeft.uv);
        std::swap(m_quad.topRight.uv, m_quad.bottomRight.uv);
    }
}

void Sprite::updateColor()
{
    Color4B color(displayedColor(), displayedOpacity());
    if (m_texture && m_texture->isPremultiplied())
    {
        // Red 200 at alpha 128 becomes 100, rounded down.
        color.r = uint8_t(color.r * color.a / 255);
        color.g = uint8_t(color.g * color.a / 255);
        color.b = uint8_t(color.b * color.a / 255);
    }
    for (Vertex* vertex : {&m_quad.topLeft, &m_quad.bottomLeft, &m_quad.topRight, &m_quad.bottomRight})
    {
        vertex->color = color;
        vertex->added = displayedAddedColor();
    }
}

// Blends the corners along x, then along y: (0, 0) is the bottom left and (1, 1) the top right.
// Flipping and rotation are already in the corners, so they need no care here. Colours come from
// one corner, as `updateColor` gives all four the same.
Vertex Sprite::vertexAt(const Vec2& place) const
{
    const auto between = [&place](float bottomLeft, float bottomRight, float topLeft, float topRight) {
        const float bottom = bottomLeft + (bottomRight - bottomLeft) * place.x;
        const float top = topLeft + (topRight - topLeft) * place.x;
        return bottom + (top - bottom) * place.y;
    };
    Vertex vertex = m_quad.bottomLeft;
    vertex.position.x = between(m_quad.bottomLeft.position.x, m_quad.bottomRight.position.x, m_quad.topLeft.position.x,
                                m_quad.topRight.position.x);
    vertex.position.y = between(m_quad.bottomLeft.position.y, m_quad.bottomRight.position.y, m_quad.topLeft.position.y,
                                m_quad.topRight.position.y);
    vertex.uv.x = between(m_quad.bottomLeft.uv.x, m_quad.bottomRight.uv.x, m_quad.topLeft.uv.x, m_quad.topRight.uv.x);
    vertex.uv.y = between(m_quad.bottomLeft.uv.y, m_quad.bottomRight.uv.y, m_quad.topLeft.uv.y, m_quad.topRight.uv.y);
    return vertex;
}

void Sprite::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    if (!m_texture || !renderer.isVisible(contentSize(), transform))
        return;
    // The command points to `m_quad`, so a colour changed before the queue runs still shows, and
    // the sprite must live until then.
    m_command.init(globalZ(), m_texture->name(), programState(), m_blend, &m_quad, 1, transform, flags);
    renderer.add(&m_command);
}

} // namespace engine
