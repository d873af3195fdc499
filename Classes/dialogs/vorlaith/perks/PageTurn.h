#pragma once

#include "engine/render/Sprite.h"

/// The picture of a page on its way over to the left, around the left edge of where the page lies.
class PageTurn final : public engine::Sprite
{
public:
    enum class Kind
    {
        Cover, // stiff: it swings towards the reader
        Paper  // curls, and shows its back
    };

    /// Makes the node from a picture of `page`, hidden or not; for Kind::Paper that is the back of the paper. Null
    /// where nothing can be drawn.
    static PageTurn* Create(engine::Node& page, Kind kind);

    /// 0: the page lies flat; 1: it is gone.
    void SetProgress(float progress);

    /// How much larger the edge of an upright cover looks.
    static constexpr float c_lean = 0.25f;

private:
    Kind m_kind = Kind::Cover;
    engine::Vec2 m_flatScale;
};
