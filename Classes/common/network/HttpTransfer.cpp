/*
 * Carries one HTTP request through a libcurl easy handle. SetupCurl sets the common options, then
 * those of the subclass, and joins the multi handle last; from then on libcurl calls the static
 * functions here with the object as their user pointer. Header lines land in the response, while
 * the body is either gathered there or handed on chunk by chunk. Cancel only raises a flag, which
 * those functions turn into an abort; Release does the taking apart. As libcurl keeps the object's
 * bare address, the object must outlive its handle.
 */
#include "common/network/HttpTransfer.h"

#include "common/network/Http.h"
#include "common/utils/Logger.h"

#include <curl/curl.h>

#include <algorithm>
#include <charconv>

namespace
{
// A declared length is only a claim; beyond this the body grows as it arrives.
constexpr uint64_t c_maxReserve = 16 * 1024 * 1024;

int OnDebug(CURL*, curl_infotype kind, char* text, size_t size, void*)
{
    // Headers and bodies come under other kinds and stay out of the log. The text has no
    // terminating zero, hence the explicit length.
    if (kind == CURLINFO_TEXT)
        LoggerDoLog(ILogger::Debug, "Http", "== Info: %.*s", int(size), text);
    return 0;
}

// curl_easy_setopt is variadic and converts nothing, so the value must already have the type that
// the option reads: callers pass 1L or long(...), not a plain int.
template <class Value>
bool Set(CURL* curl, CURLoption option, Value value)
{
    return curl_easy_setopt(curl, option, value) == CURLE_OK;
}
} // namespace

RequestBase::RequestBase(std::shared_ptr<HttpRequest> request, HttpCallback callback)
    : m_request(std::move(request)),
      m_response(std::make_shared<HttpResponse>()),
      m_delegate(std::move(callback))
{
}

RequestBase::~RequestBase()
{
    Release();
}

void RequestBase::Release()
{
    // The handle must leave the multi handle before it is freed, and the header list goes last
    // because libcurl uses it without copying. m_multi is set only after a successful add, so a
    // failed setup skips the removal.
    if (m_curl && m_multi)
        curl_multi_remove_handle(m_multi, m_curl);
    if (m_curl)
        curl_easy_cleanup(m_curl);
    curl_slist_free_all(m_headerList);
    // Cleared pointers turn a second call into a no-op, such as the destructor's after an explicit
    // Release.
    m_curl = nullptr;
    m_multi = nullptr;
    m_headerList = nullptr;
}

bool RequestBase::SetupCurl(void* multi)
{
    // On failure, whatever was already made stays in the members until Release or the destructor
    // frees it.
    m_curl = curl_easy_init();
    if (!m_curl)
        return false;

    // libcurl copies each line into the list, so the temporary string may go at once.
    for (const auto& [name, value] : m_request->m_headers)
        m_headerList = curl_slist_append(m_headerList, (name + ": " + value).c_str());
    if (m_headerList)
        Set(m_curl, CURLOPT_HTTPHEADER, m_headerList);

    if (!SetupCurlCommon(m_curl) || !SetupCurlInternal(m_curl) || curl_multi_add_handle(multi, m_curl) != CURLM_OK)
        return false;
    m_multi = multi;
    return true;
}

