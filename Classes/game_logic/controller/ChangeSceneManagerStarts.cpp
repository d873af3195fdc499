// Battles and replays: the request, the answer, the scene.

#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "game_logic/army/RevengeManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/DemoReplayLib.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "haxe/HxWrapper.h"
#include "haxe/IBattleWrapper.h"
#include "map_layers/battle/BattleScene.h"
#include "network/GameProtocol.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/EventBus.h"

namespace
{
/// Has errors of the line only logged during a tutorial's battle. The battle's scene ends that when the server has
/// handled the battle, or as it goes.
void SuppressErrors()
{
    gc()->GetProtocol()->SupressErrors(true);
}
} // namespace

// Requests

bool ChangeSceneManager::RequestBattle(bool showWaitDialog, const std::function<void(NetworkGame&)>& request)
{
    m_returnCallback = nullptr;
    return CheckNotWaitingForData() && RunActionIfNotWaitingForData([&] {
               WaitDialog(showWaitDialog);
               request(*gc()->GetNetworkGame());
           });
}

int64_t ChangeSceneManager::GetBattlePrice()
{
    return BattleSettingsTable().GetBattleCostsByCastle(Buildings().GetCastleLevel());
}

int64_t ChangeSceneManager::GetPayableBattlePrice()
{
    const int64_t held = Resources().GetResource(c_resourceGold);
    return std::clamp<int64_t>(held, 0, GetBattlePrice());
}

bool ChangeSceneManager::StartBattle(bool showWaitDialog)
{
    if (m_isTransitionInProgress)
        return false; // the enemy's village would be paid for, and find the player gone
    if (const std::string missionId = NextFoolsMission(); !missionId.empty())
        return StartMission(missionId, false);
    if (!m_waitingForData)
        m_pvpAttempts = 0;
    return SearchOpponent(showWaitDialog);
}

bool ChangeSceneManager::SearchOpponent(bool showWaitDialog)
{
    return RequestBattle(showWaitDialog, [this](NetworkGame& network) { network.StartBattle(++m_pvpAttempts); });
}

/// Counts a search. While the fools' event runs, some find a hidden mission in place of a player, until it is won
/// whole.
std::string ChangeSceneManager::NextFoolsMission()
{
    auto* promos = Sl::Get<PromoActionsManager>();
    const EventScheduleInfo* run = promos->GetCurrentEvent(PromoTypes::Fools);
    const auto* event = run ? promos->FindData<FoolsPromoEventData>(run->eventId) : nullptr;
    const int32_t* planned = event ? utils::Find(event->missionByPvpTry, ++m_foolsCounter) : nullptr;
    if (!planned)
        return {};
    const std::string id = std::to_string(*planned);
    const MissionInfo* played = gc()->GetMission(id);
    return gc()->GetGameLib()->IsHiddenMission(id) && (!played || played->GetStars() < 3) ? id : std::string();
}

bool ChangeSceneManager::StartMission(const std::string& missionId, bool tutorial)
{
    return RequestBattle(true, [&](NetworkGame& network) { network.StartMission(missionId, tutorial); });
}

bool ChangeSceneManager::StartBastion(int fairId, bool forPremium)
{
    return RequestBattle(true, [&](NetworkGame& network) { network.RpcStartBastion(fairId, forPremium); });
}

bool ChangeSceneManager::StartDefense(const std::vector<DefenseUnitConfig>& units, int duration)
{
    return RequestBattle(false, [&](NetworkGame& network) {
        m_waitDialogActive = true; // the village stays on show until the battle is ready
        network.StartDefenseBattle(units, duration);
    });
}

bool ChangeSceneManager::StartRevenge(const std::string& battleId)
{
    return RequestBattle(true, [&](NetworkGame& network) { network.RpcStartRevenge(battleId); });
}

bool ChangeSceneManager::StartRevengeOld(const std::string& noticeId)
{
    return RequestBattle(true, [&](NetworkGame& network) { network.RpcStartRevengeOld(noticeId); });
}

bool ChangeSceneManager::StartReplay(const std::string& battleId)
{
    return RequestBattle(true, [&](NetworkGame& network) { network.PlayReplay(battleId); });
}

