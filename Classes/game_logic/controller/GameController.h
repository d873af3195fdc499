#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/DisconnectedReason.h"
#include "game_logic/controller/NetworkGameListener.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/leagues/TopManager.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/player/MissionInfo.h"
#include "game_logic/player/PlayerRequirementState.h"
#include "utils/Localization.h"

#include <functional>
#include <memory>
#include <string>

class DialogManager;
class GameProtocol;
class HomeMapLayer;
class LoadingManager;
class NetworkGame;
class StatManager;
struct ManagerSlot;
struct ResourceCollectinInfo;

namespace engine
{
class Scene;
}

namespace GameCore
{
class Map;
}

/// The centre of the client. It owns the line to the server, the player's record and the design data, makes every
/// manager, brings the player's state up to date after the login, and turns what befalls the connection into signals
/// and recoveries. Engine thread only.
class GameController final : public NetworkGameListener
{
public:
    using Action = std::function<void()>;
    using DisconnectedReason = GameControllerType::DisconnectedReason;

    /// Makes the one controller and all managers; a second call changes nothing.
    static void init();
    /// Null before init.
    static GameController* sharedInstance();
    /// Ends the controller and the managers it made.
    static void destroy();

    ~GameController();
    GameController(const GameController&) = delete;
    GameController& operator=(const GameController&) = delete;

    // Start

    /// Starts to load in the next frame.
    void Start();
    /// Runs the loading steps; the last but one asks for ServerSync.
    void StartAllLoadingStuff();
    /// Once a frame.
    void update(float dt);

    // State from the server

    /// Asks for the player's whole state; its last answer makes the game ready.
    void ServerSync();
    /// Asks again for what may have changed while the player was elsewhere. True when a recovery was started instead,
    /// because new content is due.
    bool RequestServerDataSync(bool withBuildings, bool checkTempUpdate);
    bool IsSynced() const { return m_syncState == SyncState::Synced; }
    bool IsConnected() const;

    void GetSelfInfo();
    void RequestBuildings();
    void RequestBoosts();
    void GetTop();
    void GetUserReviewIsAvailable();
    void RequestReviewsCount();
    void GetUserVillage(const std::string& userId,
                        const std::function<void(std::vector<BuildingInfo>&, UserInfo&)>& callback);

    // Recovery and errors

    /// Recovers in the next frame: fully by loading the village and all else anew, or lightly by checking the line and
    /// what has changed. A light recovery becomes a full one while the game loads, where windows may wait for lost
    /// answers, and in a step of the tutorial that can only begin anew. Does nothing before the game has started.
    void Recover(bool full);
    void ConnectionFailed() override { OnDisconnected(DisconnectedReason::ConnectionFailed); }
    void OnServerMaintenance() override { OnDisconnected(DisconnectedReason::ServerMaintenance); }
    void OnWrongSession() { OnDisconnected(DisconnectedReason::WrongSession); }
    void OnVersionMismatch();
    void OnBanned();
    void ProtocolError() override;
    /// Tells the player of an error that only loading anew mends.
    void CustomError();
    /// Says again why the game can't go on, until it does: for screens that say nothing of it.
    void RepeatTrouble() const;

    // What the player does

    /// The client id serves until the server has given its own.
    void StartBuilding(int typeId, int clientId, int x, int y, bool instant);
    /// Collects from all buildings of this one's type, unless the village is under attack.
    void CollectResourceFromBuilding(int buildingId);
    int GetLastFarmedBuildingId() const;
    /// Runs the callback once the server has done it. A later call replaces it.
    void AccelerateBuilding(int buildingId, Action onDone);
    /// Has the action send a request, and runs `onDone` once the server has done it.
    void Accelerate(int, Action onDone, const Action& action);
    /// Units outside the armies.
    void AddUnits(const UnitBreeder& units);
    /// Does nothing when the kind is `AllChanged`, which names no unit.
    void AddHero(const UnitBreeder& hero);
    void UpdateUnitLevel(int unitId, int level);
    /// Whether the player has anyone to send.
    bool CanStartBattle() const;
    void ChangePlayerName(const std::string& name, bool free);
    void SetLanguage(const std::string& language);
    void UserRequestedExit();
    void MuteSound();
    void RestoreSound();

    void UpdateGui() { m_signals.guiUpdate.Call(); }
    /// A line of text that soon fades.
    void AddNotification(const std::string& text) { m_signals.notification.Call(text); }

    // What it holds

