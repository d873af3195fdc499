#pragma once

#include <jni.h>

#include <memory>
#include <string_view>

struct BattleCallbacksData;

/// Begins the definition of a native method of the class HaxeJavaHelper.
#define BATTLE_ENTRY(name) extern "C" JNIEXPORT void JNICALL Java_com_zandorav_qzk_HaxeJavaHelper_##name

/// What belongs to the Java side's battle thread. Nothing is locked: no other thread may come here.
namespace battleThread
{
/// The calling thread is the battle thread from now on, and starts with nothing collected or looked up.
void Begin();
/// Reports a call from another thread.
void CheckThread();

/// The batch of battle events that is being filled.
BattleCallbacksData& CreateCallbacks();
/// Hands out the batch of events, empty or not. The next event begins a new one.
std::shared_ptr<BattleCallbacksData> CollectCallbacks(int millisecondsLeft);
/// Sends the batch of events to the attached battle.
void SendCallbacks(int millisecondsLeft);

/// The place that keeps a getter's method id, null until it has been looked up. The name must be a literal.
jmethodID& MethodSlot(std::string_view name);
} // namespace battleThread
