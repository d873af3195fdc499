#pragma once

#include "battle_logic/Attack.h"
#include "haxe/hxinternal/BattleCallbackHandler.h"
#include "haxe/hxinternal/IObjectChangeEvents.h"

#include <memory>
#include <unordered_map>
#include <vector>

class IGameObjectIterator;

namespace Battle
{
class Actor;
class EventsController;
struct Signals;
} // namespace Battle

/// What can be seen of a battle, rebuilt from the simulation's events: an actor for each building and unit, the shots
/// in the air, the stars. It tells what happens through the battle's events.
class BattlePlayback final : public BattleCallbackHandler, private Battle::IObjectChangeEvents
{
public:
    /// Events about objects with this id or a higher one are refused.
    static constexpr int c_objectIdLimit = 1 << 17;

    BattlePlayback();
    ~BattlePlayback() override;

    Battle::EventsController& GetPlaybackEvents() { return *m_events; }
    /// An iterator over all objects, set to the first.
    IGameObjectIterator& GetObjectIterator();
    int GetStars() const { return m_stars; }

    void MoveObjects(float dt);

    void OnBattleInfoReady();
    /// Tells that the fight is over, and has all units stop walking.
    void OnBattleFinished();
    void OnBattleCompleted();

    bool OnCbBuildingCreated(int id, int typeId, int level, int health, bool unused, bool underConstruction) override;
    bool OnCbBuildingSpawned(int id, int x, int y) override;
    bool OnCbBuildingActivated(int id, int range, int attackViewId) override;
    bool OnCbBuildingFillChanged(int id, float fill) override;
    bool OnCbUnitCreated(int id, int typeId, int health) override;
    bool OnCbUnitSpawned(int id, int x, int y) override;
    bool OnCbUnitReplaced(int id, int replacedId, bool hideReplaced) override;
    bool OnCbBoostHp(int id, int maxHealth, int health) override;
    bool OnCbActorHpChanged(int id, int health) override;
    bool OnCbActorState(int id, int stateId) override;
    bool OnCbChangeVisible(int id, bool visible) override;
    bool OnCbStick(int id, int otherId) override;
    bool OnCbUnstick(int id) override;

    bool OnCbUnitMove(int id, int duration, int x, int y) override;
    bool OnCbMoveDurationChanged(int id, float duration) override;
    bool OnCbActionDelay(int id, int unused) override;
    bool OnCbStun(int id, bool stunned) override;

    bool OnCbNewUnitTarget(int id, int targetId) override;
    bool OnCbStartAttack(int id, int x, int y) override;
    bool OnCbFireCell(int id, int flight, int x, int y, int attackId) override;
    bool OnCbFireCellFrom(int id, int fromX, int fromY, int flight, int x, int y, int attackId) override;
    bool OnCbFireTarget(int id, int flight, int targetId, int attackId) override;
    bool OnCbFireTargetFrom(int id, int fromX, int fromY, int flight, int targetId, int attackId) override;
    bool OnCbBulletLanded(int attackId) override;

    bool OnCbSkillStarted(int skillId, int skillType, int id, bool enabled, float intervalSeconds) override;
    bool OnCbSkillApplied(int skillId, int skillType, int id) override;
    bool OnCbSkillProgress(int skillId, int skillType, int id, int percent) override;
    bool OnCbEffectApplied(int key, int effectId, int id) override;
    bool OnCbEffectRemoved(int key, int id) override;
    bool OnCbAttackSpeedFactor(int id, float factor) override;
    bool OnCbMovementSpeedFactor(int id, float factor) override;

    bool OnCbSpellStarted(int castId, int typeId, int x, int y) override;
    bool OnCbLoot(int id, int resource, int amount) override;
    bool OnCbStar() override;

private:
    using ActorPtr = std::shared_ptr<Battle::Actor>;
    class Iterator;

    void ObjectPositionChanged(const GameObject& object, const engine::Vec2& previous) override;
    void ObjectStateChanged(const GameObject& object) override;
    void ObjectEffectsChanged(const GameObject& object, const ViewEffects& effects) override;
    void ObjectEffectsStarted(const GameObject& object, int key, int effectId) override;
    void ObjectEffectsEnded(const GameObject& object, int key) override;
    void ObjectSkillCounter(const GameObject& object, float interval, int counter, bool restarted) override;

    Battle::Signals& Fire();
    Battle::IObjectChangeEvents* Changes() { return this; }

    /// The actor with this id, made when the id is new. Null for an id that is refused.
    ActorPtr GetObjectInfoAt(int id);
    // Find the object or an aspect of the actor with this id. Null when it has none of that class.
    template <class Object = GameObject>
    Object* FindObject(int id);
    template <class Aspect>
    Aspect* FindAspect(int id);
    /// Calls an aspect of the actor, which gets it if it has none.
    template <class Aspect, class... Args>
    void Demand(int id, void (Aspect::*operation)(Args...), std::type_identity_t<Args>... args);

    void Create(int id, std::shared_ptr<GameObject> object, int health);
    void Launch(int attackId, Battle::Attack attack);
    /// Calls a step after so many seconds, at once for 0. A call that is waiting already stays as it is.
    void Later(const char* what, int id, float delay, void (BattlePlayback::*step)(int));
    void OnActorDied(int id);
    void RemoveActor(int id);

    std::vector<ActorPtr> m_actors; // by id, with gaps
    std::unique_ptr<Battle::EventsController> m_events;
    std::unique_ptr<Iterator> m_iterator;
    std::unordered_map<int32_t, Battle::Attack> m_attacks; // in the air
    int m_stars = 0;
};
