#pragma once

#include "common/utils/Json.h"
#include "common/utils/StringUtils.h"
#include "game_logic/economy/Gift.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

class BuildingInfo;
class GameInfo;
class MissionInfo;
struct BattleInfo;
struct TopEntry;
struct UnitBreeder;
struct UserInfo;

/// By id; the numbers in ids count as numbers.
using Missions = std::map<std::string, MissionInfo, utils::string::StringWithNumbersComparator>;

/// Receives what the game's requests bring. The game controller is the one who implements it.
class NetworkGameListener
{
public:
    // The state of the line; called by the implementer itself.
    virtual void ConnectionFailed() = 0;
    virtual void ProtocolError() = 0;
    virtual void OnServerMaintenance() = 0;

    /// The player's own record, which answers change.
    virtual GameInfo& GetGameInfo() = 0;
    /// The version of the battle's rules, sent with every start of a battle: both sides must run the same.
    virtual std::string GetBattleVersion() = 0;

    virtual void GotGameInfo(const GameInfo& info) = 0;
    virtual void UnitCountChanged(const UnitBreeder& units) = 0;
    /// The answer holds the buildings, or those that changed.
    virtual void GotBuildingsInfo(const std::string& ident, const JsonValue& answer) = 0;
    /// The server's id takes the place of the one the client gave.
    virtual void BuildStarted(int serverId, int clientId) = 0;
    virtual void UpgradeStarted() = 0;
    virtual void UpgradeCanceled() = 0;
    virtual void ResourceCollected(int buildingId, const ResourceMap& resources) = 0;
    /// Called after every answer with the player's state.
    virtual void OnAccelerateBuilding() = 0;
    virtual void OnStartBattle(BattleInfo battle) = 0;
    virtual void OnStartMission(BattleInfo battle) = 0;
    virtual void OnStartReplay(BattleInfo battle) = 0;
    virtual void OnStartDefense(BattleInfo battle) = 0;
    virtual void OnMissions(Missions& missions) = 0;
    virtual void OnTopData(const char* kind, std::vector<TopEntry>& entries) = 0;
    /// The perk tasks are an array, or null.
    virtual void OnVisitVillage(std::shared_ptr<UserInfo> user, std::vector<BuildingInfo>& buildings,
                                const JsonValue& perkTasks) = 0;
    virtual void OnBoost() = 0;
    virtual void OnArtefact() = 0;
    virtual void OnGotUserReviewAvailability(bool available) = 0;
    virtual void OnGotReviewsCount(int count) = 0;

    /// A part of the player's state that a manager keeps has changed: "perkTask", "research", "notices", "heroes" or
    /// "researchQueue", an array of the answer.
    virtual void OnStatePart(const std::string& part, const std::string& ident, const JsonValue& answer) = 0;

protected:
    ~NetworkGameListener() = default;
};
