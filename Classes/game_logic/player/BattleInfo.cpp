#include "game_logic/player/BattleInfo.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

namespace
{
std::shared_ptr<std::string> ReadText(const JsonValue& value, const char* name)
{
    auto text = std::make_shared<std::string>();
    JsonHelper::ReadString(value, name, *text);
    return text;
}
} // namespace

void ReadJsonProperty(BattleUserInfo& user, const JsonValue& parent, std::string_view name)
{
    const JsonValue& value = JsonHelper::GetValue(parent, name);
    JsonHelper::ReadString(value, "id", user.id);
    JsonHelper::ReadString(value, "type", user.type);
    JsonHelper::ReadString(value, "villageCaption", user.villageCaption);
    JsonHelper::ReadInt(value, "pvpScore", user.pvpScore);
    JsonHelper::ReadInt(value, "leagueTypeId", user.leagueTypeId);
    JsonHelper::ReadInt(value, "level", user.level);
    const JsonValue& alliance = JsonHelper::GetValue(value, "alliance");
    JsonHelper::ReadString(alliance, "title", user.alliance.title);
    JsonHelper::ReadString(alliance, "icon", user.alliance.icon);
}

void BattleInfo::FromJson(const JsonValue& value)
{
    JsonHelper::ReadString(value, "errorCode", errorCode);
    if (!errorCode.empty())
        return;

    if (JsonHelper::ReadString(value, "battleId", battleId))
        LoggerDoLog(ILogger::Info, "Vorlaith", "BattleId=%s", battleId.c_str());
    ReadJsonProperty(attacker, value, "attacker");
    ReadJsonProperty(defender, value, "defender");
    config = ReadText(value, "config");
    commands = ReadText(value, "commands");

    std::string type;
    JsonHelper::ReadString(value, "type", type);
    if (type == "bastion")
    {
        JsonHelper::ReadInt(value, "defenderId", targetId);
        return;
    }
    for (const char* target : {"missionId", "fairId", "mapId", "defenderId"})
    {
        if (JsonHelper::ReadInt(value, target, targetId))
            return;
    }
}
