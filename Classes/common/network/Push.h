#pragma once

#include "common/network/PushClientBase.h"

#include <deque>

class UdpSocket;

/// The push channel over datagrams. Each frame carries the client's token, so there is no handshake.
class Push final : public network::PushClientBase
{
public:
    /// One datagram taken apart.
    struct Message
    {
        char version = '1';
        char type = 'p'; // 'p': ping to the server, 'm': message from it
        std::string token;
        std::string payload;
    };

    explicit Push(bool autoPing);
    ~Push() override;

    void Connect() override;
    bool IsConnected() const override;
    /// Queues the bytes as they are.
    void Send(const std::string& text) override;
    /// Queues a frame of this type.
    void Send(char type, const std::string& payload);

    std::string WriteMessage(char type, const std::string& payload) const;
    static void ReadMessage(Message& message, std::string_view datagram);

private:
    void InnerProcess() override;
    void InnerDisconnect() override;
    void Receive();
    void SendOldest();
    void ProcessMessage(const Message& message);
    void DispatchMessage(const std::string& payload);

    std::unique_ptr<UdpSocket> m_socket;
    std::deque<std::string> m_queue; // one datagram each
};
