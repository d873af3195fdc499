/*
 * Defines the native methods through which Java reports battle events. BATTLE_EVENT generates an
 * entry that checks the thread and adds a call of the matching BattleCallbackHandler method, with
 * its arguments, to the current batch. The batch belongs to the battle thread, so adding needs no
 * lock. The tick and finish entries close it and post it to the attached battle, which therefore
 * gets events in groups and not one by one.
 */
#include "android/battle/BattleThread.h"
#include "haxe/hxinternal/BattleCallbacks.h"

// The entries through which the simulation reports what happens. They only collect: a send takes it all across.

// The parameters of an entry by their types, and the same as arguments.
#define PARAMETERS_0()
// The comma is part of the expansion, so that an event without parameters leaves nothing behind
// jclass. PARAMETERS_2(jint, jboolean) becomes ", jint a, jboolean b".
#define PARAMETERS_1(A) , A a
#define PARAMETERS_2(A, B) PARAMETERS_1(A), B b
#define PARAMETERS_3(A, B, C) PARAMETERS_2(A, B), C c
#define PARAMETERS_4(A, B, C, D) PARAMETERS_3(A, B, C), D d
#define PARAMETERS_5(A, B, C, D, E) PARAMETERS_4(A, B, C, D), E e
#define PARAMETERS_6(A, B, C, D, E, F) PARAMETERS_5(A, B, C, D, E), F f
#define PARAMETERS_7(A, B, C, D, E, F, G) PARAMETERS_6(A, B, C, D, E, F), G g
#define ARGUMENTS_0
#define ARGUMENTS_1 a
#define ARGUMENTS_2 a, b
#define ARGUMENTS_3 a, b, c
#define ARGUMENTS_4 a, b, c, d
#define ARGUMENTS_5 a, b, c, d, e
#define ARGUMENTS_6 a, b, c, d, e, f
#define ARGUMENTS_7 a, b, c, d, e, f, g

// The count selects the two helper macros and must equal the number of types after it.
// BATTLE_EVENT(Stun, 2, jint, jboolean) defines j2nOnStun with the parameters a and b, which adds
// OnCbStun(a, b).
#define BATTLE_EVENT(name, count, ...)                                                                                 \
    BATTLE_ENTRY(j2nOn##name)(JNIEnv*, jclass PARAMETERS_##count(__VA_ARGS__))                                         \
    {                                                                                                                  \
        battleThread::CheckThread();                                                                                   \
        battleThread::CreateCallbacks().Add<&BattleCallbackHandler::OnCb##name>(ARGUMENTS_##count);                    \
    }

// Name, order and types must agree with the native declarations in Java. JNI finds these functions
// by name, so a type changed on one side alone still links but delivers wrong values. An event
// also needs its OnCb method in BattleCallbackHandler.
BATTLE_EVENT(BuildingCreated, 6, jint, jint, jint, jint, jboolean, jboolean)
BATTLE_EVENT(BuildingSpawned, 3, jint, jint, jint)
BATTLE_EVENT(BuildingActivated, 3, jint, jint, jint)
BATTLE_EVENT(BuildingFillChanged, 2, jint, jfloat)
BATTLE_EVENT(UnitCreated, 3, jint, jint, jint)
BATTLE_EVENT(UnitSpawned, 3, jint, jint, jint)
BATTLE_EVENT(UnitReplaced, 3, jint, jint, jboolean)
BATTLE_EVENT(BoostHp, 3, jint, jint, jint)
BATTLE_EVENT(ActorHpChanged, 2, jint, jint)
BATTLE_EVENT(ActorState, 2, jint, jint)
BATTLE_EVENT(ChangeVisible, 2, jint, jboolean)
BATTLE_EVENT(Stick, 2, jint, jint)
BATTLE_EVENT(Unstick, 1, jint)
BATTLE_EVENT(UnitMove, 4, jint, jint, jint, jint)
BATTLE_EVENT(MoveDurationChanged, 2, jint, jint)
BATTLE_EVENT(ActionDelay, 2, jint, jint)
BATTLE_EVENT(Stun, 2, jint, jboolean)
BATTLE_EVENT(NewUnitTarget, 2, jint, jint)
BATTLE_EVENT(StartAttack, 3, jint, jint, jint)
BATTLE_EVENT(FireCell, 5, jint, jint, jint, jint, jint)
BATTLE_EVENT(FireCellFrom, 7, jint, jint, jint, jint, jint, jint, jint)
BATTLE_EVENT(FireTarget, 4, jint, jint, jint, jint)
BATTLE_EVENT(FireTargetFrom, 6, jint, jint, jint, jint, jint, jint)
BATTLE_EVENT(BulletLanded, 1, jint)
BATTLE_EVENT(SkillStarted, 5, jint, jint, jint, jboolean, jfloat)
BATTLE_EVENT(SkillApplied, 3, jint, jint, jint)
BATTLE_EVENT(SkillProgress, 4, jint, jint, jint, jint)
BATTLE_EVENT(EffectApplied, 3, jint, jint, jint)
BATTLE_EVENT(EffectRemoved, 2, jint, jint)
BATTLE_EVENT(AttackSpeedFactor, 2, jint, jdouble)
BATTLE_EVENT(MovementSpeedFactor, 2, jint, jdouble)
BATTLE_EVENT(SpellStarted, 4, jint, jint, jint, jint)
BATTLE_EVENT(Loot, 3, jint, jint, jint)
BATTLE_EVENT(Star, 0)
BATTLE_EVENT(UnitTypeAdded, 4, jint, jint, jint, jint)
BATTLE_EVENT(SpellTypeAdded, 4, jint, jint, jint, jint)
BATTLE_EVENT(SpellPrice, 2, jint, jint)
BATTLE_EVENT(SpellBought, 1, jint)
BATTLE_EVENT(SpellEnded, 2, jint, jint)
BATTLE_EVENT(ClanUnitsAdded, 0)
BATTLE_EVENT(ClanFlagDeployed, 2, jint, jint)
BATTLE_EVENT(ArmySelected, 1, jint)
BATTLE_EVENT(LootStarsResource, 3, jint, jint, jint)
BATTLE_EVENT(Progress, 1, jint)
BATTLE_EVENT(PvpScore, 2, jint, jint)
BATTLE_EVENT(BattleFinished, 0)

BATTLE_ENTRY(j2nOnTickHaxe)(JNIEnv*, jclass, jint millisecondsLeft)
{
    // Sends even when nothing was collected, so the battle gets the remaining time with every
    // tick.
    battleThread::SendCallbacks(millisecondsLeft);
}

BATTLE_ENTRY(j2nOnFinishBattle)(JNIEnv*, jclass, jint millisecondsLeft)
{
    // Takes along what was reported since the last tick. An event reported after this waits for
    // another send.
    battleThread::SendCallbacks(millisecondsLeft);
}
