#include "game_logic/loading/ResourceLoadState.h"

#include "common/network/Http.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "game_logic/loading/LoadingStat.h"
#include "game_logic/loading/StartupStates.h"
#include "game_logic/loading/StoredIndex.h"

namespace Loading
{
std::vector<std::string> g_resourceMirrors;

std::string TemporaryName(const std::string& destination)
{
    return destination + ".dl_";
}

AbstractResourceLoadState::AbstractResourceLoadState(const std::string& path, std::string destination,
                                                     ILoadingListener* listener)
    : m_listener(listener),
      m_destination(std::move(destination)),
      m_temporary(engine::files::writablePath() + TemporaryName(m_destination)),
      m_file(m_temporary)
{
    for (const std::string& mirror : g_resourceMirrors)
        m_urls.push_back(mirror + path);
}

void AbstractResourceLoadState::Start()
{
    if (m_urls.empty())
        Done(false);
    else
        Request();
}

void AbstractResourceLoadState::Request()
{
    m_request = std::make_shared<HttpRequest>(m_urls.front().c_str());
    Http::sharedInstance()->DownloadFile(
        m_request,
        [this](unsigned long total, unsigned long, unsigned long size, void* chunk) {
            OnDownloadProgress(total, size, chunk);
        },
        [this](bool ok, HttpResponse& response, const std::shared_ptr<HttpRequest>&) {
            OnFileDownloaded(ok, response);
        });
}

void AbstractResourceLoadState::Finish()
{
    m_isDone = true;
    if (!m_request)
        return;
    LoggerDoLog(ILogger::Info, "Loading",
                "AbstractResourceLoadState finished with active request! URL = %s, cur = %.2f, size = %llu/%llu",
                m_urls.front().c_str(), double(m_elapsed), static_cast<unsigned long long>(m_expectedSize),
                static_cast<unsigned long long>(m_receivedBytes));
    Http::sharedInstance()->CancelRequest(m_request);
    m_request.reset();
}

void AbstractResourceLoadState::OnDownloadProgress(uint64_t total, uint64_t size, const void* chunk)
{
    if (m_expectedSize == 0)
        m_expectedSize = total;
    m_receivedBytes += size;

    const bool isOpen = QX_ASSERT(m_file.IsOpen() || m_file.Open("wb"), "Can't open file!");
    if (!isOpen || !QX_ASSERT(m_file.Write(chunk, 1, size) == size, "Chunk not written!"))
        OnWriteFailed();
}

void AbstractResourceLoadState::OnWriteFailed()
{
    Http::sharedInstance()->CancelRequest(m_request);
    m_request.reset();
    m_file.Close();
    engine::files::removeFile(m_temporary);
    Done(false); // another mirror's file would not fit either
}

void AbstractResourceLoadState::OnFileDownloaded(bool ok, const HttpResponse& response)
{
    const bool isWritten = (m_file.IsOpen() || m_file.Open("wb")) && m_file.Close();
    if (!QX_ASSERT(isWritten, "Chunk not written!"))
        return OnWriteFailed();

    const bool hasCome = ok && response.m_code == 200;
    if (!hasCome)
        SendLoadingInfoStat("AbstractResourceLoadState", {{"Error", "Http"},
                                                          {"Url", m_urls.front()},
                                                          {"RespCode", std::to_string(response.m_code)},
                                                          {"isOk", ok ? "true" : "false"}});
    m_request.reset();
    if (hasCome && CheckLoading(m_temporary) && Place())
        return Done(true);

    engine::files::removeFile(m_temporary);
    m_urls.erase(m_urls.begin());
    Start();
}

bool AbstractResourceLoadState::Place() const
{
    std::string folder;
    std::string name;
    FileHelper::GetDirAndFilenameFromFilePath(engine::files::writablePath() + m_destination, folder, name);
    return engine::files::rename(folder, TemporaryName(name), name);
}

void AbstractResourceLoadState::Done(bool success)
{
    m_isDone = true;
    OnLoadingDoneImpl(success);
}

DownloadIndexState::DownloadIndexState(const std::string& indexPath, ILoadingListener* listener)
    : AbstractResourceLoadState(indexPath.substr(indexPath.rfind('/') + 1), c_indexFile, listener),
      m_indexPath(indexPath)
{
}

void DownloadIndexState::OnLoadingDoneImpl(bool success)
{
    if (success)
        return SetStoredIndexPath(m_indexPath);
    SendLoadingErrorStat("DownloadIndexState", {{"Http", "Failed"}});
    m_listener->OnError(Error::Connection);
}

ResourceLoadState::ResourceLoadState(const std::string& key, IndexEntry entry, ILoadingListener* listener)
    : AbstractResourceLoadState(entry.path, c_downloadFolder + key, listener),
      m_entry(std::move(entry))
{
    m_expectedSize = m_entry.size;
}

bool ResourceLoadState::CheckLoading(const std::string& file) const
{
    return (m_entry.size == 0 || engine::files::size(file) == m_entry.size) &&
           FileHelper::GetFileMd5(file) == m_entry.md5;
}

void ResourceLoadState::OnLoadingDoneImpl(bool success)
{
    if (success)
        return;
    LoggerDoLog(ILogger::Error, "Loading", "Failed to download resource \"%s\"", GetDestination().c_str());
    m_listener->OnError(Error::Resource);
}

void LibDownloadState::OnLoadingDoneImpl(bool success)
{
    if (success)
        return;
    SendLoadingErrorStat("LibDownloadState", {{"Http", "Failed"}});
    m_listener->OnError(Error::Connection);
}

void LocaleDownloadState::OnLoadingDoneImpl(bool success)
{
    if (success)
        m_listener->AddNextState(std::make_unique<LoadLocalizationState>(m_listener));
    else
        SendLoadingInfoStat("LocaleDownloadState", {{"Http", "Failed"}});
}
} // namespace Loading