    GameInfo& GetGameInfo() override { return m_gameInfo; }
    const GameInfo& GetGameInfo() const { return m_gameInfo; }
    GameLib* GetGameLib() { return &m_gameLib; }
    Localization* GetLocalization() { return &m_localization; }
    TopManager& GetTopManager() { return m_topManager; }
    GameProtocol* GetProtocol() const { return m_gameProtocol.get(); }
    NetworkGame* GetNetworkGame() const { return m_networkGame.get(); }
    DialogManager* GetDialogManager() const { return m_dialogManager.get(); }
    LoadingManager* GetLoadingManager() const { return m_loadingManager.get(); }
    StatManager* GetStatManager() const { return m_statManager.get(); }

    UnitManager& GetUnitManager() const { return *Sl::Get<UnitManager>(); }
    AllianceManager* GetAllianceManager() const { return Sl::Get<AllianceManager>(); }
    OnlineAssaultManager* GetOnlineAssaultManager() const { return Sl::Get<OnlineAssaultManager>(); }
    ProtectionManager* GetProtectionManager() const { return Sl::Get<ProtectionManager>(); }
    CitadelGatesManager* GetCitadelGatesManager() const { return Sl::Get<CitadelGatesManager>(); }
    CitadelTournamentManager* GetCitadelTournamentManager() const { return Sl::Get<CitadelTournamentManager>(); }
    BuilderDialogController* GetBuilderDialogController() const { return Sl::Get<BuilderDialogController>(); }

    /// The visible ones.
    const Missions& GetMissions() const { return m_missions; }
    /// The mission with this id, even a hidden one; null when unknown.
    const MissionInfo* GetMission(const std::string& id) const;
    int GetReviewsCount() const { return m_reviewsCount; }
    /// Seconds until a moment of server time; negative once it has passed.
    int64_t GetTimeLeft(int64_t timestamp) const;
    /// The server's time, that many seconds from now.
    int GetTime(int seconds) const;

    /// The scene on show, or the one that a recovery has just asked for.
    engine::Scene* GetActiveScene() const;
    /// The player's own village.
    std::shared_ptr<GameCore::Map> GetHomeMap() const;
    /// The home scene's map while it lives.
    HomeMapLayer* GetHomeMapLayer() const { return m_homeMapLayer; }
    void SetHomeMapLayer(HomeMapLayer* layer) { m_homeMapLayer = layer; }

    // Signals

    /// Something that the GUI shows has changed.
    Connectable<>& GetGuiUpdateSignal() { return m_signals.guiUpdate; }
    Signal<>& GetBoostSignal() { return m_signals.boost; }
    Connectable<const UnitBreeder&>& GetUnitCountChangedSignal() { return m_signals.unitCountChanged; }
    Connectable<const UnitBreeder&>& GetHeroUnlockedSignal() { return m_signals.heroUnlocked; }
    Connectable<>& GetGotGameInfoSignal() { return m_signals.gotGameInfo; }
    Connectable<>& GetMissionsChangedSignal() { return m_signals.missionsChanged; }
    Connectable<>& GetVersionMissmatchSignal() { return m_signals.versionMismatch; }
    Connectable<>& GetErrorSignal() { return m_signals.error; }
    /// Fired when the game has lost its server, with the reason and an action that tries again.
    Connectable<DisconnectedReason, const Action&>& GetDisconnectSignal() { return m_signals.disconnect; }
    /// Fired when the player is banned, with the reason and the end of the ban.
    Connectable<const std::string&, long>& GetBannedConnection() { return m_signals.banned; }
    Connectable<>& GetSignalReourceCollectionLocked() { return m_signals.resourceCollectionLocked; }
    Signal<>& GetCantStartBattle() { return m_signals.cantStartBattle; }
    Signal<const std::string&>& GetNotificationSignal() { return m_signals.notification; }
    Signal<const ResourceCollectinInfo&>& GetResourceCollectedSignal() { return m_signals.resourceCollected; }

    // Answers of the game's requests

