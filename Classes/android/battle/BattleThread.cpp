/*
 * Keeps the identity of the battle thread, its current event batch and its cache of method ids.
 * Begin resets them, events fill the batch, and a send passes it to the engine thread.
 */
#include "android/battle/BattleThread.h"

#include "android/battle/BattleHelperJni.h"
#include "common/utils/Assert.h"
#include "haxe/hxinternal/BattleCallbacks.h"

#include <atomic>
#include <map>
#include <thread>
#include <utility>

namespace battleThread
{
namespace
{
// Atomic because CheckThread may read it from a wrong thread.
std::atomic<std::thread::id> s_threadId;

struct State
{
    std::shared_ptr<BattleCallbacksData> callbacks;
    std::map<std::string_view, jmethodID> methods;
};

State& s_state = *new State; // the thread may still run while the process ends
} // namespace

void Begin()
{
    s_threadId = std::this_thread::get_id();
    s_state = {};
}

void CheckThread()
{
    QX_ASSERT(battleThread::s_threadId == std::this_thread::get_id(), "bad haxe thread");
}

BattleCallbacksData& CreateCallbacks()
{
    if (!s_state.callbacks)
        s_state.callbacks = std::make_shared<BattleCallbacksData>();
    return *s_state.callbacks;
}

std::shared_ptr<BattleCallbacksData> CollectCallbacks(int millisecondsLeft)
{
    // Creates a batch if there is none, so the result isn't null.
    CreateCallbacks().SetMilliseconds(millisecondsLeft);
    return std::exchange(s_state.callbacks, nullptr);
}

void SendCallbacks(int millisecondsLeft)
{
    CheckThread();
    hx::jni::TellBattle(
        [batch = CollectCallbacks(millisecondsLeft)](IBattleWrapperImpl& battle) { battle.GotCallbacks(batch); });
}

jmethodID& MethodSlot(std::string_view name)
{
    // A new name gets a null id. References into a std::map survive later insertions.
    return s_state.methods[name];
}
} // namespace battleThread
