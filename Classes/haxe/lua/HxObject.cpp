/*
 * Turns each battle operation into one call of a script function, made through CallMethod so that
 * errors are caught. StartBattleWithConfig has to come first: it loads the script if needed and
 * sets the id against which the other operations are checked. Events reported meanwhile gather in
 * m_batch, which TakeBatch hands out after the creation and after each tick. Returned values stay
 * on the Lua stack until a helper reader or AskText takes them.
 */
#include "haxe/lua/HxObject.h"

#include "common/utils/Assert.h"
#include "common/utils/Config.h"
#include "engine/files/Files.h"
#include "haxe/BattleResult.h"
#include "haxe/HxData.h"
#include "haxe/hxinternal/BattleCallbacks.h"

#include <lua.hpp>

#include <utility>

namespace hx::luathread
{
namespace
{
/// Reads a script; empty when it can't. Never through the search paths, which lead to downloaded files too.
std::string ReadScript(const std::string& path)
{
    // Such paths could lead out of the package. The test looks at the plain text, so a file name
    // that merely contains two dots is refused too.
    if (engine::files::isAbsolute(path) || path.find("..") != std::string::npos)
        return {};
    std::string script = engine::files::readText(engine::files::packagePath() + path);
    const auto key = char(int(config::Number("battle.scriptKey", 90)));
    for (char& byte : script)
        byte ^= key;
    return script;
}

// The size goes along, so zero bytes inside the text survive. Pass a std::string, because a char
// pointer would choose the overload for bool.
void Push(lua_State* state, const std::string& text)
{
    lua_pushlstring(state, text.data(), text.size());
}

// In Lua the number 0 counts as true, so a flag has to arrive as a boolean.
void Push(lua_State* state, bool flag)
{
    lua_pushboolean(state, flag);
}

void Push(lua_State* state, int number)
{
    lua_pushinteger(state, number);
}

/// Takes the name of a method of _G and its arguments. The lookup happens inside the call, where errors are caught.
int CallMethod(lua_State* state)
{
    // For a tick the stack goes from name, battle to function, _G, battle. A missing function is
    // nil here, and calling it raises the error.
    lua_getglobal(state, lua_tostring(state, 1));
    lua_pushglobaltable(state);
    lua_replace(state, 1);
    lua_insert(state, 1);
    lua_call(state, lua_gettop(state) - 1, LUA_MULTRET);
    return lua_gettop(state);
}

bool Check(bool succeeded, const LuaSandbox& lua)
{
    return QX_ASSERT(succeeded, "Can't run string | error: %s", lua.Error().c_str());
}
} // namespace

std::shared_ptr<HxData> HxObject::Start(const std::string& path)
{
    if (!m_lua)
        LoadScript(path);
    return std::make_shared<HxData>();
}

void HxObject::LoadScript(const std::string& path)
{
    m_lua = std::make_unique<LuaSandbox>();
    // The callbacks refer to m_batch itself, so they follow when it is exchanged. It is declared
    // before m_lua and thus destroyed after it.
    helper::LoadCallbacks(m_lua->State(), m_batch);
    const std::string script = ReadScript(QX_ASSERT(!path.empty(), "No source for haxe") ? path : "ds/battle.ds");
    QX_ASSERT(!script.empty() && Check(m_lua->Run(script, "battle"), *m_lua), "Bad source for haxe");
}

template <class... Args>
bool HxObject::Call(const char* function, int results, uint64_t battle, const Args&... args)
{
    lua_State* state = m_lua->State();
    lua_pushcfunction(state, CallMethod);
    lua_pushstring(state, function);
    lua_pushinteger(state, lua_Integer(battle));
    (Push(state, args), ...);
    // The name and the battle make the 2; the five arguments of a command bring it to 7.
    return Check(m_lua->Call(2 + sizeof...(args), results), *m_lua);
}

HxObject::Batch HxObject::TakeBatch()
{
    // A fresh batch takes the place at once, so later events don't end up in the one that the
    // caller holds.
    return m_batch ? std::exchange(m_batch, std::make_shared<BattleCallbacksData>()) : nullptr;
}

HxObject::Created HxObject::StartBattleWithConfig(uint64_t battle, const std::string& config)
{
    if (CheckBattle(battle))
        return {};
    Start({});
    // Set before the call, as RemoveBattle would otherwise refuse to clean up after a failure. The
    // batch must be there too, or events from the creation would be dropped.
    m_battleId = battle;
    m_batch = std::make_shared<BattleCallbacksData>();
    if (Call("createBattle", LuaSandbox::c_allResults, battle, config))
        return {helper::GetBattleData(m_lua->State()), TakeBatch()};
    RemoveBattle(battle);
    return {};
}

void HxObject::StartBattle(uint64_t battle, bool autoPlay)
{
    if (CheckBattle(battle))
        Call("start", 0, battle, autoPlay);
}

void HxObject::AutoPlay(uint64_t battle, const std::string& log)
{
    if (CheckBattle(battle))
        Call("autoPlay", 0, battle, log);
}

void HxObject::Command(uint64_t battle, const hx::Command& command)
{
    if (CheckBattle(battle))
        Call("cmd", 0, battle, int(command.type), command.typeId, command.x, command.y, command.army);
}

HxObject::Batch HxObject::TickHaxe(uint64_t battle)
{
    if (!CheckBattle(battle))
        return nullptr;
    // The outcome is ignored, so events gathered before a failed tick are still delivered.
    Call("tick", 0, battle);
    return TakeBatch();
}

HxObject::Batch HxObject::FinishBattle(uint64_t battle)
{
    Command(battle, {CommandType::Finish});
    return TickHaxe(battle);
}

void HxObject::RemoveBattle(uint64_t battle)
{
    if (!CheckBattle(battle))
        return;
    // Cleared before the call, so events that the script reports during the removal are dropped.
    m_battleId = 0;
    m_batch.reset();
    Call("removeBattle", 0, battle);
}

std::shared_ptr<BattleAttackResult> HxObject::GetResult(uint64_t battle)
{
    if (CheckBattle(battle) && Call("getResult", LuaSandbox::c_allResults, battle))
        return helper::GetAttackResult(m_lua->State());
    return std::make_shared<BattleAttackResult>();
}

std::string HxObject::AskText(const char* function, uint64_t battle)
{
    if (!CheckBattle(battle) || !Call(function, 1, battle))
        return {};
    size_t size = 0;
    // The bytes belong to the Lua value and must be copied before the stack is cleared.
    const char* bytes = lua_tolstring(m_lua->State(), -1, &size);
    const std::string text = bytes ? std::string(bytes, size) : "";
    lua_settop(m_lua->State(), 0);
    return text;
}

std::shared_ptr<BattleDefenseResult> HxObject::GetResultFromString(const std::string&)
{
    QX_ASSERT(false, "deprecated GetResultFromString");
    return std::make_shared<BattleDefenseResult>();
}
} // namespace hx::luathread
