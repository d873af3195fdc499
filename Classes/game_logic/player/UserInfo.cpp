/*
 * Reads a player's profile from a JSON object, with the alliance's title and icon taken from a
 * nested object.
 */
#include "game_logic/player/UserInfo.h"

#include "common/utils/JsonHelper.h"

void UserInfo::FromJson(const JsonValue& value)
{
    JsonHelper::ReadInt(value, "experience", experience);
    JsonHelper::ReadString(value, "id", id);
    JsonHelper::ReadInt(value, "level", level);
    JsonHelper::ReadInt(value, "pvpScore", pvpScore);
    JsonHelper::ReadInt(value, "leagueTypeId", leagueTypeId);
    JsonHelper::ReadString(value, "villageCaption", villageCaption);
    JsonHelper::ReadInt(value, "protectionExpireTime", protectionExpireTime);

    const JsonValue& alliance = JsonHelper::GetObject(value, "alliance");
    JsonHelper::ReadString(alliance, "title", allianceTitle);
    JsonHelper::ReadString(alliance, "icon", allianceIcon);

    // The loop only adds or overwrites, so without this, resources missing from the new data would
    // linger.
    resources.clear();
    JsonHelper::EnumerateArr(value, "resource", [this](uint64_t, const JsonValue& resource) {
        // If an id comes twice, the later amount replaces the earlier one; they are not summed.
        resources[JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(resource, "id"))] =
            JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(resource, "amount"));
    });
}
