#pragma once

#include "common/engine_extras/PiecedSprite.h"

/// Repeats its picture in rows and columns, from the lower left. The last ones are cut, not squeezed.
class TileSprite final : public PiecedSprite
{
public:
    /// A cached frame or a picture file; null when there is neither.
    static TileSprite* CreateWithName(const std::string& name) { return engine::make<TileSprite>(name); }
    static TileSprite* CreateWithSpriteFrame(engine::SpriteFrame* frame) { return engine::make<TileSprite>(frame); }

    void SetPreferredSize(const engine::Size& size) { setContentSize(size); }

private:
    void AddPieces() override;
};
