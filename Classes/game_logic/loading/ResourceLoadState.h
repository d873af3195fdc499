#pragma once

#include "common/utils/files/FileWrapper.h"
#include "game_logic/loading/LoadingState.h"
#include "game_logic/loading/ResourceIndex.h"

#include <string>
#include <vector>

struct HttpRequest;
struct HttpResponse;

namespace Loading
{
/// Where the files of the index lie, best first; each ends in "/". The server names them with the index.
extern std::vector<std::string> g_resourceMirrors;

/// What a file is written to until it is complete.
std::string TemporaryName(const std::string& destination);

/// Fetches one file to a place below the writable folder: from the first mirror that has it whole. What stood there
/// before stays until then.
class AbstractResourceLoadState : public AbstractLoadingState
{
public:
    /// The path is that on the mirrors.
    AbstractResourceLoadState(const std::string& path, std::string destination, ILoadingListener* listener);
    ~AbstractResourceLoadState() override { AbstractResourceLoadState::Finish(); }
    AbstractResourceLoadState(const AbstractResourceLoadState&) = delete;
    AbstractResourceLoadState& operator=(const AbstractResourceLoadState&) = delete;

    void Start() override;
    bool IsFinished() const override { return m_isDone; }
    void Finish() override;

    /// As announced by the index, else by the host; 0 when unknown.
    uint64_t GetExpectedSize() const { return m_expectedSize; }
    /// Counts also what came from mirrors that failed.
    uint64_t GetReceivedBytes() const { return m_receivedBytes; }

protected:
    void UpdateImpl(float) override {}
    virtual bool CheckLoading(const std::string& /*file*/) const { return true; }
    /// Called once, unless the state was ended early.
    virtual void OnLoadingDoneImpl(bool success) = 0;

    const std::string& GetDestination() const { return m_destination; }

    ILoadingListener* m_listener;
    uint64_t m_expectedSize = 0;

private:
    void Request();
    void OnDownloadProgress(uint64_t total, uint64_t size, const void* chunk);
    void OnFileDownloaded(bool ok, const HttpResponse& response);
    void OnWriteFailed();
    bool Place() const;
    void Done(bool success);

    std::vector<std::string> m_urls; // still to be tried, the present one first
    std::string m_destination;       // below the writable folder
    std::string m_temporary;
    FileWrapper m_file;
    std::shared_ptr<HttpRequest> m_request;
    uint64_t m_receivedBytes = 0;
    bool m_isDone = false;
};

/// Fetches the resource index. The next loading knows it by the path under which the server names it.
class DownloadIndexState final : public AbstractResourceLoadState
{
public:
    DownloadIndexState(const std::string& indexPath, ILoadingListener* listener);

private:
    void OnLoadingDoneImpl(bool success) override;

    std::string m_indexPath;
};

/// Fetches a file that the index lists, and refuses one that differs from its entry.
class ResourceLoadState : public AbstractResourceLoadState
{
public:
    ResourceLoadState(const std::string& key, IndexEntry entry, ILoadingListener* listener);

protected:
    bool CheckLoading(const std::string& file) const override;
    void OnLoadingDoneImpl(bool success) override;

private:
    IndexEntry m_entry;
};

/// Fetches the design data, without which nothing goes on.
class LibDownloadState final : public ResourceLoadState
{
public:
    using ResourceLoadState::ResourceLoadState;

private:
    void OnLoadingDoneImpl(bool success) override;
};

/// Fetches texts, which are then read anew. Without them the old ones do.
class LocaleDownloadState final : public ResourceLoadState
{
public:
    using ResourceLoadState::ResourceLoadState;

private:
    void OnLoadingDoneImpl(bool success) override;
};
} // namespace Loading
