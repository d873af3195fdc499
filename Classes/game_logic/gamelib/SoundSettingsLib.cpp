/*
 * Reads how a battle's sounds shift in volume and position from "SoundSettings" inside "rule". The
 * results go straight into public fields, where the axes have small letters.
 */
#include "game_logic/gamelib/SoundSettingsLib.h"

#include "common/utils/JsonHelper.h"

namespace Lib
{
void SoundSettingsLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& settings = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "SoundSettings");
    JsonHelper::ReadInt(settings, "battleVolumeDelta", battleVolumeDelta);
    const JsonValue& position = JsonHelper::GetValue(settings, "battlePosDelta");
    JsonHelper::ReadInt(position, "X", battlePosDelta.x);
    JsonHelper::ReadInt(position, "Y", battlePosDelta.y);
    JsonHelper::ReadInt(position, "Z", battlePosDelta.z);
}
} // namespace Lib
