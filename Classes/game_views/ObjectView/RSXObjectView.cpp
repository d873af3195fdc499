/*
 * Draws an object with the player that RSXViewBase holds, and keeps that player's clip, speed,
 * tint and skin in step with the object. The constructor only looks up the design data, and a clip
 * starts later, either in UpdateState or, for windows, in ShowDefault. UpdateState copies the
 * object's state first, because the choice of clip reads that copy. Buildings add a view level for
 * the clip name and a target point that depends on the attacker.
 */
#include "game_views/ObjectView/RSXObjectView.h"

#include "common/utils/Random.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Isometry.h"

#include "schemas/buildings_generated.h"

using namespace engine;

// GameObjectView is the first base, so the node already exists when RSXViewBase adds the player to
// it as a child.
RSXObjectView::RSXObjectView(GameObject::Type type, int typeId, int level)
    : RSXViewBase(static_cast<Node&>(*this)),
      m_typeId(typeId)
{
    // Clip names carry the level, and a level of 0 or less counts as 1, as it does in Follow.
    m_level = std::max(1, level);
    m_isAnimated = Init(type, typeId, false);
    SetSortingOrder(type, typeId);
}

RSXObjectView* RSXObjectView::CreateBuildingForGui(int typeId, int level, int viewLevel)
{
    auto* view = MakeView<RSXObjectView>(GameObject::Type::Building, typeId, level);
    // This has to be set before ShowDefault, which builds the clip name and may put the view level
    // into it.
    view->m_viewLevel = viewLevel;
    return ShowDefault(view);
}

RSXObjectView* RSXObjectView::CreateUnitForGui(int typeId)
{
    return ShowDefault(MakeView<RSXObjectView>(GameObject::Type::Unit, typeId, 1));
}

RSXObjectView* RSXObjectView::ShowDefault(RSXObjectView* view)
{
    if (!view->IsAnimated())
        return nullptr;
    view->ChangeToDefaultAnimation();
    return view;
}

void RSXObjectView::SetSortingOrder(GameObject::Type type, int typeId)
{
    // The type is tested first, so that a building's id is never looked up among the units.
    const bool flies = type == GameObject::Type::Unit && UnitTable().IsFlyingSortingOrder(typeId);
    SetOrder(flies ? MapLayerOrder::Flying : MapLayerOrder::Objects);
}

void RSXObjectView::SetSkin(int skin)
{
    // The cast would turn -1 into 65535, so negative values have to stop here.
    if (skin >= 0)
        m_player->SetSkin(uint16_t(skin));
}

void RSXObjectView::UpdateState(const GameObject& object)
{
    // The speed factor depends on the state, and the clip on state, direction and level, so all of
    // them are noted before the next two calls.
    Follow(object);
    ApplySpeedFactor();
    UpdateAnimationForCurrentState();
}

Rect RSXObjectView::GetArea() const
{
    return m_player->boundingBox();
}

bool RSXObjectView::IsTouchInView(const Vec2& point) const
{
    // The player is a child of this view, so the point is brought into the view's own coordinates
    // before it is compared with the player's box.
    return GetArea().contains(toNode(point));
}

Vec2 RSXObjectView::GetHpBarPosition(int) const
{
    return m_player->GetHpBarPos() + GetVisualOffset();
}

Vec2 RSXObjectView::GetTargetOffset(const GameObject*, const GameObject*) const
{
    return m_player->GetAimOffset() + GetVisualOffset();
}

Vec2 RSXObjectView::GetFireOffset(const GameObject*) const
{
    return m_player->GetFireOffset() + GetVisualOffset();
}

std::vector<Node*> RSXObjectView::GetMarkerNodes(const std::string& name) const
{
    return m_player->GetMarkerNodes(name);
}

GameObjectView::MarkerSignal* RSXObjectView::GetMarkerSignalPtr()
{
    return &m_player->GetMarkerSignal();
}

