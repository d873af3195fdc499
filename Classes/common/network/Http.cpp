/*
 * Queues HTTP requests and runs a limited number of them at once on one curl multi handle, without
 * threads of its own. MakeRequest and DownloadFile only append a record to the pending list;
 * nothing moves until Process is called, again and again. Process starts pending records, lets
 * curl work, calls the callbacks of those that failed to start or have finished, and then drops
 * the cancelled ones. Init has to come first, as it sets up curl and makes the shared instance.
 */
#include "common/network/Http.h"

#include "common/network/HttpTransfer.h"
#include "common/utils/Assert.h"
#include "common/utils/Config.h"
#include "common/utils/Logger.h"
#include "common/utils/Signals.h"
#include "engine/files/Files.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <list>

namespace
{
constexpr const char* c_category = "Http";

Http* s_instance = nullptr;
std::string s_trustFile;

void CheckFeature(int features, int bit, const char* asking, const char* present, const char* missing)
{
    LoggerDoLog(ILogger::Critical, c_category, "%s", asking);
    if (features & bit)
        LoggerDoLog(ILogger::Info, c_category, "%s", present);
    else
        QX_ASSERT(false, "%s", missing);
}
} // namespace

using Records = std::list<std::shared_ptr<RequestBase>>;

/// A record is in exactly one of the two lists until it ends.
class HttpInternal
{
public:
    explicit HttpInternal(CURLM* multi) : m_multi(multi) {}
    ~HttpInternal();

    void Submit(size_t maxConnections);
    void Perform(int* running);
    void DeliverUnstartable();
    void DeliverFinished(int* messages);
    void Sweep();
    bool Cancel(const HttpRequest* request);

    // Not cleaned up by the destructor, since ClearData hands it on to the next instance.
    CURLM* m_multi;
    Records m_active;  // in the order they started
    Records m_pending; // oldest first
    Signal<bool> m_onResponseStatus;

private:
    void Finish(Records::iterator place, int result);
    void ReportUnknown(CURL* curl);

    bool m_performing = false; // libcurl is on the stack: no handle may be freed
};

int64_t Http::m_defaultTimeout = 20;
int64_t Http::m_connectionTimeout = 40;
int64_t Http::m_lowSpeedLimit = 0;
int64_t Http::m_lowSpeedTime = 0;
int64_t Http::m_maxConnections = 5;

HttpInternal::~HttpInternal()
{
    for (const auto& record : m_pending)
        record->Cancel();
    for (const auto& record : m_active)
        record->Release();
}

void HttpInternal::Submit(size_t maxConnections)
{
    // Cancelled records go first, so that they don't take up a connection. With 3 active and a
    // limit of 5, the two oldest that are left start.
    m_pending.remove_if([](const auto& record) { return record->IsCancelled(); });
    while (!m_pending.empty() && m_active.size() < maxConnections)
    {
        m_active.splice(m_active.end(), m_pending, m_pending.begin());
        // A record that can't start stays in the active list without a handle. DeliverUnstartable
        // knows it by that, so its callback runs later from Process and not in the middle of this
        // loop.
        if (!m_active.back()->SetupCurl(m_multi))
            m_active.back()->Release();
    }
}

void HttpInternal::Perform(int* running)
{
    int left = 0;
    // The flag is up while curl may call back into the program, and tells Cancel not to release a
    // handle during that time.
    m_performing = true;
    curl_multi_perform(m_multi, &left);
    m_performing = false;
    if (running)
        *running = left;
}

void HttpInternal::DeliverUnstartable()
{
    const auto unstartable = [](const auto& record) { return !record->GetHandle() && !record->IsCancelled(); };
    for (;;)
    {
        // Searches from the beginning each time, because Finish erases the record and its callback
        // may cancel others.
        const auto place = std::find_if(m_active.begin(), m_active.end(), unstartable);
        if (place == m_active.end())
            return;
        Finish(place, CURLE_FAILED_INIT);
    }
}

