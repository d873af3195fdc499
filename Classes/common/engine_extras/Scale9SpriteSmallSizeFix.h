#pragma once

#include "engine/render/NineSlice.h"

/// A nine-slice for bars: its borders shrink instead of overlapping when there is no room for them, and the room of
/// hidden ones goes to the middle.
class Scale9SpriteSmallSizeFix : public engine::NineSlice
{
public:
    static Scale9SpriteSmallSizeFix* create() { return engine::make<Scale9SpriteSmallSizeFix>(); }
    // Null without the picture.
    static Scale9SpriteSmallSizeFix* create(const std::string& file, const engine::Rect& caps = {});
    static Scale9SpriteSmallSizeFix* createWithSpriteFrame(engine::SpriteFrame* frame, const engine::Rect& caps = {});
    static Scale9SpriteSmallSizeFix* createWithSpriteFrameName(const std::string& name, const engine::Rect& caps = {});

    /// Shows or hides the borders; a corner shows when both its sides do.
    void SetupPartsVisability(bool left, bool right, bool top, bool bottom);

protected:
    void sortAllProtectedChildren() override;

private:
    bool HasAny(Part a, Part b, Part c) const;
};
