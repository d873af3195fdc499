#pragma once

#include <netinet/in.h>
#include <string>
#include <string_view>
#include <vector>

/// A datagram socket that never waits.
class UdpSocket
{
public:
    UdpSocket(std::string host, int port);
    ~UdpSocket();
    UdpSocket(const UdpSocket&) = delete;
    UdpSocket& operator=(const UdpSocket&) = delete;

    /// False when the host is unknown or no socket could be made.
    bool IsOpen() const { return m_socket != 0; }

    /// Looks whether a datagram can be received and sent.
    void Process();
    bool CanRead() const { return m_readable; }
    bool CanWrite() const { return m_writable; }

    /// The bytes sent: 0 when not ready, -1 on failure.
    int Send(std::string_view bytes);
    /// One datagram, whole; empty when none waits. Its sender stays available to AdoptSender.
    std::string_view Recieve();
    /// From now on sends to whom the last datagram came from.
    void AdoptSender() { m_address = m_sender; }

private:
    void Init();
    void Close();

    std::string m_host;
    int m_port;
    sockaddr_in m_address{};
    sockaddr_in m_sender{};
    int m_socket = 0; // 0: none could be made
    bool m_readable = false;
    bool m_writable = false;
    std::vector<char> m_buffer;
};
