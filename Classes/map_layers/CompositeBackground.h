#pragma once

#include "engine/scene/Layer.h"

class IGameObjectIterator;

/// What lies behind a map, and how far the camera may go.
class CompositeBackground final : public engine::Layer
{
public:
    /// The land of a village.
    static CompositeBackground* CreateBG();
    /// No picture, only room around the buildings. Null without them.
    static CompositeBackground* CreateFitBG(IGameObjectIterator* objects);
    /// An island of the crusade.
    static CompositeBackground* CreateCrusadeBG();

    /// In the map layer's points; empty without pictures.
    const engine::Rect& GetRect() const { return m_rect; }
    /// In cells; empty unless it was fitted.
    const engine::Rect& GetIsoRect() const { return m_isoRect; }

private:
    void AddLand();
    void FitAround(IGameObjectIterator& objects);
    void AddIsland();

    engine::Rect m_rect;
    engine::Rect m_isoRect;
};
