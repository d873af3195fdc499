#include "haxe/hxinternal/BattleCallbacks.h"
#include "haxe/lua/HxBattleHelper.h"

#include <lua.hpp>

#include <algorithm>

namespace hx::luathread::helper
{
namespace
{
using Handler = BattleCallbackHandler;

/// In place of an argument's position: the value is 0.
constexpr int c_zero = 0;

BattleCallbacksData* CurrentBatch(lua_State* state)
{
    return static_cast<std::shared_ptr<BattleCallbacksData>*>(lua_touserdata(state, lua_upvalueindex(1)))->get();
}

template <class Value>
Value Argument(lua_State* state, int position)
{
    if (position == c_zero)
        return {};
    if constexpr (std::is_same_v<Value, bool>)
        return lua_toboolean(state, position);
    else if constexpr (std::is_same_v<Value, float>)
        return float(lua_tonumber(state, position));
    else
        return int(lua_tointeger(state, position));
}

/// The function for an event whose values are the arguments at these positions. With too few it does nothing.
template <auto Operation, int... Positions>
int EventFrom(lua_State* state)
{
    BattleCallbacksData* batch = CurrentBatch(state);
    if (batch && lua_gettop(state) >= std::max({0, Positions...}))
        std::apply([&](auto... kinds) { batch->Add<Operation>(Argument<decltype(kinds)>(state, Positions)...); },
                   typename BattleCallback<Operation>::Values());
    return 0;
}

/// The function for an event whose values are the arguments from the second on, as for most events.
template <auto Operation>
int Event(lua_State* state)
{
    constexpr int count = std::tuple_size_v<typename BattleCallback<Operation>::Values>;
    return [&]<int... Index>(std::integer_sequence<int, Index...>)
    {
        return EventFrom<Operation, (Index + 2)...>(state);
    }
    (std::make_integer_sequence<int, count>());
}

int TickTime(lua_State* state)
{
    if (BattleCallbacksData* batch = CurrentBatch(state); batch && lua_gettop(state) >= 1)
        batch->SetMilliseconds(Argument<int>(state, 1));
    return 0;
}

constexpr luaL_Reg c_functions[] = {
    {"hxBuildingCreated", Event<&Handler::OnCbBuildingCreated>},
    {"hxBuildingSpawned", Event<&Handler::OnCbBuildingSpawned>},
    {"hxBuildingActivated", Event<&Handler::OnCbBuildingActivated>},
    {"hxBoostHp", Event<&Handler::OnCbBoostHp>},
    {"hxUnitTypeAdded", Event<&Handler::OnCbUnitTypeAdded>},
    {"hxUnitCreated", Event<&Handler::OnCbUnitCreated>},
    {"hxUnitSpawned", Event<&Handler::OnCbUnitSpawned>},
    {"hxSpellStarted", Event<&Handler::OnCbSpellStarted>},
    {"hxSpellEnded", Event<&Handler::OnCbSpellEnded>},
    {"hxActorHpChanged", Event<&Handler::OnCbActorHpChanged>},
    {"hxFireCell", Event<&Handler::OnCbFireCell>},
    {"hxFireCellFrom", Event<&Handler::OnCbFireCellFrom>},
    {"hxFireTarget", Event<&Handler::OnCbFireTarget>},
    {"hxFireTargetFrom", Event<&Handler::OnCbFireTargetFrom>},
    {"hxBulletLanded", Event<&Handler::OnCbBulletLanded>},
    {"hxBuildingFillChanged", Event<&Handler::OnCbBuildingFillChanged>},
    {"hxUnitMove", Event<&Handler::OnCbUnitMove>},
    {"hxBattleFinished", Event<&Handler::OnCbBattleFinished>},
    {"hxLoot", Event<&Handler::OnCbLoot>},
    {"hxLootStarsResource", Event<&Handler::OnCbLootStarsResource>},
    {"hxRewardUnit", Event<&Handler::OnCbRewardUnit>},
    {"hxRewardSpell", Event<&Handler::OnCbRewardSpell>},
    {"hxRewardConsumable", Event<&Handler::OnCbRewardConsumable>},
    {"hxProgress", Event<&Handler::OnCbProgress>},
    {"hxStar", Event<&Handler::OnCbStar>},
    {"hxSpellBought", Event<&Handler::OnCbSpellBought>},
    {"hxSpellPrice", Event<&Handler::OnCbSpellPrice>},
    {"hxStartAttack", Event<&Handler::OnCbStartAttack>},
    {"hxClanUnitsAdded", Event<&Handler::OnCbClanUnitsAdded>},
    {"hxClanFlagDeployed", Event<&Handler::OnCbClanFlagDeployed>},
    {"hxSkillStarted", Event<&Handler::OnCbSkillStarted>},
    {"hxSkillApplied", Event<&Handler::OnCbSkillApplied>},
    {"hxSkillProgress", Event<&Handler::OnCbSkillProgress>},
    {"hxEffectRemoved", Event<&Handler::OnCbEffectRemoved>},
    {"hxAttackSpeedFactor", Event<&Handler::OnCbAttackSpeedFactor>},
    {"hxMovementSpeedFactor", Event<&Handler::OnCbMovementSpeedFactor>},
    {"hxUnitReplaced", Event<&Handler::OnCbUnitReplaced>},
    {"hxActionDelay", Event<&Handler::OnCbActionDelay>},
    {"hxActorState", Event<&Handler::OnCbActorState>},
    {"hxChangeVisible", Event<&Handler::OnCbChangeVisible>},
    {"hxStick", Event<&Handler::OnCbStick>},
    {"hxUnstick", Event<&Handler::OnCbUnstick>},
    {"hxStun", Event<&Handler::OnCbStun>},
    {"hxNewUnitTarget", Event<&Handler::OnCbNewUnitTarget>},
    {"hxArmySelected", Event<&Handler::OnCbArmySelected>},
    {"hxMoveDurationChanged", Event<&Handler::OnCbMoveDurationChanged>},
    {"hxNewPvpScoreValue", Event<&Handler::OnCbPvpScore>},
    {"hxSpellAdded", EventFrom<&Handler::OnCbSpellTypeAdded, 2, 4, 5, 6>},
    {"hxEffectApplied", EventFrom<&Handler::OnCbEffectApplied, 2, 4, 5>},
    {"hxStarmoneyLoot", EventFrom<&Handler::OnCbLoot, 2, c_zero, 3>},
    {"hxSpellNoPrice", EventFrom<&Handler::OnCbSpellPrice, 2, c_zero>},
    {"hxTickTime", TickTime},
    {nullptr, nullptr},
};
} // namespace

void LoadCallbacks(lua_State* state, std::shared_ptr<BattleCallbacksData>& batch)
{
    lua_pushglobaltable(state);
    lua_pushlightuserdata(state, &batch);
    luaL_setfuncs(state, c_functions, 1);
    lua_pop(state, 1);
}
} // namespace hx::luathread::helper
