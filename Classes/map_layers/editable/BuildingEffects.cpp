/*
 * Works out what a building reaches and which others gain from its boosts, and shows both on the
 * map. The Create methods turn the building tables into plain values, and an empty result means
 * there is nothing to show. RangeHighlightEffect also carries tests, built by ConditionBuilder,
 * that are run on the buildings in range. Of the visualizers, one stretches two ring sprites over
 * the ground, and the other tints views and remembers their buildings, so that Hide can undo it.
 */
#include "map_layers/editable/BuildingEffects.h"

#include "engine/render/Program.h"
#include "engine/render/Sprite.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "map_layers/MapLayerBase.h"

#include "schemas/buildings_generated.h"

#include <numbers>

using namespace engine;
using GameBuildingHelpers::GetBuildingType;
using Lib::Buildings::Class;
using Lib::Buildings::Level;

namespace
{
/// A building that is being worked on counts with the level it will have.
const Level* LevelOf(const GameBuilding& building)
{
    // The negation adds 1 while work goes on: a building at level 3 that isn't completed is looked
    // up as level 4.
    const int level = building.GetLevel() + !building.GetBuildingInfo().IsCompleted();
    return BuildingTable().GetNearestBuildingLevel(building.GetTypeId(), level);
}

// Resource 0 stands for any.

bool Produces(const Level* level, int resourceId)
{
    return level && level->production() && (resourceId == 0 || level->production()->resource() == resourceId);
}

bool HaveResourcePerk(const Level* level, int resourceId)
{
    const auto stores = [&](const Lib::Buildings::Perk* perk) {
        return perk->type() == Lib::Buildings::PerkParameterType::ResourceCapacity &&
               (resourceId == 0 || perk->param() == resourceId);
    };
    return level && level->perks() && std::any_of(level->perks()->begin(), level->perks()->end(), stores);
}

HighlightCondition ClassCondition(uint32_t mask, bool defencesOnly)
{
    // Mask and flag are captured by copy, because the condition is stored and called after this
    // function has returned.
    return [=](const GameBuilding& building) {
        const Lib::Buildings::Type* type = GetBuildingType(building);
        return type && BoostManager::CheckBoostBuildingClass(mask, type->buildingClass()) &&
               (!defencesOnly || GameBuildingHelpers::IsDefense(type->buildingClass()));
    };
}
} // namespace

HighlightCondition ConditionBuilder::GetCondition(const Lib::Boost* boost)
{
    const Lib::BoostTemplate* kind = boost ? BoostTable().GetBoostTemplate(boost->templateId) : nullptr;
    if (!kind)
        return nullptr;

    const Lib::BoostKinds& bits = Lib::GetBoostKinds();
    const auto has = [&](uint32_t wanted) { return (kind->kindMask & wanted) == wanted; };
    const int resourceId = int(kind->kindMask & bits.customValueMask);
    // The order matters: a boost with the building, health and attack bits ends here and takes in
    // every class its mask matches, whereas attack with building but without health is narrowed to
    // defences.
    if (has(bits.building | bits.health))
        return ClassCondition(kind->kindMask, false);
    if (has(bits.attack))
        return ClassCondition(kind->kindMask, has(bits.building));
    if (kind->scope == Lib::BoostScope::ResourceCapacity)
        return [=](const GameBuilding& building) { return HaveResourcePerk(LevelOf(building), resourceId); };
    if (kind->scope == Lib::BoostScope::ResourceProduction)
        return [=](const GameBuilding& building) { return Produces(LevelOf(building), resourceId); };
    return nullptr;
}

std::optional<RangeEffect> RangeEffect::Create(const GameBuilding& building)
{
    const Lib::Buildings::Type* type = GetBuildingType(building);
    const Lib::Buildings::AttackData* attack = type ? type->attack() : nullptr;
    if (!attack)
        return std::nullopt;

    RangeEffect effect;
    // A defence has two distances of its own. A decoration gets the widest of its boosts' ranges,
    // so 3 and 5 give 5, and its minRange stays 0. For other classes maxRange stays 0 and the
    // result is empty.
    if (GameBuildingHelpers::IsDefense(type->buildingClass()))
        effect = {attack->minRange(), attack->range()};
    else if (type->buildingClass() == Class::Decor && attack->effects())
        for (const Lib::Buildings::AttackEffect* boost : *attack->effects())
            effect.maxRange = std::max(effect.maxRange, boost->range());
    return effect.maxRange > 0 ? std::optional(effect) : std::nullopt;
}

