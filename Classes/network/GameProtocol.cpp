#include "network/GameProtocol.h"

#include "common/network/Http.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "common/utils/Time.h"
#include "utils/JsonHelperWrite.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <rapidjson/document.h>

namespace
{
constexpr const char* c_category = "GameProtocol";

constexpr int64_t c_resendDelay = 301;    // milliseconds
constexpr int64_t c_giveUpAfter = 40;     // seconds
constexpr int64_t c_slowAfter = 10;       // seconds
constexpr int64_t c_keepAliveDelay = 120; // seconds

constexpr int c_maintenance = 423; // HTTP status codes
constexpr int c_oldVersion = 426;

const char* const StatusNames[] = {"GameProtocol::StatusCode::None", "GameProtocol::StatusCode::Ok",
                                   "GameProtocol::StatusCode::InProgress", "GameProtocol::StatusCode::Failed"};
const char* const ErrorNames[] = {"GameProtocol::Error::Ok",       "GameProtocol::Error::Http",
                                  "GameProtocol::Error::Protocol", "GameProtocol::Error::Maintenance",
                                  "GameProtocol::Error::Version",  "GameProtocol::Error::Session",
                                  "GameProtocol::Error::Banned"};

const char* Name(GameProtocol::StatusCode code)
{
    if (!QX_ASSERT(size_t(code) < std::size(StatusNames), "wrong protocol status enum!"))
        return "GameProtocol::Status undefined for value";
    return StatusNames[size_t(code)];
}

const char* Name(GameProtocol::Error error)
{
    if (!QX_ASSERT(size_t(error) < std::size(ErrorNames), "wrong protocol error enum!"))
        return "GameProtocol::Error undefined for value";
    return ErrorNames[size_t(error)];
}

/// What the status of an answer says of the server; nothing when it has to be read.
std::optional<GameProtocol::Error> ErrorOf(const HttpResponse& response)
{
    if (response.m_code == c_maintenance)
        return GameProtocol::Error::Maintenance;
    if (response.m_code == c_oldVersion)
        return GameProtocol::Error::Version;
    return {};
}

/// Whether a gateway has answered in place of the game server, which is away. That holds no results, so the call must
/// be sent again.
bool IsFromGateway(const HttpResponse& response, bool awaitsAnswer)
{
    if (response.GetHeaders().contains("X-Error") || ErrorOf(response))
        return false;
    if (response.GetData().empty())
        return awaitsAnswer || response.m_code != 200;
    return response.m_code >= 500 && response.GetData().front() != '{';
}

/// Whether a call only tells again what the server may have heard. The answer false then means that it had.
bool IsRepeated(const std::string& ident)
{
    return ident.starts_with(GameProtocol::c_repeatedBattle) || ident.starts_with(GameProtocol::c_repeatedCommit);
}

/// A call that changes something is answered with false when nothing was changed. Answers that say more about a refusal
/// are for their own handlers, which report it.
bool IsRefusal(const std::string& ident, const JsonValue& result)
{
    constexpr std::string_view c_questions[] = {
        "rateUs",          // whether the player may be asked
        "deferredCommand", // of a watched video: any answer accepts it
        "requestReward",
    };
    return result.IsFalse() && !IsRepeated(ident) && std::ranges::find(c_questions, ident) == std::end(c_questions);
}

bool IsSigned(const HttpRequest& request)
{
    return request.m_headers.count("X-Auth-User-Id") != 0;
}

/// The shape of an answer's beginning, for the log. Answers carry tokens and passwords, and one that is damaged
/// can't be trusted to show where: so no letter and no digit is kept.
std::string Shape(std::string_view body)
{
    std::string shape(body.substr(0, 80));
    for (char& c : shape)
    {
        if (c >= '0' && c <= '9')
            c = '0';
        else if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c < ' ' || c > '~')
            c = 'x';
    }
    return shape;
}
} // namespace

void GameProtocol::AddRequestToBatch(const std::string& ident, const std::string& name, bool unique)
{
    AddRequestToBatch(JVal(), ident, name, unique);
}

void GameProtocol::AddRequestToBatch(const JVal& args, const std::string& ident, const std::string& name, bool unique)
{
    if (unique)
    {
        QX_ASSERT(!ident.empty(), "Unique request must have non empty ident");
        if (!QX_ASSERT(ident.empty() || !m_batch.HaveIdent(ident), "Unique request ident allready in batch"))
            return;
    }
    m_batch.AddRequest(args, ident, name);
}

