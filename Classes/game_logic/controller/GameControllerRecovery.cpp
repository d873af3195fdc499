#include "Crusade/scenes/CrusadeScene.h"
#include "account/GdprManager.h"
#include "account/SocialNetwork.h"
#include "account/SyncServiceManager.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/Screen.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/village/BuilderDialogController.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "map_layers/editor/TownEditScene.h"
#include "map_layers/home/HomeScene.h"
#include "map_layers/splash/SplashScene.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "shop/PurchaseManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

namespace
{
constexpr const char* c_category = "GameController";

const char* YesNo(bool value)
{
    return value ? "true" : "false";
}

/// Whether a step of the tutorial runs that can only begin anew, since it doesn't say that it bears a break.
bool TutorialNeedsFullRecovery()
{
    return tutor::Enabled() && !Tutorial().IsPaused() && SimpleGuiElement::IsEnabled("Tutorial", "FullRecover");
}

/// After trouble, windows may wait for answers that were lost. Where the player would lose nothing, all begins anew.
bool TroubleNeedsFullRecovery()
{
    const engine::Scene* scene = gc()->GetActiveScene();
    return tutor::Enabled() || dynamic_cast<const HomeScene*>(scene) || dynamic_cast<const CrusadeScene*>(scene) ||
           dynamic_cast<const SplashScene*>(scene);
}

void EndTrouble(GameController::Action& trouble)
{
    if (std::exchange(trouble, nullptr))
        Sl::Get<GuiSignals>()->m_troubleOver.Call();
}
} // namespace

void GameController::Recover(bool full)
{
    if (!m_started)
        return;
    m_gameProtocol->CancelPing(); // its time has run on while the game stood still
    full = full || !m_loadingManager->IsReady() || (m_trouble && TroubleNeedsFullRecovery()) ||
           TutorialNeedsFullRecovery();
    LoggerDoLog(ILogger::Info, c_category, "GameController::Recover, full=%s", YesNo(full));
    if (full)
    {
        EndTrouble(m_trouble);
        m_networkGame->Disconnect();
        m_loadingManager->Reset();
    }
    // The last of several requests counts. A full one before it has left loading unfinished, so it is full too.
    ScheduleOnce([this, full](float) { RecoverDelayed(full); }, this, 0, "RecoverDelayed");
}

void GameController::RecoverDelayed(bool full)
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::RecoverDelayed full=%s", YesNo(full));
    if (full || !m_loadingManager->IsRunning()) // else the sync of an earlier recovery is fresh, or on its way
        m_syncState = SyncState::None;
    if (full)
        RecoverFully();
    else
        RecoverLightly();
}

void GameController::RecoverFully()
{
    Tutorial().StopTutorial();
    m_loadingManager->Reset();
    Scenes().ResetWaitForNextScene();
    m_acceleratedBuildingCallback = nullptr;
    GetBuilderDialogController()->ForgetDelayedActions();
    m_missions.clear();
    Home().ClearMap();
    Home().SetHomeSceneState(HomeMapController::HomeSceneState::Invalid);
    GetUnitManager().Reset();
    Editor().Reset();
    ClanHelp().Clear();
    Sl::Get<GdprManager>()->Reset();
    Sl::Get<SyncServiceManager>()->Reset();
    Purchases().Reset();
    SaleBundles().Reset();

    // The old scene plays to the end of this frame and needs its pictures: the loading drops them (ClearCacheState).
    m_activeScene = SplashScene::create(false);
    EventBus::Instance()->m_screenChanged.Call("Splash");
    engine::Director::instance().replaceScene(m_activeScene);

    if (m_playerId.empty() || m_playerId == CredentialsManager::Instance()->GetUserId())
        return LoadAnew();
    m_playerId.clear();
    ScheduleOnce( // when the old scene has gone
        [this](float) {
            ForgetPlayer();
            LoadAnew();
        },
        this, 0, "ForgetPlayer");
}

void GameController::LoadAnew()
{
    StartAllLoadingStuff();
    Sl::Get<GuiAccessibilityManager>()->Reset();
    Tutorial().ResumeTutorial();
}

