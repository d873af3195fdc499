#pragma once

#include "game_logic/village/map/Map.h"
#include "game_views/ViewNode.h"

struct EmitterViewEffect;

/// Particles, or a clip that plays already; null when the effect has none.
engine::Node* CreateEmitter(const EmitterViewEffect& effect);

/// A resource's icon and "+amount", rising from an object and fading. Null for amounts below 1.
engine::Node* CreateLootPopup(int resourceId, int64_t amount);

/// The skull that flies off where a unit died.
struct UnitDeathEffect
{
    /// Makes the animation, which plays already and leaves its parent at its end. Null without its model.
    static engine::Node* Create(float scale);
};

/// A grave, or an event's gift, on a cell of the village.
class RemainsView final : public ViewNode
{
public:
    static RemainsView* create(const GameCore::Map::Remains& remains);
};

/// A flickering bolt that stands on the node's origin.
class Lightning final : public engine::Node
{
public:
    /// The length is in points on the screen, the rate in redraws a second.
    static Lightning* create(float scale, float length, float rate, const engine::Color3B& color);
    bool init(float scale, float length, float rate, const engine::Color3B& color);

private:
    void Redraw();
    void DrawLighning(const engine::Vec2& from, const engine::Vec2& to);
    void AddLine(const engine::Vec2& from, const engine::Vec2& to, bool startCap, bool endCap);
    engine::Node* AddPiece(const char* frame, const engine::Vec2& position, float anchorX, float rotation);

    engine::Node* m_bolts = nullptr;
    engine::Vec2 m_end;
    engine::Color3B m_boltColor;
};