void RSXObjectView::ApplyEffects(const ViewEffects& effects)
{
    m_player->setColor(effects.color);
    ApplyGrowEffect(effects.scale);
    // The factor is kept even while the object isn't attacking, and takes effect once
    // GetSpeedFactor sees that state.
    m_attackSpeedFactor = effects.attackSpeedFactor;
    ApplySpeedFactor();
    SetSkin(effects.skin);
}

void RSXObjectView::SetTransparent(bool transparent)
{
    m_player->setOpacity(transparent ? 128 : 255);
}

void RSXObjectView::PauseAnim()
{
    m_player->PauseAnimation();
}

void RSXObjectView::ResumeAnim()
{
    m_player->ResumeAnimation();
}

void RSXObjectView::SetPlaybackSpeed(float speed)
{
    m_playbackSpeed = speed;
    ApplySpeedFactor();
}

float RSXObjectView::GetSpeedFactor() const
{
    return m_state == Lib::ObjectState::Attacking ? m_attackSpeedFactor : 1;
}

void RSXObjectView::ApplySpeedFactor()
{
    // The player holds only the product: a playback speed of 2 and an attack factor of 1.5 give 3
    // during an attack and 2 otherwise.
    m_player->SetSpeed(m_playbackSpeed * GetSpeedFactor());
}

// What cascades reaches the player by itself, and must not count twice.

void RSXObjectView::setColor(const Color3B& color)
{
    GameObjectView::setColor(color);
    // White leaves the inherited tint as it is. A grey of 128 applied twice would darken the
    // picture to about 64.
    m_player->setColor(cascadesColor() ? Color3B::White : color);
}

void RSXObjectView::setColors(uint8_t opacity, const Color3B& color, const Color4B& added)
{
    GameObjectView::setColors(opacity, color, added);
    // Opacity and color cascade independently, so each has its own test. The added color goes with
    // the color's flag.
    m_player->setColors(cascadesOpacity() ? 255 : opacity, cascadesColor() ? Color3B::White : color,
                        cascadesColor() ? Color4B::Transparent : added);
}

// Buildings

RSXBuildingView* RSXBuildingView::Create(const GameBuilding& building)
{
    return MakeView<RSXBuildingView>(building);
}

void RSXBuildingView::UpdateState(const GameObject& object)
{
    if (!QX_ASSERT(object.GetType() == GameObject::Type::Building, ""))
        return;
    Follow(object);
    // Follow has just set m_level, which selects the entry. Without an entry the former view level
    // stays in use for the clip name.
    if (const Lib::Buildings::Level* level = BuildingTable().GetBuildingLevel(m_typeId, m_level))
        m_viewLevel = level->viewLevel();
    // This happens, for example, to a destroyed building without a clip for that state: it gets no
    // default clip, so the one still running must be stopped.
    if (!UpdateAnimationForCurrentState())
        m_player->StopAnimation();
}

Vec2 RSXBuildingView::GetTargetOffset(const GameObject* building, const GameObject* attacker) const
{
    if (!building || !attacker)
        return {};
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building->GetTypeId());
    const float inset = type ? type->targetInset() : 0;
    // Limits one coordinate to the footprint and measures it from the middle. With side 4 and
    // inset 0, an attacker at 7 is limited to 3 and gives 1 plus the random part, while one at -2
    // gives -2 plus the random part. If the inset leaves no room, the upper limit wins, a case in
    // which std::clamp would be undefined.
    const auto fromMiddle = [inset](float wanted, float side) {
        return std::min(side - 1 - inset, std::max(inset, wanted)) + RandF() - side / 2;
    };

    // The attacker's middle, in tiles from the building's own map position.
    const Vec2 wanted = Vec2(attacker->GetIsoSize()) / 2 + attacker->GetIsoPos() - building->GetIsoPos();
    const float u = fromMiddle(wanted.x, building->GetIsoSize().width);
    const float v = fromMiddle(wanted.y, building->GetIsoSize().height);
    // Turns tiles into screen units: u = v = 1 gives no sideways shift and one tile height down,
    // while u = 1, v = -1 gives one tile width to the right.
    return {(u - v) * Isometry::c_tileWidth / 2, (u + v) * -Isometry::c_tileHeight / 2};
}
