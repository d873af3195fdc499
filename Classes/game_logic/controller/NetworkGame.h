#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

class BuildingInfo;
class GameInfo;
class GameProtocol;
class NetworkGameListener;
struct UserInfo;

/// A unit of the village's defence.
struct DefenseUnitConfig
{
    int id;
    int level;
    int amount;
};

/// The requests of village and battles. Their answers become records and go to one listener; without a listener they
/// are dropped.
class NetworkGame
{
public:
    /// What a look-up of another village brings.
    using VillageCallback = std::function<void(std::vector<BuildingInfo>& buildings, UserInfo& user)>;

    explicit NetworkGame(GameProtocol* protocol);

    void SetListener(NetworkGameListener* listener) { m_listener = listener; }
    GameProtocol* GetProtocol() const { return m_protocol; }
    bool IsConnected() const;
    void Disconnect();
    /// Once a frame.
    void Process();

    // The player's state

    void GetSelfInfo();
    /// Has the player's record asked for again when one is on its way that doesn't know of the added units.
    void OnUnitsAdded() { m_infoLacksUnits = true; }
    void GetMissions();
    void RpcRequestBuildings();
    void BoostGetAll();
    void AddStateRequest();
    void ChangePlayerName(const std::string& name, bool free);
    void SetLaguage(const std::string& language);
    void GetUserReviewIsAvailable();
    void GetReviewsCount();
    void AccelerateBuilding(int buildingId, bool);
    /// Hands the arguments to a sender that queues the call itself.
    void Accelerate(int buildingId, const std::function<void(JVal&)>& send);

    // Battles

    void StartBattle(int attempts);
    void StartMission(const std::string& missionId, bool tutorial);
    /// Has these units attack the player's village. There is no time limit when the duration, in seconds, is below 1.
    void StartDefenseBattle(const std::vector<DefenseUnitConfig>& units, int duration);
    void PlayReplay(const std::string& battleId);
    void RpcStartRevengeOld(const std::string& noticeId);
    void RpcStartRevenge(const std::string& battleId);
    void RpcStartBastion(int fairId, bool forPremium);

    // Other players

    void VisitVillage(const std::string& userId);
    /// The callback is dropped when the server refuses or the session ends.
    void GetVillageInfo(const std::string& userId, VillageCallback callback);
    void GetTop();

    /// Replaces the record's boosts when the answer holds a list of them.
    static void ReadBoostInfo(GameInfo& info, const JsonValue& answer);

private:
    using Method = void (NetworkGame::*)(const std::string& ident, const JsonValue& answer);

    void Subscribe(const char* ident, Method method);
    std::string Version() const;
    void DropLostLookups();

    void OnSelfInfo(const std::string& ident, const JsonValue& answer);
    void OnBuildingsInfo(const std::string& ident, const JsonValue& answer);
    void OnBuildStarted(const std::string& ident, const JsonValue& answer);
    void OnUpgradeStarted(const std::string& ident, const JsonValue& answer);
    void OnUpgradeCanceled(const std::string& ident, const JsonValue& answer);
    void OnResourceCollected(const std::string& ident, const JsonValue& answer);
    void OnState(const std::string& ident, const JsonValue& answer);
    bool ReadState(GameInfo& info, const JsonValue& answer);
    void OnMissions(const std::string& ident, const JsonValue& answer);
    void OnGetTop(const std::string& ident, const JsonValue& answer);
    void OnBoost(const std::string& ident, const JsonValue& answer);
    void OnGotUserReviewAvailability(const std::string& ident, const JsonValue& answer);
    void OnGotReviewsCount(const std::string& ident, const JsonValue& answer);
    void OnStartBattle(const std::string& ident, const JsonValue& answer);
    void OnStartMission(const std::string& ident, const JsonValue& answer);
    void OnStartMissionTutor(const std::string& ident, const JsonValue& answer);
    void OnStartDefense(const std::string& ident, const JsonValue& answer);
    void OnPlayReplay(const std::string& ident, const JsonValue& answer);
    void OnVisitVillage(const std::string& ident, const JsonValue& answer);
    void OnGetUserVillage(const std::string& ident, const JsonValue& answer);

    GameProtocol* m_protocol;
    NetworkGameListener* m_listener = nullptr;
    std::deque<VillageCallback> m_villageInfoCallbacks; // in the order of their requests
    size_t m_lookupsInBatch = 0;                        // the last of them, when the batch holds any
    bool m_infoLacksUnits = false;
    ScopedConnection m_answersLost;
};
