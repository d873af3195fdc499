#pragma once

#include "common/network/HttpMessages.h"
#include "common/utils/Signals.h"
#include "network/GameProtocolBatch.h"

#include <list>

/// The client of the game server. Calls are gathered in a batch, signed and posted; each answer goes to the handler
/// of its ident. Engine thread only.
class GameProtocol
{
public:
    enum class StatusCode : int32_t
    {
        None,
        Ok,
        InProgress,
        Failed
    };

    enum class Error : int32_t
    {
        Ok,
        Http,
        Protocol,
        Maintenance,
        Version,
        Session,
        Banned
    };

    struct Status
    {
        StatusCode code = StatusCode::None;
        Error error = Error::Ok;
    };

    /// Gets the ident as it was queued and the call's result, which is valid only during the call.
    using Handler = std::function<void(const std::string& ident, const JsonValue& result)>;

    // The idents under which each sync tells again what the server may not have heard. No answer to them is a refusal.
    static constexpr const char* c_repeatedBattle = "battle_repeated_"; // with the battle's id
    static constexpr const char* c_repeatedCommit = "crusade_repeated";

    GameProtocol();
    ~GameProtocol();
    GameProtocol(const GameProtocol&) = delete;
    GameProtocol& operator=(const GameProtocol&) = delete;

    // Calls

    /// Queues a call for the next batch. A unique one is dropped when its ident already waits there.
    void AddRequestToBatch(const JVal& args, const std::string& ident, const std::string& name, bool unique);
    void AddRequestToBatch(const std::string& ident, const std::string& name, bool unique);
    /// Asks for what has changed in the player's state, at the end of the next batch.
    void AddStateRequest() { m_stateRequested = true; }
    bool HaveIdentInBatch(const char* ident) const { return m_batch.HaveIdent(ident); }
    bool HasQueuedCalls() const { return !m_batch.IsEmpty(); }
    /// The number of the call that is queued next. The server hears them in this order.
    uint64_t GetNextCall() const { return m_batchFrom + m_batch.Count(); }
    /// The number of the first call in the batch that gathers calls now. It changes when that batch has been sent.
    uint64_t GetBatchNumber() const { return m_batchFrom; }
    /// Whether the answer that is being read, or was read last, is that of a call or of a later one. See Orders.
    bool IsAnswered(uint64_t call) const { return call <= m_answeredCall; }
    /// Sends one call at once in a request of its own.
    std::shared_ptr<HttpRequest> ExecuteSingleRpcCall(const std::string& ident, const std::string& name,
                                                      const JVal& args, bool sign);
    void CancelRequest(const std::shared_ptr<HttpRequest>& request);

    /// Sets the handler of an ident's answers, for as long as the protocol lives. Owners that go earlier use
    /// Subscriptions.
    void SubscribeToIdent(const std::string& ident, Handler handler);
    void UnsubscribeFromIdent(const std::string& ident);

    /// Gives the calls under way so many seconds more to be answered, since the game stood still for as long.
    void ForgiveTime(int64_t seconds);

    /// The work of one frame: transfers, answers, and the next batch while connected.
    void Process();
    /// Sends the batch now, unless it is empty or another one is under way.
    void ExecuteRequestBatch();

    // Session

    /// Starts a new session with the account that the account service chooses.
    void Register();
    void Login();
    void Login(const std::string& userId, const std::string& token, const std::string& password);
    void LoginAsNew(const std::string& locale);
    void SetCredentials(const std::string& userId, const std::string& token);
    /// Sets who invited the player. The next login tells the server.
    void SetRefId(const std::string& refId) { m_refId = refId; }
    void SetConnected();
    void SendPushToken(const std::string& token);

    /// Asks where the resource index lies. The index signal answers with its version and its addresses.
    void GetIndex();
    Connectable<const std::string&, const std::vector<std::string>&>& GetIndexSignal() { return m_indexSignal; }

    // Status

