#pragma once

#include "common/engine_extras/PiecedSprite.h"

/// A bar of any length: its picture is cut into a begin, a middle and an end, and the middle is repeated.
class RepeatScale3Sprite final : public PiecedSprite
{
public:
    /// `begin` and `middle` are lengths in points of the picture. The end is what is left of it or, when mirrored, the
    /// begin turned round. Null without a picture, and when the parts don't fit into it.
    static RepeatScale3Sprite* CreateWithName(const std::string& name, int begin, int middle, bool mirrored,
                                              bool vertical);
    static RepeatScale3Sprite* CreateWithSpriteFrame(engine::SpriteFrame* frame, int begin, int middle, bool mirrored,
                                                     bool vertical);

    /// Takes as many middles as fit into that length; begin and end always show.
    void SetPreferredSize(int length);

private:
    bool InitParts(int begin, int middle, bool mirrored, bool vertical);
    float PictureLength() const;
    void AddPieces() override;
    void AddPart(float from, float to, float& place);

    int m_begin = 0;
    int m_middle = 1;
    int m_end = 0;
    int m_middleCount = 0;
    bool m_mirrored = false;
    bool m_vertical = false;
};
