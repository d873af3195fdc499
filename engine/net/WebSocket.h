#pragma once

#include "engine/files/Data.h"

#include <memory>
#include <string>
#include <vector>

namespace engine
{

/// A WebSocket client with a thread of its own. The delegate is called on the engine thread through the function queue,
/// never inside `init`, `send` or `close`, and never after the socket is gone.
class WebSocket
{
public:
    enum ErrorCode : int
    {
        ConnectionFailed = 1,
        ConnectionBroken = 2,
    };

    struct Delegate
    {
        virtual ~Delegate() = default;
        virtual void onOpen(WebSocket* socket) = 0;
        /// A whole message; a zero byte follows its end.
        virtual void onMessage(WebSocket* socket, const Data& message) = 0;
        /// The end of every connection, also of one that never opened.
        virtual void onClose(WebSocket* socket) = 0;
        /// Comes before `onClose` when the connection failed or broke.
        virtual void onError(WebSocket* socket, int code) = 0;
    };

    WebSocket();
    /// Returns at once, also while it connects.
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    /// Starts to connect to a "ws://" or "wss://" address. The authorities in `caFile` are trusted, without such a file
    /// the system's. False only when called twice: failures come as `onError`, then `onClose`.
    bool init(Delegate& delegate, const std::string& url, const std::vector<std::string>& protocols = {},
              const std::string& caFile = "");
    /// Sends a text message. Does nothing while the socket is not open.
    void send(const std::string& text);
    /// What was sent before still goes out; `onClose` follows.
    void close();

private:
    struct Connection;
    std::shared_ptr<Connection> m_connection;
};

} // namespace engine