void GameProtocol::SubscribeToIdent(const std::string& ident, Handler handler)
{
    m_handlers[ident] = {std::move(handler)};
}

void GameProtocol::UnsubscribeFromIdent(const std::string& ident)
{
    if (m_handlers.erase(ident) == 0)
        LoggerDoLog(ILogger::Warning, c_category, "GameProtocol::UnsubscribeFromIdent no subscription for %s",
                    ident.c_str());
}

void GameProtocol::Process()
{
    ResendDue();
    Http::sharedInstance()->Process(nullptr, nullptr);
    if (m_status.code != StatusCode::Ok)
        return;
    KeepAlive();
    ExecuteRequestBatch();
}

void GameProtocol::ExecuteRequestBatch()
{
    if (!m_batch.IsEmpty() && !m_sentBatch)
        SendBatch();
}

void GameProtocol::SendBatch()
{
    if (m_stateRequested)
    {
        m_stateRequested = false;
        AddRequestToBatch("state", "state", false);
    }
    const Request request = CreateRpcRequest();
    const bool awaitsAnswer = m_batch.AwaitsAnswer();
    m_sentFrom = m_batchFrom;
    m_batchFrom += m_batch.Count();
    m_batch.Build(request->m_postData);
    PrepareRequest(*request, true);
    m_sentBatch = request;
    MakeRequest(request, awaitsAnswer);
}

GameProtocol::Request GameProtocol::ExecuteSingleRpcCall(const std::string& ident, const std::string& name,
                                                         const JVal& args, bool sign)
{
    const Request request = CreateRpcRequest();
    GameProtocolBatch batch;
    batch.AddRequest(args, ident, name);
    batch.Build(request->m_postData);
    PrepareRequest(*request, sign);
    MakeRequest(request, !ident.empty());
    return request;
}

void GameProtocol::MakeRequest(const Request& request, bool awaitsAnswer)
{
    m_inFlight.emplace(request, awaitsAnswer);
    Transmit(request);
}

void GameProtocol::Transmit(const Request& request)
{
    Http::sharedInstance()->MakeRequest(request,
                                        WhileAlive([this](bool success, HttpResponse& response, const Request& sent) {
                                            OnData(success, response, sent);
                                        }));
}

HttpCallback GameProtocol::WhileAlive(HttpCallback callback) const
{
    return [alive = std::weak_ptr(m_alive), callback = std::move(callback)](bool success, HttpResponse& response,
                                                                            const Request& request) {
        if (!alive.expired())
            callback(success, response, request);
    };
}

void GameProtocol::CancelRequest(const Request& request)
{
    Http::sharedInstance()->CancelRequest(request);
    std::erase_if(m_resend, [&](const Resend& entry) { return entry.request == request; });
    EndFlight(request);
}

void GameProtocol::EndFlight(const Request& request)
{
    m_inFlight.erase(request);
    if (m_sentBatch == request)
        m_sentBatch = nullptr;
}

void GameProtocol::ResendDue()
{
    const int64_t now = utils::time::TimeMilliseconds();
    for (auto entry = m_resend.begin(); entry != m_resend.end();)
    {
        if (now - entry->queuedAt < c_resendDelay)
        {
            ++entry;
            continue;
        }
        // Unchanged, number and signature included: the server knows it by them if it has already run it.
        Transmit(entry->request);
        entry = m_resend.erase(entry);
    }
}

void GameProtocol::OnData(bool success, const HttpResponse& response, const Request& request)
{
    LoggerDoLog(ILogger::Debug, c_category, "GameProtocol::OnData");
    const auto flight = m_inFlight.find(request);
    if (flight == m_inFlight.end())
        return OnLateData(success && !IsFromGateway(response, false), request);
    if (!success || IsFromGateway(response, flight->second))
    {
        OnTransferFailed(request);
        return;
    }
    if (request == m_sentBatch)
        m_answeredFrom = m_sentFrom;
    EndFlight(request);
    SetNextPingTime();
    ReadAnswer(response);
    if (m_status.error != Error::Protocol)
        return;
    // An error answers what is told again, too, or it would fail every login.
    for (const auto& [ident, subscription] : std::map(m_handlers)) // a handler may end its own
        if (IsRepeated(ident) && request->m_postData.find(ident) != std::string::npos)
            subscription.handler(ident, JsonValue());
}

