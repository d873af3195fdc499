/*
 * Holds what the views of map objects have in common: choosing a marker point, and putting battle
 * looks on the picture and taking them off. ApplyEffects and ClearEffects are a pair, and both
 * change the scale through GrowTo, so size changes are eased.
 */
#include "game_views/ObjectView/GameObjectView.h"

#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"

using namespace engine;

namespace
{
constexpr float c_changeTime = 0.5f;
constexpr float c_changeRate = 2;
} // namespace

Vec2 GameObjectView::GetMarkerPosition(MarkerPosition kind, const GameObject* object, const GameObject* other) const
{
    switch (kind)
    {
    case MarkerPosition::Target:
        return GetTargetOffset(object, other);
    case MarkerPosition::Position:
        return GetPositionOffset(object, other);
    case MarkerPosition::Fire:
        return GetFireOffset(other);
    default:
        return GetZeroOffset();
    }
}

void GameObjectView::ApplyEffects(const ViewEffects& effects)
{
    setColor(effects.color);
    GrowTo(effects.scale);
}

void GameObjectView::ClearEffects()
{
    // Full opacity, a white tint and a transparent added colour leave the picture as it was drawn.
    setColors(255, Color3B::White, Color4B::Transparent);
    if (scale() != 1)
        GrowTo(1);
    if (rotation() != 0)
        runAction(easeInOut(RotateTo::create(c_changeTime, 0), c_changeRate));
}

void GameObjectView::SetHighlightColors(uint8_t opacity, const Color3B& tint, const Color4B& added)
{
    // Cascading is switched on first, so that the colours also reach the child nodes that make up
    // the picture.
    setCascadeColor(true);
    setCascadeOpacity(true);
    setColors(opacity, tint, added);
}

void GameObjectView::GrowTo(float scale)
{
    runAction(easeInOut(ScaleTo::create(c_changeTime, scale), c_changeRate));
}
