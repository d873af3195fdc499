#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <memory>
#include <string>

template <class... Args>
class Connectable;

namespace network
{
/// What the game server gives for one transport of the push channel.
struct PushCredentials
{
    std::string host; // with its scheme for the WebSocket
    std::string token;
    std::string networkIdent;
    int32_t port = -1;
};

/// The channel on which the server speaks first. Engine thread only.
class IPushClient
{
public:
    enum class DisconnectReason
    {
        Requested,
        ConnectionClosed
    };

    /// Runs once a frame, before the transport.
    class IExtension
    {
    public:
        explicit IExtension(IPushClient& client) : m_client(client) {}
        virtual ~IExtension() = default;
        virtual void Process() = 0;

    protected:
        IPushClient& m_client;
    };

    virtual ~IPushClient() = default;

    virtual void Connect() = 0;
    virtual void Reconnect() = 0;
    virtual void Disconnect() = 0;
    virtual void Send(const std::string& text) = 0;
    /// Used by the next Connect.
    virtual void SetCredentials(const PushCredentials& credentials) = 0;
    virtual void Process() = 0;

    /// The pushes of one type; the body is valid only during the call.
    virtual Connectable<const JsonValue&>& GetSignalForIdent(const std::string& type) = 0;
    virtual Connectable<DisconnectReason>& GetSignalOnDisconnect() = 0;
    virtual Connectable<>& GetSignalOnConnect() = 0;
    virtual bool IsConnected() const = 0;

    virtual void AddExtension(std::unique_ptr<IExtension> extension) = 0;
    virtual void ClearExtensions() = 0;

    /// The id of each push received.
    virtual Connectable<const std::string&>& GetSignalOnLogPush() = 0;
};
} // namespace network
