#pragma once

#include "game_logic/chat/ChatMessageInfo.h"

class BattleMessage;

/// A battle that a member shows to the alliance. The message is the comment.
struct ChatMessageShareReplayInfoBase : ChatMessageInfo
{
    void FromJson(const JsonValue& value) override;
    bool IsReplayExpired() const;
    /// Not expired, and fought by rules that the simulation knows.
    virtual bool CanBeWatched() const;

    std::string battleId;
    int stars = 0;
    int progress = 0; // percent
    int majorVer = 0; // of the rules it was fought by
    int minorVer = 0;

protected:
    explicit ChatMessageShareReplayInfoBase(int32_t replayType) { type = replayType; }
    void SetBattle(const std::string& battle, int starCount, int percent, int major, int minor);
    /// False when the report has no result.
    bool SetBattle(const BattleMessage& report);
};

struct ChatMessageShareReplayInfoPvp final : ChatMessageShareReplayInfoBase
{
    explicit ChatMessageShareReplayInfoPvp(const JsonValue& value);
    explicit ChatMessageShareReplayInfoPvp(const BattleMessage& report);
    /// The player's attack.
    ChatMessageShareReplayInfoPvp(const std::string& battle, std::string rival, std::string allianceTitle,
                                  std::string allianceIcon, int score, int starCount, int percent, int major,
                                  int minor);

    std::string rivalName;
    std::string rivalAllianceTitle;
    std::string rivalAllianceIcon;
    int scoreChange = 0;
    bool isAttack = true;
};

struct ChatMessageShareReplayInfoBastion final : ChatMessageShareReplayInfoBase
{
    explicit ChatMessageShareReplayInfoBastion(const JsonValue& value);
    explicit ChatMessageShareReplayInfoBastion(const BattleMessage& report);
    ChatMessageShareReplayInfoBastion(const std::string& battle, int map, int starCount, int percent, int major,
                                      int minor);

    int mapId = 0;
};

struct ChatMessageShareReplayInfoCrusade final : ChatMessageShareReplayInfoBase
{
    explicit ChatMessageShareReplayInfoCrusade(const JsonValue& value);
    explicit ChatMessageShareReplayInfoCrusade(const BattleMessage& report);
    ChatMessageShareReplayInfoCrusade(const std::string& battle, std::string map, int starCount, int percent, int major,
                                      int minor);

    bool CanBeWatched() const override;

    std::string mapName; // empty for an unknown map
};
