/*
 * Runs a small TCP server inside the test process. The constructor binds a listener and starts an
 * acceptor thread, which gives each accepted connection a thread of its own. That thread reads one
 * request, asks the callback for the raw bytes, sends them and closes the socket. Callbacks can
 * overlap, so state they share needs atomics or locks, and one that blocks also holds up the
 * destructor, which joins the threads.
 */
#pragma once

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <mutex>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

/// Answers each HTTP request on the loopback interface with exactly the bytes it is given, then closes the connection.
class CannedServer
{
public:
    /// Gets the request's head and body; called on a thread of each connection.
    using Answer = std::function<std::string(const std::string& request)>;

    explicit CannedServer(Answer answer) : m_answer(std::move(answer))
    {
        // The port stays zero, so the kernel picks a free one and getsockname has to read it back
        // before Url can name it.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        m_listener = socket(AF_INET, SOCK_STREAM, 0);
        socklen_t size = sizeof(address);
        if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 16) != 0 ||
            getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            std::abort();
        m_port = ntohs(address.sin_port);
        m_acceptor = std::thread([this] { Accept(); });
    }

    ~CannedServer()
    {
        // Shutting the listener down makes the blocked accept fail, which ends Accept. Only after
        // the join is m_connections free of its writer, and only then can the descriptor be closed
        // without accept still using it.
        shutdown(m_listener, SHUT_RDWR);
        m_acceptor.join();
        close(m_listener);
        for (std::thread& thread : m_connections)
            thread.join();
    }

    std::string Url(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }

private:
    void Accept()
    {
        for (int connection; (connection = accept(m_listener, nullptr, nullptr)) >= 0;)
            m_connections.emplace_back([this, connection] { Serve(connection); });
    }

    void Serve(int connection)
    {
        const std::string request = Read(connection);
        // An empty request means that the peer closed without sending, so the callback is not
        // asked.
        const std::string answer = request.empty() ? "" : m_answer(request);
        // send may take just a part of a long answer, hence the loop. MSG_NOSIGNAL turns a client
        // that has hung up into an error, where SIGPIPE would end the process.
        for (size_t sent = 0; sent < answer.size();)
        {
            const ssize_t count = send(connection, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
            if (count <= 0)
                break;
            sent += size_t(count);
        }
        close(connection);
    }

    static std::string Read(int connection)
    {
        std::string request;
        char buffer[4096];
        while (!IsWhole(request))
        {
            const ssize_t count = recv(connection, buffer, sizeof(buffer), 0);
            if (count <= 0)
                break;
            request.append(buffer, size_t(count));
        }
        return request;
    }

    static bool IsWhole(const std::string& request)
    {
        // Whole means the head, its four closing bytes and the stated body: with "Content-Length:
        // 3" that is headEnd + 4 + 3. Without the header the body counts as 0 bytes. The name is
        // matched in exactly this spelling, and 16 is its length with colon and blank.
        const size_t headEnd = request.find("\r\n\r\n");
        if (headEnd == std::string::npos)
            return false;
        const size_t length = request.find("Content-Length: ");
        const size_t body = length == std::string::npos ? 0 : std::stoul(request.substr(length + 16));
        return request.size() >= headEnd + 4 + body;
    }

    Answer m_answer;
    int m_listener;
    int m_port = 0;
    std::thread m_acceptor;
    std::vector<std::thread> m_connections; // only the acceptor adds to it
};
