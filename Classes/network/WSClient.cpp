#include "network/WSClient.h"

#include "common/network/Http.h"
#include "common/network/PushExtensions.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "engine/net/WebSocket.h"
#include "network/CredentialsManager.h"
#include "network/GameApi.h"
#include "utils/JsonArgs.h"

#include <rapidjson/document.h>

namespace network
{
namespace
{
constexpr const char* c_category = "WSClient";
constexpr const char* c_delegateCategory = "WSClient::SocketDelegate";
} // namespace

/// Keeps what arrives until the client's turn in the frame.
class WSClient::Delegate final : public engine::WebSocket::Delegate, public std::enable_shared_from_this<Delegate>
{
public:
    bool IsOpen() const { return m_open; }
    std::vector<std::string> TakeTexts() { return std::exchange(m_texts, {}); }
    Connectable<bool>& GetStateSignal() { return m_state; }

private:
    void onOpen(engine::WebSocket*) override
    {
        LoggerDoLog(ILogger::Debug, c_delegateCategory, "onOpen");
        SetState(true);
    }

    void onMessage(engine::WebSocket*, const engine::Data& message) override
    {
        const std::string_view text = message.text();
        m_texts.emplace_back(text.substr(0, text.find('\0')));
    }

    void onClose(engine::WebSocket*) override
    {
        LoggerDoLog(ILogger::Debug, c_delegateCategory, "onClose");
        SetState(false);
    }

    void onError(engine::WebSocket*, int code) override
    {
        // onClose follows and tells the others.
        LoggerDoLog(ILogger::Debug, c_delegateCategory, "onError(%d)", code);
        m_open = false;
    }

    void SetState(bool open)
    {
        const auto self = shared_from_this(); // a listener may connect anew, which replaces this object
        m_open = open;
        m_state.Call(open);
    }

    bool m_open = false;
    std::vector<std::string> m_texts;
    Signal<bool> m_state;
};

std::unique_ptr<WSClient> WSClient::create()
{
    return std::unique_ptr<WSClient>(new WSClient);
}

WSClient::WSClient()
{
    AddExtension(std::make_unique<AutoPingExtension>(
        *this, [this] { Call("ping"); }, 5, 10));
}

WSClient::~WSClient() = default;

void WSClient::Connect()
{
    if (IsConnected())
        return;

    m_socket = std::make_unique<engine::WebSocket>();
    m_delegate = std::make_shared<Delegate>();
    m_stateConnection = m_delegate->GetStateSignal().Connect([this](bool open) { OnStateChanged(open); });

    const PushCredentials& credentials = GetCredentials();
    m_socket->init(*m_delegate, credentials.host + ':' + std::to_string(credentials.port), {}, Http::GetTrustFile());
}

bool WSClient::IsConnected() const
{
    return m_delegate && m_delegate->IsOpen();
}

void WSClient::Send(const std::string& text)
{
    if (m_socket)
        m_socket->send(text);
}

void WSClient::Call(const char* method)
{
    Call(Args{{"method", method}});
}

void WSClient::Call(const JVal& message)
{
    Send(JsonHelperWrite::AsString(message, false));
}

void WSClient::Auth()
{
    Call(Args{{"method", "auth"},
              {"params", Args{{"authToken", GetToken()},
                              {"networkIdent", GetCredentials().networkIdent},
                              {"applicationId", c_appId},
                              {"version", 10},
                              {"isFlashSocket", false},
                              {"userId", CredentialsManager::Instance()->GetUserId()}}}});
}

void WSClient::OnStateChanged(bool open)
{
    if (!open)
        return CallSignalOnDisconnect(DisconnectReason::ConnectionClosed);
    CallSignalOnConnect();
    Auth();
}

void WSClient::InnerProcess()
{
    if (!IsConnected())
        return;
    for (const std::string& text : m_delegate->TakeTexts())
        DispatchMessage(text);
}

void WSClient::InnerDisconnect()
{
    if (m_socket && IsConnected())
        m_socket->close();
}

void WSClient::DispatchMessage(const std::string& text)
{
    const JsonDocument document = JsonHelper::FromString(text);
    if (!document.IsObject() && !document.IsArray())
    {
        LoggerDoLog(ILogger::Error, c_category, "cannot parse \"%s\"", text.c_str());
        return;
    }

    const JsonValue& result = JsonHelper::GetValue(document, "result");
    std::string id;
    if (JsonHelper::ReadString(result, "id", id))
        CallSignalOnLogPush(id);
    else if (!JsonHelper::GetValue(result, "id").IsNull())
        CallSignalOnLogPush(std::to_string(JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(result, "id"))));

    std::string type;
    if (JsonHelper::HasValue(result, "body") && JsonHelper::ReadString(result, "type", type))
        CallSignalForIdent(type, JsonHelper::GetValue(result, "body"));
}
} // namespace network
