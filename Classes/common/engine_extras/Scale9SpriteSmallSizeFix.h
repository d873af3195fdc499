#pragma once

#include "engine/render/NineSlice.h"

/// A nine-slice for sizes below that of its caps.
class Scale9SpriteSmallSizeFix : public engine::NineSlice
{
public:
    static Scale9SpriteSmallSizeFix* create() { return engine::make<Scale9SpriteSmallSizeFix>(); }
};