/// Sends a call of an ended session again if it has failed, so that the server knows what was done. Its answer is
/// dropped: the next session's state has it.
void GameProtocol::OnLateData(bool success, const Request& request)
{
    if (!success && utils::time::TimeSeconds() < request->m_createTime + c_giveUpAfter)
        m_resend.push_back({request, utils::time::TimeMilliseconds()});
}

void GameProtocol::OnTransferFailed(const Request& request)
{
    LoggerDoLog(ILogger::Error, c_category, "Http error for %s, retry count is %i", request->m_url.c_str(),
                request->m_retryCount);
    if (utils::time::TimeSeconds() >= request->m_createTime + c_giveUpAfter)
    {
        EndFlight(request);
        OnError(Error::Http);
        return;
    }
    LoggerDoLog(ILogger::Info, c_category, "Retrying...");
    m_resend.push_back({request, utils::time::TimeMilliseconds()});
}

void GameProtocol::ReadAnswer(const HttpResponse& response)
{
    if (const std::optional<Error> error = ErrorOf(response))
        return OnError(*error);

    const auto errorHeader = response.GetHeaders().find("X-Error");
    if (errorHeader != response.GetHeaders().end())
    {
        LoggerDoLog(ILogger::Error, c_category, "Protocol error %s", errorHeader->second.c_str());
        return OnError(Error::Protocol);
    }

    const std::string_view body(response.GetData().data(), response.GetData().size());
    if (body.empty())
        return;

    JsonDocument document;
    JsonHelper::CreateFromString(document, body);
    if (document.HasParseError() || !document.IsObject())
    {
        LoggerDoLog(ILogger::Error, c_category, "Failed to parse json of %zu bytes: %s", body.size(),
                    Shape(body).c_str());
        return OnError(Error::Protocol);
    }

    const JsonValue& error = JsonHelper::GetValue(document, "error");
    if (!error.IsNull())
        return OnErrorObject(error);

    if (!JsonHelper::HasValue(document, "results"))
    {
        LoggerDoLog(ILogger::Error, c_category, "Protocol unexpected message of %zu bytes: %s", body.size(),
                    Shape(body).c_str());
        return OnError(Error::Protocol);
    }
    DispatchResults(document["results"]);
}

void GameProtocol::OnErrorObject(const JsonValue& error)
{
    const int code = JsonHelper::ReadInt<int>(JsonHelper::GetValue(error, "code"));
    std::string call;
    std::string description;
    JsonHelper::ReadString(JsonHelper::GetValue(error, "call"), "name", call);
    JsonHelper::ReadString(error, "description", description);
    LoggerDoLog(ILogger::Error, c_category, "error code %d `%s` | request `%s`", code, description.c_str(),
                call.c_str());

    if (code == 401)
        return OnError(Error::Session);
    if (code != 451)
        return OnError(Error::Protocol);

    m_banReason = description;
    const JsonValue& time = JsonHelper::GetValue(error, "name");
    if (!time.IsNull())
        m_banTime = JsonHelper::ReadInt<int64_t>(time);
    OnError(Error::Banned);
}

void GameProtocol::DispatchResults(const JsonValue& results)
{
    const StatusCode before = m_status.code;
    for (const JsonValue& element : JsonHelper::AsArray(results).GetArray())
    {
        if (m_status.code != StatusCode::Ok && m_status.code != before)
        {
            LoggerDoLog(ILogger::Warning, c_category, "Disconnect during batch processing detected: skipping rest");
            return;
        }
        DispatchResult(element);
    }
}

void GameProtocol::DispatchResult(const JsonValue& element)
{
    std::string ident;
    if (!JsonHelper::ReadString(element, "ident", ident))
    {
        LoggerDoLog(ILogger::Error, c_category, "No ident in results array member");
        return OnError(Error::Protocol);
    }
    if (!JsonHelper::HasValue(element, "result"))
    {
        LoggerDoLog(ILogger::Error, c_category, "No result in result array member");
        return OnError(Error::Protocol);
    }
    if (ident.size() <= c_batchIdentNumberSize)
        return;

    const size_t nameSize = ident.size() - c_batchIdentNumberSize;
    const auto place = utils::string::toNumber<uint64_t>(ident.substr(nameSize));
    m_answeredCall = std::max(m_answeredCall, m_answeredFrom + place); // a call sent alone has no place among them
    ident.resize(nameSize);
    ++m_answerNumber;
    m_isRefused = IsRefusal(ident, element["result"]);
    if (const auto found = m_handlers.find(ident); found != m_handlers.end())
    {
        const Handler handler = found->second.handler; // it may replace or remove its own subscription
        LoggerDoLog(ILogger::Info, c_category, "Start handle ident=\"%s\"", ident.c_str());
        handler(ident, element["result"]);
        LoggerDoLog(ILogger::Info, c_category, "Ident=\"%s\" handled", ident.c_str());
    }
    if (m_isRefused)
        m_refused.Call(ident);
}

