/*
 * Turns the events of a simulation into game objects, their aspects and the signals that the game
 * listens to. An OnCb operation finds the actor by its id, changes its object or aspects, and in
 * many cases fires a signal; it answers true even when the id leads nowhere. Objects must be
 * created before they are spawned, and events for an id without an object are mostly dropped.
 * Between events, MoveObjects advances the units, and the aspects report back through the methods
 * at the end, which pass the news on as signals. Attacks in flight are kept by their id until they
 * land, and deaths run in steps that the scheduler may delay.
 */
#include "haxe/hxinternal/BattlePlayback.h"

#include "battle_logic/Aspects.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/GameUnit.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "haxe/hxinternal/EventsController.h"
#include "schemas/units_generated.h"

using namespace Battle;
using engine::Vec2;
using Lib::ObjectState;

namespace
{
/// Health comes in thousandths, times in milliseconds.
float FromThousandths(float value)
{
    // For example, a health of 1500 becomes 1.5, and a flight of 250 milliseconds becomes 0.25
    // seconds.
    return value / 1000.0f;
}

Vec2 Cell(int x, int y)
{
    return {float(x), float(y)};
}

bool IsSkill(int skillId, int skillType)
{
    // A zero skill id is reported; negative ids, and types below 1, are turned down silently.
    return QX_ASSERT(skillId != 0, "skillId = 0 skillType(%d)", skillType) && skillId > 0 && skillType > 0;
}

void StopMoving(const Actor& actor, bool setIdle)
{
    if (MoveAspect* move = actor.GetComponent<MoveAspect>())
        move->Stop(setIdle);
}

/// For how many seconds the dead lie there.
float RemoveDelay(const GameObject& object)
{
    // Anything but a unit gets no delay, so OnActorDied removes it within the same call.
    if (object.GetType() != GameObject::Type::Unit)
        return 0;
    const int prototype = Units().GetPrototypeIdIfNeeded(object.GetTypeId());
    const Lib::Units::Type* type = UnitTable().GetUnitType(prototype);
    // A type that is unknown or has no visual counts as having no delay.
    return type && type->visual() ? type->visual()->removeDelay() : 0;
}
} // namespace

class BattlePlayback::Iterator final : public IGameObjectIterator
{
public:
    // Keeps a reference to the list and an index into it, so the iterator stays usable when the
    // list grows and also reaches actors added later.
    explicit Iterator(const std::vector<ActorPtr>& actors) : m_actors(actors) {}

    void Reset() override { m_current = 0; }

    GameObject* GetElement() const override
    {
        // Null for a gap in the ids, for an actor without an object, and past the end. A null
        // therefore doesn't mean that the walk is over; only Next tells that.
        return m_current < m_actors.size() && m_actors[m_current] ? m_actors[m_current]->GetObject() : nullptr;
    }

    // With three actors it answers true, true, false, and the index then stays at 3. The first
    // check keeps further calls from counting on.
    bool Next() override { return m_current < m_actors.size() && ++m_current < m_actors.size(); }

private:
    const std::vector<ActorPtr>& m_actors;
    size_t m_current = 0;
};

BattlePlayback::BattlePlayback()
    : m_events(std::make_unique<EventsController>()),
      m_iterator(std::make_unique<Iterator>(m_actors))
{
}

BattlePlayback::~BattlePlayback()
{
    // Steps scheduled by Later hold a bare pointer to this object and must not run after it is
    // gone.
    engine::Scheduler::instance().unscheduleAll(this);
}

Signals& BattlePlayback::Fire()
{
    return m_events->Fire();
}

IGameObjectIterator& BattlePlayback::GetObjectIterator()
{
    // There is one iterator for all callers, so asking for it again restarts a walk that is still
    // under way.
    m_iterator->Reset();
    return *m_iterator;
}

// Finds the actor for an id and makes an empty one on first use, so the result is null only for an
// id out of range. An actor may still have no object, which callers have to check.
BattlePlayback::ActorPtr BattlePlayback::GetObjectInfoAt(int id)
{
    if (id < 0 || id >= c_objectIdLimit)
    {
        LoggerDoLog(ILogger::Error, "BattlePlayback", "Bad object id %d", id);
        return nullptr;
    }
    // Ids are indexes: id 5 in an empty list makes it six long, with null at the other five
    // places. Growing moves the elements, so the reference below is taken only afterwards.
    if (size_t(id) >= m_actors.size())
        m_actors.resize(size_t(id) + 1);
    ActorPtr& actor = m_actors[size_t(id)];
    if (!actor)
        actor = std::make_shared<Actor>();
    return actor;
}

