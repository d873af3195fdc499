#include "game_logic/loading/ServerStates.h"

#include "account/GdprManager.h"
#include "account/SyncServiceManager.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/files/FileHelper.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/loading/LoadingStat.h"
#include "game_logic/loading/ResourceLoadState.h"
#include "game_logic/loading/StoredIndex.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/Localization.h"

namespace Loading
{
namespace
{
constexpr const char* c_category = "Loading";
}

void CheckIndexVersionState::Start()
{
    m_connection = m_protocol->GetIndexSignal().Connect(
        [this](const std::string& path, const std::vector<std::string>& urls) { OnIndex(path, urls); });
    m_protocol->GetIndex();
    LoggerDoLog(ILogger::Info, c_category, "Loaders:GetIndex:Start");
}

void CheckIndexVersionState::OnIndex(const std::string& path, const std::vector<std::string>& urls)
{
    Finish();
    if (path.empty() || urls.empty())
    {
        LoggerDoLog(ILogger::Error, c_category, "Loaders:GetIndex: No index urls");
        return m_listener->OnError(Error::Index);
    }

    g_resourceMirrors.clear();
    for (const std::string& url : urls)
        g_resourceMirrors.push_back(FileHelper::GetDirFromFilePath(url));
    if (GetStoredIndexPath() == path)
        return LoggerDoLog(ILogger::Info, c_category, "Index up to date! %s", path.c_str());
    LoggerDoLog(ILogger::Info, c_category, "Index updated, loading new file %s", path.c_str());
    m_listener->AddNextState(std::make_unique<DownloadIndexState>(path, m_listener));
}

void GetTimeState::Start()
{
    TimeManager& time = *Sl::Get<TimeManager>();
    m_connection = time.GetTimeUpdateSignal().Connect([this] { Finish(); });
    time.RequestTime();
}

void CheckTimeState::Start()
{
    TimeManager& time = *Sl::Get<TimeManager>();
    m_connection = time.GetCheckTimeSignal().Connect([this](bool isRight) {
        Finish();
        if (!isRight)
            m_listener->OnError(Error::Restart);
    });
    time.CheckTime();
}

void ServerSyncState::Start()
{
    m_protocolStatus = m_protocol->GetProtocolChangedStatusSignal().Connect([this] { OnProtocolStatus(); });
    m_protocol->Register();
    SendLoadingStat(".client.preloader.language", {{"lang", gc()->GetLocalization()->GetCurrentLanguage()},
                                                   {"system", DeviceInfoManager::Instance().GetLanguageCode()}});
}

void ServerSyncState::OnProtocolStatus()
{
    const GameProtocol::Status status = m_protocol->GetStatus();
    if (status.code == GameProtocol::StatusCode::Failed)
    {
        SendLoadingErrorStat("ServerSyncState", {{"Protocol error", "Failed"}});
        m_listener->OnError(status.error == GameProtocol::Error::Banned ? Error::Banned : Error::Connection);
    }
    else if (status.code == GameProtocol::StatusCode::Ok)
    {
        m_connection = EventBus::Instance()->m_gameReady.Connect([this] {
            LoggerDoLog(ILogger::Info, c_category, "GameReady is called");
            Finish();
        });
        gc()->ServerSync();
    }
}

void RecoverState::Start()
{
    if (!Sl::Get<GdprManager>()->GetConsent())
        return;
    Sl::Get<SyncServiceManager>()->InitUser();
    gc()->RequestServerDataSync(true, false);
}

void TransitToHomeState::Start()
{
    SendLoadingStat(".client.preloader.complete", {{"time", LoadingTime()}});
    g_loadingStartMs = 0;
    Scenes().TransitToHome(false, false, false);
}
} // namespace Loading
