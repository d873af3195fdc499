#pragma once

#include "engine/base/Geometry.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

class GameBuilding;
class MapLayerBase;

namespace engine
{
class Node;
class Sprite;
} // namespace engine

namespace GameCore
{
class Map;
}

namespace Lib
{
struct Boost;
}

// What a building reaches, shown while it is selected.

/// How far a defence shoots, or a decoration boosts. In cells.
struct RangeEffect
{
    float minRange = 0; // none unless above 0
    float maxRange = 0;

    /// Empty for a building without a range.
    static std::optional<RangeEffect> Create(const GameBuilding& building);
};

/// Whether a boost acts on a building.
using HighlightCondition = std::function<bool(const GameBuilding&)>;

namespace ConditionBuilder
{
/// Empty for boosts that show on no building.
HighlightCondition GetCondition(const Lib::Boost* boost);
} // namespace ConditionBuilder

/// The buildings in range that gain from a building's boosts.
struct RangeHighlightEffect : RangeEffect
{
    std::vector<HighlightCondition> conditions;

    /// Empty when none of its boosts has a condition.
    static std::optional<RangeHighlightEffect> Create(const GameBuilding& building);
    bool CheckBuilding(const GameBuilding& building) const;
};

/// Draws ranges as rings on the ground.
class RangeEffectVisualizer
{
public:
    /// The rings become children of the layer.
    explicit RangeEffectVisualizer(engine::Node& layer);

    void Show(const RangeEffect& effect, const engine::Rect& footprint);
    void Hide();

private:
    class Ring;
    Ring* m_outer; // null without their picture
    Ring* m_inner;
};

/// Tints the buildings that gain from another one's boosts.
class HighlightEffectVisualizer
{
public:
    HighlightEffectVisualizer(const MapLayerBase& layer, const GameCore::Map& map) : m_layer(layer), m_map(map) {}

    void Show(const RangeHighlightEffect& effect, const engine::Vec2& cell);
    void Hide();

private:
    void Tint(const engine::Color3B& color) const;

    const MapLayerBase& m_layer;
    const GameCore::Map& m_map;
    std::vector<std::shared_ptr<GameBuilding>> m_tinted;
};