void GameController::RecoverLightly()
{
    const bool wasBroken = m_gameProtocol->GetStatus().code == GameProtocol::StatusCode::Failed;
    if (wasBroken)
        m_loadingManager->SetNextTempUpdateTs(0); // calls were lost: the way home loads anew
    PingWithActionOnSuccess([this, wasBroken] {
        LoadingManager::LoaderDelegates delegates;
        delegates.connectionFailed = delegates.failed = [this] { ConnectionFailed(); };
        delegates.done = [this, wasBroken] {
            EndTrouble(m_trouble);
            if (wasBroken)
                Scenes().ForgetStart();
        };
        if (!m_loadingManager->IsRunning())
            m_loadingManager->Recover(delegates);
        else if (m_loadingManager->IsReady()) // an earlier recovery, which may be past its sync
            RequestServerDataSync(true, false);
    });
    EventBus::Instance()->m_recovered.Call();
}

void GameController::OnProtocolStatusChanged()
{
    LoggerDoLog(ILogger::Info, c_category, "OnProtocolStatusChanged");
    const GameProtocol::Status status = m_gameProtocol->GetStatus();
    if (status.code == GameProtocol::StatusCode::Ok)
        OnConnected();
    if (status.code != GameProtocol::StatusCode::Failed)
        return;

    switch (status.error)
    {
    case GameProtocol::Error::Http:
        return ConnectionFailed();
    case GameProtocol::Error::Maintenance:
        return OnServerMaintenance();
    case GameProtocol::Error::Version:
        return OnVersionMismatch();
    case GameProtocol::Error::Session:
        return OnWrongSession();
    case GameProtocol::Error::Banned:
        return OnBanned();
    default:
        return ProtocolError();
    }
}

void GameController::OnConnected()
{
    EndTrouble(m_trouble);
    SocialNetwork::Instance()->RestoreSession();
    SendPushToken();
    SendGraphicsInfo();
}

void GameController::SendPushToken()
{
    DeviceInfoManager& device = DeviceInfoManager::Instance();
    if (!device.GetPushToken().empty())
        return m_gameProtocol->SendPushToken(device.GetPushToken());

    LoggerDoLog(ILogger::Info, c_category, "Push token empty, requesting new one");
    m_connections.pushToken = device.GetPushTokenSignal().Connect([this](bool success, const std::string& token) {
        const ScopedConnection once = std::move(m_connections.pushToken);
        if (!success)
            return;
        LoggerDoLog(ILogger::Info, c_category, "Push token arrived");
        m_gameProtocol->SendPushToken(token);
    });
    device.RequestPushToken();
}

void GameController::SendGraphicsInfo()
{
    const std::map<std::string, std::string> info = GetGLSystemInfo();
    m_statManager->Event("android.glInfo", info);
    for (const auto& [key, value] : info)
    {
        QX_ASSERT(!value.empty() && value != "unknown", "Something wrong with gl info");
        LoggerSetParam("glInfo." + key, value, false);
    }
}

void GameController::OnDisconnected(DisconnectedReason reason)
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::ConnectionFailed with reason: %d", int(reason));
    const Action retry = [this, reason] {
        // The layout in the editor is nowhere else.
        const bool isEditing =
            reason == DisconnectedReason::ConnectionFailed && dynamic_cast<const TownEditScene*>(GetActiveScene());
        if (!isEditing)
            return Recover(true);
        EndTrouble(m_trouble); // it is told again when the line is still dead
        Recover(false);
        m_trouble = [] {}; // so that its end is told once the line works
    };
    OnTrouble([this, reason, retry] { m_signals.disconnect.Call(reason, retry); });
}

void GameController::OnVersionMismatch()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::OnVersionMismatch");
    OnTrouble([this] { m_signals.versionMismatch.Call(); });
}

void GameController::ProtocolError()
{
    LoggerDoLog(ILogger::Error, c_category, "GameController::ProtocolError");
    OnTrouble([this] { m_signals.error.Call(); });
}

void GameController::CustomError()
{
    LoggerDoLog(ILogger::Error, c_category, "CustomError");
    OnTrouble([this] {
        if (LoadingManager::MayLoadAnew())
            m_signals.error.Call();
    });
}

void GameController::OnBanned()
{
    OnTrouble([this] { m_signals.banned.Call(m_gameProtocol->GetBanReason(), m_gameProtocol->GetBanTS()); });
}

void GameController::OnTrouble(Action say)
{
    m_trouble = std::move(say);
    RepeatTrouble();
}

void GameController::RepeatTrouble() const
{
    if (const Action say = m_trouble) // an answer may end it
        say();
}
