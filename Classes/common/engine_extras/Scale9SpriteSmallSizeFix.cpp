/*
 * Lays out the nine parts of a picture so that they fit even into a length smaller than their
 * borders. Showing or hiding borders marks the positions as dirty; the next
 * sortAllProtectedChildren works out Shares once for each direction and places all parts from
 * these two results. Both steps do nothing while there are no parts.
 */
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"

#include "engine/render/SpriteFrameCache.h"

#include <algorithm>

namespace
{
/// How the three parts of one direction share its length.
struct Shares
{
    // With borders of 20 and 20 and a middle of 10, a length of 100 leaves room for 60: the
    // borders keep scale 1, the middle gets scale 6 and reaches from 20 to 80. A length of 30 is
    // 10 short: the borders get scale 0.75, the middle 0, and low and high meet at 15.
    Shares(float length, float first, float middle, float last)
    {
        const float borders = first + last;
        const float room = length - borders;
        border = room < 0 ? length / borders : 1;
        centre = middle > 0 ? std::max(0.0f, room / middle) : 0;
        low = first * border;
        high = low + centre * middle;
    }

    float border; // scale of the outer parts
    float centre; // scale of the middle
    float low;    // where the middle begins and ends
    float high;
};
} // namespace

Scale9SpriteSmallSizeFix* Scale9SpriteSmallSizeFix::create(const std::string& file, const engine::Rect& caps)
{
    Scale9SpriteSmallSizeFix* sprite = create();
    return sprite->initWithFile(file, caps) ? sprite : nullptr;
}

Scale9SpriteSmallSizeFix* Scale9SpriteSmallSizeFix::createWithSpriteFrame(engine::SpriteFrame* frame,
                                                                          const engine::Rect& caps)
{
    Scale9SpriteSmallSizeFix* sprite = create();
    return sprite->initWithFrame(frame, caps) ? sprite : nullptr;
}

Scale9SpriteSmallSizeFix* Scale9SpriteSmallSizeFix::createWithSpriteFrameName(const std::string& name,
                                                                              const engine::Rect& caps)
{
    return createWithSpriteFrame(engine::SpriteFrameCache::instance().require(name), caps);
}

void Scale9SpriteSmallSizeFix::SetupPartsVisability(bool left, bool right, bool top, bool bottom)
{
    if (m_parts.empty())
        return;
    m_parts[Left]->setVisible(left);
    m_parts[Right]->setVisible(right);
    m_parts[Top]->setVisible(top);
    m_parts[Bottom]->setVisible(bottom);
    m_parts[TopLeft]->setVisible(top && left);
    m_parts[TopRight]->setVisible(top && right);
    m_parts[BottomLeft]->setVisible(bottom && left);
    m_parts[BottomRight]->setVisible(bottom && right);
    // A hidden border gives its room to the middle, so the other parts have to move as well.
    m_positionsDirty = true;
}

bool Scale9SpriteSmallSizeFix::HasAny(Part a, Part b, Part c) const
{
    return m_parts[a]->isVisible() || m_parts[b]->isVisible() || m_parts[c]->isVisible();
}

void Scale9SpriteSmallSizeFix::sortAllProtectedChildren()
{
    if (!m_positionsDirty || m_parts.empty())
        return;
    m_positionsDirty = false;

    // A column or row counts as wide as its border while at least one of its three parts is
    // visible, otherwise as zero.
    const Shares x(contentSize().width, HasAny(Left, TopLeft, BottomLeft) ? m_topLeftSize.width : 0, m_centreSize.width,
                   HasAny(Right, TopRight, BottomRight) ? m_bottomRightSize.width : 0);
    // This direction runs upwards, so the bottom border comes first.
    const Shares y(contentSize().height, HasAny(Bottom, BottomLeft, BottomRight) ? m_bottomRightSize.height : 0,
                   m_centreSize.height, HasAny(Top, TopLeft, TopRight) ? m_topLeftSize.height : 0);

    // The outer parts are held by the edge or corner that faces the middle, so neighbours meet at
    // the low and high lines whatever their scales are.
    placePart(BottomLeft, {1, 1}, {x.low, y.low}, {x.border, y.border});
    placePart(Bottom, {0, 1}, {x.low, y.low}, {x.centre, y.border});
    placePart(BottomRight, {0, 1}, {x.high, y.low}, {x.border, y.border});
    placePart(Left, {1, 0}, {x.low, y.low}, {x.border, y.centre});
    placePart(Centre, {0, 0}, {x.low, y.low}, {x.centre, y.centre});
    placePart(Right, {0, 0}, {x.high, y.low}, {x.border, y.centre});
    placePart(TopLeft, {1, 0}, {x.low, y.high}, {x.border, y.border});
    placePart(Top, {0, 0}, {x.low, y.high}, {x.centre, y.border});
    placePart(TopRight, {0, 0}, {x.high, y.high}, {x.border, y.border});
}
