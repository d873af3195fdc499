#pragma once

#include "engine/scene/Layer.h"

/// What lies behind a map, and how far the camera may go.
class CompositeBackground final : public engine::Layer
{
public:
    /// The land of the player's village.
    static CompositeBackground* CreateBG() { return engine::make<CompositeBackground>(); }
    bool init() override;

    /// In the map layer's points; empty without pictures.
    const engine::Rect& GetRect() const { return m_rect; }

private:
    engine::Rect m_rect;
};
