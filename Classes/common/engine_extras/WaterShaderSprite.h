#pragma once

#include "engine/render/Sprite.h"

#include <optional>

namespace engine
{
class RenderTarget;
}

/// Moving water in place of a picture of the sea, over the whole screen. It hides the picture's node, and each frame
/// draws it bent by two layers of waves that wander over the map, with the sun's glitter on top. The node must have a
/// parent; its neighbours in that parent move as the water does.
class WaterShaderSprite final : public engine::Sprite
{
public:
    /// `area` is the sea, in the space of the node's parent. Null when the waves can't be drawn; then the node stays as
    /// it is.
    static WaterShaderSprite* Create(engine::Node* sea, const engine::Rect& area);
    ~WaterShaderSprite() override;

    /// Higher waves that run faster, as on a battlefield seen from near.
    void SetBattleParams();
    /// Sets the corners of the land, in the space of the node's parent. While the land fills the screen no water is
    /// drawn, and the waves wait.
    void SetCulling(const engine::Vec2& top, const engine::Vec2& bottom, const engine::Vec2& left,
                    const engine::Vec2& right);
    bool IsCulled();

    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

private:
    struct Params;
    struct Land
    {
        engine::Vec2 top, bottom, left, right;
        engine::AffineTransform seenFrom; // the parent's place at the last answer
        bool isCulled = false;
    };

    bool Init(engine::Node* sea, const engine::Rect& area);
    void SetParams(const Params& params);
    void MoveWaves(float elapsed);
    void PlaceWaves();
    void DrawSea(engine::Renderer& renderer);

    engine::RefPtr<engine::Node> m_sea;
    engine::Rect m_area;
    engine::RefPtr<engine::RenderTarget> m_seaTarget;
    engine::Size m_wave;   // the picture's size
    engine::Vec2 m_offset; // of the second layer of waves; the first moves along x only
    float m_waveScale = 1;
    float m_waveSpeed = 0;
    float m_displaceRatio = 0;
    std::optional<Land> m_land;
};