void GameProtocol::SetStatus(StatusCode code, Error error)
{
    LoggerDoLog(ILogger::Info, c_category, "Setting status to %s from %s", Name(code), Name(m_status.code));
    if (code == m_status.code)
        return;

    m_status = {code, Error::Ok};
    if (code == StatusCode::Failed)
    {
        m_status.error = error;
        LoggerDoLog(ILogger::Info, c_category, "Setting error code to %s", Name(error));
    }
    m_statusChanged.Call();
}

void GameProtocol::OnError(Error error)
{
    LoggerDoLog(ILogger::Error, c_category, "OnError(%ld)", long(error));
    if (m_suppressErrors)
    {
        if (!m_sentBatch) // else it may still be answered
            m_answersLost.Call();
        return;
    }
    DropCalls();
    Reset();
    SetStatus(StatusCode::Failed, error);
}

void GameProtocol::DropCalls()
{
    m_batchFrom += m_batch.Count();
    m_batch.Reset();
    std::erase_if(m_resend, [](const Resend& entry) { return IsSigned(*entry.request); });
}

void GameProtocol::Reset()
{
    m_stateRequested = false;
    m_sentBatch = nullptr;
    m_sessionId.clear();
    m_requestCount = 1;
    // What was signed belongs to the session that ends here.
    std::erase_if(m_inFlight, [](const auto& flight) {
        if (!IsSigned(*flight.first))
            return false;
        Http::sharedInstance()->CancelRequest(flight.first);
        return true;
    });
    CancelPing();
    m_answersLost.Call();
    SetStatus(StatusCode::None, Error::Ok);
}

void GameProtocol::ForgiveTime(int64_t seconds)
{
    for (const auto& [request, awaitsAnswer] : m_inFlight)
        request->m_createTime += seconds;
}

bool GameProtocol::GetNetworkState() const
{
    const int64_t now = utils::time::TimeSeconds();
    return std::ranges::any_of(m_inFlight | std::views::keys, [now](const Request& request) {
        return IsSigned(*request) && (request->m_retryCount >= 2 || request->m_createTime + c_slowAfter < now);
    });
}

void GameProtocol::SetNextPingTime()
{
    m_nextPingTime = utils::time::TimeSeconds() + c_keepAliveDelay;
}

void GameProtocol::KeepAlive()
{
    if (utils::time::TimeSeconds() <= m_nextPingTime)
        return;
    AddRequestToBatch("", "ping", false);
    SetNextPingTime();
}

void GameProtocol::DoPing(HttpCallback completion, int timeout)
{
    CancelPing();
    m_ping = CreateRpcRequest();
    m_ping->m_timeout = timeout;
    GameProtocolBatch batch;
    batch.AddRequest(JVal(), "onPingCheck", "ping");
    batch.Build(m_ping->m_postData);
    PrepareRequest(*m_ping, true);
    Http::sharedInstance()->MakeRequest(m_ping, std::move(completion));
}

void GameProtocol::CancelPing()
{
    if (const Request ping = std::exchange(m_ping, nullptr)) // else there may be no transport yet
        Http::sharedInstance()->CancelRequest(ping);
}

void GameProtocol::Ping(std::function<void(bool)> callback, int timeout)
{
    const auto completion = [this, callback = std::move(callback)](bool success, HttpResponse& response,
                                                                   const Request&) {
        if (success && response.m_code == 200)
        {
            LoggerDoLog(ILogger::Debug, c_category, "Ping httpDelegate, response OK");
            callback(true);
            return;
        }
        LoggerDoLog(ILogger::Debug, c_category, "Ping httpDelegate, response NOT OK, code %d", response.m_code);
        OnError(ErrorOf(response).value_or(Error::Http)); // it may overtake a batch that is answered alike
    };
    DoPing(WhileAlive(completion), timeout);
}
