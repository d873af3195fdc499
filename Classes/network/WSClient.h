#pragma once

#include "common/network/PushClientBase.h"

namespace engine
{
class WebSocket;
}

namespace network
{
/// The push channel over one secure WebSocket.
class WSClient final : public PushClientBase
{
public:
    static std::unique_ptr<WSClient> create();
    ~WSClient() override;

    /// Connects with the stored credentials, unless connected. Gives up an attempt that is still under way.
    void Connect() override;
    bool IsConnected() const override;
    void Send(const std::string& text) override;

    /// Sends a call without arguments.
    void Call(const char* method);
    void Call(const JVal& message);

    /// Handles one text from the server.
    void DispatchMessage(const std::string& text);

private:
    class Delegate;

    WSClient();
    void Auth();
    void OnStateChanged(bool open);
    void InnerProcess() override;
    void InnerDisconnect() override;

    // The socket goes first: it calls the delegate.
    std::shared_ptr<Delegate> m_delegate;
    std::unique_ptr<engine::WebSocket> m_socket;
    ScopedConnection m_stateConnection;
};
} // namespace network