bool RequestBase::SetupCurlCommon(void* curl)
{
    const int64_t connectionTimeout = Http::GetConnectionTimeout();
    // The first option that is refused fails the whole setup; the ones set further down are
    // optional and their results are ignored. CUSTOMREQUEST replaces only the method word, and a
    // body is sent only if the subclass sets one. NOSIGNAL keeps libcurl from using signals for
    // its timeouts, which matters in a process with several threads. A connection timeout of zero
    // or less becomes 40 seconds.
    const bool ready =
        Set(curl, CURLOPT_CUSTOMREQUEST, m_request->m_method.c_str()) && Set(curl, CURLOPT_NOSIGNAL, 1L) &&
        Set(curl, CURLOPT_URL, m_request->m_url.c_str()) && Set(curl, CURLOPT_SSL_VERIFYPEER, 1L) &&
        Set(curl, CURLOPT_SSL_VERIFYHOST, 2L) && Set(curl, CURLOPT_HEADER, 0L) &&
        Set(curl, CURLOPT_ACCEPT_ENCODING, "") && Set(curl, CURLOPT_HEADERDATA, this) &&
        Set(curl, CURLOPT_HEADERFUNCTION, &RequestBase::OnHeader) && Set(curl, CURLOPT_FOLLOWLOCATION, 1L) &&
        Set(curl, CURLOPT_CONNECTTIMEOUT, long(connectionTimeout > 0 ? connectionTimeout : 40));
    if (!ready)
        return false;

    Set(curl, CURLOPT_QUICK_EXIT, 1L); // ending a transfer doesn't wait for a name server that never answers
    // Under HTTP/2 libcurl's informational text repeats the request's headers, the session's among them.
    Set(curl, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    Set(curl, CURLOPT_DEBUGFUNCTION, &OnDebug);
    Set(curl, CURLOPT_VERBOSE, 1L);
    if (!Http::GetTrustFile().empty())
        Set(curl, CURLOPT_CAINFO, Http::GetTrustFile().c_str());
    // Both values must be at least 1 for the check to work: with 100 and 30, a transfer that stays
    // below 100 bytes a second for 30 seconds is ended.
    if (Http::GetLowSpeedLimit() >= 1 && Http::GetLowSpeedTime() >= 1)
    {
        Set(curl, CURLOPT_LOW_SPEED_LIMIT, long(Http::GetLowSpeedLimit()));
        Set(curl, CURLOPT_LOW_SPEED_TIME, long(Http::GetLowSpeedTime()));
    }
    return true;
}

void RequestBase::ExecuteDelegate(bool success)
{
    if (m_delegate)
        m_delegate(success, *m_response, m_request);
}

// libcurl hands over one whole header line at a time. Returning fewer bytes than it delivered
// makes it end the transfer with an error, which is how a cancelled request stops.
size_t RequestBase::OnHeader(char* line, size_t size, size_t count, void* self)
{
    RequestBase* request = static_cast<RequestBase*>(self);
    if (request->m_cancelled)
        return 0;
    request->ReadHeader({line, size * count});
    return size * count;
}

void RequestBase::ReadHeader(std::string_view line)
{
    // The status line, such as "HTTP/1.1 200 OK", and the blank line that closes the headers have
    // no colon and are passed over.
    const size_t colon = line.find(':');
    if (colon == std::string_view::npos)
        return;

    const std::string_view name = line.substr(0, colon);
    std::string_view value = line.substr(colon + 1);
    // The line ends in "\r\n", so the newline has to go first: "Content-Length: 42\r\n" leaves the
    // value " 42".
    if (value.ends_with('\n'))
        value.remove_suffix(1);
    if (value.ends_with('\r'))
        value.remove_suffix(1);

    if (name == "Content-Length")
    {
        // Skips the leading blanks that from_chars would refuse. For a value of nothing but blanks
        // the search gives npos, which min cuts to the size, leaving no digits. Without digits, or
        // with a number too big for 64 bits, length stays 0.
        const std::string_view digits = value.substr(std::min(value.find_first_not_of(' '), value.size()));
        uint64_t length = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), length);
        OnContentLength(length);
    }
    // A repeated name keeps its last value. After a redirect the headers of the later answer
    // therefore overwrite those of the earlier one, but names that only the earlier one had
    // remain.
    m_response->m_headers.insert_or_assign(std::string(name), std::string(value));
}

bool InternalRequest::SetupCurlInternal(void* curl)
{
    const HttpRequest& request = *GetRequest();
    if (!request.m_postData.empty())
    {
        // The body stays in the request, which this record keeps alive.
        Set(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.m_postData.size()));
        // With the size given, the body may contain zero bytes; otherwise libcurl would measure it
        // as a C string.
        Set(curl, CURLOPT_POSTFIELDS, request.m_postData.c_str());
    }
    // A request's own 0 is passed on and means no limit; -1 takes the default.
    Set(curl, CURLOPT_TIMEOUT, long(request.m_timeout >= 0 ? request.m_timeout : Http::GetDefaultTimeout()));
    return Set(curl, CURLOPT_WRITEDATA, this) && Set(curl, CURLOPT_WRITEFUNCTION, &InternalRequest::OnData);
}

void InternalRequest::OnContentLength(uint64_t size)
{
    // Only capacity is set aside, the body stays empty. A claim of 100 MB reserves 16 MB.
    GetResponse().m_data.reserve(std::min(size, c_maxReserve));
}

size_t InternalRequest::OnData(char* data, size_t size, size_t count, void* self)
{
    InternalRequest* request = static_cast<InternalRequest*>(self);
    if (request->IsCancelled())
        return 0;
    request->GetResponse().AppendData(data, size * count);
    return size * count;
}

DownloadRequest::DownloadRequest(std::shared_ptr<HttpRequest> request, HttpProgress progress, HttpCallback callback)
    : RequestBase(std::move(request), std::move(callback)),
      m_progress(std::move(progress))
{
}

// No limit on the whole time is set, so the request's m_timeout has no effect here. The progress
// function runs only with NOPROGRESS switched off.
bool DownloadRequest::SetupCurlInternal(void* curl)
{
    return Set(curl, CURLOPT_WRITEDATA, this) && Set(curl, CURLOPT_WRITEFUNCTION, &DownloadRequest::OnDLData) &&
           Set(curl, CURLOPT_NOPROGRESS, 0L) && Set(curl, CURLOPT_XFERINFODATA, this) &&
           Set(curl, CURLOPT_XFERINFOFUNCTION, &DownloadRequest::OnDLProgress);
}

size_t DownloadRequest::OnDLData(char* data, size_t size, size_t count, void* self)
{
    DownloadRequest* request = static_cast<DownloadRequest*>(self);
    if (request->IsCancelled())
        return 0;
    // Both counts date from the latest OnDLProgress, so they need not include this chunk.
    if (request->m_progress)
        request->m_progress(request->m_dlTotal, request->m_dlNow, size * count, data);
    return size * count;
}

// libcurl also calls this while no data arrives, so a stalled download notices Cancel too; any
// result but 0 aborts it. The total is 0 while the size is unknown.
int DownloadRequest::OnDLProgress(void* self, int64_t total, int64_t now, int64_t, int64_t)
{
    DownloadRequest* request = static_cast<DownloadRequest*>(self);
    if (request->IsCancelled())
        return 1;
    request->m_dlTotal = uint64_t(total);
    request->m_dlNow = uint64_t(now);
    return 0;
}
