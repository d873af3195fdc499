#include "engine/base/FunctionQueue.h"
#include "engine/net/WebSocket.h"
#include "support/Complaints.h"
#include "support/Pump.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <deque>
#include <functional>
#include <memory>
#include <thread>
#include <utility>

#include <libwebsockets.h>

using namespace engine;
using testing::ElementsAre;

namespace
{

/// Sends every message back, twice as long. "bye" is answered by a proper close, "break" by silence and a cut.
class EchoServer
{
public:
    explicit EchoServer(const std::string& certificate = "", const std::string& key = "")
    {
        static const lws_protocols protocols[] = {{"chat", onEvent, sizeof(Session), 4096, 0, nullptr, 0}, {}};
        lws_set_log_level(0, nullptr);
        lws_context_creation_info info{};
        info.port = CONTEXT_PORT_NO_LISTEN_SERVER;
        info.options = LWS_SERVER_OPTION_EXPLICIT_VHOSTS;
        if (!certificate.empty())
            info.options |= LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
        info.uid = info.gid = -1;
        info.user = this;
        // Else the library makes one, which leaks as soon as a client makes a context of its own.
        info.provided_client_ssl_ctx = m_unused.get();
        m_context = lws_create_context(&info);

        info.port = 0; // any free one
        info.protocols = protocols;
        info.iface = "127.0.0.1";
        info.ssl_cert_filepath = certificate.empty() ? nullptr : certificate.c_str();
        info.ssl_private_key_filepath = key.empty() ? nullptr : key.c_str();
        lws_vhost* host = lws_create_vhost(m_context, &info);
        m_port = lws_get_vhost_listen_port(host);
        m_connections = 0; // not the listening one
        m_thread = std::thread([this] {
            // The library leaks when it ends with a connection still open.
            while (!m_stopped || m_connections > 0)
                lws_service(m_context, 0);
        });
    }

    ~EchoServer()
    {
        m_stopped = true;
        lws_cancel_service(m_context);
        m_thread.join();
        lws_context_destroy(m_context);
    }

    std::string host() const { return "localhost:" + std::to_string(m_port); }

private:
    struct Session
    {
        std::string incoming;
        std::deque<std::string> messages; // whole ones, to be answered
    };

    static int onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* bytes, size_t size)
    {
        auto* session = static_cast<Session*>(user);
        auto* server = static_cast<EchoServer*>(lws_context_user(lws_get_context(wsi)));
        switch (reason)
        {
        case LWS_CALLBACK_WSI_CREATE:
            ++server->m_connections;
            return 0;
        case LWS_CALLBACK_WSI_DESTROY:
            --server->m_connections;
            return 0;
        case LWS_CALLBACK_ESTABLISHED:
            new (session) Session;
            return 0;
        case LWS_CALLBACK_CLOSED:
            session->~Session();
            return 0;
        case LWS_CALLBACK_RECEIVE:
            session->incoming.append(static_cast<char*>(bytes), size);
            if (lws_remaining_packet_payload(wsi) > 0 || !lws_is_final_fragment(wsi))
                return 0;
            session->messages.push_back(std::exchange(session->incoming, ""));
            lws_callback_on_writable(wsi);
            return 0;
        case LWS_CALLBACK_SERVER_WRITEABLE:
            return session->messages.empty() ? 0 : answer(wsi, *session);
        default:
            return 0;
        }
    }

    static int answer(lws* wsi, Session& session)
    {
        const std::string message = session.messages.front();
        session.messages.pop_front();
        if (message == "break")
            return -1;
        if (message == "bye")
        {
            lws_close_reason(wsi, LWS_CLOSE_STATUS_NORMAL, nullptr, 0);
            return -1;
        }
        std::string frame = std::string(LWS_PRE, ' ') + message + message;
        lws_write(wsi, reinterpret_cast<unsigned char*>(frame.data()) + LWS_PRE, frame.size() - LWS_PRE,
                  LWS_WRITE_TEXT);
        lws_callback_on_writable(wsi);
        return 0;
    }

    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> m_unused{SSL_CTX_new(TLS_client_method()), SSL_CTX_free};
    lws_context* m_context = nullptr;
    int m_port = 0;
    int m_connections = 0; // of the server's thread
    std::atomic<bool> m_stopped = false;
    std::thread m_thread;
};

struct Listener : WebSocket::Delegate
{
    std::vector<std::string> log;
    std::function<void(WebSocket*)> then; // at open
    std::string last;

