#pragma once

#include "engine/base/Geometry.h"

class GameObject;
struct ViewEffects;

namespace Battle
{
/// Hears what the aspects of actors have done to their objects.
class IObjectChangeEvents
{
public:
    virtual ~IObjectChangeEvents() = default;

    virtual void ObjectPositionChanged(const GameObject& object, const engine::Vec2& previous) = 0;
    virtual void ObjectStateChanged(const GameObject& object) = 0;
    virtual void ObjectEffectsChanged(const GameObject& object, const ViewEffects& effects) = 0;
    virtual void ObjectEffectsStarted(const GameObject& object, int key, int effectId) = 0;
    virtual void ObjectEffectsEnded(const GameObject& object, int key) = 0;
    virtual void ObjectSkillCounter(const GameObject& object, float interval, int counter, bool restarted) = 0;
};
} // namespace Battle
