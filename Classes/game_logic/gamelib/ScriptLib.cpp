#include "game_logic/gamelib/ScriptLib.h"

#include "common/utils/JsonHelper.h"

namespace Lib
{
void ScriptLib::LoadFromJson(const JsonValue& root)
{
    m_scripts.clear();
    JsonHelper::EnumerateArr(root, "script", [this](uint64_t, const JsonValue& value) {
        Script& script = m_scripts.emplace_back();
        JsonHelper::ReadString(value, "name", script.name);
        JsonHelper::ReadString(value, "params", script.params);
        JsonHelper::ReadString(value, "code", script.code);
    });
}
} // namespace Lib