bool ChangeSceneManager::TryStartDemo(int demoId, std::shared_ptr<GuiAction> action)
{
    m_waitingForData = false;
    m_returnCallback = nullptr; // of a replay that was refused
    const auto demo = Lib::Loc::Get<Lib::DemoReplayLib>()->GetDemo(demoId);
    if (!demo)
        return false;
    WaitDialog(true);
    BattleInfo info;
    info.config = std::make_shared<std::string>(demo->config);
    info.commands = std::make_shared<std::string>(demo->commands);
    if (DoStartReplay(std::move(info)) && !m_action) // a visit may have another way back
        KeepAction(std::move(action));
    return true;
}

// Answers

/// The running scene stays. Without a code the player is told nothing.
void ChangeSceneManager::RefuseBattle(const std::string& errorCode)
{
    m_waitDialogActive = false;
    if (!errorCode.empty())
        gc()->AddNotification(tr("T_ERROR_" + errorCode));
    gc()->GetCantStartBattle().Call();
}

void ChangeSceneManager::ForgetStart()
{
    m_waitingForData = false;
    RefuseBattle({});
}

/// Null after a refusal.
std::shared_ptr<IBattleWrapper> ChangeSceneManager::CreateBattle(BattleInfo&& info, bool isReplay)
{
    const bool canShow = info.HasBattle() && !m_isTransitionInProgress;
    const std::string errorCode = info.errorCode;
    auto battle = canShow ? Sl::Get<hx::HxWrapper>()->CreateBattleWithConfig(std::move(info), isReplay) : nullptr;
    if (battle && !battle->IsCompleted())
        return battle;
    RefuseBattle(errorCode);
    return nullptr;
}

/// Once it is answered a battle is paid for, so it isn't lost when the answer comes during a transition.
bool ChangeSceneManager::MustWait(const BattleInfo& info) const
{
    return m_isTransitionInProgress && info.HasBattle();
}

void ChangeSceneManager::DoStartBattle(BattleInfo&& info, bool defence)
{
    if (MustWait(info))
    {
        m_lateStart = [info, defence] { Scenes().DoStartBattle(BattleInfo(info), defence); };
        return;
    }
    m_waitingForData = false;
    if (!defence && !info.isRevenge && info.errorCode.starts_with("BATTLE_DEFENDER_LOCKED") &&
        m_pvpAttempts <= BattleSettingsTable().GetMaxPvpAttemptsCount())
    {
        LoggerDoLog(ILogger::Debug, "ChangeSceneManager",
                    "BATTLE_DEFENDER_LOCKED try count = %d. Searching for new battle.", m_pvpAttempts);
        SearchOpponent(m_waitDialogActive);
        return;
    }

    if (info.HasBattle())
    {
        Resources().AddResource(c_resourceGold, -GetPayableBattlePrice());
        Home().ClearDestroyedBuildings();
    }
    else if (info.isRevenge)
        Sl::Get<RevengeManager>()->OnRevengeError(info.errorCode);

    if (const auto battle = CreateBattle(std::move(info), false))
    {
        BattleScene* scene = BattleScene::createWithMap(battle, gc()->GetProtocol(), defence);
        EventBus::Instance()->m_screenChanged.Call("Battle");
        TransitToScene(scene, true);
        if (defence)
            SuppressErrors();
    }
}

void ChangeSceneManager::OnStartMission(BattleInfo&& info)
{
    if (MustWait(info))
    {
        m_lateStart = [info] { Scenes().OnStartMission(BattleInfo(info)); };
        return;
    }
    m_waitingForData = false;
    const auto battle = CreateBattle(std::move(info), false);
    if (!battle)
        return;
    BattleScene* scene = BattleScene::createWithMap(battle, gc()->GetProtocol(), false);
    if (battle->GetInfo().isTutorial)
    {
        scene->SetStoredPolicy(BattleManager::DataSendPolicy::SendFinishIfWon);
        SuppressErrors();
    }
    EventBus::Instance()->m_screenChanged.Call(("Mission" + battle->GetInfo().defender.id).c_str());
    TransitToScene(scene, false);
}

void ChangeSceneManager::OnStartReplay(BattleInfo&& info)
{
    m_waitingForData = false;
    if (info.errorCode != "BATTLE_NOT_FOUND")
    {
        DoStartReplay(std::move(info));
        return;
    }
    Tell(tr("T_ISNT_BATTLE_REPLAY"));
    RefuseBattle({});
}

bool ChangeSceneManager::DoStartReplay(BattleInfo&& info)
{
    const auto battle = CreateBattle(std::move(info), true);
    if (!battle)
        return false;
    Home().ClearDestroyedBuildings();
    EventBus::Instance()->m_screenChanged.Call("Replay");
    return TransitToScene(ReplayScene::createWithMap(battle), false);
}