    void onOpen(WebSocket* socket) override
    {
        log.push_back("open");
        if (then)
            then(socket);
    }
    void onMessage(WebSocket*, const Data& message) override
    {
        EXPECT_EQ(message.bytes()[message.size()], 0);
        last = message.text();
        log.push_back(last.size() < 20 ? last : std::to_string(last.size()) + " bytes");
    }
    void onClose(WebSocket*) override { log.push_back("close"); }
    void onError(WebSocket*, int code) override { log.push_back("error " + std::to_string(code)); }
};

/// Runs what comes in until the listener's last line is the one awaited.
void await(const Listener& listener, const std::string& line)
{
    PumpUntil(runPostedFunctions, [&] { return !listener.log.empty() && listener.log.back() == line; });
}

} // namespace

TEST(WebSocket, WholeMessagesBothWaysAndAProperEnd)
{
    EchoServer server;
    Listener listener;
    listener.then = [](WebSocket* socket) {
        socket->send("hello");
        socket->send(std::string(300000, 'x'));
    };
    WebSocket socket;
    socket.send("lost: not open yet");
    EXPECT_TRUE(socket.init(listener, "ws://" + server.host() + "/path?query", {"chat"}));
    EXPECT_FALSE(socket.init(listener, "ws://" + server.host()));
    EXPECT_THAT(listener.log, ElementsAre());
    await(listener, "600000 bytes");
    socket.close();
    socket.send("lost: closed");
    await(listener, "close");
    EXPECT_THAT(listener.log, ElementsAre("open", "hellohello", "600000 bytes", "close"));
}

TEST(WebSocket, EveryConnectionEndsInOneClose)
{
    EchoServer server;
    struct Case
    {
        const char* what;
        std::string url;
        std::string message;
        std::vector<std::string> log;
    };
    const Case cases[] = {
        {"closed by the server", "ws://" + server.host(), "bye", {"open", "close"}},
        {"cut off", "ws://" + server.host(), "break", {"open", "error 2", "close"}},
        {"nobody there", "ws://localhost:1", "", {"error 1", "close"}},
        {"no such port", "ws://localhost:-1", "", {"error 1", "close"}},
        {"no scheme", "localhost:80", "", {"error 1", "close"}},
        {"no host", "wss://:443", "", {"error 1", "close"}},
        {"no TLS on the other side", "wss://" + server.host(), "", {"error 1", "close"}},
        {"nothing", "", "", {"error 1", "close"}},
    };
    for (const Case& c : cases)
    {
        Listener listener;
        listener.then = [&c](WebSocket* socket) { socket->send(c.message); };
        WebSocket socket;
        socket.init(listener, c.url);
        EXPECT_TRUE(listener.log.empty()) << c.what;
        await(listener, "close");
        EXPECT_EQ(listener.log, c.log) << c.what;
    }
}

TEST(WebSocket, NobodyIsCalledAfterItsEnd)
{
    EchoServer server;
    auto listener = std::make_unique<Listener>();
    for (int i = 0; i < 10; ++i)
    {
        WebSocket connecting;
        connecting.init(*listener, "ws://" + server.host());
    }
    auto open = std::make_unique<WebSocket>();
    open->init(*listener, "ws://" + server.host());
    await(*listener, "open");
    open->send("an answer for nobody");
    open.reset();
    listener.reset();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    runPostedFunctions();
}

TEST(WebSocket, OnlyTrustedServersAreTalkedTo)
{
    ExpectComplaint("No certificates");
    const TemporaryFolder folder;
    const std::string key = folder.path() + "key.pem";
    const std::string certificate = folder.path() + "cert.pem";
    const std::string make = "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj "
                             "/CN=localhost -addext subjectAltName=DNS:localhost -keyout " +
                             key + " -out " + certificate + " 2>/dev/null";
    ASSERT_EQ(std::system(make.c_str()), 0);
    EchoServer server(certificate, key);

    struct Case
    {
        const char* what;
        std::string host;
        std::string caFile;
        std::vector<std::string> log;
    };
    const std::string port = server.host().substr(server.host().find(':'));
    const Case cases[] = {
        {"its authority is trusted", "localhost", certificate, {"open", "close"}},
        {"the system doesn't know it", "localhost", "", {"error 1", "close"}},
        {"authorities of others", "localhost", "/etc/ssl/certs/ca-certificates.crt", {"error 1", "close"}},
        {"a damaged file", "localhost", key, {"error 1", "close"}},
        {"no such file: the system's", "localhost", "cacert-missing.pem", {"error 1", "close"}},
        {"another name", "127.0.0.1", certificate, {"error 1", "close"}},
    };
    for (const Case& c : cases)
    {
        Listener listener;
        listener.then = [](WebSocket* socket) { socket->close(); };
        WebSocket socket;
        socket.init(listener, "wss://" + c.host + port, {}, c.caFile);
        await(listener, "close");
        EXPECT_EQ(listener.log, c.log) << c.what;
    }
}
