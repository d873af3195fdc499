#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "server/Certificates.h"

struct lws;
struct lws_context;

namespace server
{

struct HttpRequest
{
    std::string method;
    std::string path;  // without the query
    std::string query; // parts joined by "&", percent-decoded
    std::string body;
    std::function<std::string(const char* lowerCaseName)> header;
};

struct HttpReply
{
    enum class Ending
    {
        Whole,
        Cut,     // the connection breaks in the middle of the body
        Silence, // the connection stays open, nothing comes
    };

    int status = 200;
    std::string type = "application/json";
    std::string extraHeader; // name; its value is "1"
    std::string body;
    Ending ending = Ending::Whole;
};

/// One listening port of this machine for HTTP requests and WebSocket connections, over TLS when it has an identity.
/// All handlers run inside Serve.
class Door
{
public:
    using SocketId = uint64_t;

    struct Handlers
    {
        std::function<HttpReply(const HttpRequest&)> request;
        std::function<void(SocketId, const std::string& text)> text;
        std::function<void(SocketId)> closed;
    };

    /// Port 0 takes any free one. Throws when the port can't be had.
    Door(int port, const std::optional<Identity>& identity, Handlers handlers);
    ~Door();

    int Port() const { return m_port; }

    /// Waits for traffic and handles it, until something was done, Wake was called or the time is over.
    void Serve(std::chrono::milliseconds longest);

    /// Ends the wait of Serve. From any thread.
    void Wake();

    void Send(SocketId socket, std::string text);
    void Close(SocketId socket);

private:
    struct Exchange;
    struct Socket;
    friend int OnDoorEvent(lws* wsi, int reason, void* in, size_t size);

    int OnEvent(lws* wsi, int reason, void* in, size_t size);
    bool MayUpgrade(lws* wsi) const;
    int StartRequest(lws* wsi);
    int Answer(lws* wsi);
    int WriteAnswer(lws* wsi);
    int WriteTexts(lws* wsi);
    void Forget(lws* wsi);

    Handlers m_handlers;
    int m_port = 0;
    lws_context* m_context = nullptr;
    std::unordered_map<lws*, std::unique_ptr<Exchange>> m_exchanges;
    std::unordered_map<SocketId, std::unique_ptr<Socket>> m_sockets;
    std::unordered_map<lws*, SocketId> m_socketIds;
    SocketId m_lastSocket = 0;
};

} // namespace server
