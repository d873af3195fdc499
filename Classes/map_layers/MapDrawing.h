#pragma once

#include "engine/scene/Layer.h"

#include <array>

namespace engine
{
class DrawNode;
}

/// Draws each cell of a rectangle as a diamond with a border.
void DrawSquare(engine::DrawNode* node, const engine::Vec2& origin, const engine::Size& size,
                const engine::Color4F& fill, const engine::Color4F& border);

/// Four arrows that beckon around a building which can be moved. The node stands on the top corner of its footprint,
/// and is hidden at first.
class ArrowNode final : public engine::Node
{
public:
    static constexpr float c_animTime = 0.5f; // seconds inwards, and as many outwards

    static ArrowNode* create() { return engine::make<ArrowNode>(); }
    bool init() override;

    /// The arrows point away from the middle, which is given as a fraction of the footprint.
    void SetupArrows(const engine::Size& footprint, const engine::Vec2& middle = {0.5f, 0.5f});

private:
    std::array<engine::Node*, 4> m_arrows{};
};

/// For developers: every cell of the map in a colour of its own.
class IsoGrid final : public engine::Layer
{
public:
    static IsoGrid* create() { return engine::make<IsoGrid>(); }
    bool init() override;
};
