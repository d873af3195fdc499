/*
 * Shows units by their state, and lets the player tap sheep. RSXUnitView treats death as final and
 * keeps a unit's shift from its place in the position of its player node, from where the offset
 * methods read it. The hero changes only how a pause looks. The sheep counts its own hit points:
 * taps lower them and write a new state to the unit on the home map, and updates in the Normal
 * state raise them again.
 */
#include "game_views/ObjectView/UnitViews.h"

#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/GameObjectEditor.h"
#include "game_logic/village/GameUnit.h"
#include "game_logic/village/map/Isometry.h"
#include "game_logic/village/map/Map.h"

#include "schemas/units_generated.h"

#include <array>
#include <limits>

using namespace engine;
using Lib::ObjectState;

namespace
{
constexpr const char* c_positionMarker = "marker_position";

const Lib::Units::VisualData* FindVisual(int typeId)
{
    // The looks are those of the unit that the player's view names for this type, which may be
    // another one. Null when the type or its visual data is absent, so callers need a fallback.
    const Lib::Units::Type* type = UnitTable().GetUnitType(Lib::GetPlayerView().GetPictureUnit(typeId));
    return type ? type->visual() : nullptr;
}

/// A place in a square from -1 to 1: of some random ones the farthest from those given last. So soldiers who go the
/// same way stand side by side, not inside each other.
Vec2 PlaceInCrowd()
{
    constexpr int c_choices = 12;
    // Shared by all units and used as a ring: the fifteenth place overwrites the first.
    static std::array<Vec2, 14> taken;
    static size_t next = 0;
    Vec2 best;
    float mostRoom = -1;
    for (int i = 0; i < c_choices; ++i)
    {
        // Drawn in its own statement, because C++ doesn't fix the order in which arguments are
        // evaluated.
        const float x = 2 * RandF() - 1;
        const Vec2 place(x, 2 * RandF() - 1);
        float room = std::numeric_limits<float>::max();
        for (const Vec2& other : taken)
            room = std::min(room, (place - other).lengthSquared());
        if (room <= mostRoom)
            continue;
        // Room is the squared distance to the nearest taken place, enough for comparing. Starting
        // from -1, the first candidate is always accepted.
        mostRoom = room;
        best = place;
    }
    taken[next++ % taken.size()] = best;
    return best;
}
} // namespace

RSXUnitView* RSXUnitView::Create(const GameUnit& unit)
{
    return MakeView<RSXUnitView>(unit);
}

RSXUnitView::RSXUnitView(const GameUnit& unit) : RSXObjectView(unit)
{
    const Lib::Units::VisualData* visual = FindVisual(m_typeId);
    m_noGrow = visual && visual->noGrowEffect();
}

void RSXUnitView::EnableRandomOffset(const GameUnit& unit)
{
    const Lib::Units::VisualData* visual = FindVisual(unit.GetTypeId());
    const float cells = visual ? visual->visualDelta() : Units().GetVisualDelta();
    const Vec2 place = PlaceInCrowd() * cells;
    // The shift is measured in tiles: with a delta of 0.5 a unit moves at most half a tile width
    // sideways and half a tile height up or down.
    SetVisualOffset({place.x * Isometry::c_tileWidth, place.y * Isometry::c_tileHeight});
}

void RSXUnitView::UpdateState(const GameObject& object)
{
    const bool isDead = object.GetState() == ObjectState::Destroyed;
    // The first Destroyed state starts the death; repeated ones do nothing, so the clip isn't
    // started again.
    if (isDead && !m_isDied)
        OnUnitDeath(object);
    else if (!isDead && QX_ASSERT(!m_isDied, "RSXUnitView::UpdateState: reviving dead unit"))
        RSXObjectView::UpdateState(object);
}

void RSXUnitView::OnUnitDeath(const GameObject& object)
{
    m_isDied = true;
    Follow(object);
    m_level = object.GetLevel();
    // With no animation for this state the last picture freezes, so that a dead unit doesn't go on
    // walking.
    if (!UpdateAnimationForCurrentState())
        m_player->PauseAnimation();
}

void RSXUnitView::ApplyEffects(const ViewEffects& effects)
{
    // Stored before the base call, so that the new factor is in place if the base asks
    // GetSpeedFactor.
    m_movementFactor = effects.movementSpeedFactor * effects.movementAnimationSpeed;
    RSXObjectView::ApplyEffects(effects);
}

void RSXUnitView::ApplyGrowEffect(float scale)
{
    if (!m_noGrow)
        RSXObjectView::ApplyGrowEffect(scale);
}

