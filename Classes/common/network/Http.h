#pragma once

#include "common/network/HttpMessages.h"

template <class... Args>
class Connectable;

class HttpInternal;

/// The one HTTP client of the process. It has no thread: transfers move on only inside Process, on the engine thread,
/// and their callbacks run there too. Callbacks may queue and cancel requests.
class Http
{
public:
    /// Makes the client; later calls do nothing.
    static void Init();
    /// Null before Init.
    static Http* sharedInstance();

    void MakeRequest(std::shared_ptr<HttpRequest> request, HttpCallback callback);
    /// Hands the body to progress, chunk by chunk, in place of keeping it.
    void DownloadFile(std::shared_ptr<HttpRequest> request, HttpProgress progress, HttpCallback callback);
    /// A cancelled request never calls back. False when the request is not known here.
    bool CancelRequest(const std::shared_ptr<HttpRequest>& request);

    /// Moves every transfer on without waiting. Once a frame.
    void Process(int* running, int* messages);
    /// Waits until no transfer runs, for so long at most. True when none does; the callbacks still come from Process.
    /// For those who crank frames by hand.
    bool AwaitTransfers(int milliseconds);
    /// Whether no request waits for its callback.
    bool IsIdle() const;
    void SubmitPendingRequests(int);
    /// Drops every request and listener silently. Not from inside a callback.
    void ClearData();

    /// Fired for each finished transfer to the game's own hosts, before its callback: whether it completed without a
    /// transport error.
    Connectable<bool>& OnResponseStatus();

    // Seconds, and bytes a second. They hold for transfers that start later.
    static void SetDefaultTimeout(int64_t seconds) { m_defaultTimeout = seconds; }
    static int64_t GetDefaultTimeout() { return m_defaultTimeout; }
    static void SetConnectionTimeout(int64_t seconds) { m_connectionTimeout = seconds; }
    static int64_t GetConnectionTimeout() { return m_connectionTimeout; }
    static void SetLowSpeedLimitAndTime(int64_t bytes, int64_t seconds);
    static int64_t GetLowSpeedLimit() { return m_lowSpeedLimit; }
    static int64_t GetLowSpeedTime() { return m_lowSpeedTime; }

    /// The certificates that calls and the push channel trust; empty: the system's. At first the file that the setting
    /// "server.trust" names, else the app's "cacert.pem".
    static void SetTrustFile(std::string path);
    static const std::string& GetTrustFile();

private:
    Http();

    std::unique_ptr<HttpInternal> m_internal;

    static int64_t m_defaultTimeout;
    static int64_t m_connectionTimeout;
    static int64_t m_lowSpeedLimit;
    static int64_t m_lowSpeedTime;
    static int64_t m_maxConnections;
};