    const Status& GetStatus() const { return m_status; }
    Connectable<>& GetProtocolChangedStatusSignal() { return m_statusChanged; }
    /// Fired when the calls under way will never be answered. The status may stay as it is.
    Connectable<>& GetAnswersLostSignal() { return m_answersLost; }
    /// Fired with a call's ident when the server has refused it, after its handler. The game may show what isn't true.
    Connectable<const std::string&>& GetRefusedSignal() { return m_refused; }
    /// Tells that the answer being read is a refusal. For its handler; a plain false counts as one anyway.
    void ReportRefusal() { m_isRefused = true; }
    /// The number of the answer that was read last.
    uint64_t GetAnswerNumber() const { return m_answerNumber; }
    void SetStatus(StatusCode code, Error error);
    /// Drops the calls that are queued or wait to be sent again.
    void DropCalls();
    /// Drops the queued calls, ends the session and fails.
    void OnError(Error error);
    void Reset();
    void BreakProtocol() { OnError(Error::Http); }
    /// While set, errors are only logged, and answers may be lost.
    void SupressErrors(bool suppress) { m_suppressErrors = suppress; }
    /// True while the server is slow to answer.
    bool GetNetworkState() const;
    const std::string& GetBanReason() const { return m_banReason; }
    int64_t GetBanTS() const { return m_banTime; }

    // Keep-alive

    void SetNextPingTime();
    /// Calls back with true when the server answers within the time-out, in seconds; raises an error otherwise.
    void Ping(std::function<void(bool)> callback, int timeout);
    /// Sends a ping, in place of one that is under way. The time-out is in seconds.
    void DoPing(HttpCallback completion, int timeout);
    void CancelPing();

    // Signing

    void SetNetworkId(const std::string& id);
    void SetAppId(const std::string& id);
    void ApplyHeaders(HttpRequest& request) const;
    /// Has the next request open a new session.
    void ResetRequestCount() { m_requestCount = 1; }
    void Sign(const std::string& body, uint64_t number, std::string& out) const;

private:
    friend class Subscriptions;
    using Request = std::shared_ptr<HttpRequest>;

    struct Subscription
    {
        Handler handler;
        const void* owner = nullptr;
    };

    struct Resend
    {
        Request request;
        int64_t queuedAt; // milliseconds
    };

    void SubscribeOwnIdents();
    void ListenToEventBus();

    Request CreateRpcRequest() const;
    void PrepareRequest(HttpRequest& request, bool sign);
    void SendBatch();
    void MakeRequest(const Request& request, bool awaitsAnswer);
    void Transmit(const Request& request);
    /// Wraps a callback so that it does nothing once the protocol is gone. The transport lives longer.
    HttpCallback WhileAlive(HttpCallback callback) const;
    void ResendDue();
    void KeepAlive();

    void OnData(bool success, const HttpResponse& response, const Request& request);
    void OnLateData(bool success, const Request& request);
    void OnTransferFailed(const Request& request);
    void EndFlight(const Request& request);
    void ReadAnswer(const HttpResponse& response);
    void OnErrorObject(const JsonValue& error);
    void DispatchResults(const JsonValue& results);
    void DispatchResult(const JsonValue& element);

    void QueueLogin(const JVal& args);
    void OnRegister(const JsonValue& result);
    void OnIndex(const JsonValue& result);
    void OnDeviceInfo(const std::string& key, const std::string& value);

    GameProtocolBatch m_batch;
    // Numbers of calls: the first in this batch, in the one sent last, and in the one answered last. 0 is none.
    uint64_t m_batchFrom = 1;
    uint64_t m_sentFrom = 0;
    uint64_t m_answeredFrom = 0;
    uint64_t m_answeredCall = 0; // the last one answered
    std::map<std::string, Subscription> m_handlers;
    std::map<Request, bool> m_inFlight; // whether it awaits an answer
    std::list<Resend> m_resend;
    Request m_registration; // the last one
    Request m_ping;
    Request m_sentBatch; // until it is answered no other leaves: an older answer never follows a newer state
    uint64_t m_answerNumber = 0;
    bool m_isRefused = false; // whether the answer that is being read is a refusal
    bool m_stateRequested = false;
    bool m_suppressErrors = false;

    HttpHeaders m_headers; // of every request
    std::string m_sessionId;
    std::string m_authToken; // never sent, only signed with
    uint64_t m_requestCount = 1;
    int64_t m_nextPingTime = 0;

    Status m_status;
    std::string m_banReason;
    int64_t m_banTime = 0;
    std::string m_refId;

    Signal<> m_statusChanged;
    Signal<> m_answersLost;
    Signal<const std::string&> m_refused;
    Signal<const std::string&, const std::vector<std::string>&> m_indexSignal;
    ScopedConnection m_facebookConnection;
    ScopedConnection m_deviceInfoConnection;
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
};

/// Makes a session id of 14 letters and digits that nobody can guess.
void GenSession(std::string& out);
