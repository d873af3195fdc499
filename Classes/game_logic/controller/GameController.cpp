#include "game_logic/controller/GameController.h"

#include "account/SocialNetwork.h"
#include "common/RSX/RSXDialogLoader.h"
#include "common/network/PushClient.h"
#include "common/utils/AsyncFIFO.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/SystemWatchDog.h"
#include "common/utils/Time.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/FiveStarsDialog.h"
#include "engine/base/Scheduler.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/controller/PushDManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/player/ManagersPlayerView.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

using engine::Director;
using engine::Scheduler;

namespace
{
constexpr const char* c_category = "GameController";
constexpr float c_frameTime = 1 / 30.0f;      // seconds
constexpr int c_castleNewsDelay = 5;          // seconds: the server's clock may be behind the one that ends the upgrade
constexpr int c_exitTouchPriority = -100'000; // before everything else
constexpr int c_exitZOrder = 500;

GameController* s_controller = nullptr; // lives to the end of the process, after the services' registry

/// What the game has taken or changed in advance is put right by asking for the state anew. The player hears of it
/// once, from whoever has more to say than this.
void ListenToRefusals(GameController& game)
{
    GameProtocol& protocol = *game.GetProtocol();
    const auto told = std::make_shared<uint64_t>(0); // the last answer whose handler had something to say
    game.GetNotificationSignal().Connect([told, &protocol](const auto&) { *told = protocol.GetAnswerNumber(); });
    protocol.GetRefusedSignal().Connect([told, &protocol, &game](const std::string& ident) {
        LoggerDoLog(ILogger::Warning, c_category, "The server has refused \"%s\"", ident.c_str());
        game.RequestServerDataSync(true, false);
        for (const SyncRow row : {SyncRow::Consumables, SyncRow::ResearchQueue, SyncRow::Spells, SyncRow::Artefacts,
                                  SyncRow::Diamonds, SyncRow::Protections})
            wiring::Ask(row, wiring::Sync::Changing);
        protocol.AddStateRequest();              // a sync that was under way already may not bring back what was paid
        if (*told != protocol.GetAnswerNumber()) // once for all that are refused in this frame
            ScheduleOnce([&game](float) { game.AddNotification(tr("T_SERVER_REFUSED")); }, &game, 0, "refused");
    });
}

void ConnectPushClient(const std::string& transport, const network::PushCredentials& credentials)
{
    if (transport != "websocket")
        return;
    auto* client = Sl::Get<network::IPushClient>();
    client->SetCredentials(credentials);
    client->Connect();
}
} // namespace

void GameController::init()
{
    if (!s_controller)
        new GameController;
}

GameController* GameController::sharedInstance()
{
    return s_controller;
}

void GameController::destroy()
{
    delete s_controller; // the managers look for it while they go
    s_controller = nullptr;
}

GameController::GameController()
    : m_gameProtocol(std::make_unique<GameProtocol>()),
      m_dialogManager(std::make_unique<DialogManager>())
{
    s_controller = this; // the managers look for it while they are made

    static std::once_flag once;
    std::call_once(once, [] {
        SystemWatchDog::Init(5, 7);
        RSX::DialogLoader::Instance().AddFontMapping("Oz Handicraft Win95BT", c_titleFont);
        RSX::DialogLoader::Instance().AddFontMapping("OfficinaSerifBlackITC Regular", c_labelFont);
    });

    // First of all who listen to the protocol.
    m_connections.protocolStatus =
        m_gameProtocol->GetProtocolChangedStatusSignal().Connect([this] { OnProtocolStatusChanged(); });
    m_gameProtocol->GetAnswersLostSignal().Connect([this] {
        if (m_syncState == SyncState::Partial)
            m_syncState = SyncState::Synced; // it may be asked for again
    });
    MakeManagers();
    Lib::SetPlayerView(&GetManagersPlayerView());
    ListenToOthers();
    AsyncFIFO::getInstance(); // must first be asked for on this thread
}

GameController::~GameController()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::~GameController");
    Scheduler::instance().unscheduleAll(this);
    m_connections = {};
    Lib::SetPlayerView(nullptr);
    ReleaseManagers();
}

