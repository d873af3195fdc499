#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Orders header names without regard to letter case, as HTTP compares them.
struct HeaderNameLess
{
    bool operator()(std::string_view left, std::string_view right) const;
};

using HttpHeaders = std::map<std::string, std::string, HeaderNameLess>;

/// What to ask for. Filled by the sender, then shared with the transport; must not change while it is queued.
struct HttpRequest
{
    explicit HttpRequest(const char* url);
    /// A POST with this body.
    HttpRequest(const char* url, const std::string& body);

    const std::string& GetLoggedUrl() const { return m_loggedUrl.empty() ? m_url : m_loggedUrl; }

    std::string m_url;
    std::string m_loggedUrl; // stands in the log for an address that holds a secret
    HttpHeaders m_headers;
    std::string m_method;
    std::string m_postData;
    int32_t m_retryCount = 0; // times handed to Http::MakeRequest
    int64_t m_timeout = -1;   // seconds for the whole transfer; 0: no limit, negative: the default
    int64_t m_createTime;     // seconds of the wall clock
    bool m_isForeign = false; // to somebody else's host, whose silence says nothing about the player's connection
};

/// What one transfer brought. Header values keep the blank that follows the colon.
struct HttpResponse
{
    const std::vector<char>& GetData() const { return m_data; }
    const HttpHeaders& GetHeaders() const { return m_headers; }
    void AppendData(const char* data, size_t size) { m_data.insert(m_data.end(), data, data + size); }
    void AppendData(const std::vector<char>& data) { AppendData(data.data(), data.size()); }

    std::vector<char> m_data;
    HttpHeaders m_headers;
    int32_t m_code = 0; // the HTTP status; 0 until one is known
};

/// Success means that the transfer itself completed; the HTTP status may still be an error.
using HttpCallback = std::function<void(bool success, HttpResponse& response, std::shared_ptr<HttpRequest> request)>;

/// Receives the expected size, the bytes received so far and the next chunk, which is valid only during the call.
using HttpProgress = std::function<void(unsigned long total, unsigned long received, unsigned long size, void* chunk)>;
