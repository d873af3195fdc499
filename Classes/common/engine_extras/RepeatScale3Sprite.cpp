/*
 * Builds a bar from a begin, a number of whole middles and an end. `InitParts` checks the cuts,
 * `SetPreferredSize` settles how many middles there are and sets the content size, which marks the
 * pieces as outdated, and `AddPieces` lays them in a row at the next draw.
 */
#include "common/engine_extras/RepeatScale3Sprite.h"

#include <algorithm>
#include <cmath>

RepeatScale3Sprite* RepeatScale3Sprite::CreateWithName(const std::string& name, int begin, int middle, bool mirrored,
                                                       bool vertical)
{
    auto* sprite = engine::make<RepeatScale3Sprite>(name);
    return sprite && sprite->InitParts(begin, middle, mirrored, vertical) ? sprite : nullptr;
}

RepeatScale3Sprite* RepeatScale3Sprite::CreateWithSpriteFrame(engine::SpriteFrame* frame, int begin, int middle,
                                                              bool mirrored, bool vertical)
{
    auto* sprite = engine::make<RepeatScale3Sprite>(frame);
    return sprite && sprite->InitParts(begin, middle, mirrored, vertical) ? sprite : nullptr;
}

float RepeatScale3Sprite::PictureLength() const
{
    return m_vertical ? textureRect().height : textureRect().width;
}

bool RepeatScale3Sprite::InitParts(int begin, int middle, bool mirrored, bool vertical)
{
    m_begin = begin;
    m_middle = middle;
    m_mirrored = mirrored;
    m_vertical = vertical;
    const int length = int(PictureLength());
    // A picture of 100 with begin 20 and middle 10 has an end of 70. Mirrored, the end is 20 and
    // the remaining 70 of the picture are not shown.
    m_end = mirrored ? begin : length - begin - middle;
    // The middle must be at least 1 because the count is found by dividing by it.
    if (begin < 0 || middle < 1 || m_end < 0 || begin + middle > length)
        return false;
    SetPreferredSize(length);
    return true;
}

void RepeatScale3Sprite::SetPreferredSize(int length)
{
    // Rounds down: with begin and end of 20 and a middle of 15, a length of 95 takes three middles
    // and becomes 85. Anything below 55 gives the bare 40.
    m_middleCount = std::max(0, (length - m_begin - m_end) / m_middle);
    const auto whole = float(m_begin + m_middleCount * m_middle + m_end);
    const engine::Size picture = textureRect().size();
    setContentSize(m_vertical ? engine::Size(picture.width, whole) : engine::Size(whole, picture.height));
}

void RepeatScale3Sprite::AddPieces()
{
    const auto begin = float(m_begin);
    const auto middle = float(m_middle);
    const auto end = float(m_end);
    float place = 0;
    AddPart(0, begin, place);
    for (int i = 0; i < m_middleCount; ++i)
        AddPart(begin, begin + middle, place);
    // The mirrored end is as long as the begin, so running from `end` back to 0 shows the begin
    // reversed.
    if (m_mirrored)
        AddPart(end, 0, place);
    else
        AddPart(PictureLength() - end, PictureLength(), place);
}

/// The picture between two points of its length, at the place that is reached so far.
void RepeatScale3Sprite::AddPart(float from, float to, float& place)
{
    // A mirrored part runs backwards but still takes up a positive length.
    const float length = std::abs(to - from);
    if (length == 0)
        return;
    const engine::Size picture = textureRect().size();
    from /= PictureLength();
    to /= PictureLength();
    if (m_vertical)
        AddPiece({0, from}, {1, to}, {0, place, picture.width, length});
    else
        AddPiece({from, 0}, {to, 1}, {place, 0, length, picture.height});
    place += length;
}
