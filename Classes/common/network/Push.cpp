/*
 * Speaks the push protocol over a UDP socket, one frame to a datagram. Send only queues; the
 * base's Process, run once a frame, leads to InnerProcess, which reads at most one datagram and
 * then sends at most one. An arriving frame is split up, checked against the client's token and,
 * if it is a message, passed as JSON to the subscribers of its type. Credentials must be set
 * before Connect, which reads host and port from them.
 */
#include "common/network/Push.h"

#include "common/network/PushExtensions.h"
#include "common/network/UdpSocket.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

#include <rapidjson/document.h>

namespace
{
constexpr const char* c_category = "Push";
}

Push::Push(bool autoPing)
{
    if (autoPing)
        AddExtension(std::make_unique<network::AutoPingExtension>(
            *this, [this] { Send('p', "ping"); }, 5, 10));
}

// Defined here because unique_ptr needs the complete UdpSocket to delete it, and the header only
// declares that class.
Push::~Push() = default;

void Push::Connect()
{
    const network::PushCredentials& credentials = GetCredentials();
    LoggerDoLog(ILogger::Info, c_category, "connect to %s:%i", credentials.host.c_str(), credentials.port);
    // Replaces any earlier socket, which is what makes Reconnect work; frames still queued are
    // kept and go out through the new one. The connect signal follows without waiting for an
    // answer from the server.
    m_socket = std::make_unique<UdpSocket>(credentials.host, credentials.port);
    CallSignalOnConnect();
}

bool Push::IsConnected() const
{
    return m_socket && m_socket->IsOpen();
}

void Push::Send(const std::string& text)
{
    m_queue.push_back(text);
}

void Push::Send(char type, const std::string& payload)
{
    m_queue.push_back(WriteMessage(type, payload));
}

std::string Push::WriteMessage(char type, const std::string& payload) const
{
    // Type 'p' with token "abc" and payload "ping" gives "1p\nabc\nping".
    return std::string{'1', type, '\n'} + GetToken() + '\n' + payload;
}

void Push::ReadMessage(Message& message, std::string_view datagram)
{
    if (datagram.size() < 2)
        return;
    message.version = datagram[0];
    message.type = datagram[1];

    // The token starts at 3, after version, type and newline: in "1m\nabc\nchat:{}" the next
    // newline is at 6, so the token is "abc" and the payload "chat:{}". Without that newline both
    // stay empty.
    const size_t end = datagram.find('\n', 3);
    if (end == std::string_view::npos)
        return;
    message.token = datagram.substr(3, end - 3);
    message.payload = datagram.substr(end + 1);
}

void Push::InnerProcess()
{
    if (!m_socket)
        return;
    m_socket->Process();
    if (m_socket->CanRead())
        Receive();
    // A subscriber may have disconnected the client.
    if (m_socket && m_socket->CanWrite() && !m_queue.empty())
        SendOldest();
}

void Push::Receive()
{
    const std::string_view datagram = m_socket->Recieve();
    if (datagram.empty())
        return;
    Message message;
    ReadMessage(message, datagram);
    // Every frame sent carries the token: whoever doesn't know it must not become the one it is sent to.
    if (message.token == GetToken() && !message.token.empty())
        m_socket->AdoptSender();
    ProcessMessage(message);
}

void Push::SendOldest()
{
    // The frame leaves the queue whatever the result, so a datagram that failed is not sent again.
    const int sent = m_socket->Send(m_queue.front());
    QX_ASSERT(sent != 0, "Push::Process can't perform m_socket->Send !");
    m_queue.pop_front();
}

void Push::ProcessMessage(const Message& message)
{
    if (message.token == GetToken() && message.type == 'm')
        DispatchMessage(message.payload);
}

void Push::DispatchMessage(const std::string& payload)
{
    // The first colon parts type from body; later ones belong to the JSON. "chat:{"id":1}" calls
    // the subscribers of "chat" with {"id":1}. A bare number or string as body is logged as an
    // error, like broken JSON.
    const size_t colon = payload.find(':');
    if (!QX_ASSERT(colon != std::string::npos, "push message without type"))
        return;

    const JsonDocument document = JsonHelper::FromString(payload.substr(colon + 1));
    if (document.IsObject() || document.IsArray())
        CallSignalForIdent(payload.substr(0, colon), document);
    else
        LoggerDoLog(ILogger::Error, c_category, "cannot parse \"%s\"", payload.c_str());
}

void Push::InnerDisconnect()
{
    m_socket.reset();
    m_queue.clear();
}
