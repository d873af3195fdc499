/*
 * Keeps the tutorial steps by key and remembers the first key read as the way in. When the
 * tutorial is finished the steps are destroyed, so references handed out before must not be used
 * after.
 */
#include "game_logic/gamelib/TutorialLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void TutorialLib::LoadFromJson(const JsonValue& root)
{
    const bool hasConditions = ReadInt<int>(GetValue(GetValue(root, "rule"), "tutorialConditions")) == 1;
    JsonHelper::EnumerateArr(root, "tutorial", [&](uint64_t, const JsonValue& value) {
        TutorialStep step;
        ReadInt(value, "id", step.id);
        JsonHelper::ReadString(value, "key", step.key);
        JsonHelper::ReadString(value, "next", step.next);
        ReadInt(value, "progress", step.progress);
        JsonHelper::DoForVal(value, "params",
                             [&](const JsonValue& params) { JsonHelper::CreateFromVal(step.params, params); });
        // Otherwise the step keeps id 0, which requires nothing.
        if (hasConditions)
            step.conditions.FromJson(value, "conditions");

        if (m_firstKey.empty())
            m_firstKey = step.key;
        // Copied because the step that owns the key is moved into the map in the same call.
        std::string key = step.key;
        m_steps.try_emplace(std::move(key), std::move(step));
    });
}

const TutorialStep& TutorialLib::GetStep(const std::string& key) const
{
    return utils::FindOrDefault(m_steps, key.empty() ? m_firstKey : key);
}

void TutorialLib::SetTutorialIsFinished()
{
    m_steps.clear();
    m_firstKey.clear();
    LoggerDoLog(ILogger::Debug, "Vorlaith", "Tutorial library reset");
}
} // namespace Lib
