/*
 * Runs Lua code with a budget of instructions and memory. The constructor makes a state whose
 * allocator is given the sandbox, and then strips and wraps the libraries. Call arms a count hook
 * that uses up m_instructionsLeft, while Allocate keeps m_bytes and refuses growth beyond the
 * limit. Load and Call both end in Check, which turns an error on the stack into m_error.
 */
#include "common/lua/LuaSandbox.h"

#include <lua.hpp>

#include <cstdlib>

// Lua's errors jump over the functions below: they hold nothing that has a destructor.

namespace
{
constexpr int c_instructionsPerCheck = 1000;

/// A finalizer would run where instructions aren't counted.
int SetMetatable(lua_State* state)
{
    // Fills a missing second argument with nil, so that index 2 exists. Lua looks for __gc when a
    // metatable is set, so this is the moment to check.
    lua_settop(state, 2);
    lua_pushliteral(state, "__gc");
    if (lua_istable(state, 2) && lua_rawget(state, 2) != LUA_TNIL)
        return luaL_error(state, "finalizers are not allowed");
    lua_settop(state, 2);
    return lua_tocfunction(state, lua_upvalueindex(1))(state);
}

/// Repeating nothing takes no memory and no instructions, so neither limit would end it.
int Repeat(lua_State* state)
{
    if (lua_type(state, 1) == LUA_TSTRING && lua_rawlen(state, 1) == 0 && *luaL_optstring(state, 3, "") == 0)
        return lua_settop(state, 1), 1;
    return lua_tocfunction(state, lua_upvalueindex(1))(state);
}

void OpenHarmlessLibraries(lua_State* state)
{
    constexpr luaL_Reg libraries[] = {{"_G", luaopen_base},
                                      {LUA_STRLIBNAME, luaopen_string},
                                      {LUA_TABLIBNAME, luaopen_table},
                                      {LUA_MATHLIBNAME, luaopen_math},
                                      {LUA_UTF8LIBNAME, luaopen_utf8}};
    for (const luaL_Reg& library : libraries)
        luaL_requiref(state, library.name, library.func, true);

    // The handler of xpcall would run uncounted, too.
    for (const char* name : {"dofile", "loadfile", "load", "loadstring", "collectgarbage", "print", "xpcall"})
    {
        lua_pushnil(state);
        lua_setglobal(state, name);
    }
    lua_getglobal(state, LUA_STRLIBNAME);
    lua_pushnil(state);
    lua_setfield(state, -2, "dump");
    // The original function becomes upvalue 1 of the wrapper. As the table itself is changed,
    // method calls such as ("x"):rep(3) reach the wrapper too.
    lua_getfield(state, -1, "rep");
    lua_pushcclosure(state, Repeat, 1);
    lua_setfield(state, -2, "rep");
    lua_getglobal(state, LUA_TABLIBNAME);
    lua_pushnil(state);
    lua_setfield(state, -2, "move"); // it would move nothing for ever, too

    lua_getglobal(state, "setmetatable");
    lua_pushcclosure(state, SetMetatable, 1);
    lua_setglobal(state, "setmetatable");
    lua_settop(state, 0);
}
} // namespace

struct LuaSandbox::Hooks
{
    static void* Allocate(void* owner, void* block, size_t oldSize, size_t size)
    {
        auto& sandbox = *static_cast<LuaSandbox*>(owner);
        // For a new block Lua passes a kind of object in oldSize, not a size.
        const size_t held = block ? oldSize : 0;
        // Outside a call nobody could catch the error.
        if (size > held && sandbox.m_calls > 0 && sandbox.m_bytes + (size - held) > sandbox.m_limits.bytes)
            return nullptr;
        void* moved = size ? std::realloc(block, size) : (std::free(block), nullptr);
        // A failed realloc leaves the old block and so the old count. When a block shrinks, the
        // unsigned difference wraps, and the sum still comes out right: from 100 to 40 takes off
        // 60.
        if (moved || !size)
            sandbox.m_bytes += size - held;
        return moved;
    }

    static void Count(lua_State* state, lua_Debug*)
    {
        void* owner = nullptr;
        // The hook gets no user data, but the allocator's is the sandbox.
        lua_getallocf(state, &owner);
        if ((static_cast<LuaSandbox*>(owner)->m_instructionsLeft -= c_instructionsPerCheck) > 0)
            return;
        lua_sethook(state, Count, LUA_MASKCOUNT, 1); // a script that catches the error meets it again at once
        luaL_error(state, "the script runs too long");
    }
};

// lua_newstate already calls Allocate, which needs the limits and counters. They are ready because
// m_state is declared last.
LuaSandbox::LuaSandbox(Limits limits) : m_limits(limits), m_state(lua_newstate(Hooks::Allocate, this))
{
    if (!m_state)
        throw std::bad_alloc();
    OpenHarmlessLibraries(m_state);
}

LuaSandbox::~LuaSandbox()
{
    lua_close(m_state);
}

bool LuaSandbox::Load(std::string_view code, const char* name)
{
    // The "=" makes Lua show the name as it is, and "t" refuses compiled chunks.
    return Check(luaL_loadbufferx(m_state, code.data(), code.size(), (std::string("=") + name).c_str(), "t"));
}

bool LuaSandbox::Call(int arguments, int results)
{
    // Only the outermost call fills the budget; nested ones share what is left. Setting the hook
    // again also undoes the interval of 1 that Count leaves after an overrun.
    if (m_calls++ == 0)
    {
        m_instructionsLeft = m_limits.instructions;
        lua_sethook(m_state, Hooks::Count, LUA_MASKCOUNT, c_instructionsPerCheck);
    }
    const int status = lua_pcall(m_state, arguments, results, 0);
    --m_calls;
    return Check(status);
}

bool LuaSandbox::Check(int status)
{
    if (status == LUA_OK)
        return true;
    // lua_isstring accepts numbers as well, and lua_tostring turns them into text.
    m_error = lua_isstring(m_state, -1) ? lua_tostring(m_state, -1) : "";
    lua_pop(m_state, 1);
    return false;
}