void HttpInternal::DeliverFinished(int* messages)
{
    int waiting = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &waiting))
    {
        if (messages)
            *messages = waiting;
        // Only the first message fills the caller's number: with three waiting it gets 2. Without
        // a message the number isn't touched.
        messages = nullptr;
        if (message->msg != CURLMSG_DONE)
            continue;

        CURL* const curl = message->easy_handle;
        // Curl reports just its handle, so the record is found by comparing handles.
        const auto place = std::find_if(m_active.begin(), m_active.end(),
                                        [curl](const auto& record) { return record->GetHandle() == curl; });
        if (place == m_active.end())
            ReportUnknown(curl);
        else
            Finish(place, message->data.result);
    }
}

void HttpInternal::Finish(Records::iterator place, int result)
{
    // A pointer of its own keeps the record alive after it is erased from the list, until the
    // callback and the last log line are done.
    const std::shared_ptr<RequestBase> record = *place;
    const char* url = record->GetRequest()->GetLoggedUrl().c_str();
    if (!record->IsCancelled())
    {
        // Stays 0 for a record that never got a handle, and when no response came.
        long code = 0;
        if (record->GetHandle())
            curl_easy_getinfo(record->GetHandle(), CURLINFO_RESPONSE_CODE, &code);
        record->GetResponse().m_code = int32_t(code);
        if (result != CURLE_OK)
            LoggerDoLog(ILogger::Error, c_category, "Curl error %i: \"%s\" for %s", result,
                        curl_easy_strerror(CURLcode(result)), url);
        if (!record->GetRequest()->m_isForeign)
            m_onResponseStatus.Call(result == CURLE_OK);
    }

    // Out of the list first: the callback may queue the same request again and cancel that.
    m_active.erase(place);
    record->Release();
    // Asked a second time, because a listener of m_onResponseStatus may have cancelled the request
    // just now.
    if (!record->IsCancelled())
        record->ExecuteDelegate(result == CURLE_OK);
    LoggerDoLog(ILogger::Debug, c_category, "url \"%s\" finished, code = %d", url, record->GetResponse().m_code);
}

void HttpInternal::ReportUnknown(CURL* curl)
{
    const std::string line(49, '-');
    char* url = nullptr;
    // The address has to come from curl, as no record belongs to this handle.
    curl_easy_getinfo(curl, CURLINFO_EFFECTIVE_URL, &url);
    LoggerDoLog(ILogger::Critical, c_category, "Read CURL message done, but no associated request");
    LoggerDoLog(ILogger::Critical, c_category, "%s", line.c_str());
    LoggerDoLog(ILogger::Critical, c_category, "url = %s", url ? url : "nullptr");
    LoggerDoLog(ILogger::Critical, c_category, "%s", line.c_str());
    QX_ASSERT(false, "Unknown curl handle");
    curl_multi_remove_handle(m_multi, curl);
}

// Cancel leaves active records in the list, so that callbacks may cancel while a loop walks it.
// They go here, at the end of Process; cancelled pending ones go in Submit.
void HttpInternal::Sweep()
{
    m_active.remove_if([](const auto& record) { return record->IsCancelled(); });
}

// Compares addresses, not contents, and ends the first record that holds this request, active ones
// before pending ones. False means that neither list has it.
bool HttpInternal::Cancel(const HttpRequest* request)
{
    for (Records* records : {&m_active, &m_pending})
    {
        for (const auto& record : *records)
        {
            if (record->GetRequest().get() != request)
                continue;
            record->Cancel();
            // From a callback inside curl_multi_perform the record is only marked, since curl
            // forbids removing or freeing an easy handle there.
            if (!m_performing)
                record->Release();
            LoggerDoLog(ILogger::Info, c_category, "Canceled request to %s", request->GetLoggedUrl().c_str());
            return true;
        }
    }
    return false;
}

Http::Http()
{
    CURLM* multi = curl_multi_init();
    // This bounds the connections that curl keeps open for reuse. How many transfers run at once
    // is decided by Submit.
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, long(m_maxConnections));
    m_internal = std::make_unique<HttpInternal>(multi);
}

