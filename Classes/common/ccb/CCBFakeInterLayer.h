#pragma once

#include "common/ccb/CCBElement.h"

/// Stands between a plain layer and its parent, so that the layer behaves as part of a window.
class CCBFakeInterLayer final : public CCBLayer
{
public:
    /// Takes the layer's place. Null for one without parent.
    static CCBFakeInterLayer* create(engine::Layer* layer);
};