std::optional<RangeHighlightEffect> RangeHighlightEffect::Create(const GameBuilding& building)
{
    const std::optional<RangeEffect> range = RangeEffect::Create(building);
    // A range exists only where type and attack data do, so both are dereferenced here without
    // another check.
    const auto* boosts = range ? GetBuildingType(building)->attack()->effects() : nullptr;
    if (!boosts)
        return std::nullopt;

    RangeHighlightEffect effect{*range, {}};
    // Boosts without a condition are left out, since calling an empty std::function in
    // CheckBuilding would throw.
    for (const Lib::Buildings::AttackEffect* entry : *boosts)
        if (auto condition = ConditionBuilder::GetCondition(BoostTable().GetBoost(entry->boostId())))
            effect.conditions.push_back(std::move(condition));
    return effect.conditions.empty() ? std::nullopt : std::optional(std::move(effect));
}

bool RangeHighlightEffect::CheckBuilding(const GameBuilding& building) const
{
    return std::ranges::any_of(conditions, [&](const HighlightCondition& holds) { return holds(building); });
}

/// An ellipse that its program draws from a gradient.
class RangeEffectVisualizer::Ring final : public Sprite
{
public:
    /// Adds a ring to the layer, hidden at first. Null without the gradient.
    static Ring* AddTo(Node& layer, const char* program)
    {
        Ring* ring = makeWith<Ring>([](Ring& made) { return made.initWithFile("green_gradient_64x2.png"); });
        if (!QX_ASSERT(ring, "ellipse not created"))
            return nullptr;
        ring->setProgramState(ProgramState::create(ProgramCache::instance().get(program)));
        ring->setVisible(false);
        layer.addChild(ring, 500);
        return ring;
    }

    /// Shows the ring with a range in whole cells. The margin, in points, leaves room for a glow outside it.
    void Show(const Vec2& middle, float range, float margin)
    {
        // In the isometric view a circle of r cells becomes an ellipse r times the root of 2 tiles
        // wide and as many high. A range of 5.7 is cut to 5 and gives about 7.07 tiles each way.
        const Size size =
            Size(Isometry::c_tileWidth, Isometry::c_tileHeight) * (std::trunc(range) * std::numbers::sqrt2_v<float>);
        // A range below 1 is cut to 0 and hides the ring. Returning then also keeps the divisions
        // below from a zero size.
        setVisible(size.width > 0);
        if (!isVisible())
            return;
        m_margin = {margin / size.width, margin / size.height};
        const Size whole = size + Size(2 * margin, 2 * margin);
        setTextureRect({{}, whole});
        programState()->set("u_resolution", Vec2(whole));
        setPosition(middle);
    }

private:
    void updateQuad() override
    {
        // The base fills the quad first; then its texture coordinates are replaced so that 0 to 1
        // spans the ring and the margin lies outside. A ring 200 wide with a margin of 20 has a
        // sprite 240 wide and coordinates from -0.1 to 1.1.
        Sprite::updateQuad();
        const Vec2 low = -m_margin;
        const Vec2 high = Vec2(1, 1) + m_margin;
        m_quad.bottomLeft.uv = low;
        m_quad.bottomRight.uv = {high.x, low.y};
        m_quad.topLeft.uv = {low.x, high.y};
        m_quad.topRight.uv = high;
    }

    Vec2 m_margin; // as a fraction of the ring
};

RangeEffectVisualizer::RangeEffectVisualizer(Node& layer)
    : m_outer(Ring::AddTo(layer, programs::EllipseOuter)),
      m_inner(Ring::AddTo(layer, programs::EllipseInner))
{
}

void RangeEffectVisualizer::Show(const RangeEffect& effect, const Rect& footprint)
{
    const Vec2 middle = Isometry::PositionForIsoAt(footprint.center());
    if (m_outer)
        m_outer->Show(middle, effect.maxRange, 0);
    if (m_inner)
        m_inner->Show(middle, effect.minRange, float(m_inner->texture()->pixelWidth()));
}

void RangeEffectVisualizer::Hide()
{
    for (Ring* ring : {m_outer, m_inner})
        if (ring)
            ring->setVisible(false);
}

void HighlightEffectVisualizer::Show(const RangeHighlightEffect& effect, const Vec2& cell)
{
    // Takes off the earlier tint while m_tinted still lists its buildings; once the list is
    // replaced, nothing could find them again.
    Hide();
    m_tinted = m_map.GetBuildingsInRange(cell, effect.maxRange, false);
    std::erase_if(m_tinted, [&](const auto& building) { return !effect.CheckBuilding(*building); });
    Tint({220, 255, 0});
}

void HighlightEffectVisualizer::Hide()
{
    Tint(Color3B::White);
    m_tinted.clear();
}

void HighlightEffectVisualizer::Tint(const Color3B& color) const
{
    // The shared pointers keep a building alive until Hide even if the map drops it. Its view may
    // be gone by then, so it is looked up anew.
    for (const auto& building : m_tinted)
        if (GameObjectView* view = m_layer.GetObjectView(building.get()))
            view->setColor(color);
}
