/*
 * Runs scripts in a limited Lua state in which they find only the names that the prelude lets
 * through. The constructor fills a table with the game's functions and hands it to the prelude,
 * which builds the read-only `my_env` around it. Each later piece of code gets `my_env` as its
 * environment before it runs. When a script calls a game function, CallFunction finds it through a
 * pointer stored with the Lua closure.
 */
#include "script/ScriptState.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"

#include <lua.hpp>

namespace
{
/// What the table at `mt.__index` holds is all that scripts see.
constexpr std::string_view c_prelude = R"(
    local names = ...
    names.sprintf, names.substr, names.strlen, names.strfind = string.format, string.sub, string.len, string.find
    names.floor, names.ceil = math.floor, math.ceil
    names.script, names.dialog = {}, {func = {}}
    my_env = setmetatable({}, {
        __index = names,
        __newindex = function() error('Attempt to modify read-only table') end,
        __metatable = false})
)";

int CallFunction(lua_State* state)
{
    // Lua leaves a function by a long jump when its memory is used up, so what needs destroying lies outside.
    static ScriptFunction::Result result;
    // Scripts that run inside this call have finished with the shared result before it is assigned
    // here, so nested calls don't spoil each other's values.
    result =
        static_cast<const ScriptFunction*>(lua_touserdata(state, lua_upvalueindex(1)))->call(ScriptArguments(state));

    if (const auto* integer = std::get_if<int64_t>(&result))
        lua_pushinteger(state, *integer);
    else if (const auto* number = std::get_if<double>(&result))
        lua_pushnumber(state, *number);
    else if (const auto* text = std::get_if<std::string>(&result))
        lua_pushlstring(state, text->data(), text->size());
    else
        return 0;
    return 1;
}
} // namespace

int ScriptArguments::Count() const
{
    return lua_gettop(m_state);
}

int64_t ScriptArguments::Int64(int place) const
{
    return lua_tointeger(m_state, place);
}

bool ScriptArguments::IsText(int place) const
{
    return lua_isstring(m_state, place);
}

std::string ScriptArguments::Text(int place) const
{
    // lua_tostring gives null for other types, from which no std::string can be made, so IsText
    // comes first. A number on the stack is turned into text in place.
    return IsText(place) ? lua_tostring(m_state, place) : "";
}

ScriptState::ScriptState(std::vector<ScriptFunction> functions)
    : m_functions(std::move(functions)),
      m_sandbox({.instructions = 2'000'000, .bytes = 8 << 20}) // they run within a frame
{
    lua_State* state = m_sandbox.State();
    if (!QX_ASSERT(m_sandbox.Load(c_prelude, "prelude"), "Bad lua env"))
        return;
    // The loaded prelude is already on the stack. This table lands above it and becomes its one
    // argument, `names`.
    lua_newtable(state);
    for (const ScriptFunction& function : m_functions)
    {
        // Lua keeps bare pointers to the elements, so m_functions must neither change nor go
        // before the sandbox. Its being const and declared first sees to both.
        lua_pushlightuserdata(state, const_cast<ScriptFunction*>(&function));
        lua_pushcclosure(state, CallFunction, 1);
        lua_setfield(state, -2, function.name);
    }
    QX_ASSERT(m_sandbox.Call(1, 0), "Bad lua env");
}

bool ScriptState::Run(const std::string& code, int results)
{
    if (m_sandbox.Load(code, "script"))
    {
        lua_getglobal(m_sandbox.State(), "my_env");
        // `my_env` is on top and the chunk below it, at -2; setting the upvalue pops `my_env` and
        // leaves the chunk ready to call.
        lua_setupvalue(m_sandbox.State(), -2, 1); // a chunk's one upvalue is where it looks names up
        if (m_sandbox.Call(0, results))
            return true;
    }
    LoggerDoLog(ILogger::Error, "Lua", "Can't run string %s | error: %s", code.c_str(), m_sandbox.Error().c_str());
    return false;
}

std::optional<std::string> ScriptState::Evaluate(const std::string& code)
{
    if (!Run(code, 1))
        return std::nullopt;
    const ScriptArguments stack(m_sandbox.State());
    // The text is copied before the pop, after which Lua may free it. "return 3" gives "3", and
    // "return nil" gives nothing.
    std::optional<std::string> value = stack.IsText(-1) ? std::optional(stack.Text(-1)) : std::nullopt;
    lua_pop(m_sandbox.State(), 1);
    return value;
}