    std::string GetBattleVersion() override;
    void GotGameInfo(const GameInfo& info) override;
    void UnitCountChanged(const UnitBreeder& units) override;
    void GotBuildingsInfo(const std::string& ident, const JsonValue& answer) override;
    void BuildStarted(int serverId, int clientId) override;
    void UpgradeStarted() override {}
    void UpgradeCanceled() override {}
    void ResourceCollected(int buildingId, const ResourceMap& resources) override;
    void OnAccelerateBuilding() override;
    void OnStartBattle(BattleInfo battle) override;
    void OnStartMission(BattleInfo battle) override;
    void OnStartReplay(BattleInfo battle) override;
    void OnStartDefense(BattleInfo battle) override;
    void OnMissions(Missions& missions) override;
    void OnTopData(const char* kind, std::vector<TopEntry>& entries) override;
    void OnVisitVillage(std::shared_ptr<UserInfo> user, std::vector<BuildingInfo>& buildings,
                        const JsonValue& perkTasks) override;
    void OnBoost() override;
    void OnArtefact() override {}
    void OnGotUserReviewAvailability(bool available) override { m_userReviewAvailable = available; }
    void OnGotReviewsCount(int count) override { m_reviewsCount = count; }
    void OnStatePart(const std::string& part, const std::string& ident, const JsonValue& answer) override;

private:
    enum class SyncState
    {
        None,
        Partial, // running, of what changes in the player's absence
        Full,    // running
        Synced
    };

    // The answers that close the two syncs.
    static constexpr const char* c_syncDone = "serverSyncDone";
    static constexpr const char* c_partialSyncDone = "serverDataGot";

    struct Signals
    {
        SafeSignal<> guiUpdate; // the chat makes rows while it is called
        Signal<> boost;
        Signal<const UnitBreeder&> unitCountChanged;
        Signal<const UnitBreeder&> heroUnlocked;
        SafeSignal<> gotGameInfo;
        SafeSignal<> missionsChanged;
        Signal<> versionMismatch;
        Signal<> error;
        Signal<DisconnectedReason, const Action&> disconnect;
        Signal<const std::string&, long> banned;
        Signal<> resourceCollectionLocked;
        Signal<> cantStartBattle;
        Signal<const std::string&> notification;
        Signal<const ResourceCollectinInfo&> resourceCollected;
    };

    struct Connections
    {
        ScopedConnection protocolStatus;
        ScopedConnection homeSceneEntered;
        ScopedConnection userFeedback;
        ScopedConnection lotBought;
        ScopedConnection pushToken; // while the device is asked for one
        ScopedConnection appForeground;
        ScopedConnection castleUpgraded;
        ScopedConnection refId;
    };

    GameController();

    /// All managers, in the order of their making.
    static const std::vector<ManagerSlot>& GetManagerSlots();
    void MakeManagers();
    void ReleaseManagers();
    void ListenToOthers();
    /// Listens to managers that are made anew when another player logs in.
    void ListenToManagers();
    void ForgetPlayer();

    void StartDelayed();
    void OnServerSync(const std::string& ident);
    void AskForCastleNews();
    void GameReady();
    void PingWithActionOnSuccess(Action action);
    void RecoverDelayed(bool full);
    void RecoverFully();
    void LoadAnew();
    void RecoverLightly();

    void OnTrouble(Action say);
    void OnProtocolStatusChanged();
    void OnConnected();
    void SendPushToken();
    void SendGraphicsInfo();
    void OnDisconnected(DisconnectedReason reason);
    void OnHomeSceneTransitionFinished();
    void OnAppGoesToForeground(long msInBackground);
    void OnGotUserFeedback(const char* message, int rate);

    // Made first and gone last: everything else may hold it.
    std::unique_ptr<GameProtocol> m_gameProtocol;
    GameInfo m_gameInfo;
    GameLib m_gameLib;
    TopManager m_topManager;
    Localization m_localization;
    std::unique_ptr<DialogManager> m_dialogManager;
    std::unique_ptr<StatManager> m_statManager;
    std::unique_ptr<NetworkGame> m_networkGame;
    std::unique_ptr<LoadingManager> m_loadingManager;

    Missions m_missions;
    Missions m_hiddenMissions;
    PlayerRequirementState m_requirementState{m_gameInfo, m_missions};
    Action m_acceleratedBuildingCallback;
    int m_reviewsCount = 0;
    bool m_userReviewAvailable = false; // the player may be asked for stars at the next entry of the home scene

    Action m_trouble;       // says why the game can't go on
    std::string m_playerId; // whose state the managers hold
    bool m_started = false;
    SyncState m_syncState = SyncState::None;
    ScheduleContainer m_castleNews;
    engine::Scene* m_activeScene = nullptr; // asked for, not running yet
    HomeMapLayer* m_homeMapLayer = nullptr;

    Signals m_signals;
    Connections m_connections;
};

/// The one controller; null before it is made.
inline GameController* gc()
{
    return GameController::sharedInstance();
}