template <class Object>
Object* BattlePlayback::FindObject(int id)
{
    const ActorPtr actor = GetObjectInfoAt(id);
    // An object of another class gives null just as a missing one does, so a unit event that names
    // a building is ignored.
    return actor ? dynamic_cast<Object*>(actor->GetObject()) : nullptr;
}

template <class Aspect>
Aspect* BattlePlayback::FindAspect(int id)
{
    const ActorPtr actor = GetObjectInfoAt(id);
    return actor ? actor->GetComponent<Aspect>() : nullptr;
}

// Calls an operation of an aspect and adds the aspect first if the actor lacks it. FindAspect is
// for the cases where a missing aspect means that there is nothing to do. The type_identity_t
// makes the compiler take Args from the operation alone, so the given values convert to its
// parameter types.
template <class Aspect, class... Args>
void BattlePlayback::Demand(int id, void (Aspect::*operation)(Args...), std::type_identity_t<Args>... args)
{
    const ActorPtr actor = GetObjectInfoAt(id);
    if (!actor)
        return;
    if (!actor->GetComponent<Aspect>())
        actor->AddComponent(ce::make_component<Aspect>(Changes()));
    (actor->GetComponent<Aspect>()->*operation)(args...);
}

void BattlePlayback::MoveObjects(float dt)
{
    // The list must not grow during this loop: a lookup of a new, higher id from within Move would
    // invalidate it.
    for (const ActorPtr& actor : m_actors)
        if (MoveAspect* move = actor ? actor->GetComponent<MoveAspect>() : nullptr)
            move->Move(dt);
}

void BattlePlayback::OnBattleInfoReady()
{
    Fire().battleInfoReady.Call();
}

void BattlePlayback::OnBattleFinished()
{
    // Listeners hear of the end before the objects are stopped. Deaths that are already scheduled
    // still run their course.
    Fire().battleFinished.Call();
    for (const ActorPtr& actor : m_actors)
    {
        if (!actor)
            continue;
        StopMoving(*actor, true);
        if (auto* attack = actor->GetComponent<AttackAspect>())
            attack->Stop();
    }
}

void BattlePlayback::OnBattleCompleted()
{
    Fire().battleCompleted.Call();
}

// Objects come.

void BattlePlayback::Create(int id, std::shared_ptr<GameObject> object, int health)
{
    const ActorPtr actor = GetObjectInfoAt(id);
    if (!actor || !QX_ASSERT(!actor->GetObject(), "Battle object %d is created twice", id)) // views hold the first
        return;
    object->SetServerId(id);
    // The aspect takes over the pointer, so the server id has to be set before this line.
    actor->AddComponent(ce::make_component<ObjectAspect>(std::move(object), Changes()));
    // OnCbActorHpChanged uses the TargetAspect without a check, so whatever gets an object must
    // get this aspect too.
    actor->AddComponent(ce::make_component<TargetAspect>(FromThousandths(health), Changes()));
}

bool BattlePlayback::OnCbBuildingCreated(int id, int typeId, int level, int health, bool, bool underConstruction)
{
    const std::shared_ptr<GameBuilding> building = GameBuildingsFactoryBattle::CreateBuildingPtr(typeId);
    // Without a building, the later events for this id find no object and are dropped.
    if (!building)
        return true;
    BuildingInfo info;
    info.SetId(id);
    info.SetLevel(level);
    info.SetTypeId(typeId);
    info.SetCompleted(!underConstruction);
    // Set even for a building under construction; the completed flag and the Appearing state tell
    // the difference.
    building->SetIsBuilt(true);
    building->SetBuildingInfo(info);
    building->SetState(underConstruction ? ObjectState::Appearing : ObjectState::Normal, 0);
    Create(id, building, health);
    return true;
}

bool BattlePlayback::OnCbBuildingSpawned(int id, int x, int y)
{
    if (auto* building = FindObject<GameBuilding>(id))
    {
        // Both places are written before the signal, so that listeners find the building where it
        // stands. Creation alone fires no objectAdded.
        building->GetBuildingInfo().SetPos(Cell(x, y));
        building->SetIsoPos(Cell(x, y));
        Fire().objectAdded.Call(*building);
    }
    return true;
}

bool BattlePlayback::OnCbBuildingActivated(int id, int range, int attackViewId)
{
    // Without a view id, none is set, but the range below is set in either case.
    if (attackViewId > 0)
        Demand(id, &EffectAspect::SetAttackViewId, attackViewId);
    Demand(id, &AttackAspect::SetRange, float(range));
    return true;
}

