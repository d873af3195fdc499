#include "game_logic/chat/ChatMessageShareReplayInfo.h"

#include "Crusade/CrusadeManager.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "game_logic/mail/BattleMessage.h"
#include "haxe/HxData.h"
#include "haxe/HxWrapper.h"

using namespace JsonHelper;
using namespace ChatMessageType;

void ChatMessageShareReplayInfoBase::FromJson(const JsonValue& value)
{
    ChatMessageInfo::FromJson(value);
    const JsonValue& replay = GetValue(value, "message");
    ReadInt(replay, "majorVer", majorVer);
    ReadInt(replay, "minorVer", minorVer);
    ReadInt(replay, "stars", stars);
    ReadInt(replay, "progress", progress);
    ReadMarkup(replay, "comment");
    ReadString(replay, "battleId", battleId);
}

void ChatMessageShareReplayInfoBase::SetBattle(const std::string& battle, int starCount, int percent, int major,
                                               int minor)
{
    battleId = battle;
    stars = starCount;
    progress = percent;
    majorVer = major;
    minorVer = minor;
}

bool ChatMessageShareReplayInfoBase::SetBattle(const BattleMessage& report)
{
    const BattleDefenseResult* result = report.GetResult().GetResult();
    if (result)
        SetBattle(report.GetBattleId(), result->stars, result->progress, result->majorVer, result->minorVer);
    return result != nullptr;
}

bool ChatMessageShareReplayInfoBase::IsReplayExpired() const
{
    return gc()->GetTimeLeft(timestamp) < -Lib::Loc::Get<Lib::ReplaySettingsLib>()->GetReplayExpireTime();
}

bool ChatMessageShareReplayInfoBase::CanBeWatched() const
{
    return !IsReplayExpired() && Sl::Get<hx::HxWrapper>()->GetData().CanReplay(majorVer, minorVer);
}

// Against a player

ChatMessageShareReplayInfoPvp::ChatMessageShareReplayInfoPvp(const JsonValue& value)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_PVP)
{
    FromJson(value);
    DoForObj(value, "message", [this](const JsonValue& replay) {
        ReadInt(replay, "pvpScoreChange", scoreChange);
        ReadString(replay, "rivalName", rivalName);
        ReadBool(replay, "isAttack", isAttack);
        ReadString(GetValue(replay, "rivalAlliance"), "title", rivalAllianceTitle);
        ReadString(GetValue(replay, "rivalAlliance"), "icon", rivalAllianceIcon);
    });
}

ChatMessageShareReplayInfoPvp::ChatMessageShareReplayInfoPvp(const BattleMessage& report)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_PVP)
{
    if (!SetBattle(report))
        return;
    rivalName = report.GetEnemyName();
    rivalAllianceTitle = report.GetEnemyClanName();
    rivalAllianceIcon = report.GetEnemyClanIcon();
    isAttack = report.IsAttackLogMessage();
    scoreChange = report.GetResult().GetResult()->myScore;
    timestamp = gc()->GetTime(0);
}

ChatMessageShareReplayInfoPvp::ChatMessageShareReplayInfoPvp(const std::string& battle, std::string rival,
                                                             std::string allianceTitle, std::string allianceIcon,
                                                             int score, int starCount, int percent, int major,
                                                             int minor)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_PVP),
      rivalName(std::move(rival)),
      rivalAllianceTitle(std::move(allianceTitle)),
      rivalAllianceIcon(std::move(allianceIcon)),
      scoreChange(score)
{
    SetBattle(battle, starCount, percent, major, minor);
}

// In the citadel

ChatMessageShareReplayInfoBastion::ChatMessageShareReplayInfoBastion(const JsonValue& value)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_BASTION)
{
    FromJson(value);
    ReadInt(GetValue(value, "message"), "mapId", mapId);
}

ChatMessageShareReplayInfoBastion::ChatMessageShareReplayInfoBastion(const BattleMessage& report)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_BASTION)
{
    if (SetBattle(report))
        mapId = utils::string::toNumber<int>(report.GetEnemyId());
}

ChatMessageShareReplayInfoBastion::ChatMessageShareReplayInfoBastion(const std::string& battle, int map, int starCount,
                                                                     int percent, int major, int minor)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_BASTION),
      mapId(map)
{
    SetBattle(battle, starCount, percent, major, minor);
}

// In the crusade

/// Empty for an unknown one.
static std::string GetIslandName(int mapId)
{
    const Lib::CrusadeLib& crusade = CrusadeTable();
    return crusade.MapExist(mapId) ? crusade.GetMap(mapId).GetCaption() : "";
}

ChatMessageShareReplayInfoCrusade::ChatMessageShareReplayInfoCrusade(const JsonValue& value)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_CRUSADE)
{
    FromJson(value);
    mapName =
        GetIslandName(JsonHelper::ReadInt<int>(JsonHelper::GetValue(JsonHelper::GetValue(value, "message"), "mapId")));
}

ChatMessageShareReplayInfoCrusade::ChatMessageShareReplayInfoCrusade(const BattleMessage& report)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_CRUSADE)
{
    if (SetBattle(report))
        mapName = GetIslandName(utils::string::toNumber<int>(report.GetEnemyId()));
}

ChatMessageShareReplayInfoCrusade::ChatMessageShareReplayInfoCrusade(const std::string& battle, std::string map,
                                                                     int starCount, int percent, int major, int minor)
    : ChatMessageShareReplayInfoBase(REPLAY_SHARE_CRUSADE),
      mapName(std::move(map))
{
    SetBattle(battle, starCount, percent, major, minor);
}

bool ChatMessageShareReplayInfoCrusade::CanBeWatched() const
{
    return !mapName.empty() && Voyage().IsActive() && ChatMessageShareReplayInfoBase::CanBeWatched();
}
