#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <memory>

namespace Battle
{
class Actor;

/// One shot or blow. Its id is that of the attacker; places are in cells, times in seconds.
class Attack
{
public:
    using ActorPtr = std::shared_ptr<Actor>;

    /// An attack on a place.
    Attack(uint32_t id, ActorPtr attacker, float flyTime, engine::Vec2 source, engine::Vec2 target, bool fromCell);
    // Attacks on an actor, from a place or from where the attacker stands. The actors must have their objects.
    Attack(uint32_t id, ActorPtr attacker, const ActorPtr& target, float flyTime, engine::Vec2 source);
    Attack(uint32_t id, const ActorPtr& attacker, const ActorPtr& target, float flyTime);

    uint32_t GetId() const { return m_id; }
    float GetDuration() const { return m_flyTime; }
    float GetElapsed() const { return m_elapsed; }
    void Update(float dt) { m_elapsed += dt; }

    const engine::Vec2& GetSourceIsoPos() const { return m_source; }
    const engine::Vec2& GetTargetIsoPos() const { return m_targetPos; }
    ActorPtr GetAttacker() const { return m_attacker; }
    /// Null for a shot at a place.
    ActorPtr GetTarget() const { return m_target; }
    /// Whether it starts somewhere else than at the attacker.
    bool IsFromCellAttack() const { return m_fromCell; }

    /// What flies; 0 for nothing.
    int32_t GetBulletId() const;

private:
    uint32_t m_id;
    float m_flyTime;
    float m_elapsed = 0;
    engine::Vec2 m_source;
    engine::Vec2 m_targetPos;
    ActorPtr m_attacker;
    ActorPtr m_target;
    bool m_fromCell;
    mutable int32_t m_bulletId = -1; // not looked up yet
};
} // namespace Battle
