#pragma once

#include "battle_logic/Actor.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"

#include <deque>
#include <map>

class GameBuilding;
class GameUnit;

namespace Lib
{
enum class ObjectState : uint8_t; // schemas/objects_generated.h
}

// What an actor can be and do. An aspect changes the actor's game object and reports that; without an object it does
// nothing. Times are in seconds, places in cells.

namespace Battle
{
class IObjectChangeEvents;

class AspectBase : public ce::Component<Actor>
{
public:
    /// Null: nothing is reported.
    explicit AspectBase(IObjectChangeEvents* events) : m_events(events) {}

protected:
    GameObject* Object() const { return GetParent()->GetObject(); }
    /// Puts the object into a state, in the variant that the actor's effects give to it.
    void EnterState(GameObject& object, Lib::ObjectState state, int32_t ViewEffects::*variant) const;

    template <class... Params, class... Args>
    void Report(void (IObjectChangeEvents::*event)(Params...), const Args&... args) const
    {
        if (m_events)
            (m_events->*event)(args...);
    }

private:
    IObjectChangeEvents* m_events;
};

class ObjectAspect final : public AspectBase
{
public:
    ObjectAspect(std::shared_ptr<GameObject> object, IObjectChangeEvents* events)
        : AspectBase(events),
          m_object(std::move(object))
    {
    }

    const std::shared_ptr<GameObject>& GetObject() const { return m_object; }
    // Null when it is of the other kind.
    GameUnit* GetUnit() const;
    GameBuilding* GetBuilding() const;

private:
    std::shared_ptr<GameObject> m_object;
};

/// The health, which is full when the aspect is added. It reports nothing.
class TargetAspect final : public AspectBase
{
public:
    TargetAspect(float maxHealth, IObjectChangeEvents* events) : AspectBase(events), m_maxHealth(maxHealth) {}

    void SetParent(Actor* parent) override;
    void SetMaxHealth(float health);
    void SetHealth(float health);
    bool IsDead() const;

private:
    float m_maxHealth;
};

/// The counter of a skill, which shows either the time to its next cast or a percentage.
class SkillAspect final : public AspectBase
{
public:
    using AspectBase::AspectBase;

    void SetInverval(int skillId, float interval);
    void SetProgress(int skillId, int percent);
    void CastSkill(int skillId, int variant);

private:
    int m_skillId = 0;
    int m_progress = -1; // none was told yet
    float m_interval = 0;
};

/// Whether an effect can lie on that kind of object.
bool CheckEffectTarget(const GameObject& object, const ViewEffects& effect);

/// The effects that lie on the actor, merged into one look.
class EffectAspect final : public AspectBase
{
public:
    using AspectBase::AspectBase;

    void AddEffect(int key, int effectId);
    void RemoveEffect(int key);
    void SetAttackSpeedFactor(float factor);
    void SetMovementSpeedFactor(float factor);
    /// Sets how the actor's attacks and bullets look without effects.
    void SetAttackViewId(int id);

    const ViewEffects& GetViewEffects() const { return m_viewEffects; }
    int GetBulletEffectId() const { return m_viewEffects.bulletEffectId; }
    int GetDeathEffectId() const { return m_viewEffects.deathEffectId; }
    float GetDeathDelay() const { return m_viewEffects.deathDelay; }

private:
    void EffectsChanged();

    ViewEffects m_viewEffects;
    std::map<int, int> m_effects; // ids by key
    int m_attackViewId = 0;
};

/// The steps that a unit still has to take.
class MoveAspect final : public AspectBase
{
public:
    using AspectBase::AspectBase;

    void AddMove(float duration, engine::Vec2 target);
    /// Changes how long the last step takes. The unit goes on from where it is.
    void MoveDurationChanged(float duration);
    void Move(float dt);
    void Stop(bool setIdle);

private:
    struct QueuedMove
    {
        float duration;
        engine::Vec2 target;
        engine::Vec2 from; // once it has started
        float elapsed = 0;
        bool started = false;
    };

    std::deque<QueuedMove> m_moves;
};

/// What the actor aims at.
class AttackAspect final : public AspectBase
{
public:
    using AspectBase::AspectBase;

    /// Turns the actor towards the target and shows it attacking.
    void Setup(engine::Vec2 target);
    /// Lets an actor that is shown attacking stand idle.
    void Stop();

    void SetRange(float range) { m_range = range; }
    float GetRange() const { return m_range; }
    const engine::Vec2& GetStartPos() const { return m_startPos; }
    const engine::Vec2& GetTargetPos() const { return m_targetPos; }

private:
    engine::Vec2 m_startPos;
    engine::Vec2 m_targetPos;
    float m_range = 1;
};
} // namespace Battle