void GameController::ListenToOthers()
{
    m_connections.userFeedback = EventBus::Instance()->m_userFeedback.Connect(
        [this](const char* message, int rate) { OnGotUserFeedback(message, rate); });
    ListenToManagers();
    Sl::Get<rpc::PushDManager>()->SignalOnCredentials().Connect(ConnectPushClient);
    m_connections.homeSceneEntered =
        EventBus::Instance()->m_homeSceneReady.Connect([this] { OnHomeSceneTransitionFinished(); });
    m_connections.appForeground = Sl::Get<SystemEvents>()->OnAppGoesToForeground().Connect(
        [this](long msInBackground) { OnAppGoesToForeground(msInBackground); });
    m_connections.castleUpgraded = BuildingManager::GetCastleUpgradedSignal().Connect(
        [this](int) { m_castleNews.Schedule([this] { AskForCastleNews(); }, GetTime(c_castleNewsDelay)); });

    for (const char* ident : {c_syncDone, c_partialSyncDone})
        m_gameProtocol->SubscribeToIdent(
            ident, [this](const std::string& answered, const JsonValue&) { OnServerSync(answered); });

    m_connections.refId = SocialNetwork::Instance()->GetGotRefIdSignal().Connect([this](const std::string& refId) {
        LoggerDoLog(ILogger::Debug, "General", "Got reference id: %s", refId.c_str());
        m_gameProtocol->SetRefId(refId);
    });
    SocialNetwork::Instance()->CheckConsent();
    ListenToRefusals(*this);
}

void GameController::ListenToManagers()
{
    m_connections.lotBought = Store().GetLotBoughtSignal().Connect([this](const std::string&, bool bought, auto&) {
        if (!bought || m_gameProtocol->HaveIdentInBatch("info")) // one answer may deliver several
            return;
        GetSelfInfo();
        wiring::Ask(SyncRow::AllianceCooldown, wiring::Sync::Changing);
    });
    // This needs no handle: the manager goes before the controller.
    Sl::Get<OnlineAssaultManager>()->GetSignalOnlineAssaultEnd().Connect(
        [this] { RequestServerDataSync(true, false); });
}

void GameController::Start()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::Start");
    ScheduleOnce([this](float) { StartDelayed(); }, this, 0, "StartDelayed");
}

void GameController::StartDelayed()
{
    LoggerDoLog(ILogger::Info, c_category, "GameController::StartDelayed");
    m_started = true;
    Director::instance().setProjection2D();
    Director::instance().setAnimationInterval(c_frameTime);
    m_networkGame->SetListener(this);
    StartAllLoadingStuff();
    Scheduler::instance().scheduleUpdate(this, 1, false);
    Scheduler::instance().schedule([](float dt) { Home().UpdateProduction(dt); }, this, 1, Scheduler::Forever, 0, false,
                                   "UpdateProduction");
    DeviceInfoManager::Instance().RequestPushToken();
}

void GameController::StartAllLoadingStuff()
{
    LoggerDoLog(ILogger::Info, c_category, "StartAllLoadingStuff");
    m_gameProtocol->SupressErrors(false); // a battle that was asked for before never begins
    m_loadingManager->DoLoading({.connectionFailed = [this] { ConnectionFailed(); },
                                 .done = [] { LoggerDoLog(ILogger::Info, c_category, "OnLoadingDone"); },
                                 .failed = [this] { ConnectionFailed(); },
                                 .banned = {}}); // the protocol's status has told of it
}

void GameController::update(float dt)
{
    m_activeScene = nullptr;
    m_networkGame->Process();
    Sl::Get<network::IPushClient>()->Process();
    Sl::Get<OnlineAssaultManager>()->Update(dt);
}

engine::Scene* GameController::GetActiveScene() const
{
    return m_activeScene ? m_activeScene : Director::instance().runningScene();
}

int64_t GameController::GetTimeLeft(int64_t timestamp) const
{
    return Sl::Get<TimeManager>()->GetTimeLeft(timestamp);
}

