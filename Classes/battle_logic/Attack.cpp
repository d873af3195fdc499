/*
 * Fixes the flight time and both ends of one shot when it is made, and finds its bullet when first
 * asked.
 */
#include "battle_logic/Attack.h"

#include "battle_logic/Actor.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameObject.h"

namespace Battle
{
Attack::Attack(uint32_t id, ActorPtr attacker, float flyTime, engine::Vec2 source, engine::Vec2 target, bool fromCell)
    : m_id(id),
      m_flyTime(flyTime),
      m_source(source),
      m_targetPos(target),
      m_attacker(std::move(attacker)),
      m_fromCell(fromCell)
{
    QX_ASSERT(flyTime >= 0, "wtf");
}

// The place is read once from the target's object, so a target that walks on isn't followed.
Attack::Attack(uint32_t id, ActorPtr attacker, const ActorPtr& target, float flyTime, engine::Vec2 source)
    : Attack(id, std::move(attacker), flyTime, source, target->GetObject()->GetIsoPos(), true)
{
    m_target = target;
}

Attack::Attack(uint32_t id, const ActorPtr& attacker, const ActorPtr& target, float flyTime)
    : Attack(id, attacker, target, flyTime, attacker->GetObject()->GetIsoPos())
{
    // The constructor it goes through has marked the source as a separate cell.
    m_fromCell = false;
}

int32_t Attack::GetBulletId() const
{
    const GameObject* object = m_attacker ? m_attacker->GetObject() : nullptr;
    if (!object)
        return 0;
    // Below zero means not looked up. Without an object the 0 isn't kept, so a later call tries
    // again.
    if (m_bulletId < 0)
        m_bulletId = object->GetType() == GameObject::Type::Unit
                         ? Units().GetPrototypeBulletIfNeeded(object->GetTypeId())
                         : BuildingManager::GetBuildingBulletType(object->GetTypeId());
    return m_bulletId;
}
} // namespace Battle