bool BattlePlayback::OnCbUnitCreated(int id, int typeId, int health)
{
    Create(id, std::make_shared<GameUnit>(typeId, 1), health);
    return true;
}

bool BattlePlayback::OnCbUnitSpawned(int id, int x, int y)
{
    if (auto* unit = FindObject<GameUnit>(id))
    {
        // State and place are set first, since listeners of objectAdded get the unit as it is now.
        unit->SetState(ObjectState::Appearing, 0);
        unit->SetIsoPos(Cell(x, y));
        Fire().objectAdded.Call(*unit);
    }
    return true;
}

bool BattlePlayback::OnCbUnitReplaced(int id, int replacedId, bool hideReplaced)
{
    const auto* replaced = FindObject<GameUnit>(replacedId);
    if (auto* unit = replaced ? FindObject<GameUnit>(id) : nullptr)
    {
        // The new unit takes over the old one's place and direction before listeners see it. They
        // get objectReplaced here instead of objectAdded, and the old unit keeps its actor.
        unit->SetIsoPos(replaced->GetIsoPos());
        unit->SetDirection(replaced->GetDirection());
        unit->SetState(ObjectState::Appearing, 0);
        Fire().objectReplaced.Call(*unit, *replaced, hideReplaced);
    }
    return true;
}

// They are hurt, and die.

bool BattlePlayback::OnCbBoostHp(int id, int maxHealth, int health)
{
    if (auto* target = FindAspect<TargetAspect>(id))
    {
        // Sets both values without firing objectHpChanged, so a boost doesn't pass for damage or
        // healing.
        target->SetMaxHealth(FromThousandths(maxHealth));
        target->SetHealth(FromThousandths(health));
    }
    return true;
}

bool BattlePlayback::OnCbActorHpChanged(int id, int health)
{
    const ActorPtr actor = GetObjectInfoAt(id);
    GameObject* object = actor ? actor->GetObject() : nullptr;
    if (!object)
        return true;
    const float before = object->GetHealth();
    object->SetHealth(FromThousandths(health));
    // Unchanged health counts as not lost: from 5 to 5 sends true, from 5 to 3.2 sends false.
    Fire().objectHpChanged.Call(*object, before <= object->GetHealth());
    if (!actor->GetComponent<TargetAspect>()->IsDead())
        return true;

    // Without this aspect, MoveObjects passes over the dying unit.
    actor->EraseComponent<MoveAspect>();
    const auto* effects = actor->GetComponent<EffectAspect>();
    const float delay = effects ? effects->GetDeathDelay() : 0;
    // First step of dying. A delay of up to 0.001 seconds counts as none, so OnActorDied then runs
    // before this call returns; 0.5 goes to the scheduler.
    Later("ActorDelayedDeath", id, delay > 0.001f ? delay : 0, &BattlePlayback::OnActorDied);
    return true;
}

// Second step of dying: shows the object as destroyed, then leaves it lying for its RemoveDelay.
// The object must exist, which holds because OnCbActorHpChanged starts this only for an actor that
// has one, and objects aren't taken out of their actors here.
void BattlePlayback::OnActorDied(int id)
{
    GameObject& object = *FindObject(id);
    const auto* effects = FindAspect<EffectAspect>(id);
    object.SetState(ObjectState::Destroyed, effects ? effects->GetDeathEffectId() : 0);
    Fire().objectStateChanged.Call(object);
    Later("ActorDelayedRemove", id, RemoveDelay(object), &BattlePlayback::RemoveActor);
}

void BattlePlayback::RemoveActor(int id)
{
    // Last step of dying. Only the signal is fired; the actor stays in the list, so the iterator
    // still gives dead objects and their ids remain taken.
    Fire().objectDied.Call(*FindObject(id));
}

// Runs a step of dying for an id, at once when there is no delay.
void BattlePlayback::Later(const char* what, int id, float delay, void (BattlePlayback::*step)(int))
{
    if (delay <= 0)
        return (this->*step)(id);
    // The key joins step and id, as in ActorDelayedDeath7. While that is scheduled, a further
    // request is ignored, so more hits on a dying object don't restart its delay.
    if (const std::string key = what + std::to_string(id); !engine::Scheduler::instance().isScheduled(key, this))
        ScheduleOnce([=, this](float) { (this->*step)(id); }, this, delay, key);
}

// They change.

bool BattlePlayback::OnCbBuildingFillChanged(int id, float fill)
{
    if (const auto* building = FindObject<GameBuilding>(id))
        Fire().buildingFillChanged.Call(*building, fill);
    return true;
}