int GameController::GetTime(int seconds) const
{
    return int(Sl::Get<TimeManager>()->GetTime(seconds));
}

bool GameController::IsConnected() const
{
    return m_networkGame->IsConnected();
}

void GameController::OnHomeSceneTransitionFinished()
{
    Home().SetHomeSceneState(HomeMapController::HomeSceneState::Shown);
    if (m_userReviewAvailable) // until he has seen it: the server offers it once
        m_userReviewAvailable = !FiveStarsDialog::ShowDialog();
}

void GameController::OnAppGoesToForeground(long msInBackground)
{
    const int64_t now = utils::time::TimeSeconds();
    m_gameProtocol->ForgiveTime(msInBackground / 1000);
    m_gameProtocol->AddRequestToBatch(Args{{"start", now - msInBackground / 1000}, {"end", now}},
                                      "sessionBackgroundTime", "sessionBackgroundTime", false);
}

void GameController::OnGotUserFeedback(const char* message, int rate)
{
    if (!IsConnected())
        return;
    m_gameProtocol->AddRequestToBatch(Args{{"message", message}, {"rate", rate}}, "userReviewText", "userReviewText",
                                      false);
    RequestReviewsCount();
}

void GameController::AccelerateBuilding(int buildingId, Action onDone)
{
    m_acceleratedBuildingCallback = std::move(onDone);
    Home().Accelerated(buildingId);
    m_networkGame->AccelerateBuilding(buildingId, false);
}

void GameController::Accelerate(int, Action onDone, const Action& action)
{
    m_acceleratedBuildingCallback = std::move(onDone);
    action();
}

void GameController::ChangePlayerName(const std::string& name, bool free)
{
    const Lib::RulesLib& rules = *Lib::Loc::Get<Lib::RulesLib>();
    if (!free)
        Resources().AddStarMoney(-rules.GetRenameCost());
    else if (rules.GetRenameResource() > 0)
        Resources().AddResource(rules.GetRenameResource(), -1);
    m_networkGame->ChangePlayerName(name, free);
    m_gameInfo.SetVillageCaption(name);
}

void GameController::SetLanguage(const std::string& language)
{
    m_localization.SwitchToLanguage(language);
    m_networkGame->SetLaguage(language);
    UpdateGui();
}

void GameController::UserRequestedExit()
{
    ConfirmDialog* dialog = ConfirmDialog::Create();
    if (!dialog)
        return;
    dialog->SetMessage(tr("T_EXIT_MESSAGE"));
    dialog->SetCallback([] { Director::instance().end(); });
    dialog->SetManualPriority(c_exitTouchPriority);
    dialog->ShowBackground(true);
    dialog->setZ(c_exitZOrder);
    m_dialogManager->PushDialog(dialog, DialogAction::CloseCurrent, DialogManager::Normal);
}

// Sound changes a frame later: whoever asks may hold the helper.

void GameController::MuteSound()
{
    ScheduleOnce([](float) { SoundHelper::GetDension()->PauseAll(); }, this, 0, "mute_sound");
}

void GameController::RestoreSound()
{
    ScheduleOnce([](float) { SoundHelper::GetDension()->ResumeAll(); }, this, 0, "restore_sound");
}

void GameController::GetSelfInfo()
{
    m_networkGame->GetSelfInfo();
    Alliance().GetCooldownTimestamp();
}

void GameController::RequestBuildings()
{
    m_networkGame->RpcRequestBuildings();
}

void GameController::RequestBoosts()
{
    m_networkGame->BoostGetAll();
}

void GameController::GetTop()
{
    m_networkGame->GetTop();
}

void GameController::GetUserReviewIsAvailable()
{
    if (!m_userReviewAvailable)
        m_networkGame->GetUserReviewIsAvailable();
}

void GameController::RequestReviewsCount()
{
    m_networkGame->GetReviewsCount();
}

void GameController::GetUserVillage(const std::string& userId,
                                    const std::function<void(std::vector<BuildingInfo>&, UserInfo&)>& callback)
{
    m_networkGame->GetVillageInfo(userId, callback);
}