void Http::Init()
{
    if (s_instance)
        return;

    // Must precede the other calls to curl, among them curl_multi_init in the constructor.
    curl_global_init(CURL_GLOBAL_ALL);
    const int features = curl_version_info(CURLVERSION_NOW)->features;
    CheckFeature(features, CURL_VERSION_IPV6, "Checking ipv6 support...", "curl ipv6 supported",
                 "No ipv6 support in curl");
    CheckFeature(features, CURL_VERSION_LIBZ, "Checking curl gzip support...", "curl has gzip support",
                 "No gzip support in curl");
    CheckFeature(features, CURL_VERSION_SSL, "Checking curl ssl...", "curl has ssl", "No ssl in curl");
    const std::string trust = config::Text("server.trust", "cacert.pem");
    // When the file doesn't exist, a path given earlier through SetTrustFile stays.
    if (engine::files::exists(trust))
        s_trustFile = engine::files::fullPath(trust);
    s_instance = new Http;
}

// Null until Init has run.
Http* Http::sharedInstance()
{
    return s_instance;
}

void Http::MakeRequest(std::shared_ptr<HttpRequest> request, HttpCallback callback)
{
    if (!QX_ASSERT(request, "request is NULL"))
        return;
    // Counts each time the request is queued, so the first attempt already makes it one higher. It
    // must happen before the pointer is moved away.
    ++request->m_retryCount;
    m_internal->m_pending.push_back(std::make_shared<InternalRequest>(std::move(request), std::move(callback)));
}

void Http::DownloadFile(std::shared_ptr<HttpRequest> request, HttpProgress progress, HttpCallback callback)
{
    if (!QX_ASSERT(request, "request is NULL"))
        return;
    LoggerDoLog(ILogger::Info, c_category, "Http::DownloadFile url=%s", request->GetLoggedUrl().c_str());
    m_internal->m_pending.push_back(
        std::make_shared<DownloadRequest>(std::move(request), std::move(progress), std::move(callback)));
}

bool Http::CancelRequest(const std::shared_ptr<HttpRequest>& request)
{
    return request && m_internal->Cancel(request.get());
}

void Http::SubmitPendingRequests(int)
{
    m_internal->Submit(size_t(m_maxConnections));
}

// The order matters: pending records start before curl works, so they make progress in the same
// call. Callbacks run only after Perform has returned, when a cancelled handle may be released at
// once. Sweep comes last, when no loop is walking the active list any more.
void Http::Process(int* running, int* messages)
{
    SubmitPendingRequests(0);
    m_internal->Perform(running);
    m_internal->DeliverUnstartable();
    m_internal->DeliverFinished(messages);
    m_internal->Sweep();
}

// Drives the transfers without delivering them: the callbacks of what finishes here wait for the
// next Process. Pending records are submitted once, so those beyond the connection limit stay
// queued even when this returns true. False means that the time ran out with transfers still
// running.
bool Http::AwaitTransfers(int milliseconds)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    SubmitPendingRequests(0);
    int running = 0;
    for (m_internal->Perform(&running); running > 0; m_internal->Perform(&running))
    {
        if (std::chrono::steady_clock::now() >= end)
            return false;
        // Sleeps until a connection has something to do, so that the loop doesn't spin.
        curl_multi_poll(m_internal->m_multi, nullptr, 0, milliseconds, nullptr);
    }
    return true;
}

bool Http::IsIdle() const
{
    // Cancelled records count too, until Submit or Sweep removes them.
    return m_internal->m_active.empty() && m_internal->m_pending.empty();
}

void Http::ClearData()
{
    CURLM* multi = m_internal->m_multi;
    // The old lists must let go of their records before the new instance takes over the multi
    // handle. Keeping that handle also keeps its open connections.
    m_internal.reset();
    m_internal = std::make_unique<HttpInternal>(multi);
}

Connectable<bool>& Http::OnResponseStatus()
{
    return m_internal->m_onResponseStatus;
}

void Http::SetLowSpeedLimitAndTime(int64_t bytes, int64_t seconds)
{
    m_lowSpeedLimit = bytes;
    m_lowSpeedTime = seconds;
}

void Http::SetTrustFile(std::string path)
{
    s_trustFile = std::move(path);
}

const std::string& Http::GetTrustFile()
{
    return s_trustFile;
}
