/*
 * Loads prepared battles from the "demoReplay" array and hands them out by id as shared pointers.
 */
#include "game_logic/gamelib/battle/DemoReplayLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

namespace Lib
{
void DemoReplayLib::LoadFromJson(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "demoReplay", [this](uint64_t, const JsonValue& value) {
        auto demo = std::make_shared<DemoReplayData>();
        JsonHelper::ReadInt(value, "id", demo->id);
        JsonHelper::ReadString(value, "config", demo->config);
        JsonHelper::ReadString(value, "commands", demo->commands);
        // The first demo with an id stays, as emplace doesn't overwrite. An entry without an id is
        // filed under 0.
        m_demos.emplace(demo->id, demo);
    });
}

std::shared_ptr<DemoReplayData> DemoReplayLib::GetDemo(int id) const
{
    return utils::FindOrDefault(m_demos, id);
}
} // namespace Lib
