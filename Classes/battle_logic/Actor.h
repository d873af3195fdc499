#pragma once

#include "component/Entity.h"

class GameObject;

namespace Battle
{
class AttackAspect;
class EffectAspect;
class MoveAspect;
class ObjectAspect;
class SkillAspect;
class TargetAspect;

/// A building or unit of a battle. It gets each aspect with the first event that needs it.
class Actor final
    : public ce::Entity<Actor, ObjectAspect, SkillAspect, EffectAspect, TargetAspect, MoveAspect, AttackAspect>
{
public:
    /// Null until the simulation has created it.
    GameObject* GetObject() const;
};
} // namespace Battle
