/*
 * Carries out a battle's orders on the game objects and tells the event listener what has changed.
 * An aspect reaches its object through the parent actor's ObjectAspect, so that one has to be
 * there before orders show. EffectAspect merges the actor's effects into one look, and EnterState
 * takes from it the variant in which moving, attacking or standing idle is shown. MoveAspect works
 * through a queue of steps, a little with each call of Move.
 */
#include "battle_logic/Aspects.h"

#include "common/utils/Random.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/GameUnit.h"
#include "haxe/hxinternal/IObjectChangeEvents.h"
#include "schemas/buildings_generated.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using Lib::ObjectState;

namespace Battle
{
namespace
{
using Events = IObjectChangeEvents;

/// Lays one effect over the others. Where two ask for the same thing the later one wins, after a report.
void Merge(ViewEffects& merged, const ViewEffects& effect)
{
    constexpr std::pair<int32_t ViewEffects::*, const char*> variants[] = {
        {&ViewEffects::bulletEffectId, "bullet"},     {&ViewEffects::attackEffectId, "attack"},
        {&ViewEffects::movementEffectId, "movement"}, {&ViewEffects::idleEffectId, "idle"},
        {&ViewEffects::deathEffectId, "death"},       {&ViewEffects::skin, "skin"}};
    for (const auto& [variant, name] : variants)
    {
        if (effect.*variant <= 0)
            continue;
        QX_ASSERT(merged.*variant == 0, "Second %s effect", name);
        merged.*variant = effect.*variant;
    }
    // Scales add up their distance from 1, so 1.5 and 1.2 make 1.7, while animation speeds
    // multiply.
    merged.scale += effect.scale - 1;
    merged.movementAnimationSpeed *= effect.movementAnimationSpeed;
    if (std::abs(effect.deathDelay) <= 0.001f)
        return;
    QX_ASSERT(merged.deathDelay == 0.0f, "Second deathDelay effect");
    // A positive delay is taken as it is. A negative one gives a random share of its size, drawn
    // anew at each merge: -2 with a draw of 5 becomes 1 second.
    merged.deathDelay = effect.deathDelay * (effect.deathDelay > 0 ? 1 : -0.1f * float(RandRange(0, 11)));
}

/// The sum of the tints, lifted or lowered until its strongest channel is full. None gives white.
engine::Color3B Tint(int red, int green, int blue)
{
    const int most = std::max({red, green, blue});
    // Sums of 510, 255 and 0 are scaled down to 255, 127 and 0; sums of 100, 50 and 0 are lifted
    // by 155 to 255, 205 and 155.
    const auto channel = [most](int sum) { return uint8_t(most > 255 ? sum * 255 / most : sum + 255 - most); };
    return {channel(red), channel(green), channel(blue)};
}
} // namespace

GameObject* Actor::GetObject() const
{
    const ObjectAspect* aspect = GetComponent<ObjectAspect>();
    return aspect ? aspect->GetObject().get() : nullptr;
}

void AspectBase::EnterState(GameObject& object, ObjectState state, int32_t ViewEffects::*variant) const
{
    const EffectAspect* effects = GetParent()->GetComponent<EffectAspect>();
    // Without an EffectAspect variant 0 is shown. Listeners hear of the state once it is set.
    object.SetState(state, effects ? effects->GetViewEffects().*variant : 0);
    Report(&Events::ObjectStateChanged, object);
}

GameUnit* ObjectAspect::GetUnit() const
{
    return dynamic_cast<GameUnit*>(m_object.get());
}

GameBuilding* ObjectAspect::GetBuilding() const
{
    return dynamic_cast<GameBuilding*>(m_object.get());
}

void TargetAspect::SetParent(Actor* parent)
{
    // The base must know the parent first, because both setters reach the object through it. The
    // maximum goes before the health that fills it.
    AspectBase::SetParent(parent);
    SetMaxHealth(m_maxHealth);
    SetHealth(m_maxHealth);
}

void TargetAspect::SetMaxHealth(float health)
{
    m_maxHealth = health;
    if (GameObject* object = Object())
        object->SetMaxHealth(health);
}

void TargetAspect::SetHealth(float health)
{
    if (GameObject* object = Object())
        object->SetHealth(health);
}

bool TargetAspect::IsDead() const
{
    return Object() && Object()->GetHealth() <= 0;
}

void SkillAspect::SetInverval(int skillId, float interval)
{
    m_skillId = skillId;
    m_interval = interval;
    if (const GameObject* object = Object())
        Report(&Events::ObjectSkillCounter, *object, interval, -1, false);
}

void SkillAspect::SetProgress(int skillId, int percent)
{
    const GameObject* object = Object();
    if (!object)
        return;
    m_skillId = skillId;
    m_interval = 1000; // so long that the counter doesn't move by itself
    // The last argument tells that the percentage has fallen, as from 80 to 10, so the old value
    // is replaced only afterwards.
    Report(&Events::ObjectSkillCounter, *object, m_interval, percent, percent < m_progress);
    m_progress = percent;
}

void SkillAspect::CastSkill(int skillId, int variant)
{
    GameObject* object = Object();
    if (!object)
        return;
    if (HeroSkillTable().IsAnimated(skillId))
    {
        object->SetState(ObjectState::Working, variant);
        Report(&Events::ObjectStateChanged, *object);
    }
    // Only the skill that the counter shows is reported, and only while it runs by time: a told
    // percentage lifts m_progress above -1.
    if (m_progress < 0 && m_skillId > 0 && m_skillId == skillId)
        Report(&Events::ObjectSkillCounter, *object, m_interval, m_progress, true);
}

// A unit takes only effects of class Other. A building refuses those meant for units and must have
// the class that is named.
bool CheckEffectTarget(const GameObject& object, const ViewEffects& effect)
{
    const bool anyClass = effect.targetClass == Lib::Buildings::Class::Other;
    if (object.GetType() == GameObject::Type::Unit)
        return anyClass;
    return !effect.targetsUnits &&
           (anyClass || GameBuildingHelpers::BuildingTypeHasClass(object.GetTypeId(), effect.targetClass));
}

void EffectAspect::AddEffect(int key, int effectId)
{
    const auto* table = Lib::Loc::Get<Lib::BattleEffectLib>();
    const GameObject* object = Object();
    if (!table->HasEffect(effectId) || !object || !CheckEffectTarget(*object, table->GetEffect(effectId)))
        return;
    m_effects[key] = effectId;
    EffectsChanged();
    Report(&Events::ObjectEffectsStarted, *object, key, effectId);
}

void EffectAspect::RemoveEffect(int key)
{
    // An unknown key, perhaps because AddEffect turned its effect down, ends here without a
    // report.
    if (!m_effects.erase(key))
        return;
    EffectsChanged();
    if (const GameObject* object = Object())
        Report(&Events::ObjectEffectsEnded, *object, key);
}

void EffectAspect::SetAttackSpeedFactor(float factor)
{
    // The factor is stored nowhere but in the merged look; EffectsChanged carries it over.
    m_viewEffects.attackSpeedFactor = factor;
    EffectsChanged();
}

void EffectAspect::SetMovementSpeedFactor(float factor)
{
    m_viewEffects.movementSpeedFactor = factor;
    EffectsChanged();
}

void EffectAspect::SetAttackViewId(int id)
{
    if (std::exchange(m_attackViewId, id) != id)
        EffectsChanged();
}

void EffectAspect::EffectsChanged()
{
    // Starts afresh, so that a removed effect leaves no trace. Only the speed factors and the
    // attack view are kept.
    m_viewEffects = {.attackSpeedFactor = m_viewEffects.attackSpeedFactor,
                     .movementSpeedFactor = m_viewEffects.movementSpeedFactor,
                     .bulletEffectId = m_attackViewId,
                     .attackEffectId = m_attackViewId};
    const GameObject* object = Object();
    if (!object)
        return;
    int red = 0, green = 0, blue = 0;
    // The map goes by key, so where two effects clash the higher key wins, not the one added last.
    for (const auto& [key, id] : m_effects)
    {
        const ViewEffects& effect = BattleEffectTable().GetEffect(id);
        Merge(m_viewEffects, effect);
        red += effect.color.r;
        green += effect.color.g;
        blue += effect.color.b;
    }
    m_viewEffects.color = Tint(red, green, blue);
    Report(&Events::ObjectEffectsChanged, *object, m_viewEffects);
}

void MoveAspect::AddMove(float duration, Vec2 target)
{
    m_moves.push_back({duration, target});
}

void MoveAspect::MoveDurationChanged(float duration)
{
    if (m_moves.empty())
        return;
    QueuedMove& move = m_moves.back();
    move.duration = duration;
    if (duration <= 0 || move.elapsed >= duration)
        return;
    const float done = move.elapsed / duration;
    // Solves place = from + (target - from) * done for from, so the next Move finds the unit where
    // it stands. At 3 on the way to 4, with 0.5 of 1 second gone, from becomes 2.
    move.from = (Object()->GetIsoPos() - move.target * done) / (1 - done);
}

void MoveAspect::Move(float dt)
{
    if (m_moves.empty())
        return;
    GameObject& unit = *Object();
    const Vec2 previous = unit.GetIsoPos();
    Vec2 start = previous;
    // A step of 1 second with 1.1 gone hands 0.1 to the next one, so no time is lost between
    // steps. It is copied because it gets popped.
    if (const QueuedMove over = m_moves.front(); over.elapsed >= over.duration)
    {
        m_moves.pop_front();
        if (m_moves.empty())
        {
            unit.SetIsoPos(over.target);
            EnterState(unit, ObjectState::Normal, &ViewEffects::idleEffectId);
            return Report(&Events::ObjectPositionChanged, unit, previous);
        }
        m_moves.front().elapsed = over.elapsed - over.duration;
        start = over.target; // it has got there since the last frame
    }

    // The step is done with before anybody hears of it: a listener may stop the unit.
    QueuedMove& move = m_moves.front();
    const bool starts = !std::exchange(move.started, true);
    if (starts)
        move.from = start;
    const float done = move.duration > 0 ? std::min(move.elapsed / move.duration, 1.0f) : 1;
    const Vec2 way = move.target - move.from;
    const Vec2 place = move.from + way * done;
    // Time is added after the place was worked out, so a first step begins exactly at its start.
    // From here on move must not be touched: Stop would clear the queue it lies in.
    move.elapsed += dt;
    if (starts)
    {
        unit.SetDirection(way.normalized());
        EnterState(unit, ObjectState::Moving, &ViewEffects::movementEffectId);
    }
    unit.SetIsoPos(place);
    Report(&Events::ObjectPositionChanged, unit, previous);
}

void MoveAspect::Stop(bool setIdle)
{
    m_moves.clear();
    // Only a moving unit is put to idle; one that attacks keeps its state.
    if (GameObject& unit = *Object(); setIdle && unit.GetState() == ObjectState::Moving)
        EnterState(unit, ObjectState::Normal, &ViewEffects::idleEffectId);
}

void AttackAspect::Setup(Vec2 target)
{
    m_targetPos = target;
    GameObject* object = Object();
    if (!object)
        return;
    m_startPos = object->GetIsoPos();
    object->SetDirection((m_targetPos - m_startPos).normalized());
    EnterState(*object, ObjectState::Attacking, &ViewEffects::attackEffectId);
}

void AttackAspect::Stop()
{
    if (GameObject* object = Object(); object && object->GetState() == ObjectState::Attacking)
        EnterState(*object, ObjectState::Normal, &ViewEffects::idleEffectId);
}
} // namespace Battle
