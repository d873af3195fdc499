/*
 * Collects the script functions of the design data, in its order, and keeps out those whose name
 * or parameters could not stand in a function's head.
 */
#include "game_logic/gamelib/ScriptLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

#include <string_view>

namespace Lib
{
namespace
{
/// Name and parameters become part of a script's text: a bracket could end the function's head early.
bool IsFunction(const Script& script)
{
    constexpr std::string_view c_digits = "0123456789";
    constexpr std::string_view c_word = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_0123456789";
    // A digit may not come first: "wave2" passes, "2wave" and an empty name don't.
    const bool isNamed = !script.name.empty() && c_digits.find(script.name[0]) == std::string_view::npos;
    // Parameters may be empty, and the dot lets "..." through; a name such as "a.b" fails.
    return isNamed && script.name.find_first_not_of(c_word) == std::string::npos &&
           script.params.find_first_not_of(std::string(c_word) + ",. ") == std::string::npos;
}
} // namespace

void ScriptLib::LoadFromJson(const JsonValue& root)
{
    m_scripts.clear();
    JsonHelper::EnumerateArr(root, "script", [this](uint64_t, const JsonValue& value) {
        Script script;
        JsonHelper::ReadString(value, "name", script.name);
        JsonHelper::ReadString(value, "params", script.params);
        JsonHelper::ReadString(value, "code", script.code);
        if (QX_ASSERT(IsFunction(script), "Script '%s' is no function", script.name.c_str()))
            m_scripts.push_back(std::move(script));
    });
}
} // namespace Lib
