#pragma once

#include "common/lua/LuaSandbox.h"

#include <functional>
#include <optional>
#include <variant>
#include <vector>

/// What a script has passed to a function of the game. Places count from 1.
class ScriptArguments
{
public:
    explicit ScriptArguments(lua_State* state) : m_state(state) {}

    int Count() const;
    /// 0 for what is no whole number.
    int64_t Int64(int place) const;
    int Int(int place) const { return int(Int64(place)); }
    /// A number counts as its text.
    bool IsText(int place) const;
    /// Empty for what is no text.
    std::string Text(int place) const;

private:
    lua_State* m_state;
};

/// A function of the game that scripts may call.
struct ScriptFunction
{
    using Result = std::variant<std::monostate, int64_t, double, std::string>;

    /// `needed` is the least number of arguments. A call with fewer does nothing and gives 0 or an empty text.
    template <class Function>
    ScriptFunction(const char* luaName, int needed, Function function) : name(luaName)
    {
        using Value = std::invoke_result_t<Function, const ScriptArguments&>;
        call = [needed, function](const ScriptArguments& arguments) -> Result {
            const bool isCalled = arguments.Count() >= needed;
            if constexpr (std::is_void_v<Value>)
                return isCalled ? function(arguments) : void(), std::monostate();
            else if constexpr (std::is_integral_v<Value>)
                return int64_t(isCalled ? function(arguments) : 0);
            else if constexpr (std::is_floating_point_v<Value>)
                return double(isCalled ? function(arguments) : 0);
            else
                return isCalled ? function(arguments) : std::string();
        };
    }

    const char* name;
    std::function<Result(const ScriptArguments&)> call;
};

/// A Lua state whose scripts see only the given functions, six helpers for texts and numbers, and the tables `script`
/// and `dialog.func`, the only places in which they can keep anything. Calls may nest. Failures are logged.
class ScriptState
{
public:
    explicit ScriptState(std::vector<ScriptFunction> functions);

    bool Run(const std::string& code) { return Run(code, 0); }
    /// Nothing when the code gives neither a text nor a number.
    std::optional<std::string> Evaluate(const std::string& code);

private:
    bool Run(const std::string& code, int results);

    const std::vector<ScriptFunction> m_functions;
    LuaSandbox m_sandbox;
};
