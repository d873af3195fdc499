/*
 * Holds one IPv4 datagram socket and moves datagrams through it without waiting. Process polls the
 * socket and raises the readable and writable flags; Send and Recieve each use up their own flag,
 * so Process has to run again before the next datagram in the same direction. Init resolves the
 * host and opens the socket, both at construction and after a broken pipe.
 */
#include "common/network/UdpSocket.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"

#include <algorithm>
#include <cerrno>
#include <netdb.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace
{
constexpr size_t c_minBuffer = 1024;
}

UdpSocket::UdpSocket(std::string host, int port) : m_host(std::move(host)), m_port(port)
{
    Init();
}

UdpSocket::~UdpSocket()
{
    Close();
}

void UdpSocket::Close()
{
    if (m_socket > 0)
        close(m_socket);
    m_socket = 0;
}

void UdpSocket::Init()
{
    // Closing first leaves the descriptor at 0 when the host can't be resolved, so IsOpen then
    // tells the failure.
    Close();
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(m_host.c_str(), nullptr, &hints, &found) != 0)
        return;
    m_address = *reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    m_address.sin_port = htons(uint16_t(m_port));
    freeaddrinfo(found);

    // The local port stays 0, which lets the system pick a free one.
    sockaddr_in local{};
    local.sin_family = AF_INET;
    local.sin_addr.s_addr = htonl(INADDR_ANY);
    m_socket = socket(AF_INET, SOCK_DGRAM, 0);
    const bool ready = m_socket > 0 && bind(m_socket, reinterpret_cast<const sockaddr*>(&local), sizeof(local)) == 0;
    if (!QX_ASSERT(ready, "can't open datagram socket"))
        Close();
}

void UdpSocket::Process()
{
    if (m_socket == 0)
        return;

    pollfd state{m_socket, POLLIN | POLLOUT, 0};
    QX_ASSERT(poll(&state, 1, 0) >= 0, "poll failed");
    // Readiness that nobody has used yet is kept. An error counts as ready, so that the next call
    // on the socket picks it up.
    m_readable = m_readable || (state.revents & (POLLIN | POLLERR));
    m_writable = m_writable || (state.revents & (POLLOUT | POLLERR));
}

int UdpSocket::Send(std::string_view bytes)
{
    if (!m_writable)
        return 0;
    m_writable = false;
    const ssize_t sent = sendto(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL,
                                reinterpret_cast<const sockaddr*>(&m_address), sizeof(m_address));
    if (sent < 0 && errno == EPIPE)
        Init();
    return int(sent);
}

std::string_view UdpSocket::Recieve()
{
    if (!m_readable)
        return {};
    m_readable = false;

    int waiting = 0;
    if (ioctl(m_socket, FIONREAD, &waiting) < 0)
        return {};
    // Received even when its length is 0, or an empty datagram would hide those behind it.
    m_buffer.resize(std::max<size_t>(size_t(waiting), c_minBuffer));
    socklen_t size = sizeof(m_sender);
    const ssize_t received = recvfrom(m_socket, m_buffer.data(), m_buffer.size(), MSG_DONTWAIT,
                                      reinterpret_cast<sockaddr*>(&m_sender), &size);
    // A failed call and an empty datagram both give an empty view. Any other view points into
    // m_buffer and lasts until the next call.
    return received > 0 ? std::string_view(m_buffer.data(), size_t(received)) : std::string_view();
}