bool BattlePlayback::OnCbActorState(int id, int stateId)
{
    if (GameObject* object = stateId >= 0 ? FindObject(id) : nullptr)
    {
        // Keeps the object's state and changes only the id that goes with it. Negative ids are
        // ignored.
        object->SetState(object->GetState(), stateId);
        Fire().objectStateChanged.Call(*object);
    }
    return true;
}

bool BattlePlayback::OnCbChangeVisible(int id, bool visible)
{
    if (const GameObject* object = FindObject(id))
        Fire().objectVisibilityChanged.Call(*object, visible);
    return true;
}

bool BattlePlayback::OnCbStick(int id, int otherId)
{
    if (const GameObject* object = FindObject(id), *other = FindObject(otherId); object && other)
        Fire().stick.Call(*object, *other);
    return true;
}

bool BattlePlayback::OnCbUnstick(int id)
{
    if (const GameObject* object = FindObject(id))
        Fire().unstick.Call(*object);
    return true;
}

// They move.

bool BattlePlayback::OnCbUnitMove(int id, int duration, int x, int y)
{
    // Adding a half aims at the middle of the cell: cell (3, 4) gives (3.5, 4.5). Spawning uses
    // the cell's own coordinates without this shift.
    if (FindObject<GameUnit>(id))
        Demand(id, &MoveAspect::AddMove, FromThousandths(duration), Cell(x, y) + Vec2(0.5f, 0.5f));
    return true;
}

bool BattlePlayback::OnCbMoveDurationChanged(int id, float duration)
{
    // Applies only to a unit that has been given a move before; otherwise there is no duration to
    // change.
    if (auto* move = FindAspect<MoveAspect>(id))
        move->MoveDurationChanged(FromThousandths(duration));
    return true;
}

bool BattlePlayback::OnCbActionDelay(int id, int)
{
    if (auto* move = FindAspect<MoveAspect>(id))
        move->Stop(true);
    return true;
}

bool BattlePlayback::OnCbStun(int id, bool stunned)
{
    if (const GameObject* object = FindObject(id))
    {
        // Movement stops both when a stun begins and when it ends. The unit isn't set idle, unlike
        // in OnCbActionDelay. The actor can't be null here, as its object was just found.
        StopMoving(*GetObjectInfoAt(id), false);
        Fire().stun.Call(*object, stunned);
    }
    return true;
}

// They fight.

bool BattlePlayback::OnCbNewUnitTarget(int id, int targetId)
{
    if (const GameObject* object = FindObject(id), *target = FindObject(targetId); object && target)
        Fire().newUnitTarget.Call(*object, *target);
    return true;
}

bool BattlePlayback::OnCbStartAttack(int id, int x, int y)
{
    if (const GameObject* object = FindObject(id))
    {
        // The unit stops before the attack is set up, so that it doesn't go on walking while it
        // strikes. The aspect has its target cell by the time listeners hear of the attack.
        StopMoving(*GetObjectInfoAt(id), true);
        Demand(id, &AttackAspect::Setup, Cell(x, y));
        Fire().startAttack.Call(*object);
    }
    return true;
}

bool BattlePlayback::OnCbFireCell(int id, int flight, int x, int y, int attackId)
{
    // The attack starts from where the attacker is now. The last argument is false here and true
    // in OnCbFireCellFrom, where the event itself names the start.
    if (const GameObject* object = FindObject(id))
        Launch(attackId,
               Attack(id, GetObjectInfoAt(id), FromThousandths(flight), object->GetIsoPos(), Cell(x, y), false));
    return true;
}

bool BattlePlayback::OnCbFireCellFrom(int id, int fromX, int fromY, int flight, int x, int y, int attackId)
{
    if (FindObject(id))
        Launch(attackId,
               Attack(id, GetObjectInfoAt(id), FromThousandths(flight), Cell(fromX, fromY), Cell(x, y), true));
    return true;
}

bool BattlePlayback::OnCbFireTarget(int id, int flight, int targetId, int attackId)
{
    // Both ends must have objects. The attack is given the target's actor rather than a cell.
    if (FindObject(id) && FindObject(targetId))
        Launch(attackId, Attack(id, GetObjectInfoAt(id), GetObjectInfoAt(targetId), FromThousandths(flight)));
    return true;
}

bool BattlePlayback::OnCbFireTargetFrom(int id, int fromX, int fromY, int flight, int targetId, int attackId)
{
    if (FindObject(id) && FindObject(targetId))
        Launch(attackId,
               Attack(id, GetObjectInfoAt(id), GetObjectInfoAt(targetId), FromThousandths(flight), Cell(fromX, fromY)));
    return true;
}

