#pragma once

#include "engine/scene/Layer.h"

class IGameObjectIterator;

/// What lies behind a map, and how far the camera may go.
class CompositeBackground final : public engine::Layer
{
public:
    /// The land of a village.
    static CompositeBackground* CreateBG();
    /// A background without pictures that only leaves room around the buildings. Null without objects.
    static CompositeBackground* CreateFitBG(IGameObjectIterator* objects);
    /// An island of the crusade.
    static CompositeBackground* CreateCrusadeBG();

    /// How far the camera may go, in the map layer's points. Empty when the land's pictures are missing.
    const engine::Rect& GetRect() const { return m_rect; }
    /// The cells that CreateFitBG has left room for. Empty for other backgrounds.
    const engine::Rect& GetIsoRect() const { return m_isoRect; }

private:
    void AddLand();
    void FitAround(IGameObjectIterator& objects);
    void AddIsland();

    engine::Rect m_rect;
    engine::Rect m_isoRect;
};
