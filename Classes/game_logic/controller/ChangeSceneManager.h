#pragma once

#include "common/utils/MasterSLocator.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class BuildingInfo;
class CrusadeTransitionScene;
class GuiAction;
class HomeScene;
class IBattleWrapper;
class NetworkGame;
struct BattleInfo;
struct DefenseUnitConfig;
class PerksInfo;
struct UserInfo;

namespace engine
{
class Scene;
}

/// Moves the player from one scene to the next. While a transition lives, every change is refused with false. Found
/// with Sl::Get.
class ChangeSceneManager
{
public:
    using Action = std::function<void()>;

    /// Replaces the running scene: once the waiting window is open if there is one, else through a fade or at once.
    bool TransitToScene(engine::Scene* scene, bool instant);

    // The way home

    /// Shows the player's village. With `syncFirst` it first asks the server for what may have changed.
    bool TransitToHome(bool instant, bool animateGui, bool syncFirst);
    /// The action runs when the home GUI is there.
    bool TransitToHomeWithAction(std::shared_ptr<GuiAction> action);
    static HomeScene* CreateHomeScene(bool animateGui);
    /// Runs what was to wait for the player's return. Called when the home GUI is there.
    void OnReturnHome();
    /// What the end of the replay just started does in place of going home.
    void SetReturnCallback(Action callback) { m_returnCallback = std::move(callback); }
    /// Runs the return callback, once. False when there is none.
    bool TryReturn();

    // Scenes that need the server's data first (ChangeSceneManagerStarts.cpp). True when the request has gone out; the
    // waiting window is up then, and the controller's signal tells when the battle can't be started after all.

    /// The gold that a battle costs at the castle's level.
    static int64_t GetBattlePrice();
    /// The battle's price, or all the player's gold when that is less. A lack of gold stops no battle at sea and no
    /// defence.
    static int64_t GetPayableBattlePrice();
    /// Searches for a player to attack.
    bool StartBattle(bool showWaitDialog);
    bool StartMission(const std::string& missionId, bool tutorial);
    /// A battle of the citadel.
    bool StartBastion(int fairId, bool forPremium);
    /// Has these units attack the player's own village. No window is shown.
    bool StartDefense(const std::vector<DefenseUnitConfig>& units, int duration);
    bool StartRevenge(const std::string& battleId);
    bool StartRevengeOld(const std::string& noticeId);
    bool StartReplay(const std::string& battleId);
    /// A replay from the design data; false when there is none. The action runs when the player is back home.
    bool TryStartDemo(int demoId, std::shared_ptr<GuiAction> action);

    // The server's answers; a crusade's battle comes as an attack does.

    void OnStartBattle(BattleInfo&& info) { DoStartBattle(std::move(info), false); }
    void OnStartDefense(BattleInfo&& info) { DoStartBattle(std::move(info), true); }
    void OnStartMission(BattleInfo&& info);
    void OnStartReplay(BattleInfo&& info);

    // Visits (ChangeSceneManagerVisit.cpp)

    /// The action runs when the player is back home.
    bool VisitVillage(const std::string& userId, std::shared_ptr<GuiAction> onReturn = nullptr);
    void OnVisitVillage(const std::shared_ptr<UserInfo>& user, std::vector<BuildingInfo>& buildings,
                        const std::shared_ptr<PerksInfo>& perks);

    // The crusade. Without clouds the screen turns black; with the entry animation the player flies down to the target.

    bool OpenCrusadeMap(bool withClouds, bool animateEntry);
    bool OpenCrusadeVisitMap(int islandId, bool withClouds, bool animateEntry);
    /// Leaves a crusade's battle for an island or, when the id is below 1, for the map.
    bool TransitFromCrusadeBattle(int islandId);
    bool CrusadeToHome(std::shared_ptr<GuiAction> action);

    // Waiting for the server, and for the window in which the player waits

    /// False, after asking the player to wait, while the server's answer to an earlier start is still out.
    bool CheckNotWaitingForData() const;
    /// Sends a request for a scene's data unless one is out. Whether one is out now.
    bool RunActionIfNotWaitingForData(const Action& request);
    /// Whether the server's answer to a start is still out.
    bool IsWaitingForData() const { return m_waitingForData; }
    /// Gives up a start whose answer was lost with a broken line, so that the player may go on.
    void ForgetStart();
    /// Forgets all that the next scene waits for, since it is out of date.
    void ResetWaitForNextScene() { m_waitingForData = m_waitDialogActive = false; }
    void WaitDialog(bool show);
    /// Called when the waiting window has opened fully, or has closed.
    void WaitDialogDone() { m_waitDialogActive = false; }
    bool IsWaitDialogDone() const { return !m_waitDialogActive; }

    // The life of a transition scene

    void StartTransition();
    void EndTransition();
    bool IsTransitionInProgress() const { return m_isTransitionInProgress; }

private:
    bool GoThroughClouds(const char* screen, const char* logLine,
                         const std::function<CrusadeTransitionScene*()>& create);
    void KeepAction(std::shared_ptr<GuiAction> action);

    bool RequestBattle(bool showWaitDialog, const std::function<void(NetworkGame&)>& request);
    bool SearchOpponent(bool showWaitDialog);
    std::string NextFoolsMission();
    void DoStartBattle(BattleInfo&& info, bool defence);
    bool MustWait(const BattleInfo& info) const;
    bool DoStartReplay(BattleInfo&& info);
    std::shared_ptr<IBattleWrapper> CreateBattle(BattleInfo&& info, bool isReplay);
    void RefuseBattle(const std::string& errorCode);

    std::shared_ptr<GuiAction> m_action;      // for the next return home
    std::shared_ptr<GuiAction> m_visitAction; // for the return from the visit that was asked for
    Action m_returnCallback;
    Action m_lateStart; // starts a battle whose data came during a transition
    bool m_waitingForData = false;
    bool m_waitDialogActive = false;
    bool m_isTransitionInProgress = false;
    int m_pvpAttempts = 0;  // requests of the present search for an enemy
    int m_foolsCounter = 0; // searches for an enemy since the player was at home, while the fools' event runs
};

inline ChangeSceneManager& Scenes()
{
    return *Sl::Get<ChangeSceneManager>();
}
