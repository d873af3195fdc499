/*
 * Draws one picture as nine sprites, of which the corners keep their size and the others are
 * scaled. `setFrame` stores the picture and passes the cap rectangle to `setCapInsets`; from there
 * `cutParts` makes a frame for each region and creates the sprites, or gives existing ones their
 * new frames. A new size or cut sets `m_positionsDirty`, and `draw` does the layout before it
 * visits the parts. The parts are kept apart from ordinary children, so blending, program and
 * colour are handed on to them here.
 */
#include "engine/render/NineSlice.h"

#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"

#include <algorithm>

namespace engine
{

namespace
{

/// How much a part of that length must stretch to fill a room; parts of no length stay so.
float stretch(float room, float length)
{
    return length > 0 ? std::max(0.0f, room / length) : 0.0f;
}

} // namespace

NineSlice* NineSlice::create()
{
    return make<NineSlice>();
}

NineSlice* NineSlice::create(const std::string& file, const Rect& caps)
{
    return makeWith<NineSlice>([&](NineSlice& slice) { return slice.initWithFile(file, caps); });
}

NineSlice* NineSlice::createWithFrame(SpriteFrame* frame, const Rect& caps)
{
    return makeWith<NineSlice>([&](NineSlice& slice) { return slice.initWithFrame(frame, caps); });
}

NineSlice* NineSlice::createWithFrameName(const std::string& name, const Rect& caps)
{
    return makeWith<NineSlice>([&](NineSlice& slice) { return slice.initWithFrameName(name, caps); });
}

NineSlice::NineSlice()
{
    Node::setAnchor({0.5f, 0.5f});
}

bool NineSlice::init()
{
    return Node::init();
}

bool NineSlice::initWithFile(const std::string& file, const Rect& caps)
{
    Texture* texture = TextureCache::instance().load(file);
    return texture && initWithFrame(SpriteFrame::create(texture, {Vec2(), texture->size()}), caps);
}

bool NineSlice::initWithFrame(SpriteFrame* frame, const Rect& caps)
{
    if (!frame || !frame->texture() || !init())
        return false;
    setFrame(frame, caps);
    return true;
}

bool NineSlice::initWithFrameName(const std::string& name, const Rect& caps)
{
    return initWithFrame(SpriteFrameCache::instance().require(name), caps);
}

void NineSlice::setFrame(SpriteFrame* frame, const Rect& caps)
{
    if (!frame || !frame->texture())
        return;
    // This has to be compared before `m_originalSize` is replaced: content that still has the old
    // picture's size follows the new picture.
    const bool hasOwnSize = contentSize() != m_originalSize;
    m_frame = frame;
    m_originalSize = frame->originalSize();
    if (frame->texture()->isPremultiplied() && m_blend == BlendFunc::Alpha)
        m_blend = BlendFunc::PremultipliedAlpha;
    setCapInsets(caps);
    if (!hasOwnSize)
        setContentSize(m_originalSize);
}

void NineSlice::setCapInsets(const Rect& caps)
{
    // A picture of 30 by 60 without caps gets a centre part of 10 by 20 that starts at (10, 20).
    const Size third = m_originalSize / 3.0f;
    m_caps = caps == Rect() ? Rect(third.width, third.height, third.width, third.height) : caps;
    if (m_frame)
        cutParts();
}

void NineSlice::setInsets(float left, float top, float right, float bottom)
{
    setCapInsets({left, top, m_originalSize.width - left - right, m_originalSize.height - top - bottom});
}

void NineSlice::cutParts()
{
    // Four boundaries enclose three columns or rows. Parts are numbered row by row from the top,
    // as in `Part`: part 5 is column 2 of row 1, which is `Right`.
    const float columns[] = {0, m_caps.x, m_caps.maxX(), m_originalSize.width};
    const float rows[] = {0, m_caps.y, m_caps.maxY(), m_originalSize.height};
    for (size_t part = 0; part < 9; ++part)
    {
        const size_t x = part % 3;
        const size_t y = part / 3;
        const RefPtr<SpriteFrame> frame = cutPart(
            {columns[x], rows[y], std::max(0.0f, columns[x + 1] - columns[x]), std::max(0.0f, rows[y + 1] - rows[y])});
        // The first call fills the vector. Later ones keep the sprite objects, which callers may
        // have got from `protectedChildren`.
        if (part == m_parts.size())
        {
            m_parts.push_back(Sprite::createWithFrame(frame.get()));
            static_cast<Sprite&>(*m_parts[part]).setBlendFunc(m_blend);
            if (programState())
                m_parts[part]->setProgramState(programState());
        }
        else
            static_cast<Sprite&>(*m_parts[part]).setFrame(frame.get());
    }
    m_topLeftSize = m_parts[TopLeft]->contentSize();
    m_centreSize = m_parts[Centre]->contentSize();
    m_bottomRightSize = m_parts[BottomRight]->contentSize();
    m_positionsDirty = true;
    // New sprites haven't received the node's colour and opacity yet.
    updateColor();
}

/// The frame of one region of the untrimmed picture, y down, with what trimming has left of it.
RefPtr<SpriteFrame> NineSlice::cutPart(const Rect& region) const
{
    const Rect& stored = m_frame->rect();
    // The stored part is centred in the untrimmed picture and then moved by an offset with y up,
    // hence the minus. Of a 100 by 100 picture, a stored part of 60 by 40 with offset (5, 10)
    // covers x 25 to 85 and y 20 to 60.
    const Vec2 border = Vec2(m_originalSize - stored.size()) * 0.5f;
    const Rect trimmed(border.x + m_frame->offset().x, border.y - m_frame->offset().y, stored.width, stored.height);
    const Rect seen = trimmed.intersection(region);

    const Vec2 within = seen.origin() - trimmed.origin();
    // In a rotated frame the picture's x runs down the texture and its y runs from right to left,
    // so the offsets swap axes. Width and height stay those of the unturned picture.
    const Rect rect = m_frame->isRotated() ? Rect(stored.x + stored.height - within.y - seen.height,
                                                  stored.y + within.x, seen.width, seen.height)
                                           : Rect(stored.origin() + within, seen.size());
    // What trimming left may lie off the region's middle. The new frame's offset records that,
    // with y up again, while its original size stays the whole region.
    const Vec2 shift = seen.center() - region.center();
    return SpriteFrame::create(m_frame->texture(), rect, m_frame->isRotated(), {shift.x, -shift.y}, region.size());
}

void NineSlice::setContentSize(const Size& size)
{
    if (size == contentSize())
        return;
    Node::setContentSize(size);
    m_positionsDirty = true;
}

void NineSlice::setBlendFunc(const BlendFunc& blend)
{
    m_blend = blend;
    for (const RefPtr<Node>& part : m_parts)
        static_cast<Sprite&>(*part).setBlendFunc(blend);
}

void NineSlice::setProgram(Program* program)
{
    Node::setProgram(program);
    for (const RefPtr<Node>& part : m_parts)
        part->setProgram(program);
}

void NineSlice::setProgramState(ProgramState* state)
{
    Node::setProgramState(state);
    for (const RefPtr<Node>& part : m_parts)
        part->setProgramState(state);
}

void NineSlice::updateColor()
{
    for (const RefPtr<Node>& part : m_parts)
    {
        part->updateDisplayedOpacity(displayedOpacity());
        part->updateDisplayedColors(displayedColor(), displayedAddedColor());
    }
}

void NineSlice::placePart(Part part, const Vec2& anchor, const Vec2& position, const Vec2& scale)
{
    Node& node = *m_parts[part];
    node.setAnchor(anchor);
    node.setPosition(position.x, position.y);
    node.setScale(scale.x, scale.y);
}

void NineSlice::sortAllProtectedChildren()
{
    if (!m_positionsDirty || m_parts.empty())
        return;
    m_positionsDirty = false;

    // Below the sum of the caps the outer edges hold and the caps overlap.
    const Size& size = contentSize();
    // With a picture 30 wide, cut in thirds, and a content width of 100, `left` is 10, `right` is
    // 90 and the centre stretches by 80 / 10 = 8. At a width of 15 `right` is 5, the room is
    // negative and the factor becomes 0.
    const float left = m_topLeftSize.width;
    const float right = size.width - m_bottomRightSize.width;
    const float bottom = m_bottomRightSize.height;
    const float top = size.height - m_topLeftSize.height;
    const float x = stretch(right - left, m_centreSize.width);
    const float y = stretch(top - bottom, m_centreSize.height);

    // Parts are anchored at a corner that lies on the inner grid lines, so scaling the middle ones
    // fills the room between the lines and leaves no gaps.
    placePart(TopLeft, {1, 0}, {left, top}, {1, 1});
    placePart(Top, {0, 0}, {left, top}, {x, 1});
    placePart(TopRight, {0, 0}, {right, top}, {1, 1});
    placePart(Left, {1, 0}, {left, bottom}, {1, y});
    placePart(Centre, {0, 0}, {left, bottom}, {x, y});
    placePart(Right, {0, 0}, {right, bottom}, {1, y});
    placePart(BottomLeft, {1, 1}, {left, bottom}, {1, 1});
    placePart(Bottom, {0, 1}, {left, bottom}, {x, 1});
    placePart(BottomRight, {0, 1}, {right, bottom}, {1, 1});
}

void NineSlice::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    sortAllProtectedChildren();
    for (const RefPtr<Node>& part : m_parts)
        part->visit(renderer, transform, flags);
}

} // namespace engine
