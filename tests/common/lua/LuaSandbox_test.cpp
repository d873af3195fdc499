/*
 * Runs scripts that must be refused or stopped and, after each one, a harmless script in the same
 * sandbox. The first run has to fail with a fitting message; the second shows that the failure
 * left the state fit for use.
 */
#include "common/lua/LuaSandbox.h"

#include <gmock/gmock.h>
#include <lua.hpp>

TEST(LuaSandbox, StopsWhatMayDoHarmAndWorksOn)
{
    const std::pair<const char*, const char*> scripts[] = {
        {"os.exit()", "global 'os'"},
        {"io.open('x')", "global 'io'"},
        {"debug.sethook()", "global 'debug'"},
        {"require 'os'", "global 'require'"},
        {"load('return 1')", "global 'load'"},
        {"dofile('x')", "global 'dofile'"},
        {"string.dump(type)", "field 'dump'"},
        {"\x1bLuaS", "binary chunk"},
        {"while true do end", "runs too long"},
        {"while true do pcall(function() while true do end end) end", "runs too long"},
        {"while (''):rep(1 << 60) do end", "runs too long"},
        {"table.move({}, 1, 1 << 60, 2)", "field 'move'"},
        {"setmetatable({}, {__gc = function() while true do end end})", "finalizers"},
        {"local text = 'x' while true do text = text .. text end", "not enough memory"},
        {"return (", "test:1"},
    };
    LuaSandbox lua({.instructions = 100'000, .bytes = 1 << 20});
    for (const auto& [script, error] : scripts)
    {
        SCOPED_TRACE(script);
        EXPECT_FALSE(lua.Run(script, "test"));
        EXPECT_THAT(lua.Error(), testing::HasSubstr(error));
        // A failed run must leave nothing on the stack, neither a result nor the error.
        EXPECT_EQ(lua_gettop(lua.State()), 0);

        // The key isn't in the table, so the lookup falls to __index, which returns the length of
        // "four". The loop fits the limit only if instructions are counted anew for each run.
        ASSERT_TRUE(lua.Run("local t = setmetatable({}, {__index = function(_, key) return #key end})\n"
                            "for i = 1, 5000 do end return ('%d'):format(math.max(t.four, 2))",
                            "test", 1))
            << lua.Error();
        EXPECT_STREQ(lua_tostring(lua.State(), -1), "4");
        // Takes the result away, so that the next script starts with an empty stack.
        lua_pop(lua.State(), 1);
    }
}
