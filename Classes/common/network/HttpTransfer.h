#pragma once

#include "common/network/HttpMessages.h"

/// One request under way: its libcurl handle, what came back so far and whom to tell.
class RequestBase
{
public:
    RequestBase(std::shared_ptr<HttpRequest> request, HttpCallback callback);
    virtual ~RequestBase();
    RequestBase(const RequestBase&) = delete;
    RequestBase& operator=(const RequestBase&) = delete;

    /// Makes the libcurl handle and adds it to the multi handle. False when that is impossible.
    bool SetupCurl(void* multi);
    /// Takes the handle out of the multi handle and frees it. Never from inside one of its own libcurl callbacks.
    void Release();

    void Cancel() { m_cancelled = true; }
    bool IsCancelled() const { return m_cancelled; }

    void* GetHandle() const { return m_curl; }
    const std::shared_ptr<HttpRequest>& GetRequest() const { return m_request; }
    HttpResponse& GetResponse() const { return *m_response; }
    void ExecuteDelegate(bool success);

protected:
    virtual bool SetupCurlInternal(void* curl) = 0;
    /// Called with the size the server announces; it is only a claim.
    virtual void OnContentLength(uint64_t) {}

private:
    bool SetupCurlCommon(void* curl);
    static size_t OnHeader(char* line, size_t size, size_t count, void* self);
    void ReadHeader(std::string_view line);

    bool m_cancelled = false;
    std::shared_ptr<HttpRequest> m_request;
    std::shared_ptr<HttpResponse> m_response;
    HttpCallback m_delegate;
    void* m_curl = nullptr;
    void* m_multi = nullptr;
    struct curl_slist* m_headerList = nullptr;
};

/// Collects the body in memory.
class InternalRequest final : public RequestBase
{
public:
    using RequestBase::RequestBase;

private:
    bool SetupCurlInternal(void* curl) override;
    void OnContentLength(uint64_t size) override;
    static size_t OnData(char* data, size_t size, size_t count, void* self);
};

/// Hands each chunk on and keeps nothing; only stalling ends it early, never its length.
class DownloadRequest final : public RequestBase
{
public:
    DownloadRequest(std::shared_ptr<HttpRequest> request, HttpProgress progress, HttpCallback callback);

private:
    bool SetupCurlInternal(void* curl) override;
    static size_t OnDLData(char* data, size_t size, size_t count, void* self);
    static int OnDLProgress(void* self, int64_t total, int64_t now, int64_t, int64_t);

    uint64_t m_dlTotal = 0;
    uint64_t m_dlNow = 0;
    HttpProgress m_progress;
};
