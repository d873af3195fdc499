#pragma once

#include <memory>

struct BattleAttackResult;
struct BattleCallbacksData;
struct lua_State;

namespace Battle
{
struct BattleData;
}

/// What a battle script says, as the game's records.
namespace hx::luathread::helper
{
/// Defines the global functions by which the script reports events. They go to whatever batch is in that place, which
/// must outlive the state.
void LoadCallbacks(lua_State* state, std::shared_ptr<BattleCallbacksData>& batch);

// These read the values that the script has returned, the last of which is the count of the others, and empty the
// stack. When values are missing they report it, and give what they had read until then.
std::shared_ptr<Battle::BattleData> GetBattleData(lua_State* state);
std::shared_ptr<BattleAttackResult> GetAttackResult(lua_State* state);
} // namespace hx::luathread::helper
