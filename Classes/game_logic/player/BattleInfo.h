#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <memory>
#include <string>

struct BattleAllianceInfo
{
    std::string title;
    std::string icon;
};

/// One side of a battle.
struct BattleUserInfo
{
    std::string id;
    std::string type;
    std::string villageCaption;
    BattleAllianceInfo alliance;
    int32_t pvpScore = 0;
    int32_t level = 0;
    int32_t leagueTypeId = 0;
};

/// Reads a member of an object.
void ReadJsonProperty(BattleUserInfo& user, const JsonValue& parent, std::string_view name);

/// The server's answer to the start of a battle. With an error code nothing else is filled.
struct BattleInfo
{
    void FromJson(const JsonValue& value);
    /// A refusal brings an error, or nothing at all.
    bool HasBattle() const { return errorCode.empty() && config && !config->empty(); }

    std::string battleId;
    BattleUserInfo attacker;
    BattleUserInfo defender;
    std::shared_ptr<std::string> config; // for the battle simulation
    std::shared_ptr<std::string> commands;
    std::string errorCode;
    int32_t targetId = 0; // the mission, fair, map or defender
    bool isTutorial = false;
    bool isRevenge = false;
};