void BattlePlayback::Launch(int attackId, Attack attack)
{
    // An attack without flight time starts and lands in this call and is never stored, so a
    // landing event for its id finds nothing.
    if (attack.GetDuration() <= 0)
    {
        Fire().fireStart.Call(attack);
        return Fire().fireFinish.Call(attack);
    }
    // For an id that is still in flight, the first attack is kept; the second is reported and
    // dropped without a signal.
    const auto inserted = m_attacks.try_emplace(attackId, std::move(attack));
    if (QX_ASSERT(inserted.second, "Duplicate attackId!"))
        Fire().fireStart.Call(inserted.first->second);
}

bool BattlePlayback::OnCbBulletLanded(int attackId)
{
    // The attack leaves the map before the signal, which frees its id, yet it lives until the call
    // is over. Unknown ids do nothing.
    if (const auto landed = m_attacks.extract(attackId))
        Fire().fireFinish.Call(landed.mapped());
    return true;
}

bool BattlePlayback::OnCbSpellStarted(int castId, int typeId, int x, int y)
{
    Fire().spellLaunched.Call({castId, typeId, Cell(x, y)});
    return true;
}

bool BattlePlayback::OnCbLoot(int id, int resource, int amount)
{
    Fire().loot.Call({id, resource, amount});
    return true;
}

bool BattlePlayback::OnCbStar()
{
    // Counts first, so the first star sends 1.
    Fire().star.Call(++m_stars);
    return true;
}

// Skills and effects.

bool BattlePlayback::OnCbSkillStarted(int skillId, int skillType, int id, bool enabled, float intervalSeconds)
{
    // The interval comes in seconds already and isn't converted. A disabled skill, or one without
    // an interval, starts no counter.
    if (IsSkill(skillId, skillType) && enabled && intervalSeconds > 0)
        Demand(id, &SkillAspect::SetInverval, skillId, intervalSeconds);
    return true;
}

bool BattlePlayback::OnCbSkillApplied(int skillId, int skillType, int id)
{
    if (IsSkill(skillId, skillType))
    {
        // The aspect is told before the listeners of skillApplied are.
        Demand(id, &SkillAspect::CastSkill, skillId, skillType);
        Fire().skillApplied.Call(skillId, skillType);
    }
    return true;
}

bool BattlePlayback::OnCbSkillProgress(int skillId, int skillType, int id, int percent)
{
    if (IsSkill(skillId, skillType))
        Demand(id, &SkillAspect::SetProgress, skillId, percent);
    return true;
}

bool BattlePlayback::OnCbEffectApplied(int key, int effectId, int id)
{
    // The key names this occurrence and the effect id its kind, so OnCbEffectRemoved needs only
    // the key.
    if (effectId > 0)
        Demand(id, &EffectAspect::AddEffect, key, effectId);
    return true;
}

bool BattlePlayback::OnCbEffectRemoved(int key, int id)
{
    // An actor without an EffectAspect has nothing to remove, so none is made for it.
    if (auto* effects = FindAspect<EffectAspect>(id))
        effects->RemoveEffect(key);
    return true;
}

bool BattlePlayback::OnCbAttackSpeedFactor(int id, float factor)
{
    Demand(id, &EffectAspect::SetAttackSpeedFactor, factor);
    return true;
}

bool BattlePlayback::OnCbMovementSpeedFactor(int id, float factor)
{
    Demand(id, &EffectAspect::SetMovementSpeedFactor, factor);
    return true;
}

// What the aspects report.

void BattlePlayback::ObjectPositionChanged(const GameObject& object, const Vec2& previous)
{
    // The aspects are built with Changes() and report through it, which keeps them free of the
    // signals themselves.
    Fire().objectPositionChanged.Call(object, previous);
}

void BattlePlayback::ObjectStateChanged(const GameObject& object)
{
    // OnActorDied and OnCbActorState fire the same signal directly, for the changes that they make
    // themselves.
    Fire().objectStateChanged.Call(object);
}

void BattlePlayback::ObjectEffectsChanged(const GameObject& object, const ViewEffects& effects)
{
    Fire().objectEffectsChanged.Call(object, effects);
}

void BattlePlayback::ObjectEffectsStarted(const GameObject& object, int key, int effectId)
{
    Fire().objectEffectsStarted.Call(object, key, effectId);
}

void BattlePlayback::ObjectEffectsEnded(const GameObject& object, int key)
{
    Fire().objectEffectsEnded.Call(object, key);
}

void BattlePlayback::ObjectSkillCounter(const GameObject& object, float interval, int counter, bool restarted)
{
    Fire().objectSkillCounter.Call(object, interval, counter, restarted);
}