float RSXUnitView::GetSpeedFactor() const
{
    return m_state == ObjectState::Moving ? m_movementFactor : RSXObjectView::GetSpeedFactor();
}

Vec2 RSXUnitView::GetVisualOffset() const
{
    return m_player->position();
}

void RSXUnitView::SetVisualOffset(const Vec2& offset)
{
    m_player->setPosition(offset);
}

bool RSXUnitView::InitPositionMarker()
{
    if (!m_player->HasMarker(c_positionMarker))
        return false;
    m_markerConnection = m_player->GetMarkerSignal().Connect([this](const std::string& name, Node* node) {
        if (name == c_positionMarker)
            m_positionMarker = node;
    });
    // A marker made before the connection isn't announced again, so it is fetched here.
    if (const std::vector<Node*> nodes = GetMarkerNodes(c_positionMarker); !m_positionMarker && !nodes.empty())
        m_positionMarker = nodes.front();
    return true;
}

Vec2 RSXUnitView::GetPositionOffset(const GameObject* object, const GameObject* other) const
{
    if (!m_positionMarker)
        return GetTargetOffset(object, other);
    const AffineTransform& place = m_positionMarker->nodeToParent();
    // The marker's place counts from the corner of the player node; taking off the anchor point
    // makes it relative to the unit's spot.
    return Vec2(place.tx, place.ty) + GetVisualOffset() - m_player->anchorInPoints();
}

// Heroes

RSXHeroView* RSXHeroView::Create(const GameUnit& unit)
{
    return MakeView<RSXHeroView>(unit);
}

void RSXHeroView::PauseAnim()
{
    if (m_state == ObjectState::Working)
        ChangeToDefaultAnimation();
    RSXUnitView::PauseAnim();
}

// Sheep

SheepUnitView* SheepUnitView::Create(const GameUnit& unit)
{
    auto* view = CreateIfAnimated<SheepUnitView>(unit);
    if (view)
        view->UpdateState(unit);
    return view;
}

SheepUnitView::SheepUnitView(const GameUnit& unit)
    : RSXUnitView(unit),
      m_unit(unit),
      m_listener(OneByOneListener::create())
{
    // Level 1 gives the base whatever the sheep's own level; without data the base stays 10.
    if (const Lib::Units::Level* level = UnitTable().GetUnitLevel(m_typeId, 1))
        m_baseHitPoints = level->hitPoints();
    m_hitPoints = m_baseHitPoints;

    m_listener->began = [this](Touch* touch, Event*) { return IsTouchInBB(touch, m_player.get()); };
    m_listener->ended = [this](Touch* touch, Event*) {
        // Tested again at the end, so a finger that slid off the sheep doesn't hit it.
        if (IsTouchInBB(touch, m_player.get()))
            TakeHit();
    };
    TouchDispatcher::instance().addWithNode(m_listener, this);
}

void SheepUnitView::UpdateState(const GameObject& object)
{
    // Each update in the Normal state heals one point, up to twice the base: 20 for a base of 10.
    // Create calls this once, so a sheep in that state starts with 11.
    if (m_unit.GetState() == ObjectState::Normal && m_hitPoints < 2 * m_baseHitPoints)
        ++m_hitPoints;
    RSXUnitView::UpdateState(object);
}

void SheepUnitView::TakeHit()
{
    const std::shared_ptr<GameCore::Map> map = gc()->GetHomeMap();
    // Nothing registers the listener again, so without a home map the sheep stays deaf to taps for
    // good.
    if (!map)
        return StopListening();

    if (--m_hitPoints < 1)
    {
        map->ModifyUnit(&m_unit).SetState(ObjectState::Destroyed, 0);
        scheduleOnce([](float) { SoundHelper::GetDension()->PlaySound("sound/units/splash.mp3"); }, 0.5f, "die");
        return StopListening();
    }

    map->ModifyUnit(&m_unit).SetState(ObjectState::Attacking, 0);
    // With a base of 10, the first sound plays above 10 points, the second at 1 or 2, since 2 * 4
    // is below 10 while 3 * 4 is not, and the last from 3 to 10.
    const char* voice = m_hitPoints > m_baseHitPoints       ? "sound/units/beee-.mp3"
                        : m_hitPoints * 4 < m_baseHitPoints ? "sound/units/beee+.mp3"
                                                            : "sound/units/beee.mp3";
    SoundHelper::GetDension()->PlaySoundForce(voice);
}

void SheepUnitView::StopListening()
{
    TouchDispatcher::instance().remove(std::exchange(m_listener, nullptr));
}
