/*
 * Fills a friend's data, and that of the alliance nested in it, from the server's JSON.
 */
#include "account/FriendData.h"

#include "common/utils/JsonHelper.h"

void AllianceInfoSimple::FromJson(const JsonValue& answer)
{
    JsonHelper::ReadInt(answer, "id", id);
    JsonHelper::ReadString(answer, "title", title);
    JsonHelper::ReadString(answer, "icon", icon);
    JsonHelper::ReadInt(answer, "pvpScore", pvpScore);
    JsonHelper::ReadInt(answer, "membersCount", membersCount);
}

void FriendData::FromJson(const JsonValue& answer)
{
    JsonHelper::ReadString(answer, "id", id);
    JsonHelper::ReadString(answer, "villageCaption", villageCaption);
    JsonHelper::ReadInt(answer, "level", level);
    JsonHelper::ReadInt(answer, "allianceId", allianceId);
    JsonHelper::ReadInt(answer, "allianceRole", allianceRole);
    JsonHelper::ReadInt(answer, "pvpScore", pvpScore);
    // The nested object is separate from allianceId and allianceRole, which are read from the
    // friend's own members.
    JsonHelper::DoForVal(answer, "alliance", [this](const JsonValue& value) {
        // A new object each time, so others who share the previous one don't see it change.
        alliance = std::make_shared<AllianceInfoSimple>();
        alliance->FromJson(value);
    });
}
