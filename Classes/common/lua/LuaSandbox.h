#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct lua_State;

/// A Lua state for scripts that came from outside. It has the libraries string, table, math and utf8 and the harmless
/// base functions, so no files, no system, and no way to load more code; it takes no compiled chunks; and a call that
/// runs too long or takes too much memory ends with an error.
///
/// Run scripts through Load and Call only: the limits hold there. One thread at a time.
class LuaSandbox
{
public:
    struct Limits
    {
        int64_t instructions = 50'000'000; // of one call, with the calls nested in it
        size_t bytes = 64 << 20;
    };

    static constexpr int c_allResults = -1;

    LuaSandbox() : LuaSandbox(Limits()) {}
    explicit LuaSandbox(Limits limits);
    ~LuaSandbox();
    LuaSandbox(const LuaSandbox&) = delete;
    LuaSandbox& operator=(const LuaSandbox&) = delete;

    lua_State* State() const { return m_state; }

    // On failure these three leave nothing on the stack, and Error tells why.
    /// Pushes the code as a function. The name stands in its error texts.
    bool Load(std::string_view code, const char* name);
    /// Calls the function that lies on the stack below its arguments, and leaves its results in their place.
    bool Call(int arguments, int results);
    bool Run(std::string_view code, const char* name, int results = 0) { return Load(code, name) && Call(0, results); }

    /// Why the last Load or Call failed; empty when the script threw something else than a text.
    const std::string& Error() const { return m_error; }

private:
    struct Hooks;

    bool Check(int status);

    const Limits m_limits;
    int64_t m_instructionsLeft = 0;
    size_t m_bytes = 0;
    int m_calls = 0; // that are running
    std::string m_error;
    lua_State* m_state;
};
